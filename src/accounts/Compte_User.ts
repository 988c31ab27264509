// Who uses the phone? Users select themselves in a list, find their hidden account by its PIN, or register.
import { html, nothing } from 'lit-html'
import { keyed } from 'lit-html/directives/keyed.js'
import { isGuest } from '../core/account'
import { onBackKeyDown } from '../core/back'
import { logSection } from '../core/console'
import { clearNotifications } from '../core/device/notifications'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { openScreen, openScreenByName, reloadScreen, runAfterTapFeedback, waitForNextScreen } from '../core/navigation'
import { ask } from '../core/request/ask'
import { Logout_user } from '../core/request/logouts'
import { refreshOnResume } from '../core/request/refresh'
import { findScreenToCheck } from '../core/request/unanswered'
import { discardInput, reloadWithoutForm } from '../core/request/unsavedInput'
import { defineScreen, draw, type Guard } from '../core/screen'
import { vide_localStorage_LS, vide_Storage_Temp2 } from '../core/storage/resets'
import { persistent, session } from '../core/storage/stores'
import { card, iconButton, pageHeader, row, showPressedThen, tabBar } from '../core/ui'
import { CompteUser_list, type DeviceUser, deviceUser, userListCodes } from '../core/wire/deviceUsers'
import { activation } from '../core/wire/enteredAccount'
import { md5Hex } from '../core/wire/envelope'
import { guestRecord } from '../core/wire/install'
import { screenOf } from '../core/wire/screenOf'
import type { ResponseOf } from '../core/wire/verb'
import { hiddenAccountsSearch, hiddenPinFieldId } from './hiddenAccounts'
import { focusField, pinBox, pinFieldId } from './pinBox'
import { registrationForm } from './registrationForm'
import { phoneValues, signInWithoutPin, userCard } from './userCard'

interface ListedUser {
  user: DeviceUser
  foundBy?: 'mail' | 'telephone'
}

let listedUsers: ListedUser[] = []
/** Users who don't want to appear in the list. */
let AryyLISTCOMPTEHide: DeviceUser[] = []

/** Renders what the screen shows below its tabs. */
type Content = () => unknown

let selectedTab: 'users' | 'registration' | 'hidden' = 'users'
let content: Content = () => nothing
let canCloseContent = false
/** The registration form. Undefined once it is sent, so that the next new user gets an empty one. */
let form: ReturnType<typeof registrationForm> | undefined
/** Whether a user may have registered although the response was lost. Then they are in the list. */
const mayHaveRegistered = findScreenToCheck() !== undefined

const showContent = (next: Content, { canClose = false, tab = selectedTab } = {}) => {
  if (next === form) form.reopen()
  content = next
  canCloseContent = canClose
  selectedTab = tab
  draw()
}

/** On a phone without users, the first tab shows the registration form, too. */
const isRegistering = () => selectedTab === 'registration' || content === form

// ---- The tabs ----

/** Asks for the user's PIN, if they have one, and signs them in. */
const function_VerificationPIN_Afiche = (user: DeviceUser) => {
  if (!user.pin) return signInWithoutPin(user)
  showContent(pinBox(user), { canClose: true })
  focusField(pinFieldId)
}

const openRegistration = () => {
  const unsentForm = form
  if (unsentForm) setTimeout(() => showContent(unsentForm, { canClose: true, tab: 'registration' }), 400)
  else reloadScreen(400)
}

const openHiddenAccounts = () =>
  setTimeout(() => {
    showContent(hiddenAccountsSearch(AryyLISTCOMPTEHide, openHiddenAccounts), { tab: 'hidden' })
    focusField(hiddenPinFieldId)
  }, 400)

const newUserRow = () => {
  const title = Lang_txt_G[txtG.newUser]
  const onTap = showPressedThen(openRegistration)
  return card(row({ leading: 'user-plus', title, trailing: nothing, onTap }), { class: 'new_person' })
}

const userList = () => html`
  <section id="Page_list">
    <div id="ListCompteUser">
      ${listedUsers.map(({ user, foundBy }) =>
        userCard(user, {
          id: `Connectez_${user.id}`,
          foundBy,
          onTap: () => function_VerificationPIN_Afiche(user),
        }),
      )}
    </div>
    ${isGuest() ? nothing : newUserRow()}
  </section>`

/** Reloads the screen. But if the user has begun to register, only the list is refreshed, and the form keeps its values. */
const openUserList = () => {
  const unsentForm = form
  const hasBegunForm = Boolean(document.getElementById('AllPage')?.dataset.written)
  if (!unsentForm || !hasBegunForm) {
    discardInput()
    runAfterTapFeedback(reloadScreen)
    return
  }
  setTimeout(() => {
    showContent(listedUsers.length ? userList : unsentForm, { tab: 'users' })
    const keepListIfRefreshFails = () => {}
    void function_AutoLoding(keepListIfRefreshFails).then(draw)
  }, 400)
}

// ---- Loading the users ----

const restartInstallation = () => {
  vide_localStorage_LS()
  vide_Storage_Temp2()
  persistent.installScreen = 'Install__ApiInfoBaze'
  openScreen('Install__ApiInfoBaze')
}

/** Shows the guest as the only user, or signs them in at once. If guests have no access, the installation starts again. */
const loadGuest = () => {
  const { automatic, account } = guestRecord.read(persistent.guestAccount)
  const { user: id, state: ActiveCompte, pin } = account
  const guest = { ...deviceUser.read(''), id, name: Lang_txt_G[txtG.guest], ActiveCompte, pin }
  const isActive = ActiveCompte === activation.active
  if (isActive && automatic) {
    signInWithoutPin(guest)
    return waitForNextScreen()
  }
  listedUsers = [{ user: guest }]
  content = userList
  if (!isActive) setTimeout(restartInstallation, 5000)
}

