// The screen that opens the user's account. The default account opens automatically. Otherwise, users select or create an
// account, join another user's account as staff, or enter the patient area of their practice.
import { html, nothing, type TemplateResult } from 'lit-html'
import { isGuest } from '../core/account'
import { goBackInShell } from '../core/back'
import { logSection } from '../core/console'
import { maxRefreshes, refreshIntervalMs } from '../core/constants'
import { restartInstallation } from '../core/installTimeout'
import { Lang_txt_G } from '../core/langjs'
import { messageForCode } from '../core/langjs/codes'
import * as txtG from '../core/langjs/txtG'
import { setPageVisible } from '../core/loadingOverlay'
import { reloadScreen, waitUntilScreenCloses } from '../core/navigation'
import { refreshOnResume } from '../core/request/refresh'
import { findUnconfirmedChange } from '../core/request/unconfirmedChanges'
import { defineScreen, redrawScreen } from '../core/screen'
import { persistent, session } from '../core/storage/stores'
import { emptyState, pageHeader } from '../core/ui'
import { showMessage } from '../core/ui/popup'
import { type AccountRow, signInCodes } from '../core/wire/accounts'
import { accountAccess } from '../core/wire/enteredAccount'
import { noInformationCode, unknownUserCode } from '../core/wire/responseCodes'
import { accountCards } from './accountCards'
import { type AccountChoices, automaticAccount, readAccountChoices, readKindGroups } from './accountChoices'
import { requireNoAccount, requireUser } from './accountListGuards'
import { requestSignIn, type SignInResponse, storeSignInSettings } from './accountSignIn'
import { enterDefaultAccount } from './defaultAccount'
import { forgetScreensOfLastAccount } from './forgetScreensOfLastAccount'
import { noticeLostAccount } from './lostAccount'
import { createAccount, type NewAccount } from './newAccount'
import { type NewAccountForm, newAccountForm, restoreKind } from './newAccountForm'
import { isPatientCodeBeingChecked, patientCodeInputCard } from './patientCode'
import { type Refusal, signInRefusal } from './refusals'
import { enterSelectedAccount, reloadToEnterAccount } from './selectedAccount'

/**
 * - `refreshing`: the list of accounts is refreshed for a while, because the servers may activate or close an account.
 * - `paused`: it isn't refreshed, because the user is typing or has no accounts.
 * - `opening`: the user has selected or created an account, or their default account opens.
 * - `refused`: the screen shows why the user can't sign in or open an account, and then opens the list of users or accounts.
 */
let status: 'refreshing' | 'paused' | 'opening' | 'refused' = 'refreshing'

/** Set while the status is `refused`. */
let refusalMessage: TemplateResult | undefined
/** The form for a new account, if it is open. */
let form: NewAccountForm | undefined
/** From the last response to a sign-in. */
let choices: AccountChoices = { accounts: [], canCreate: false, canJoinAsStaff: false }
/** After the default account has changed, the screen has to be reloaded before the user can select an account. */
let mustReload = false

const isRefreshing = () => status === 'refreshing'

const pauseRefreshing = () => {
  if (isRefreshing()) status = 'paused'
}

const showPage = () => {
  redrawScreen()
  setPageVisible(true)
}

// ---- Opening an account ----

const showRefusal = ({ message, leave }: Refusal) => {
  status = 'refused'
  refusalMessage = message
  // Don't also show a stored message, such as "The account has changed". The new message explains the reason better.
  persistent.flashMessage = ''
  const readingTimeMs = 7000
  // Guests return to the first-run setup, because the app would only repeat their sign-in.
  setTimeout(isGuest() ? restartInstallation : leave, readingTimeMs)
  showPage()
}

const createAndEnterAccount = async (account: NewAccount) => {
  status = 'opening'
  const refusal = await createAccount(account)
  if (refusal) showRefusal(refusal)
}

const selectAccount = (account: AccountRow) => {
  if (mustReload) return reloadScreen()
  if (status === 'opening') return
  status = 'opening'
  reloadToEnterAccount(account)
}

// ---- Signing in ----

const refusalCodes = [signInCodes.closed, unknownUserCode, signInCodes.unknownDevice, signInCodes.suspended]

const showAccounts = (response: SignInResponse) => {
  choices = readAccountChoices(response)
  if (response.code === signInCodes.accountChanged) mustReload = true
  if (!choices.accounts.length) {
    // There is no list to keep up to date.
    pauseRefreshing()
    if (!choices.canCreate) showMessage('warning', messageForCode(noInformationCode), { closesOnTap: true })
  }
  showPage()
}

