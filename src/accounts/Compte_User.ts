// The sign-in screen: users select their name in a list, find their hidden account by its PIN, or register.
import { html, nothing } from 'lit-html'
import { keyed } from 'lit-html/directives/keyed.js'
import { isGuest } from '../core/account'
import { goBackInShell } from '../core/back'
import { logSection } from '../core/console'
import { clearNotifications } from '../core/device/notifications'
import { guestFooter } from '../core/guest'
import { restartInstallation } from '../core/installTimeout'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import {
  openScreen,
  openScreenIfExists,
  pressEffectMs,
  reloadScreen,
  runWhenPressEffectEnds,
  waitUntilScreenCloses,
} from '../core/navigation'
import { logOutUser } from '../core/request/logouts'
import { refreshOnResume } from '../core/request/refresh'
import type { RequestOptions } from '../core/request/requestOptions'
import { sendRequest } from '../core/request/sendRequest'
import { findUnconfirmedChange } from '../core/request/unconfirmedChanges'
import { discardInputAndReload, discardUnsavedInput } from '../core/request/unsavedInput'
import { defineScreen, type Guard, redrawScreen } from '../core/screen'
import { persistent, session } from '../core/storage/stores'
import { card, iconButton, pageHeader, row, tabBar, tapHandlerWithPressEffect } from '../core/ui'
import { type DeviceUser, deviceUser, listPhoneUsersRequest, userListCodes } from '../core/wire/deviceUsers'
import { activation } from '../core/wire/enteredAccount'
import { md5Hex } from '../core/wire/envelope'
import { guestRecord } from '../core/wire/install'
import { toScreenName } from '../core/wire/knownScreens'
import type { ResponseOf } from '../core/wire/verb'
import { forgetScreensOfLastAccount } from './forgetScreensOfLastAccount'
import { createHiddenAccountsView, hiddenPinFieldId } from './hiddenAccounts'
import { focusField } from './pinInput'
import { createPinSignInView, pinFieldId } from './pinSignIn'
import { initRegistrationForm, returnToFirstStep } from './registrationForm'
import { userCard } from './userCard'
import { detailsOfThisPhone, storeProfileAndSignIn, storeUserProfile } from './userSignIn'

type UserListResponse = ResponseOf<typeof listPhoneUsersRequest>

interface ListedUser {
  user: DeviceUser
  foundBy?: 'mail' | 'telephone'
}

let listedUsers: ListedUser[] = []
/** Users who have hidden themselves from the list. They can be found by their PIN. */
let hiddenUsers: DeviceUser[] = []

/** Renders the content below the tabs. */
type Content = () => unknown
type Tab = 'users' | 'registration' | 'hidden'

let selectedTab: Tab = 'users'
let content: Content = () => nothing
/** Leads from the content back to the list of users. Undefined if the content has no back arrow. */
let closeContent: (() => void) | undefined
/** Undefined until the users have loaded, and again after a registration. The next new user needs an empty form. */
let registrationForm: Content | undefined
/** The response to a registration may have been lost. The list then shows whether the new user exists. */
const mayHaveRegistered = findUnconfirmedChange() !== undefined

const showContent = (newContent: Content, { tab = selectedTab, close }: { tab?: Tab; close?: () => void } = {}) => {
  if (newContent === registrationForm) returnToFirstStep()
  content = newContent
  selectedTab = tab
  closeContent = close
  redrawScreen()
}

/** If the phone has no users yet, the first tab also shows the registration form. */
const isRegistering = () => selectedTab === 'registration' || content === registrationForm

// ---- The tabs ----

const askForPinAndSignIn = (user: DeviceUser) => {
  if (!user.pin) return storeProfileAndSignIn(user)
  // A correct PIN only stores the user's id.
  storeUserProfile(user)
  showContent(createPinSignInView(user), { close: openUserList })
  focusField(pinFieldId)
}

const showRegistration = (form: Content) =>
  showContent(form, { tab: 'registration', close: () => discardInputAndReload(500) })

const openRegistration = () => {
  if (registrationForm) setTimeout(showRegistration, pressEffectMs, registrationForm)
  // The reloaded screen creates an empty form.
  else reloadScreen(pressEffectMs)
}

