// The sign-in screen: users select their name in a list, find their hidden account by its PIN, or register.
import { html, nothing } from 'lit-html'
import { keyed } from 'lit-html/directives/keyed.js'
import { isGuest } from '../core/account/currentAccount'
import { guestFooter } from '../core/account/guest'
import { goBackInShell } from '../core/back'
import { logSection } from '../core/console'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { pressEffectMs, reloadScreen, runWhenPressEffectEnds, waitUntilScreenCloses } from '../core/navigation'
import { refreshOnResume } from '../core/request/refresh'
import { findUnconfirmedChange } from '../core/request/unconfirmedChanges'
import { discardInputAndReload, discardUnsavedInput } from '../core/request/unsavedInput'
import { defineScreen, redrawScreen } from '../core/screen'
import { iconButton, pageHeader, tapHandlerWithPressEffect } from '../core/ui'
import type { DeviceUser } from '../core/wire/deviceUsers'
import { createHiddenAccountsView, hiddenPinFieldId } from './hiddenAccounts'
import { hiddenUsers, listedUsers, requestUsers, type UserListResponse, updateUsers } from './phoneUsers'
import { focusField } from './pinInput'
import { createPinSignInView, pinFieldId } from './pinSignIn'
import { clearPreviousUser, rememberVerifications, requireSignedOut, requireStartScreen } from './previousUser'
import { initRegistrationForm, registrationForm, returnToFirstStep } from './registrationForm'
import { forgetScreensOfLastAccount } from './signInGuards'
import { newUserCard, userCard } from './userCard'
import { storeProfileAndSignIn, storeUserProfile } from './userSignIn'
import { type UserTab, userTabs } from './userTabs'

/** What is displayed below the tabs. */
interface Page {
  /** The highlighted tab. */
  tab: UserTab
  view: () => unknown
  /** Leads back to the list of users. Without it, the page has no back arrow. */
  close?: () => void
}

const newUserPage: Page = {
  tab: 'registration',
  view: registrationForm,
  close: () => discardInputAndReload(500),
}
/** Takes the place of the list if the phone has no users yet. */
const firstUserPage: Page = { tab: 'registration', view: registrationForm }

let page: Page = { tab: 'users', view: () => nothing }

const showPage = (newPage: Page) => {
  // If the registration form is displayed again, it begins with its first step.
  returnToFirstStep()
  page = newPage
  redrawScreen()
}

// ---- The list of users ----

const userList: Page = {
  tab: 'users',
  view: () => html`
  <section id="Page_list">
    <div id="ListCompteUser">
      ${listedUsers.map(user =>
        userCard(user, { id: `Connectez_${user.id}`, foundBy: user.foundBy, onTap: () => askForPinAndSignIn(user) }),
      )}
    </div>
    ${isGuest() ? guestFooter() : newUserCard(openTab.registration)}
  </section>`,
}

const askForPinAndSignIn = (user: DeviceUser) => {
  if (!user.pin) return storeProfileAndSignIn(user)
  // A correct PIN only stores the user's id.
  storeUserProfile(user)
  showPage({ tab: 'users', view: createPinSignInView(user), close: openTab.users })
  focusField(pinFieldId)
}

// ---- The tabs ----

/** After a registration, only a reload creates an empty form for the next new user. */
let hasRegistered = false

const openTab: Record<UserTab, () => void> = {
  users: () => {
    const hasTyped = Boolean(document.getElementById('AllPage')?.dataset.written)
    // Reloading the screen updates the list, but would clear what the user has typed in the registration form.
    if (hasTyped && !hasRegistered) {
      setTimeout(() => {
        showPage(listedUsers.length ? userList : firstUserPage)
        const ignoreFailure = () => {}
        void refreshUsers(ignoreFailure)
      }, pressEffectMs)
      return
    }
    // Stored input would make the reloaded screen open the registration form.
    discardUnsavedInput()
    runWhenPressEffectEnds(reloadScreen)
  },
  registration: () => {
    if (hasRegistered) reloadScreen(pressEffectMs)
    else setTimeout(showPage, pressEffectMs, newUserPage)
  },
  hidden: () =>
    setTimeout(() => {
      showPage({ tab: 'hidden', view: createHiddenAccountsView(hiddenUsers, openTab.hidden) })
      focusField(hiddenPinFieldId)
    }, pressEffectMs),
}

// ---- Loading the users ----

const showUsers = (response: UserListResponse) => {
  const result = updateUsers(response)
  if (result === 'leaving') return waitUntilScreenCloses()
  if (result === 'found') page = userList
  if (result === 'none') page = firstUserPage
  // If it's unclear whether there are users, the page stays as it is. When the screen opens, this is only the tabs.
}

const loadUsers = async () => {
  const response = await requestUsers()
  initRegistrationForm({
    requirements: response.requirements,
    showsPhoneAndEmail: () => page === newUserPage,
    replaceFormWithMessage: message => {
      hasRegistered = true
      showPage({ tab: page === newUserPage ? 'registration' : 'users', view: () => message })
    },
  })
  await showUsers(response)
}

const refreshUsers = async (onFailure: () => void) => {
  const isListDisplayed = () => page === userList
  const response = await requestUsers({ fallback: onFailure, isStillWanted: isListDisplayed })
  // The user may have opened something else since the request was sent.
  if (isListDisplayed()) await showUsers(response)
  redrawScreen()
}

/** The response to a registration may have been lost. The list then shows whether the new user exists. */
const mayHaveRegistered = findUnconfirmedChange() !== undefined

export default defineScreen({
  window: 'whole',
  section: logSection.signIn,
  showsFlashMessages: true,
  onBackKey: goBackInShell,
  getCloseAction: () => page.close,
  prepare: forgetScreensOfLastAccount,
  guards: [requireSignedOut, requireStartScreen],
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
    if (!isGuest() && page.tab !== 'registration' && !mayHaveRegistered) showPage(newUserPage)
  },
  view: () => html`
    ${pageHeader(Lang_txt_G[txtG.userAccount], {
      id: 'txt_1',
      leading: page.close
        ? iconButton('back', Lang_txt_G[txtG.cancel], tapHandlerWithPressEffect(page.close), {
            id: 'btn_anullinstalation',
          })
        : undefined,
    })}
    ${userTabs(page.tab, openTab)}
    ${keyed(page.view, page.view())}`,
})

// Exported under the names that the platform's documentation uses.
export { askForPinAndSignIn as function_VerificationPIN_Afiche, loadUsers as function_AutoLoding }
