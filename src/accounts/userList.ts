// The sign-in screen: users select their name in a list and enter their PIN (`userSignIn.ts`), register (`registration.ts`), or find
// their hidden account by its PIN (`hiddenUsers.ts`).
import { html, nothing, type TemplateResult } from 'lit-html'
import { keyed } from 'lit-html/directives/keyed.js'
import { isGuest } from '../core/account/currentAccount'
import { guestFooter } from '../core/account/guest'
import { logOutUser } from '../core/account/signInState'
import { goBackInShell } from '../core/back'
import { logSection } from '../core/console'
import { clearNotifications } from '../core/device/notifications'
import type { Guard } from '../core/guards'
import { recordInstallation, restartInstallation } from '../core/installSteps'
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
import { sendRequest } from '../core/request/sendRequest'
import { findUnconfirmedChange } from '../core/request/unconfirmedChanges'
import { discardInputAndReload, discardUnsavedInput } from '../core/request/unsavedInput'
import { defineScreen, redrawScreen } from '../core/screen'
import { forgetScreenOfLastAccount } from '../core/storage/resets'
import { persistent, session } from '../core/storage/stores'
import { type IconName, iconButton, pageHeader, tabBar, tapHandlerWithPressEffect } from '../core/ui'
import { type DeviceUser, deviceUser, listPhoneUsersRequest, userListCodes } from '../core/wire/deviceUsers'
import { activation } from '../core/wire/enteredAccount'
import { guestRecord } from '../core/wire/install'
import { toScreenName } from '../core/wire/knownScreens'
import type { ResponseOf } from '../core/wire/verb'
import { createHiddenUsersView, hiddenPinFieldId } from './hiddenUsers'
import { initRegistrationForm, registrationForm, returnToFirstStep } from './registration'
import { newUserCard, userCard } from './userCard'
import {
  createPinSignInView,
  detailsOfThisPhone,
  focusField,
  pinFieldId,
  storeProfileAndSignIn,
  storeUserProfile,
} from './userSignIn'

/** What is displayed below the tabs. */
interface Page {
  /** The highlighted tab. */
  tab: 'users' | 'registration' | 'hidden'
  view: () => unknown
  /** Leads back to the list of users. Without it, the page has no back arrow. */
  close?: () => void
}

/** Until the users are loaded, only the tabs are displayed. */
let page: Page = { tab: 'users', view: () => nothing }

const showPage = (newPage: Page) => {
  // If the registration form is displayed again, it begins with its first step.
  returnToFirstStep()
  page = newPage
  redrawScreen()
}

// ---- Before the list opens ----

const requireSignedOut: Guard = () => {
  if (!persistent.userId) return true
  // The user stays signed in after a repeated installation.
  recordInstallation()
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
  logOutUser({ opensNextScreen: false })
  // Let the next user's default account open automatically.
  persistent.hasLeftAccount = false
  session.needsPosition = false
  clearNotifications()
}

// ---- Loading the users of this phone, whom the servers list, or the guest ----

type ListedUser = DeviceUser & { foundBy?: 'mail' | 'telephone' }

let listedUsers: ListedUser[] = []
/** Users who have hidden themselves from the list. They can be found by their PIN. */
let hiddenUsers: DeviceUser[] = []

const loadUsers = async () => {
  const response = await sendRequest(listPhoneUsersRequest, detailsOfThisPhone, {
    // A blocked phone and a guest don't need the list of users, so any code will do.
    codes: ({ code, isPhoneBlocked = false }) =>
      isPhoneBlocked || isGuest() || Object.values<string>(userListCodes).includes(code),
  })
  initRegistrationForm({ requirements: response.requirements, replaceFormWithMessage })
  await listUsersOrLeave(response)
}

/** Returns a promise that never resolves if another screen is opening. */
const listUsersOrLeave = (response: ResponseOf<typeof listPhoneUsersRequest>) => {
  if (response.isPhoneBlocked) {
    openScreen('PageEvents_BlackListIMIE', { delayMs: 100 })
    return waitUntilScreenCloses()
  }
  if (isGuest()) return listOrSignInGuest()
  if (response.code === userListCodes.noneOnPhone || response.code === userListCodes.noneForContact) {
    listedUsers = []
    hiddenUsers = []
    page = firstUserPage
    return
  }
  const users: ListedUser[] = [
    ...response.usersWithMail.map(user => ({ ...user, foundBy: 'mail' as const })),
    ...response.usersWithNumber.map(user => ({ ...user, foundBy: 'telephone' as const })),
    ...response.usersOnPhone,
  ]
  const isHidden = (user: DeviceUser) => user.hidden && persistent.canHideUsers
  listedUsers = users.filter(user => !isHidden(user))
  hiddenUsers = users.filter(isHidden)
  // The code may say that there are users with this phone number or e-mail address, although the response lists none. The page
  // then stays as it is. When the screen opens, this is only the tabs.
  const isUnclear = response.code === userListCodes.foundForContact && !users.length
  if (!isUnclear) page = userListPage
}

