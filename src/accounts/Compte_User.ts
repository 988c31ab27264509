// The sign-in screen: users select their name in a list, find their hidden account by its PIN, or register.
import { html, nothing } from 'lit-html'
import { keyed } from 'lit-html/directives/keyed.js'
import { isGuest } from '../core/account'
import { goBackInShell } from '../core/back'
import { logSection } from '../core/console'
import { clearNotifications } from '../core/device/notifications'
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
import { clearAccountData, clearInstallation } from '../core/storage/resets'
import { persistent, session } from '../core/storage/stores'
import { card, iconButton, pageHeader, row, tabBar, tapHandlerWithPressEffect } from '../core/ui'
import type { Decoded } from '../core/wire/codec'
import { type DeviceUser, deviceUser, listPhoneUsersRequest, userListCodes } from '../core/wire/deviceUsers'
import { activation } from '../core/wire/enteredAccount'
import { md5Hex } from '../core/wire/envelope'
import { guestRecord } from '../core/wire/install'
import { toScreenName } from '../core/wire/knownScreens'
import type { ResponseOf } from '../core/wire/verb'
import { forgetScreensOfLastAccount } from './forgetScreensOfLastAccount'
import { createHiddenAccountsView, hiddenPinFieldId } from './hiddenAccounts'
import { createPinSignInView, focusField, pinFieldId } from './pinSignIn'
import { type RegistrationForm, registrationForm } from './registrationForm'
import { detailsOfThisPhone, signInWithoutPin, userCard } from './userCard'

type UserListResponse = ResponseOf<typeof listPhoneUsersRequest>

interface ListedUser {
  user: DeviceUser
  /** How the servers found the user. Missing if they found the user by the device. */
  foundBy?: 'mail' | 'telephone'
}

let listedUsers: ListedUser[] = []
/** Users who have hidden themselves from the list. They can be found by their PIN. */
let hiddenUsers: DeviceUser[] = []

/** Renders the content below the tabs. */
type Content = () => unknown

let selectedTab: 'users' | 'registration' | 'hidden' = 'users'
let content: Content = () => nothing
let canCloseContent = false
/** The registration form. Cleared after it is sent, so that the next new user gets an empty form. */
let form: RegistrationForm | undefined
/**
 * Whether a registration may have succeeded although its response was lost. The list then shows whether the new user exists.
 */
const mayHaveRegistered = findUnconfirmedChange() !== undefined

/** Shows new content below the tabs, such as the list of users. `canClose` adds an arrow that closes the content. */
const showContent = (newContent: Content, { canClose = false, tab = selectedTab } = {}) => {
  if (newContent === form) form.returnToFirstStep()
  content = newContent
  canCloseContent = canClose
  selectedTab = tab
  redrawScreen()
}

/** Whether the user is registering. If the phone has no users yet, the first tab also shows the registration form. */
const isRegistering = () => selectedTab === 'registration' || content === form

// ---- The tabs ----

/** Asks for the user's PIN, if they have one, and signs them in. */
const askForPinAndSignIn = (user: DeviceUser) => {
  if (!user.pin) return signInWithoutPin(user)
  showContent(createPinSignInView(user), { canClose: true })
  focusField(pinFieldId)
}

/** Opens the registration form, with the values that the user has already typed. */
const openRegistration = () => {
  const unsentForm = form
  // A sent form can't be used again. The reloaded screen creates an empty one.
  if (!unsentForm) return reloadScreen(pressEffectMs)
  setTimeout(() => showContent(unsentForm, { canClose: true, tab: 'registration' }), pressEffectMs)
}

/** Asks for a PIN, and then lists the hidden users who have this PIN. */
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

const listedUserCard = ({ user, foundBy }: ListedUser) =>
  userCard(user, { id: `Connectez_${user.id}`, foundBy, onTap: () => askForPinAndSignIn(user) })

/**
 * Renders the list of this phone's users, and a row for new users. Guests don't see this row, because they create an account
 * with a button inside the app.
 */
const userList = () => html`
  <section id="Page_list">
    <div id="ListCompteUser">
      ${listedUsers.map(listedUserCard)}
    </div>
    ${isGuest() ? nothing : newUserRow()}
  </section>`

/** Reloads the screen to update the list of users. */
const reloadUserList = () => {
  // Stored input would make the reloaded screen open the registration form.
  discardUnsavedInput()
  runWhenPressEffectEnds(reloadScreen)
}

/** Opens the first tab, which shows the list of users or, on a phone without users, the registration form. */
const showFirstTab = (unsentForm: RegistrationForm) => {
  const hasUsers = listedUsers.length > 0
  showContent(hasUsers ? userList : unsentForm, { tab: 'users' })
}