const processSignIn = async (response: SignInResponse) => {
  const { code } = response
  storeSignInSettings(response)
  if (refusalCodes.includes(code)) return showRefusal(signInRefusal(code))

  session.sessionToken = response.token
  if (code === signInCodes.entered) {
    status = 'opening'
    const refusal = enterDefaultAccount(response)
    if (refusal) showRefusal(refusal)
    return
  }

  noticeLostAccount(response.accounts)
  if (code === signInCodes.noAccounts) {
    // The servers send "vide" as the default account.
    persistent.accountAccess = accountAccess.write(response.defaultAccount)
    const firstAccount = automaticAccount()
    if (firstAccount) return createAndEnterAccount(firstAccount)
  }
  showAccounts(response)
}

const signInAndShowAccounts = async () => processSignIn(await requestSignIn({ showBusy: () => setPageVisible(false) }))

const refreshAccounts = async (onFailure: () => void) => {
  const response = await requestSignIn({ fallback: onFailure, isStillWanted: isRefreshing })
  // Ignore the response if the user has begun something else meanwhile. A code from their practice may open another account.
  if (isRefreshing() && !isPatientCodeBeingChecked()) await processSignIn(response)
}

const refreshForAWhile = async () => {
  for (let refreshes = 0; refreshes < maxRefreshes; refreshes++) {
    await new Promise(resolve => setTimeout(resolve, refreshIntervalMs))
    if (!isRefreshing()) return
    // Also resolves after a failed refresh.
    await new Promise<void>(resolve => refreshAccounts(resolve).then(resolve))
  }
}

/** A new account may have been activated while the user was away. */
const refreshAfterReturn = (onFailure: () => void) => {
  // Refresh the list even if the user has begun to type a patient code, but not if a form is open.
  const isTypingPatientCode = status === 'paused' && !form && choices.accounts.length > 0
  if (isTypingPatientCode) status = 'refreshing'
  return refreshAccounts(onFailure)
}

// ---- The screen ----

const openForm = () => {
  status = 'paused'
  form = newAccountForm(readKindGroups(), createAndEnterAccount)
  redrawScreen()
}

/** Read at the start, because the app may forget the unconfirmed change when it has shown the notice about it. */
const mayHaveCreatedAccount = findUnconfirmedChange() !== undefined

const accountsAndOptions = () => {
  if (!choices.accounts.length && !choices.canCreate) return emptyState(messageForCode(noInformationCode))
  // Also offered to users with accounts: patients may have several practices, and dentists can be patients.
  const patientArea = () =>
    patientCodeInputCard({
      onTyping: pauseRefreshing,
      onAccepted: patientId => createAndEnterAccount({ name: 'Patient', kind: 'patientdentiste', patientId }),
    })
  // While a patient code is being checked, everything but the card for this code is disabled, because a correct code opens
  // another account.
  return html`
    <div class="account_choices" ?inert=${isPatientCodeBeingChecked()}>
      ${accountCards(choices, selectAccount, openForm)}
    </div>
    ${isGuest() ? nothing : patientArea()}`
}

export default defineScreen({
  window: 'whole',
  section: logSection.signIn,
  showsFlashMessages: true,
  onBackKey: goBackInShell,
  getCloseAction: () => form?.goBack,
  guards: [forgetScreensOfLastAccount, requireUser, requireNoAccount],
  isHiddenUntilLoaded: true,
  load: async () => {
    const logoDisplayMs = 500
    await new Promise(resolve => setTimeout(resolve, logoDisplayMs))
    if (await enterSelectedAccount()) status = 'opening'
    else await signInAndShowAccounts()
    // Keep this screen hidden until the account's home screen replaces it.
    if (status === 'opening') return waitUntilScreenCloses()
    void refreshForAWhile()
    refreshOnResume(refreshAfterReturn)
  },
  reopenForm: typed => {
    restoreKind(typed)
    // If the form may have been sent, show the list, so that the user sees whether the account exists.
    const mustCheckList = mayHaveCreatedAccount && choices.accounts.length > 0
    if (status !== 'refused' && choices.canCreate && !mustCheckList) openForm()
  },
  view: () => html`
    ${pageHeader(Lang_txt_G[txtG.userLogin], { back: form?.goBack })}
    ${refusalMessage ?? form?.view() ?? accountsAndOptions()}`,
})

// Exported under the name that the platform's documentation uses.
export { signInAndShowAccounts as function_AutoLoding }
