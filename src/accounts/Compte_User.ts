// The sign-in screen: users select their name in a list, find their hidden account by its PIN, or register.
import { html, nothing } from 'lit-html'
import { keyed } from 'lit-html/directives/keyed.js'
import { isGuest } from '../core/account'
import { goBackInShell } from '../core/back'
import { logSection } from '../core/console'
import { guestFooter } from '../core/guest'
import { restartInstallation } from '../core/installTimeout'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import {
  openScreen,
  pressEffectMs,
  reloadScreen,
  runWhenPressEffectEnds,
  waitUntilScreenCloses,
} from '../core/navigation'
import { refreshOnResume } from '../core/request/refresh'
import { findUnconfirmedChange } from '../core/request/unconfirmedChanges'
import { discardInputAndReload, discardUnsavedInput } from '../core/request/unsavedInput'
import { defineScreen, redrawScreen } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { card, iconButton, pageHeader, row, tabBar, tapHandlerWithPressEffect } from '../core/ui'
import { type DeviceUser, deviceUser, userListCodes } from '../core/wire/deviceUsers'
import { activation } from '../core/wire/enteredAccount'
import { guestRecord } from '../core/wire/install'
import { createHiddenAccountsView, hiddenPinFieldId } from './hiddenAccounts'
import { isPhoneBlocked, type ListedUser, readUsers, requestUsers, type UserListResponse } from './phoneUsers'
import { focusField } from './pinInput'
import { createPinSignInView, pinFieldId } from './pinSignIn'
import { clearPreviousUser, rememberVerifications, requireSignedOut, requireStartScreen } from './previousUser'
import { initRegistrationForm, returnToFirstStep } from './registrationForm'
import { forgetScreensOfLastAccount } from './signInGuards'
import { userCard } from './userCard'
import { storeProfileAndSignIn, storeUserProfile } from './userSignIn'

let listedUsers: ListedUser[] = []
/** Users who have hidden themselves from the list. They can be found by their PIN. */
let hiddenUsers: DeviceUser[] = []

let selectedTab: 'users' | 'registration' | 'hidden' = 'users'

interface Content {
  part: 'users' | 'registration' | 'other'
  view: () => unknown
  /** Leads back to the list of users. Without it, the content has no back arrow. */
  close?: () => void
}

/** What is displayed below the tabs. */
let content: Content = { part: 'other', view: () => nothing }

/** Undefined until the users have loaded, and again after a registration. The next new user needs an empty form. */
let registrationForm: (() => unknown) | undefined
/** The response to a registration may have been lost. The list then shows whether the new user exists. */
const mayHaveRegistered = findUnconfirmedChange() !== undefined

const showContent = (newContent: Content, tab = selectedTab) => {
  if (newContent.part === 'registration') returnToFirstStep()
  content = newContent
  selectedTab = tab
  redrawScreen()
}

/** If the phone has no users yet, the first tab also shows the registration form. */
const isRegistering = () => selectedTab === 'registration' || content.part === 'registration'

const askForPinAndSignIn = (user: DeviceUser) => {
  if (!user.pin) return storeProfileAndSignIn(user)
  // A correct PIN only stores the user's id.
  storeUserProfile(user)
  showContent({ part: 'other', view: createPinSignInView(user), close: openUserList })
  focusField(pinFieldId)
}

const showRegistration = (form: () => unknown) =>
  showContent({ part: 'registration', view: form, close: () => discardInputAndReload(500) }, 'registration')

const openRegistration = () => {
  if (registrationForm) setTimeout(showRegistration, pressEffectMs, registrationForm)
  // The reloaded screen creates an empty form.
  else reloadScreen(pressEffectMs)
}

const openHiddenAccounts = () =>
  setTimeout(() => {
    showContent({ part: 'other', view: createHiddenAccountsView(hiddenUsers, openHiddenAccounts) }, 'hidden')
    focusField(hiddenPinFieldId)
  }, pressEffectMs)

const newUserRow = () => {
  const title = Lang_txt_G[txtG.newUser]
  const onTap = tapHandlerWithPressEffect(openRegistration)
  return card(row({ leading: 'user-plus', title, trailing: nothing, onTap }), { class: 'new_person' })
}

const userList: Content = {
  part: 'users',
  view: () => html`
  <section id="Page_list">
    <div id="ListCompteUser">
      ${listedUsers.map(user =>
        userCard(user, { id: `Connectez_${user.id}`, foundBy: user.foundBy, onTap: () => askForPinAndSignIn(user) }),
      )}
    </div>
    ${isGuest() ? guestFooter() : newUserRow()}
  </section>`,
}

const showAndRefreshUserList = (form: () => unknown) => {
  // On a phone without users, the first tab shows the registration form.
  showContent(listedUsers.length ? userList : { part: 'registration', view: form }, 'users')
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

const loadGuest = () => {
  const { automatic, account } = guestRecord.read(persistent.guestAccount)
  const { user: id, state, pin } = account
  const guest = { ...deviceUser.read(''), id, name: Lang_txt_G[txtG.guest], state, pin }
  const hasAccess = state === activation.active
  if (automatic && hasAccess && !pin) {
    storeProfileAndSignIn(guest)
    return waitUntilScreenCloses()
  }
  listedUsers = [guest]
  content = userList
  // Guests without access have to create an account. The delay lets them read why they have no access.
  if (!hasAccess) setTimeout(restartInstallation, 5000)
}

const createRegistrationForm = ({ requirements }: UserListResponse) =>
  initRegistrationForm({
    requirements,
    // On a phone without users, the first tab also shows the form, but without the phone number and e-mail address.
    showsPhoneAndEmail: () => selectedTab === 'registration',
    replaceFormWithMessage: message => {
      registrationForm = undefined
      showContent({ part: 'other', view: () => message })
    },
  })

const showUsersOrForm = (response: UserListResponse) => {
  // The tab "New user" needs the form, too. A refresh keeps it, because the user may have begun to type.
  registrationForm ??= createRegistrationForm(response)
  if (response.code === userListCodes.noneOnPhone || response.code === userListCodes.noneForContact) {
    listedUsers = []
    content = { part: 'registration', view: registrationForm }
    return
  }
  ;({ listedUsers, hiddenUsers } = readUsers(response))
  // The code may say that there are users with this phone number or e-mail address, although the response lists none. The
  // screen then shows only its tabs.
  const hasUsers = listedUsers.length > 0 || hiddenUsers.length > 0
  if (response.code !== userListCodes.foundForContact || hasUsers) content = userList
}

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
  const isListDisplayed = () => content.part === 'users'
  const response = await requestUsers({ fallback: onFailure, isStillWanted: isListDisplayed })
  // The user may have opened something else since the request was sent.
  if (isListDisplayed()) await processResponse(response)
  redrawScreen()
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
  getCloseAction: () => content.close,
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
      leading: content.close
        ? iconButton('back', Lang_txt_G[txtG.cancel], tapHandlerWithPressEffect(content.close), {
            id: 'btn_anullinstalation',
          })
        : undefined,
    })}
    ${tabs()}
    ${keyed(content.view, content.view())}`,
})

// Exported under the names that the platform's documentation uses.
export {
  askForPinAndSignIn as function_VerificationPIN_Afiche,
  hiddenUsers as AryyLISTCOMPTEHide,
  loadUsers as function_AutoLoding,
}