/** Shows the list of users, and then updates it in the background. */
const showAndRefreshUserList = (unsentForm: RegistrationForm) => {
  showFirstTab(unsentForm)
  const ignoreFailure = () => {}
  void refreshUsers(ignoreFailure)
}

/** Whether the user has typed something on this page. */
const hasTyped = () => Boolean(document.getElementById('AllPage')?.dataset.written)

/** Opens the list of users. Reloads the screen, unless that would clear what the user has typed in the registration form. */
const openUserList = () => {
  if (form && hasTyped()) setTimeout(showAndRefreshUserList, pressEffectMs, form)
  else reloadUserList()
}

// ---- Loading the users ----

/** Deletes the stored data of the installation and the account, and opens the first installation screen. */
const restartInstallation = () => {
  clearInstallation()
  clearAccountData()
  persistent.installScreen = 'Install__ApiInfoBaze'
  openScreen('Install__ApiInfoBaze')
}

type GuestAccount = Decoded<typeof guestRecord>['account']

/** Converts the guest account to a user, so that it can appear in the list of users. */
const guestAsUser = ({ user, state, pin }: GuestAccount): DeviceUser => {
  const emptyUser = deviceUser.read('')
  return { ...emptyUser, id: user, name: Lang_txt_G[txtG.guest], ActiveCompte: state, pin }
}

/** Signs the guest in, and keeps this screen hidden until the next screen opens. */
const signInGuest = (guest: DeviceUser) => {
  signInWithoutPin(guest)
  return waitUntilScreenCloses()
}

/**
 * Restarts the installation after five seconds, so that a guest without access can create an account. The delay lets them read
 * why they have no access.
 */
const restartInstallationAfterReading = () => setTimeout(restartInstallation, 5000)

/** Lists the guest as the only user. */
const listGuest = (guest: DeviceUser) => {
  listedUsers = [{ user: guest }]
  content = userList
  const hasAccess = guest.ActiveCompte === activation.active
  if (!hasAccess) restartInstallationAfterReading()
}

/**
 * Signs the guest in automatically if the servers request it and the guest has access. Otherwise, lists the guest as the only
 * user.
 */
const loadGuest = () => {
  const { automatic, account } = guestRecord.read(persistent.guestAccount)
  const guest = guestAsUser(account)
  const signsInAutomatically = automatic && account.state === activation.active
  return signsInAutomatically ? signInGuest(guest) : listGuest(guest)
}

const noUserCodes: string[] = [userListCodes.noneOnPhone, userListCodes.noneForContact]
const userCodes: string[] = [userListCodes.foundOnPhone, userListCodes.foundForContact]

/**
 * Whether the servers have blocked this phone. The field is "n" for phones that aren't blocked, and empty in error responses.
 */
const isPhoneBlocked = ({ BlackListIMIE }: { BlackListIMIE: string }) => !['', 'n'].includes(BlackListIMIE)

/** Returns all users in the response. The servers find them by e-mail address, phone number or device. */
const foundUsers = (response: UserListResponse): ListedUser[] => [
  ...response.ListCompte_Mail.map(user => ({ user, foundBy: 'mail' as const })),
  ...response.ListCompte_Telephonne.map(user => ({ user, foundBy: 'telephone' as const })),
  ...response.ListCompte_IMIE.map(user => ({ user })),
]

/** Whether the user is hidden from the list. Users can only hide themselves if the servers allow it. */
const isHidden = ({ user }: ListedUser) => user.Login_hide && persistent.canHideUsers === 'y'

/**
 * Whether the response code says that users were found for this phone number or e-mail address, although the response lists
 * none. The screen then shows only its tabs.
 */
const mustOmitList = (response: UserListResponse) =>
  response.code === userListCodes.foundForContact && foundUsers(response).length === 0

/** Lists the users in the response. Users who have hidden themselves only appear on the tab for hidden accounts. */
const showUsers = (response: UserListResponse) => {
  const users = foundUsers(response)
  hiddenUsers = users.filter(isHidden).map(({ user }) => user)
  listedUsers = users.filter(listed => !isHidden(listed))
  if (!mustOmitList(response)) content = userList
}

/** Replaces the registration form with a message, because the new user can't sign in. */
const replaceFormWithMessage = (message: Content) => {
  form = undefined
  showContent(message)
}

/** Creates an empty registration form. */
const createForm = (response: UserListResponse) =>
  registrationForm({
    requirements: response.COMPTEUSERINFOPRINCIPE,
    // On a phone without users, the first tab also shows the form, but without the phone number and e-mail address.
    showsPhoneAndEmail: () => selectedTab === 'registration',
    showMessage: replaceFormWithMessage,
  })

