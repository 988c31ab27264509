// The screen that opens the user's account. The default account opens automatically. Otherwise, users select or create an
// account, join another user's account as staff, or enter the patient area of their practice.
import { html, type TemplateResult } from 'lit-html'
import { goBackInShell } from '../core/back'
import { logSection } from '../core/console'
import { maxRefreshes, refreshIntervalMs } from '../core/constants'
import type { Guard } from '../core/guards'
import { Lang_txt_G } from '../core/langjs'
import { messageForCode } from '../core/langjs/codes'
import * as txtG from '../core/langjs/txtG'
import { setPageVisible } from '../core/loadingOverlay'
import { openScreen, reloadScreen, waitUntilScreenCloses } from '../core/navigation'
import { refreshOnResume } from '../core/request/refresh'
import { findUnconfirmedChange } from '../core/request/unconfirmedChanges'
import { defineScreen, redrawScreen } from '../core/screen'
import { forgetScreensOfLastAccount } from '../core/storage/resets'
import { persistent } from '../core/storage/stores'
import { isUserSignedIn } from '../core/storage/userStorage'
import { pageHeader } from '../core/ui'
import { showMessage } from '../core/ui/popup'
import type { AccountRow } from '../core/wire/accounts'
import { textOrVide } from '../core/wire/codec'
import { toScreenName } from '../core/wire/knownScreens'
import { noInformationCode } from '../core/wire/responseCodes'
import { accountCards } from './accountCards'
import { type AccountChoices, openAccountAfterSignIn, requestSignIn, type SignInResponse } from './accountSignIn'
import { enterSelectedAccount, storeSelectedAccountAndReload } from './enterAccount'
import { createAndOpenAccount, type NewAccount, newAccountForm, restoreKind } from './newAccount'
import { isPatientCodeInUse, stopWaitingForPatientCode } from './patientCode'
import type { Refusal } from './refusals'

let choices: AccountChoices = { accounts: [], isOutdated: false, canCreate: false, canJoinAsStaff: false }

let state:
  | { name: 'choosing' }
  /** The user still sees their accounts, but can't select another one. */
  | { name: 'opening' }
  | { name: 'creating'; form: ReturnType<typeof newAccountForm> }
  | { name: 'refused'; message: TemplateResult } = { name: 'choosing' }

const show = (newState: typeof state) => {
  state = newState
  redrawScreen()
}

// ---- Before the screen opens ----

const requireUser: Guard = () => {
  if (textOrVide.read(persistent.userId)) return true
  persistent.startScreen = 'Compte_User'
  openScreen('Compte_User')
  return false
}

const openHomeOrForgetRefusedAccount: Guard = () => {
  // The servers send "vide" for the account and the role if the user has no accounts.
  if (['', 'vide<_>vide'].includes(persistent.accountAccess)) return true
  const hasOpenedAccount = toScreenName(persistent.startScreen) === 'Home'
  if (!hasOpenedAccount) {
    // The account couldn't be opened, for example because it is suspended. If it stayed stored, the app would keep trying.
    persistent.accountAccess = ''
    return true
  }
  // In a browser, the user may have opened the account in another window. They still have to sign in here.
  if (!isUserSignedIn()) return true
  openScreen('Home', { delayMs: 100 })
  return false
}

// ---- Signing in ----

const readingTimeMs = 7000

/** Shows why the user can't sign in or open an account, and then leaves the screen. */
const showRefusal = ({ message, leave }: Refusal) => {
  // Don't also show a stored message, such as "The account has changed". The new message explains the reason better.
  persistent.flashMessage = ''
  show({ name: 'refused', message })
  setPageVisible(true)
  setTimeout(leave, readingTimeMs)
}

const showChoices = (newChoices: AccountChoices) => {
  // After the default account has changed, only a reload makes the list current.
  choices = { ...newChoices, isOutdated: choices.isOutdated || newChoices.isOutdated }
  if (!choices.accounts.length && !choices.canCreate)
    showMessage('warning', messageForCode(noInformationCode), { closesOnTap: true })
  show({ name: 'choosing' })
  setPageVisible(true)
}

