// The screen that opens the user's account. The default account opens automatically. Otherwise, users select or create an
// account, join another user's account as staff, or enter the patient area of their practice.
import { html } from 'lit-html'
import { goBackInShell } from '../core/back'
import { logSection } from '../core/console'
import { Lang_txt_G } from '../core/langjs'
import { messageForCode } from '../core/langjs/codes'
import * as txtG from '../core/langjs/txtG'
import { setPageVisible } from '../core/loadingOverlay'
import { reloadScreen, waitUntilScreenCloses } from '../core/navigation'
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
import { keepAccountsUpdated } from './accountUpdates'
import { openAccountAfterSignIn } from './defaultAccount'
import { createAccount, type NewAccount } from './newAccount'
import { newAccountForm, restoreKind } from './newAccountForm'
import type { Refusal } from './refusals'
import { enterSelectedAccount, reloadToEnterAccount } from './selectedAccount'
import { forgetScreensOfLastAccount, requireNoAccount, requireUser } from './signInGuards'

let choices: AccountChoices = { accounts: [], isOutdated: false, canCreate: false, canJoinAsStaff: false }
/** Blocks taps on other accounts and refreshes of the list. While the user creates an account, both are already blocked. */
let isOpeningAccount = false

interface Page {
  view: () => unknown
  /** Leads back to the accounts. Without it, there is no back arrow. */
  close?: () => void
}

const accountsPage: Page = {
  view: () =>
    accountCards(choices, {
      onSelect: selectAccount,
      onCreate: openForm,
      onPatientCodeAccepted: patientId => createAndOpenAccount({ name: 'Patient', kind: 'patientdentiste', patientId }),
    }),
}

let page = accountsPage

const showPage = (newPage: Page) => {
  page = newPage
  redrawScreen()
}

const readingTimeMs = 7000

/** Shows why the user can't sign in or open an account, and then leaves the screen. */
const showRefusal = ({ message, leave }: Refusal) => {
  // Don't also show a stored message, such as "The account has changed". The new message explains the reason better.
  persistent.flashMessage = ''
  showPage({ view: () => message })
  setPageVisible(true)
  setTimeout(leave, readingTimeMs)
}

const showChoices = (newChoices: AccountChoices) => {
  // After the default account has changed, only a reload makes the list current.
  choices = { ...newChoices, isOutdated: choices.isOutdated || newChoices.isOutdated }
  if (!choices.accounts.length && !choices.canCreate)
    showMessage('warning', messageForCode(noInformationCode), { closesOnTap: true })
  showPage(accountsPage)
  setPageVisible(true)
}

const processSignIn = async (response: SignInResponse) => {
  isOpeningAccount = true
  const result = await openAccountAfterSignIn(response)
  isOpeningAccount = result.status === 'opening'
  if (result.status === 'refused') showRefusal(result.refusal)
  if (result.status === 'choosing') showChoices(result.choices)
  return isOpeningAccount
}

const signInAndShowAccounts = async () => processSignIn(await requestSignIn({ showBusy: () => setPageVisible(false) }))

const selectAccount = (account: AccountRow) => {
  if (choices.isOutdated) return reloadScreen()
  if (isOpeningAccount) return
  isOpeningAccount = true
  reloadToEnterAccount(account)
}

const createAndOpenAccount = async (account: NewAccount) => {
  const refusal = await createAccount(account)
  if (refusal) showRefusal(refusal)
}

/** Whether the user is looking at their accounts, and hasn't selected one yet. */
const isChoosingAccount = () => page === accountsPage && choices.accounts.length > 0 && !isOpeningAccount

const openForm = () => showPage(newAccountForm(readKindGroups(), createAndOpenAccount))

/** Read at the start, because the app may forget the unconfirmed change when it has shown the notice about it. */
const mayHaveCreatedAccount = findUnconfirmedChange() !== undefined

export default defineScreen({
  window: 'whole',
  section: logSection.signIn,
  showsFlashMessages: true,
  onBackKey: goBackInShell,
  getCloseAction: () => page.close,
  prepare: forgetScreensOfLastAccount,
  guards: [requireUser, requireNoAccount],
  isHiddenUntilLoaded: true,
  load: async () => {
    const logoDisplayMs = 500
    await new Promise(resolve => setTimeout(resolve, logoDisplayMs))
    // If an account opens, this screen stays hidden until the account's home screen replaces it.
    if (await enterSelectedAccount()) return waitUntilScreenCloses()
    if (await signInAndShowAccounts()) return waitUntilScreenCloses()
    keepAccountsUpdated(isChoosingAccount, processSignIn)
  },
  reopenForm: typed => {
    restoreKind(typed)
    // If the form may have been sent, show the list, so that the user sees whether the account exists.
    const mustCheckList = mayHaveCreatedAccount && choices.accounts.length > 0
    if (choices.canCreate && !mustCheckList) openForm()
  },
  view: () => html`${pageHeader(Lang_txt_G[txtG.userLogin], { back: page.close })} ${page.view()}`,
})

// Exported under the name that the platform's documentation uses.
export { signInAndShowAccounts as function_AutoLoding }
