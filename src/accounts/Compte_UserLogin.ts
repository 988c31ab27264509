// The screen that opens the user's account. The default account opens automatically. Otherwise, users select or create an
// account, join another user's account as staff, or enter the patient area of their practice.
import { html, nothing } from 'lit-html'
import { isGuest } from '../core/account'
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
import { emptyState, pageHeader } from '../core/ui'
import { showMessage } from '../core/ui/popup'
import { noInformationCode } from '../core/wire/responseCodes'
import { accountCards } from './accountCards'
import { type AccountChoices, readKindGroups } from './accountChoices'
import { accountEntry, createAndOpenAccount, openSelectedAccount, processSignIn, selectAccount } from './accountEntry'
import { requestSignIn } from './accountSignIn'
import { newAccountForm, restoreKind } from './newAccountForm'
import { isPatientCodeBeingChecked, patientCodeInputCard } from './patientCode'
import { refreshForAWhile } from './refreshForAWhile'
import { forgetScreensOfLastAccount, requireNoAccount, requireUser } from './signInGuards'

let choices: AccountChoices = { accounts: [], isOutdated: false, canCreate: false, canJoinAsStaff: false }
/** The form for a new account, if it is open. */
let form: ReturnType<typeof newAccountForm> | undefined
let isTypingPatientCode = false

/** A message that the new account can't open yet replaces the form. */
const displayedForm = () => (accountEntry().state === 'refused' ? undefined : form)

const showChoices = (newChoices: AccountChoices) => {
  // After the default account has changed, only a reload makes the list current.
  choices = { ...newChoices, isOutdated: choices.isOutdated || newChoices.isOutdated }
  if (!choices.accounts.length && !choices.canCreate)
    showMessage('warning', messageForCode(noInformationCode), { closesOnTap: true })
  redrawScreen()
  setPageVisible(true)
}

const signInAndShowAccounts = async () => {
  const response = await requestSignIn({ showBusy: () => setPageVisible(false) })
  const newChoices = await processSignIn(response)
  if (newChoices) showChoices(newChoices)
}

/** Refreshing the list may also open an account, so the user must not be doing anything else. */
const canRefresh = () => {
  const isBusy = isTypingPatientCode || isPatientCodeBeingChecked() || form !== undefined
  return accountEntry().state === 'choosing' && !isBusy && choices.accounts.length > 0
}

const refreshAccounts = async (onFailure: () => void) => {
  const response = await requestSignIn({ fallback: onFailure, isStillWanted: canRefresh })
  const newChoices = canRefresh() ? await processSignIn(response) : undefined
  if (newChoices) showChoices(newChoices)
}

const refreshAfterReturn = (onFailure: () => void) => {
  // The user may have left the app without finishing the code.
  isTypingPatientCode = false
  return refreshAccounts(onFailure)
}

const openForm = () => {
  form = newAccountForm(readKindGroups(), createAndOpenAccount)
  redrawScreen()
}

const accountsAndOptions = () => {
  if (!choices.accounts.length && !choices.canCreate) return emptyState(messageForCode(noInformationCode))
  // Also offered to users with accounts: patients may have several practices, and dentists can be patients.
  const patientArea = () =>
    patientCodeInputCard({
      onTyping: () => {
        isTypingPatientCode = true
      },
      onAccepted: patientId => createAndOpenAccount({ name: 'Patient', kind: 'patientdentiste', patientId }),
    })
  // While a patient code is being checked, everything but the card for this code is disabled, because a correct code opens
  // another account.
  return html`
    <div class="account_choices" ?inert=${isPatientCodeBeingChecked()}>
      ${accountCards(choices, choices.isOutdated ? () => reloadScreen() : selectAccount, openForm)}
    </div>
    ${isGuest() ? nothing : patientArea()}`
}

/** Read at the start, because the app may forget the unconfirmed change when it has shown the notice about it. */
const mayHaveCreatedAccount = findUnconfirmedChange() !== undefined

export default defineScreen({
  window: 'whole',
  section: logSection.signIn,
  showsFlashMessages: true,
  onBackKey: goBackInShell,
  getCloseAction: () => displayedForm()?.goBack,
  guards: [forgetScreensOfLastAccount, requireUser, requireNoAccount],
  isHiddenUntilLoaded: true,
  load: async () => {
    const logoDisplayMs = 500
    await new Promise(resolve => setTimeout(resolve, logoDisplayMs))
    await openSelectedAccount()
    if (accountEntry().state === 'choosing') await signInAndShowAccounts()
    // Keep this screen hidden until the account's home screen replaces it.
    if (accountEntry().state === 'opening') return waitUntilScreenCloses()
    // The servers may activate or close an account at any time.
    refreshForAWhile(canRefresh, refreshAccounts)
    refreshOnResume(refreshAfterReturn)
  },
  reopenForm: typed => {
    restoreKind(typed)
    // If the form may have been sent, show the list, so that the user sees whether the account exists.
    const mustCheckList = mayHaveCreatedAccount && choices.accounts.length > 0
    if (accountEntry().state !== 'refused' && choices.canCreate && !mustCheckList) openForm()
  },
  view: () => html`
    ${pageHeader(Lang_txt_G[txtG.userLogin], { back: displayedForm()?.goBack })}
    ${accountEntry().refusalMessage ?? form?.view() ?? accountsAndOptions()}`,
})

// Exported under the name that the platform's documentation uses.
export { signInAndShowAccounts as function_AutoLoding }
