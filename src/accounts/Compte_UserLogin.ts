// The screen that opens the user's account. The default account opens automatically. Otherwise, users select or create an
// account, join another user's account as staff, or enter the patient area of their practice.
import { html, nothing, type TemplateResult } from 'lit-html'
import { isGuest } from '../core/account'
import { goBackInShell } from '../core/back'
import { logSection } from '../core/console'
import { maxRefreshes, refreshIntervalMs } from '../core/constants'
import { Lang_txt_G } from '../core/langjs'
import { messageForCode } from '../core/langjs/codes'
import * as txtG from '../core/langjs/txtG'
import { setPageVisible } from '../core/loadingOverlay'
import { openScreen, pressEffectMs, reloadScreen } from '../core/navigation'
import { refreshOnResume } from '../core/request/refresh'
import { findUnconfirmedChange } from '../core/request/unconfirmedChanges'
import { defineScreen, type Guard, redrawScreen } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { isUserSignedIn } from '../core/storage/userStorage'
import { card, emptyState, lineBreaksToHtml, pageHeader, row, tapHandlerWithPressEffect } from '../core/ui'
import { showMessage } from '../core/ui/popup'
import { type AccountRow, signInCodes } from '../core/wire/accounts'
import { textOrVide } from '../core/wire/codec'
import { toScreenName } from '../core/wire/knownScreens'
import { noInformationCode } from '../core/wire/responseCodes'
import { accountCard, enterSelectedAccount, reloadToEnterAccount } from './accountList'
import { processSignIn, requestSignIn, type SignInResponse } from './accountSignIn'
import { forgetScreensOfLastAccount } from './forgetScreensOfLastAccount'
import {
  automaticAccount,
  createAccount,
  isAccountFormEnabled,
  type NewAccount,
  ownsMaximumOfAccounts,
  readKindGroups,
} from './newAccount'
import { kindFieldId, type NewAccountForm, newAccountForm } from './newAccountForm'
import { isPatientCodeBeingChecked, patientCodeInputCard } from './patientCode'

type State =
  /** The list of accounts is refreshed regularly, because the servers may activate or close an account. */
  | { status: 'refreshing' }
  /** The list isn't refreshed, because the user is typing or has no accounts. */
  | { status: 'paused'; form?: NewAccountForm }
  /** The user has selected or created an account. Responses to earlier requests are ignored. */
  | { status: 'entering'; form?: NewAccountForm }
  /** The screen shows why the user can't sign in or open an account, and then opens the list of users or accounts. */
  | { status: 'refused'; message: unknown }

let state: State = { status: 'refreshing' }

const currentForm = () => ('form' in state ? state.form : undefined)

let accounts: AccountRow[] = []
let isListOutdated = false
/** The user's options besides selecting an account. */
let options = { canCreate: false, canJoinAsStaff: false }

const isRefreshing = () => state.status === 'refreshing'

const pauseRefreshing = () => {
  if (isRefreshing()) state = { status: 'paused' }
}

// ---- Loading the list of accounts ----

const offerOptions = ({ canHaveStaff }: SignInResponse) => {
  const ownsMaximum = ownsMaximumOfAccounts(accounts)
  const canCreate = !ownsMaximum && isAccountFormEnabled() && readKindGroups().length > 0
  // Only users who can own accounts themselves can join others, even if they have reached the maximum.
  const canJoinAsStaff = (canCreate || ownsMaximum) && canHaveStaff === 'y' && !isGuest()
  options = { canCreate, canJoinAsStaff }
  if (!canCreate && !accounts.length) {
    showMessage('warning', messageForCode(noInformationCode), { closesOnTap: true })
  }
}

const showPage = () => {
  redrawScreen()
  setPageVisible(true)
}

const showRefusal = (message: TemplateResult) => {
  state = { status: 'refused', message }
  // Don't also show a stored message, such as "The account has changed". The new message explains the reason better.
  persistent.flashMessage = ''
  showPage()
}

const openOrShowAccounts = async (response: SignInResponse) => {
  const refusal = await processSignIn(response)
  if (refusal) return showRefusal(refusal)
  const isNewUser = response.code === signInCodes.noAccounts
  accounts = isNewUser ? [] : response.accounts
  if (response.code === signInCodes.accountChanged) isListOutdated = true
  // Without accounts, there is no list to keep up to date.
  if (!accounts.length) pauseRefreshing()
  const firstAccount = isNewUser ? automaticAccount() : undefined
  if (firstAccount) return showRefusal(await createAccount(firstAccount))
  offerOptions(response)
  showPage()
}

const signInAndShowAccounts = async () =>
  openOrShowAccounts(await requestSignIn({ showBusy: () => setPageVisible(false) }))

// ---- Refreshing the list of accounts ----

/** Returns false if the user has begun something else meanwhile. The response is then ignored. */
const refreshAccounts = async (onFailure: () => void) => {
  const response = await requestSignIn({ fallback: onFailure, isStillWanted: isRefreshing })
  // A code from the user's practice may open another account.
  if (!isRefreshing() || isPatientCodeBeingChecked()) return false
  await openOrShowAccounts(response)
  return true
}

const scheduleRefresh = (refreshesLeft = maxRefreshes) => {
  if (refreshesLeft === 0) return
  const scheduleNextRefresh = () => scheduleRefresh(refreshesLeft - 1)
  setTimeout(async () => {
    if (!isRefreshing()) return
    // Continue after a failed refresh, too.
    const isRefreshed = await refreshAccounts(scheduleNextRefresh)
    if (isRefreshed) scheduleNextRefresh()
  }, refreshIntervalMs)
}