const noUserCodes: string[] = [userListCodes.noneOnPhone, userListCodes.noneForContact]
const userCodes: string[] = [userListCodes.foundOnPhone, userListCodes.foundForContact]

/** Error responses don't contain this field. */
const isPhoneBlocked = ({ BlackListIMIE }: { BlackListIMIE: string }) => !['', 'n'].includes(BlackListIMIE)

const storeUsers = (response: ResponseOf<typeof CompteUser_list>) => {
  const users: ListedUser[] = [
    ...response.ListCompte_Mail.map(user => ({ user, foundBy: 'mail' as const })),
    ...response.ListCompte_Telephonne.map(user => ({ user, foundBy: 'telephone' as const })),
    ...response.ListCompte_IMIE.map(user => ({ user })),
  ]
  const isHidden = ({ user }: ListedUser) => user.Login_hide && persistent.canHideUsers === 'y'
  AryyLISTCOMPTEHide = users.filter(isHidden).map(({ user }) => user)
  listedUsers = users.filter(listed => !isHidden(listed))
  if (users.length || response.code === userListCodes.foundOnPhone) content = userList
}

/** Loads the users of the phone. A refresh passes a `fallback`, and changes nothing if the user has left the list. */
const function_AutoLoding = async (fallback?: () => void) => {
  const isStillWanted = () => !fallback || content === userList
  const response = await ask(CompteUser_list, phoneValues, {
    codes: response => isPhoneBlocked(response) || isGuest() || [...noUserCodes, ...userCodes].includes(response.code),
    fallback,
    isStillWanted,
  })
  if (!isStillWanted()) return
  if (isPhoneBlocked(response)) {
    openScreen('PageEvents_BlackListIMIE', { delayMs: 100 })
    return waitForNextScreen()
  }
  if (isGuest()) return loadGuest()

  form ??= registrationForm({
    requirements: response.COMPTEUSERINFOPRINCIPE,
    showsContacts: () => selectedTab === 'registration',
    showMessage: message => {
      form = undefined
      showContent(message)
    },
  })
  if (noUserCodes.includes(response.code)) {
    listedUsers = []
    content = form
  } else {
    storeUsers(response)
  }
}

// ---- Opening the screen ----

/** If a user is signed in, opens their accounts instead. */
const requireNoUser: Guard = () => {
  session.contentScreen = ''
  session.returnScreen = ''
  if (!persistent.userId) return true
  persistent.appChangeToken = persistent.appChangeTokenPending
  openScreen('Compte_UserLogin', { delayMs: 100 })
  return false
}

/** If another screen is stored as the start screen, opens that one instead. */
const requireStartScreen: Guard = name => {
  if (screenOf(persistent.startScreen) === name) return true
  if (!openScreenByName(persistent.startScreen)) openScreen('index', { delayMs: 100 })
  return false
}

/** Clears what remains from the previous user, who may have left without logging out. */
const clearPreviousUser = () => {
  Logout_user({ opensNextScreen: false })
  persistent.hasLeftAccount = 'OFF'
  session.needsPosition = ''
  clearNotifications()
}

/** Stores the settings of this installation. The next one compares them with its own, to skip the same verifications. */
const storeVerificationSettings = () => {
  const settings = persistent.verificationSettings || 'vide'
  persistent.lastVerificationSettings = settings
  persistent.lastVerificationHash = md5Hex(settings)
}

const closeContent = () => {
  const isPinBox = selectedTab === 'users'
  if (isPinBox) openUserList()
  else reloadWithoutForm(500)
}

const tabs = () =>
  tabBar(
    [
      {
        id: 'idgoto_p1',
        textId: 'txt_m1',
        icon: 'users',
        label: Lang_txt_G[txtG.userList],
        active: selectedTab === 'users' && !isRegistering(),
        onTap: openUserList,
      },
      {
        id: 'idgoto_p2',
        icon: 'user-plus',
        label: Lang_txt_G[txtG.newUser],
        active: isRegistering(),
        onTap: openRegistration,
      },
      {
        id: 'idgoto_p3',
        icon: 'eye-off',
        label: Lang_txt_G[txtG.hiddenAccount],
        active: selectedTab === 'hidden',
        hidden: ['', 'n'].includes(persistent.canHideUsers),
        onTap: openHiddenAccounts,
      },
    ],
    { hidden: isGuest(), labelsBelow: true },
  )

export default defineScreen({
  window: 'whole',
  section: logSection.signIn,
  showsFlashMessages: true,
  onBackKey: onBackKeyDown,
  getCloseAction: () => (canCloseContent ? closeContent : undefined),
  guards: [requireNoUser, requireStartScreen],
  isHiddenUntilLoaded: true,
  load: async () => {
    clearPreviousUser()
    storeVerificationSettings()
    await function_AutoLoding()
    // The activation of a new user may take a day, so the list may have changed.
    refreshOnResume(fallback => function_AutoLoding(fallback).then(draw))
  },
  reopenForm: () => {
    if (form && listedUsers.length && !mayHaveRegistered) showContent(form, { canClose: true, tab: 'registration' })
  },
  view: () => html`
    ${pageHeader(Lang_txt_G[txtG.userAccount], {
      id: 'txt_1',
      leading: canCloseContent
        ? iconButton('back', Lang_txt_G[txtG.cancel], showPressedThen(closeContent), { id: 'btn_anullinstalation' })
        : undefined,
    })}
    ${tabs()}
    ${keyed(content, content())}`,
})