const openHiddenAccounts = () =>
  setTimeout(() => {
    showContent(createHiddenAccountsView(hiddenUsers, openHiddenAccounts), { tab: 'hidden' })
    focusField(hiddenPinFieldId)
  }, pressEffectMs)

const newUserRow = () => {
  const title = Lang_txt_G[txtG.newUser]
  const onTap = tapHandlerWithPressEffect(openRegistration)
  return card(row({ leading: 'user-plus', title, trailing: nothing, onTap }), { class: 'new_person' })
}

const userList = () => html`
  <section id="Page_list">
    <div id="ListCompteUser">
      ${listedUsers.map(({ user, foundBy }) =>
        userCard(user, { id: `Connectez_${user.id}`, foundBy, onTap: () => askForPinAndSignIn(user) }),
      )}
    </div>
    ${isGuest() ? guestFooter() : newUserRow()}
  </section>`

const showAndRefreshUserList = (form: Content) => {
  // On a phone without users, the first tab shows the registration form.
  showContent(listedUsers.length ? userList : form, { tab: 'users' })
  const ignoreFailure = () => {}
  void refreshUsers(ignoreFailure)
}

/** Reloads the screen to update the list, unless that would clear what the user has typed in the registration form. */
const openUserList = () => {
  const hasTyped = Boolean(document.getElementById('AllPage')?.dataset.written)
  if (registrationForm && hasTyped) {
    setTimeout(showAndRefreshUserList, pressEffectMs, registrationForm)
  } else {
    // Stored input would make the reloaded screen open the registration form.
    discardUnsavedInput()
    runWhenPressEffectEnds(reloadScreen)
  }
}

// ---- Loading the users ----

const loadGuest = () => {
  const { automatic, account } = guestRecord.read(persistent.guestAccount)
  const { user: id, state, pin } = account
  const guest = { ...deviceUser.read(''), id, name: Lang_txt_G[txtG.guest], state, pin }
  const hasAccess = state === activation.active
  if (automatic && hasAccess && !pin) {
    storeProfileAndSignIn(guest)
    return waitUntilScreenCloses()
  }
  listedUsers = [{ user: guest }]
  content = userList
  // Guests without access have to create an account. The delay lets them read why they have no access.
  if (!hasAccess) setTimeout(restartInstallation, 5000)
}

const noUserCodes: string[] = [userListCodes.noneOnPhone, userListCodes.noneForContact]

/** The field is "n" for phones that aren't blocked, and empty in error responses. */
const isPhoneBlocked = ({ phoneBlocked }: UserListResponse) => !['', 'n'].includes(phoneBlocked)

const isHidden = ({ user }: ListedUser) => user.hidden && persistent.canHideUsers === 'y'

const showUsers = (response: UserListResponse) => {
  const users: ListedUser[] = [
    ...response.usersWithMail.map(user => ({ user, foundBy: 'mail' as const })),
    ...response.usersWithNumber.map(user => ({ user, foundBy: 'telephone' as const })),
    ...response.usersOnPhone.map(user => ({ user })),
  ]
  hiddenUsers = users.filter(isHidden).map(({ user }) => user)
  listedUsers = users.filter(listed => !isHidden(listed))
  // The code may say that there are users with this phone number or e-mail address, although the response lists none. The
  // screen then shows only its tabs.
  const mustOmitList = response.code === userListCodes.foundForContact && users.length === 0
  if (!mustOmitList) content = userList
}

const createRegistrationForm = ({ requirements }: UserListResponse) =>
  initRegistrationForm({
    requirements,
    // On a phone without users, the first tab also shows the form, but without the phone number and e-mail address.
    showsPhoneAndEmail: () => selectedTab === 'registration',
    replaceFormWithMessage: message => {
      registrationForm = undefined
      showContent(message)
    },
  })

const showUsersOrForm = (response: UserListResponse) => {
  // The tab "New user" needs the form, too. A refresh keeps it, because the user may have begun to type.
  registrationForm ??= createRegistrationForm(response)
  if (noUserCodes.includes(response.code)) {
    listedUsers = []
    content = registrationForm
  } else {
    showUsers(response)
  }
}