/** Returns whether an account is opening. */
const openAccountOrShowChoices = async (response: SignInResponse) => {
  state = { name: 'opening' }
  const result = await openAccountAfterSignIn(response)
  if (result.status === 'refused') showRefusal(result.refusal)
  if (result.status === 'choosing') showChoices(result.choices)
  return result.status === 'opening'
}

const signInAndOpenAccount = async () =>
  openAccountOrShowChoices(await requestSignIn({ showBusy: () => setPageVisible(false) }))

// ---- Refreshing the list of accounts, because the servers may activate or close an account at any time ----

/** A refresh may open an account, so the user must only be looking at the list. */
const canRefresh = () => state.name === 'choosing' && choices.accounts.length > 0 && !isPatientCodeInUse()

/** If there is no usable response, calls `onFailure`, and never resolves. */
const refresh = async (onFailure: () => void) => {
  const response = await requestSignIn({ fallback: onFailure, isStillWanted: canRefresh })
  if (canRefresh()) await openAccountOrShowChoices(response)
}

/** Ends when the user begins something else. Then only their return to the app refreshes the list again. */
const scheduleRefresh = (refreshesLeft = maxRefreshes) => {
  if (refreshesLeft === 0) return
  const scheduleNext = () => scheduleRefresh(refreshesLeft - 1)
  setTimeout(() => {
    if (canRefresh()) refresh(scheduleNext).then(scheduleNext)
  }, refreshIntervalMs)
}

// ---- What the user can do ----

const selectAccount = (account: AccountRow) => {
  if (choices.isOutdated) return reloadScreen()
  if (state.name === 'opening') return
  state = { name: 'opening' }
  storeSelectedAccountAndReload(account)
}

const createAccountOrShowRefusal = async (account: NewAccount) => {
  const refusal = await createAndOpenAccount(account)
  if (refusal) showRefusal(refusal)
}

const openForm = () => show({ name: 'creating', form: newAccountForm(createAccountOrShowRefusal) })

const content = () => {
  if (state.name === 'creating') return state.form.view()
  if (state.name === 'refused') return state.message
  return accountCards(choices, {
    onSelect: selectAccount,
    onCreate: openForm,
    onPatientCodeAccepted: patientId =>
      createAccountOrShowRefusal({ name: 'Patient', kind: 'patientdentiste', patientId }),
  })
}

/** Leads back to the accounts. */
const closeFormAction = () => (state.name === 'creating' ? state.form.close : undefined)

/** Read at the start, because the app may forget the unconfirmed change when it has shown the notice about it. */
const mayHaveCreatedAccount = findUnconfirmedChange() !== undefined

export default defineScreen({
  window: 'whole',
  section: logSection.signIn,
  showsFlashMessages: true,
  onBackKey: goBackInShell,
  getCloseAction: closeFormAction,
  prepare: forgetScreensOfLastAccount,
  guards: [requireUser, openHomeOrForgetRefusedAccount],
  isHiddenUntilLoaded: true,
  load: async () => {
    const logoDisplayMs = 500
    await new Promise(resolve => setTimeout(resolve, logoDisplayMs))
    // If an account opens, this screen stays hidden until the account's home screen replaces it.
    if ((await enterSelectedAccount()) || (await signInAndOpenAccount())) return waitUntilScreenCloses()
    scheduleRefresh()
    refreshOnResume(onFailure => {
      // The user may have left the app without finishing the code.
      stopWaitingForPatientCode()
      return refresh(onFailure)
    })
  },
  beforeRestoringInput: typed => {
    restoreKind(typed)
    // If the form may have been sent, show the list, so that the user sees whether the account exists.
    const mustCheckList = mayHaveCreatedAccount && choices.accounts.length > 0
    if (choices.canCreate && !mustCheckList) openForm()
  },
  view: () => html`${pageHeader(Lang_txt_G[txtG.userLogin], { back: closeFormAction() })} ${content()}`,
})

// Exported under the name that the platform's documentation uses.
export { signInAndOpenAccount as function_AutoLoding }