/** Whether the response contains everything that the screen needs. If not, the app retries the request. */
const isCompleteResponse = (response: UserListResponse) => {
  // A blocked phone and a guest don't need the list of users, so any code will do.
  if (isPhoneBlocked(response) || isGuest()) return true
  return [...noUserCodes, ...userCodes].includes(response.code)
}

/** Requests the users of this phone. */
const requestUsers = (options?: Pick<RequestOptions, 'fallback' | 'isStillWanted'>) =>
  sendRequest(listPhoneUsersRequest, detailsOfThisPhone, { codes: isCompleteResponse, ...options })

/** Shows the users in the response, or the registration form if there are none. */
const showUsersOrForm = (response: UserListResponse) => {
  // The tab "New user" always needs the form. A refresh keeps it, because the user may have begun to type.
  form ??= createForm(response)
  if (noUserCodes.includes(response.code)) {
    listedUsers = []
    content = form
  } else {
    showUsers(response)
  }
}

/** Opens the screen for blocked phones. */
const openBlockedPhoneScreen = () => {
  openScreen('PageEvents_BlackListIMIE', { delayMs: 100 })
  return waitUntilScreenCloses()
}

/**
 * Shows the users in the response or, in guest mode, the guest. If another screen opens instead, returns a promise that never
 * resolves.
 */
const processResponse = (response: UserListResponse) => {
  if (isPhoneBlocked(response)) return openBlockedPhoneScreen()
  if (isGuest()) return loadGuest()
  return showUsersOrForm(response)
}

/** Requests the users of this phone, and lists them. If there are none, shows the registration form. */
const loadUsers = async () => processResponse(await requestUsers())

/** Updates the list of users in the background, if it is displayed. Calls `onFailure` if there is no response. */
const refreshUsers = async (onFailure: () => void) => {
  const isListDisplayed = () => content === userList
  const response = await requestUsers({ fallback: onFailure, isStillWanted: isListDisplayed })
  // The user may have opened something else since the request was sent.
  if (isListDisplayed()) await processResponse(response)
  redrawScreen()
}

// ---- Opening the screen ----

/**
 * Makes the pending app-wide change token of the installation the current one. This usually happens when the list of users is
 * received.
 */
const acceptPendingChangeToken = () => {
  persistent.appChangeToken = persistent.appChangeTokenPending
}

/** Opens this screen only if nobody is signed in. Otherwise, opens the user's accounts. */
const requireSignedOut: Guard = () => {
  if (!persistent.userId) return true
  // The change token is usually accepted when the list of users arrives. The list isn't requested here, so accept the token
  // now.
  acceptPendingChangeToken()
  openScreen('Compte_UserLogin', { delayMs: 100 })
  return false
}

/** Opens this screen only if it is stored as the start screen. Otherwise, opens the stored start screen. */
const requireStartScreen: Guard = name => {
  if (toScreenName(persistent.startScreen) === name) return true
  if (!openScreenIfExists(persistent.startScreen)) openScreen('index', { delayMs: 100 })
  return false
}

/** Logs out the previous user, who may have left without logging out. */
const clearPreviousUser = () => {
  logOutUser({ opensNextScreen: false })
  // Let the next user's default account open automatically.
  persistent.hasLeftAccount = 'OFF'
  session.needsPosition = ''
  clearNotifications()
}

/** Stored if nothing had to be verified. An empty string would mean that no installation was finished. */
const noVerifications = 'vide'

/**
 * Stores which verifications, such as that of the phone number, this installation required. The next installation skips those
 * that haven't changed.
 */
const rememberVerifications = () => {
  const settings = persistent.verificationSettings || noVerifications
  // The next installation first compares this hash. If it's unchanged, all completed verifications are skipped.
  persistent.lastVerificationHash = md5Hex(settings)
  // Otherwise, these settings show which verifications have changed and must be repeated.
  persistent.lastVerificationSettings = settings
}

/** Closes the PIN box or the registration form, and returns to the list of users. */
const closeContent = () => {
  const isPinBox = selectedTab === 'users'
  if (isPinBox) openUserList()
  else discardInputAndReload(500)
}

/** Whether users can hide themselves from the list. If they can't, the stored setting is "n" or missing. */
const canUsersHide = () => !['', 'n'].includes(persistent.canHideUsers)

/** Returns the tabs for the list of users, the registration and the hidden users. Guests don't see any tabs. */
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
        hidden: !canUsersHide(),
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
  getCloseAction: () => (canCloseContent ? closeContent : undefined),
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
    if (form && !isRegistering() && !mayHaveRegistered) showContent(form, { canClose: true, tab: 'registration' })
  },
  view: () => html`
    ${pageHeader(Lang_txt_G[txtG.userAccount], {
      id: 'txt_1',
      leading: canCloseContent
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