/** A new account may have been activated while the user was away. */
const refreshAfterReturn = (onFailure: () => void) => {
  // Refresh the list even if the user has begun to type a patient code, but not if a form is open.
  const isTypingPatientCode = state.status === 'paused' && !state.form && accounts.length > 0
  if (isTypingPatientCode) state = { status: 'refreshing' }
  return refreshAccounts(onFailure)
}

// ---- Selecting or creating an account ----

const selectAccount = (account: AccountRow) => {
  // The account may have changed, so load the list again first.
  if (isListOutdated) return reloadScreen()
  if (state.status === 'entering') return
  state = { status: 'entering' }
  reloadToEnterAccount(account)
}

const createAndEnterAccount = (account: NewAccount) => {
  state = { status: 'entering', form: currentForm() }
  void createAccount(account).then(showRefusal)
}

/** The kind of account that the user was creating when the screen was closed. */
let restoredKind: string | undefined

const openForm = () => {
  state = { status: 'paused', form: newAccountForm(readKindGroups(), createAndEnterAccount, restoredKind) }
  redrawScreen()
}

// ---- The view ----

const accountList = () => html`
  <section id="Page_ListeCOPMTEGENERAL">
    <h2>${Lang_txt_G[txtG.accountList]}</h2>
    <div id="id_ListeCOPMTEGENERAL">
      ${accounts.map(account => accountCard(account, () => selectAccount(account)))}
    </div>
  </section>`

const newAccountCard = () =>
  card(
    row({
      id: 'id_BtnCriationCOPMTEGENERAL_afichhe',
      leading: 'home',
      title: Lang_txt_G[txtG.newAccount],
      text: lineBreaksToHtml(Lang_txt_G[txtG.newAccountHint]),
      onTap: tapHandlerWithPressEffect(openForm),
    }),
    { id: 'Page_BtnCriationCOPMTEGENERAL_afichhe' },
  )

const staffInvitationCard = () =>
  card(
    row({
      id: 'id_BtnQRInvitationCOPMTEGENERAL',
      leading: 'qr',
      tone: 'violet',
      title: Lang_txt_G[txtG.qrInvitation],
      text: lineBreaksToHtml(Lang_txt_G[txtG.qrInvitationHint]),
      onTap: tapHandlerWithPressEffect(() => openScreen('Compte_UserLogin_QR', { delayMs: pressEffectMs })),
    }),
    { id: 'Page_BtnQRInvitationCOPMTEGENERAL' },
  )

const patientAreaCard = () =>
  patientCodeInputCard({
    onTyping: pauseRefreshing,
    onAccepted: patientId => createAndEnterAccount({ name: 'Patient', kind: 'patientdentiste', patientId }),
  })

const accountsAndOptions = () => {
  const { canCreate, canJoinAsStaff } = options
  if (!accounts.length && !canCreate) return emptyState(messageForCode(noInformationCode))
  // Also offered to users with accounts: patients may have several practices, and dentists can be patients.
  const patientArea = isGuest() ? nothing : patientAreaCard()
  // While a patient code is being checked, everything but the card for this code is disabled, because a correct code opens
  // another account.
  return html`
    <div class="account_choices" ?inert=${isPatientCodeBeingChecked()}>
      ${accounts.length ? accountList() : nothing}
      ${canCreate ? newAccountCard() : nothing}
      ${canJoinAsStaff ? staffInvitationCard() : nothing}
    </div>
    ${patientArea}`
}

// ---- Opening the screen ----

const requireUser: Guard = () => {
  if (textOrVide.read(persistent.userId)) return true
  persistent.startScreen = 'Compte_User'
  openScreen('Compte_User')
  return false
}

const requireNoAccount: Guard = () => {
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

/** Read at the start, because the app may forget the unconfirmed change when it has shown the notice about it. */
const mayHaveCreatedAccount = findUnconfirmedChange() !== undefined

export default defineScreen({
  window: 'whole',
  section: logSection.signIn,
  showsFlashMessages: true,
  onBackKey: goBackInShell,
  getCloseAction: () => currentForm()?.goBack,
  guards: [forgetScreensOfLastAccount, requireUser, requireNoAccount],
  isHiddenUntilLoaded: true,
  load: async () => {
    const logoDisplayMs = 500
    await new Promise(resolve => setTimeout(resolve, logoDisplayMs))
    // If an account opens, this function stops at `await`, because the account's home screen replaces this screen.
    await enterSelectedAccount()
    await signInAndShowAccounts()
    scheduleRefresh()
    refreshOnResume(refreshAfterReturn)
  },
  reopenForm: typed => {
    restoredKind = typed[kindFieldId]?.now
    // If the form may have been sent, show the list, so that the user sees whether the account exists.
    const mustCheckList = mayHaveCreatedAccount && accounts.length > 0
    if (state.status !== 'refused' && options.canCreate && !mustCheckList) openForm()
  },
  view: () => html`
    ${pageHeader(Lang_txt_G[txtG.userLogin], { back: currentForm()?.goBack })}
    ${state.status === 'refused' ? state.message : (currentForm()?.view() ?? accountsAndOptions())}`,
})

// Exported under the name that the platform's documentation uses.
export { signInAndShowAccounts as function_AutoLoding }