const listOrSignInGuest = () => {
  const { automatic, account } = guestRecord.read(persistent.guestAccount)
  const { user: id, state, pin } = account
  const guest = { ...deviceUser.read(''), id, name: Lang_txt_G[txtG.guest], state, pin }
  if (automatic && state === activation.active && !pin) {
    storeProfileAndSignIn(guest)
    return waitUntilScreenCloses()
  }
  listedUsers = [guest]
  page = userListPage
  // Guests without access have to create an account. The delay lets them read why they have no access.
  if (state !== activation.active) setTimeout(restartInstallation, 5000)
}

// ---- The list of users ----

const userListPage: Page = {
  tab: 'users',
  view: () => html`
  <section id="Page_list">
    <div id="ListCompteUser">
      ${listedUsers.map(user =>
        userCard(user, { id: `Connectez_${user.id}`, foundBy: user.foundBy, onTap: () => selectUser(user) }),
      )}
    </div>
    ${isGuest() ? guestFooter() : newUserCard(openRegistration)}
  </section>`,
}

const selectUser = (user: DeviceUser) => {
  if (!user.pin) return storeProfileAndSignIn(user)
  // Stored before the PIN is checked, because a correct PIN only stores the user's id.
  storeUserProfile(user)
  showPage({ tab: 'users', view: createPinSignInView(user), close: returnToList })
  focusField(pinFieldId)
}

const returnToList = () => {
  // Stored input would make the reloaded screen open the registration form.
  discardUnsavedInput()
  runWhenPressEffectEnds(reloadScreen)
}

// ---- New users ----

/** After a registration, only a reload creates an empty form for the next new user. */
let hasRegistered = false

/** The view of the next two pages. It's the same for both, so that lit-html keeps the fields if one page replaces the other. */
const registrationView = () => registrationForm({ showsPhoneAndEmail: page === newUserPage })

/** Takes the place of the list if the phone has no users yet. */
const firstUserPage: Page = { tab: 'registration', view: registrationView }

const newUserPage: Page = {
  tab: 'registration',
  view: registrationView,
  close: () => discardInputAndReload(500),
}

const openRegistration = () => {
  if (hasRegistered) reloadScreen(pressEffectMs)
  else setTimeout(showPage, pressEffectMs, newUserPage)
}

/** Called when a user has registered who can't sign in yet. */
const replaceFormWithMessage = (message: TemplateResult) => {
  hasRegistered = true
  showPage({ tab: page === newUserPage ? 'registration' : 'users', view: () => message })
}

// ---- Hidden users ----

const openHiddenUsers = () => {
  setTimeout(() => {
    showPage({ tab: 'hidden', view: createHiddenUsersView(hiddenUsers, openHiddenUsers) })
    focusField(hiddenPinFieldId)
  }, pressEffectMs)
}

// ---- The screen ----

const tabs = () => {
  const tab = (name: Page['tab'], icon: IconName, onTap: () => void) => ({ icon, onTap, active: name === page.tab })
  return tabBar(
    [
      { ...tab('users', 'users', returnToList), label: Lang_txt_G[txtG.userList], id: 'idgoto_p1', textId: 'txt_m1' },
      { ...tab('registration', 'user-plus', openRegistration), label: Lang_txt_G[txtG.newUser], id: 'idgoto_p2' },
      {
        ...tab('hidden', 'eye-off', openHiddenUsers),
        label: Lang_txt_G[txtG.hiddenAccount],
        id: 'idgoto_p3',
        hidden: !persistent.canHideUsers,
      },
    ],
    { hidden: isGuest(), labelsBelow: true },
  )
}

const backArrow = (close: () => void) =>
  iconButton('back', Lang_txt_G[txtG.cancel], tapHandlerWithPressEffect(close), { id: 'btn_anullinstalation' })

/** The response to a registration may have been lost. The list then shows whether the new user exists. */
const mayHaveRegistered = findUnconfirmedChange() !== undefined

export default defineScreen({
  window: 'whole',
  section: logSection.signIn,
  showsFlashMessages: true,
  onBackKey: goBackInShell,
  prepare: forgetScreenOfLastAccount,
  guards: [requireSignedOut, requireStartScreen],
  isHiddenUntilLoaded: true,
  load: async () => {
    clearPreviousUser()
    recordInstallation()
    await loadUsers()
  },
  beforeRestoringInput: () => {
    // On a phone without users, the screen already shows the form.
    if (!isGuest() && page.tab !== 'registration' && !mayHaveRegistered) showPage(newUserPage)
  },
  view: () => html`
    ${pageHeader(Lang_txt_G[txtG.userAccount], { id: 'txt_1', leading: page.close && backArrow(page.close) })}
    ${tabs()}
    ${keyed(page.view, page.view())}`,
})

// Exported under the names that the platform's documentation uses.
export {
  hiddenUsers as AryyLISTCOMPTEHide,
  loadUsers as function_AutoLoding,
  selectUser as function_VerificationPIN_Afiche,
}
