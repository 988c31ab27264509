// The screen that opens the user's account. The default account opens automatically. Otherwise, users select or create an
// account, join another user's account as staff, or enter the patient area of their practice.
import { html, type TemplateResult } from 'lit-html'
import { goBackInShell } from '../core/back'
import { logSection } from '../core/console'
import { Lang_txt_G } from '../core/langjs'
import { messageForCode } from '../core/langjs/codes'
import * as txtG from '../core/langjs/txtG'
import { setPageVisible } from '../core/loadingOverlay'
import { reloadScreen, waitUntilScreenCloses } from '../core/navigation'
import { refreshOnResume } from '../core/request/refresh'
import { findUnconfirmedChange } from '../core/request/unconfirmedChanges'
import { defineScreen, redrawScreen } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { pageHeader } from '../core/ui'
import { showMessage } from '../core/ui/popup'
import type { AccountRow } from '../core/wire/accounts'
import { noInformationCode } from '../core/wire/responseCodes'
import { accountCards } from './accountCards'
import { type AccountChoices, readKindGroups } from './accountChoices'
import { requestSignIn, type SignInResponse } from './accountSignIn'
import { openAccountAfterSignIn } from './defaultAccount'
import { createAccount, type NewAccount } from './newAccount'
import { newAccountForm, restoreKind } from './newAccountForm'
import { isPatientCodeBeingChecked } from './patientCode'
import { refreshForAWhile } from './refreshForAWhile'
import type { Refusal } from './refusals'
import { enterSelectedAccount, reloadToEnterAccount } from './selectedAccount'
import { forgetScreensOfLastAccount, requireNoAccount, requireUser } from './signInGuards'

type State =
  /** The user sees their accounts and what else they can choose. Only now, the app refreshes the list. */
  | { name: 'choosing' }
  | { name: 'typingPatientCode' }
  | { name: 'creatingAccount'; form: ReturnType<typeof newAccountForm> }
  /** The account's home screen is about to replace this screen. */
  | { name: 'openingAccount' }
  /** The user reads why they can't sign in or open an account. */
  | { name: 'refused'; message: TemplateResult }

let state: State = { name: 'choosing' }
let choices: AccountChoices = { accounts: [], isOutdated: false, canCreate: false, canJoinAsStaff: false }

const showPage = () => {
  redrawScreen()
  setPageVisible(true)
}

const showRefusal = ({ message, leave }: Refusal) => {
  state = { name: 'refused', message }
  // Don't also show a stored message, such as "The account has changed". The new message explains the reason better.
  persistent.flashMessage = ''
  const readingTimeMs = 7000
  setTimeout(leave, readingTimeMs)
  showPage()
}

const showChoices = (newChoices: AccountChoices) => {
  state = { name: 'choosing' }
  // After the default account has changed, only a reload makes the list current.
  choices = { ...newChoices, isOutdated: choices.isOutdated || newChoices.isOutdated }
  if (!choices.accounts.length && !choices.canCreate)
    showMessage('warning', messageForCode(noInformationCode), { closesOnTap: true })
  showPage()
}

// ---- Signing in, which also refreshes the list of accounts ----

const openAccountOrShowChoices = async (response: SignInResponse) => {
  // Until the result is known, no other account may open.
  state = { name: 'openingAccount' }
  const result = await openAccountAfterSignIn(response)
  if (result.refusal) showRefusal(result.refusal)
  if (result.choices) showChoices(result.choices)
}

const signInAndShowAccounts = async () =>
  openAccountOrShowChoices(await requestSignIn({ showBusy: () => setPageVisible(false) }))

/** A refresh may open an account, so the user must not be doing anything else. */
const canRefresh = () => state.name === 'choosing' && !isPatientCodeBeingChecked() && choices.accounts.length > 0

const refreshAccounts = async (onFailure: () => void) => {
  const response = await requestSignIn({ fallback: onFailure, isStillWanted: canRefresh })
  if (canRefresh()) await openAccountOrShowChoices(response)
}

const refreshAfterReturn = (onFailure: () => void) => {
  // The user may have left the app without finishing the code.
  if (state.name === 'typingPatientCode') state = { name: 'choosing' }
  return refreshAccounts(onFailure)
}

// ---- What the user can choose ----

const selectAccount = (account: AccountRow) => {
  if (choices.isOutdated) return reloadScreen()
  // The user has already selected another account.
  if (state.name === 'openingAccount') return
  state = { name: 'openingAccount' }
  reloadToEnterAccount(account)
}

const createAndOpenAccount = async (account: NewAccount) => {
  const refusal = await createAccount(account)
  if (refusal) showRefusal(refusal)
}

const openForm = () => {
  state = { name: 'creatingAccount', form: newAccountForm(readKindGroups(), createAndOpenAccount) }
  redrawScreen()
}

const closeFormAction = () => (state.name === 'creatingAccount' ? state.form.goBack : undefined)

const pauseRefreshing = () => {
  if (state.name === 'choosing') state = { name: 'typingPatientCode' }
}

const content = () => {
  if (state.name === 'refused') return state.message
  if (state.name === 'creatingAccount') return state.form.view()
  return accountCards(choices, {
    onSelect: selectAccount,
    onCreate: openForm,
    onTypingPatientCode: pauseRefreshing,
    onPatientCodeAccepted: patientId => createAndOpenAccount({ name: 'Patient', kind: 'patientdentiste', patientId }),
  })
}

/** Read at the start, because the app may forget the unconfirmed change when it has shown the notice about it. */
const mayHaveCreatedAccount = findUnconfirmedChange() !== undefined

export default defineScreen({
  window: 'whole',
  section: logSection.signIn,
  showsFlashMessages: true,
  onBackKey: goBackInShell,
  getCloseAction: closeFormAction,
  guards: [forgetScreensOfLastAccount, requireUser, requireNoAccount],
  isHiddenUntilLoaded: true,
  load: async () => {
    const logoDisplayMs = 500
    await new Promise(resolve => setTimeout(resolve, logoDisplayMs))
    if (await enterSelectedAccount()) state = { name: 'openingAccount' }
    else await signInAndShowAccounts()
    // Keep this screen hidden until the account's home screen replaces it.
    if (state.name === 'openingAccount') return waitUntilScreenCloses()
    // The servers may activate or close an account at any time.
    refreshForAWhile(canRefresh, refreshAccounts)
    refreshOnResume(refreshAfterReturn)
  },
  reopenForm: typed => {
    restoreKind(typed)
    // If the form may have been sent, show the list, so that the user sees whether the account exists.
    const mustCheckList = mayHaveCreatedAccount && choices.accounts.length > 0
    if (state.name === 'choosing' && choices.canCreate && !mustCheckList) openForm()
  },
  view: () => html`${pageHeader(Lang_txt_G[txtG.userLogin], { back: closeFormAction() })} ${content()}`,
})

// Exported under the name that the platform's documentation uses.
export { signInAndShowAccounts as function_AutoLoding }
