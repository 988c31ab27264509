// The sign-in screen: users select their name in a list and enter their PIN (`userSignIn.ts`), register (`registration.ts`), or find
// their hidden account by its PIN (`hiddenUsers.ts`).
import { html, nothing } from 'lit-html'
import { keyed } from 'lit-html/directives/keyed.js'
import './accounts.css'
import { isGuest } from '../core/account/currentAccount'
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
  runWhenPressEffectEnds,
  waitUntilScreenCloses,
} from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { deleteUnsavedInput, discardInputAndReload } from '../core/request/unsavedInput'
import { defineScreen, redrawScreen } from '../core/screen'
import { persistent, session } from '../core/storage/stores'
import { iconButton, pageHeader, tabBar, tapHandlerWithPressEffect } from '../core/ui'
import { type DeviceUser, deviceUser, listPhoneUsersRequest, userListCodes } from '../core/wire/deviceUsers'
import { activation } from '../core/wire/enteredAccount'
import { guestRecord } from '../core/wire/install'
import { toScreenName } from '../core/wire/knownScreens'
import { createHiddenUsersView } from './hiddenUsers'
import { registrationForm } from './registration'
import { detailsOfThisPhone, focusCodeField, pinSignIn, signIn } from './userSignIn'
import { type ListedUser, userCard } from './userViews'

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

// ---- What the screen displays ----

interface Page {
  /** The highlighted tab. */
  tab: 'users' | 'registration' | 'hidden'
  /** What is displayed below the tabs. */
  view: () => unknown
  /** Whether there is an arrow that leads back to the list of users. */
  hasBackArrow?: true
}

/** Until the users are loaded, only the tabs are displayed. */
let page: Page = { tab: 'users', view: () => nothing }
/** Users who have hidden themselves from the list. They can be found by their PIN. */
let hiddenUsers: DeviceUser[] = []
/** The personal data that the servers require of a new user. */
let requirements: Parameters<typeof registrationForm>[0]

const showPage = (newPage: Page) => {
  page = newPage
  redrawScreen()
  focusCodeField()
}

// ---- Which page the screen opens with ----

/** Returns undefined if another screen opens instead. */
const loadUsers = async (): Promise<Page | undefined> => {
  const response = await sendRequest(listPhoneUsersRequest, detailsOfThisPhone, {
    // A blocked phone and a guest don't need the list of users, so any code will do.
    codes: ({ code, isPhoneBlocked = false }) =>
      isPhoneBlocked || isGuest() || Object.values<string>(userListCodes).includes(code),
  })
  if (response.isPhoneBlocked) {
    openScreen('PageEvents_BlackListIMIE', { delayMs: 100 })
    return undefined
  }
  if (isGuest()) return signInOrListGuest()

  requirements = response.requirements
  const hasNoUsers = response.code === userListCodes.noneOnPhone || response.code === userListCodes.noneForContact
  if (hasNoUsers) return registrationPage
  const users: ListedUser[] = [
    ...response.usersWithMail.map(user => ({ ...user, foundBy: 'mail' as const })),
    ...response.usersWithNumber.map(user => ({ ...user, foundBy: 'telephone' as const })),
    ...response.usersOnPhone,
  ]
  const isHidden = (user: DeviceUser) => user.hidden && persistent.canHideUsers
  hiddenUsers = users.filter(isHidden)
  return userListPage(users.filter(user => !isHidden(user)))
}

const signInOrListGuest = (): Page | undefined => {
  const { automatic, account } = guestRecord.read(persistent.guestAccount)
  const { user: id, state, pin } = account
  const guest = { ...deviceUser.read(''), id, name: Lang_txt_G[txtG.guest], state, pin }
  if (automatic && state === activation.active) {
    signIn(guest)
    return undefined
  }
  if (state !== activation.active) setTimeout(restartInstallation, 5000)
  return userListPage([guest])
}

// ---- The pages ----

const userListPage = (users: ListedUser[]): Page => ({
  tab: 'users',
  view: () => html`
  <section id="Page_list">
    <div id="ListCompteUser">
      ${users.map(user => userCard(`Connectez_${user.id}`, user, () => selectUser(user)))}
    </div>
  </section>`,
})

const selectUser = (user: DeviceUser) => {
  if (!user.pin) return signIn(user)
  showPage({ tab: 'users', view: () => pinSignIn(user), hasBackArrow: true })
}

/** Takes the place of the list if the phone has no users yet. */
const registrationPage: Page = { tab: 'registration', view: () => registrationForm(requirements) }

// ---- The screen ----

const tabs = () =>
  tabBar(
    [
      {
        id: 'idgoto_p1',
        textId: 'txt_m1',
        icon: 'users',
        label: Lang_txt_G[txtG.userList],
        active: page.tab === 'users',
        onTap: () => discardInputAndReload(pressEffectMs),
      },
      {
        id: 'idgoto_p2',
        icon: 'user-plus',
        label: Lang_txt_G[txtG.newUser],
        active: page.tab === 'registration',
        onTap: () => runWhenPressEffectEnds(() => showPage({ ...registrationPage, hasBackArrow: true })),
      },
      {
        id: 'idgoto_p3',
        icon: 'eye-off',
        label: Lang_txt_G[txtG.hiddenAccount],
        active: page.tab === 'hidden',
        onTap: () =>
          runWhenPressEffectEnds(() => showPage({ tab: 'hidden', view: createHiddenUsersView(hiddenUsers) })),
        hidden: !persistent.canHideUsers,
      },
    ],
    { hidden: isGuest(), labelsBelow: true },
  )

const backArrow = () =>
  iconButton(
    'back',
    Lang_txt_G[txtG.cancel],
    tapHandlerWithPressEffect(() => discardInputAndReload(500)),
    { id: 'btn_anullinstalation' },
  )

export default defineScreen({
  window: 'whole',
  section: logSection.signIn,
  showsUnconfirmedChange: true,
  onBackKey: () => {
    // Somebody else may register next.
    deleteUnsavedInput()
    goBackInShell()
  },
  prepare: () => {
    // The next account opens on its start screen.
    session.contentScreen = ''
  },
  guards: [requireSignedOut, requireStartScreen],
  isHiddenUntilLoaded: true,
  load: async () => {
    clearNotifications()
    recordInstallation()
    // This screen stays hidden if another one opens instead.
    page = (await loadUsers()) ?? (await waitUntilScreenCloses())
  },
  view: () => html`
    ${pageHeader(Lang_txt_G[txtG.userAccount], { id: 'txt_1', leading: page.hasBackArrow && backArrow() })}
    ${tabs()}
    ${keyed(page.view, page.view())}`,
})

// Exported under the names that the platform's documentation uses.
export {
  hiddenUsers as AryyLISTCOMPTEHide,
  loadUsers as function_AutoLoding,
  selectUser as function_VerificationPIN_Afiche,
}