const isCompleteResponse = (response: UserListResponse) => {
  // A blocked phone and a guest don't need the list of users, so any code will do.
  if (isPhoneBlocked(response) || isGuest()) return true
  return Object.values<string>(userListCodes).includes(response.code)
}

const requestUsers = (options?: Pick<RequestOptions, 'fallback' | 'isStillWanted'>) =>
  sendRequest(listPhoneUsersRequest, detailsOfThisPhone, { codes: isCompleteResponse, ...options })

const processResponse = (response: UserListResponse) => {
  if (isPhoneBlocked(response)) {
    openScreen('PageEvents_BlackListIMIE', { delayMs: 100 })
    return waitUntilScreenCloses()
  }
  if (isGuest()) return loadGuest()
  showUsersOrForm(response)
}

const loadUsers = async () => processResponse(await requestUsers())

const refreshUsers = async (onFailure: () => void) => {
  const isListDisplayed = () => content === userList
  const response = await requestUsers({ fallback: onFailure, isStillWanted: isListDisplayed })
  // The user may have opened something else since the request was sent.
  if (isListDisplayed()) await processResponse(response)
  redrawScreen()
}

// ---- Opening the screen ----

const requireSignedOut: Guard = () => {
  if (!persistent.userId) return true
  rememberVerifications()
  // This token is usually accepted when the list of users arrives, but the list isn't requested here.
  persistent.appChangeToken = persistent.appChangeTokenPending
  openScreen('Compte_UserLogin', { delayMs: 100 })
  return false
}

const requireStartScreen: Guard = name => {
  if (toScreenName(persistent.startScreen) === name) return true
  if (!openScreenIfExists(persistent.startScreen)) openScreen('index', { delayMs: 100 })
  return false
}

/** The previous user may have left without logging out. */
const clearPreviousUser = () => {
  // Without a previous user, this message is about a refused registration.
  const hasRegistrationFailed = persistent.flashMessage === 'failed' && !persistent.dataOwner
  logOutUser({ opensNextScreen: false })
  if (hasRegistrationFailed) persistent.flashMessage = 'failed'
  // Let the next user's default account open automatically.
  persistent.hasLeftAccount = 'OFF'
  session.needsPosition = ''
  clearNotifications()
}

/** Lets the next installation skip the verifications that haven't changed, such as that of the phone number. */
const rememberVerifications = () => {
  // "vide" if nothing had to be verified. An empty string would mean that no installation was finished.
  const settings = persistent.verificationSettings || 'vide'
  // The next installation first compares this hash. If it's unchanged, all completed verifications are skipped.
  persistent.lastVerificationHash = md5Hex(settings)
  // Otherwise, these settings show which verifications have changed and must be repeated.
  persistent.lastVerificationSettings = settings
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
        // The setting is "n" or missing if users can't hide themselves.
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
  onBackKey: goBackInShell,
  getCloseAction: () => closeContent,
  guards: [forgetScreensOfLastAccount, requireSignedOut, requireStartScreen],
  isHiddenUntilLoaded: true,
  load: async () => {
    clearPreviousUser()
    rememberVerifications()
    await loadUsers()
    // The servers may take a day to activate a new user. Refresh the list when the app returns to the foreground.
    refreshOnResume(refreshUsers)
  },
  reopenForm: () => {
    // On a phone without users, the screen already shows the form.
    if (registrationForm && !isRegistering() && !mayHaveRegistered) showRegistration(registrationForm)
  },
  view: () => html`
    ${pageHeader(Lang_txt_G[txtG.userAccount], {
      id: 'txt_1',
      leading: closeContent
        ? iconButton('back', Lang_txt_G[txtG.cancel], tapHandlerWithPressEffect(closeContent), {
            id: 'btn_anullinstalation',
          })
        : undefined,
    })}
    ${tabs()}
    ${keyed(content, content())}`,
})

// Exported under the names that the platform's documentation uses.
export {
  askForPinAndSignIn as function_VerificationPIN_Afiche,
  hiddenUsers as AryyLISTCOMPTEHide,
  loadUsers as function_AutoLoding,
}
