// The screen that opens the user's account. The default account opens automatically. Otherwise, users select or create an
// account, join another user's account as staff, or enter the patient area of their practice.
import { html, nothing, type TemplateResult } from 'lit-html'
import { accountKindLabel, isGuest } from '../core/account'
import { goBackInShell } from '../core/back'
import { logSection } from '../core/console'
import { maxRefreshes, refreshIntervalMs } from '../core/constants'
import { deviceField, deviceInfo } from '../core/device/info'
import { Lang_txt_G, localized } from '../core/langjs'
import { messageForCode } from '../core/langjs/codes'
import * as txtG from '../core/langjs/txtG'
import { setPageVisible } from '../core/loadingOverlay'
import { isWebAddress, openScreen, pressEffectMs, reloadScreen, waitUntilScreenCloses } from '../core/navigation'
import { leaveAccount, logOutUser } from '../core/request/logouts'
import { refreshOnResume } from '../core/request/refresh'
import type { RequestOptions } from '../core/request/requestOptions'
import { sendRequest } from '../core/request/sendRequest'
import { findUnconfirmedChange } from '../core/request/unconfirmedChanges'
import { discardInputAndReload } from '../core/request/unsavedInput'
import { defineScreen, type Guard, redrawScreen } from '../core/screen'
import { persistent, session } from '../core/storage/stores'
import { isUserSignedIn } from '../core/storage/userStorage'
import { card, emptyState, lineBreaksToHtml, notice, pageHeader, row, tapHandlerWithPressEffect } from '../core/ui'
import { showMessage } from '../core/ui/popup'
import {
  type AccountRow,
  accountFormConfigCodec,
  newAccountConfigCodec,
  signInCodes,
  signInRequest,
} from '../core/wire/accounts'
import { textOrVide } from '../core/wire/codec'
import { accountAccess, activation } from '../core/wire/enteredAccount'
import { toScreenName } from '../core/wire/knownScreens'
import { noInformationCode, unknownUserCode } from '../core/wire/responseCodes'
import type { ResponseOf } from '../core/wire/verb'
import { accountCard, enterSelectedAccount, hasSelectedAccount, reloadToEnterAccount } from './accountList'
import { cannotEnterAccountMessage, openCurrentAccountHome, readingTimeMs, storeCurrentAccount } from './enterAccount'
import { forgetScreensOfLastAccount } from './forgetScreensOfLastAccount'
import {
  createAccount,
  kindFieldId,
  type NewAccount,
  type NewAccountForm,
  newAccountForm,
  readKindGroups,
} from './newAccount'
import { isPatientCodeBeingChecked, patientCodeInputCard } from './patientCode'

type SignInResponse = ResponseOf<typeof signInRequest>

type State =
  /** The list of accounts is refreshed regularly, because the servers may activate or close an account. */
  | { status: 'selecting' }
  /** The user is typing, or has no accounts. The list isn't refreshed. */
  | { status: 'typing'; form?: NewAccountForm }
  /** The user has selected or created an account. Responses to earlier requests are ignored. */
  | { status: 'entering'; form?: NewAccountForm }
  /** The screen shows why the user can't sign in or open an account, and then opens the list of users or accounts. */
  | { status: 'refused'; message: unknown }

let state: State = { status: 'selecting' }

const currentForm = () => ('form' in state ? state.form : undefined)

let accounts: AccountRow[] = []
let isListOutdated = false
const noOptions = { canCreate: false, canJoinAsStaff: false, canEnterPatientArea: false }
/** The user's options besides selecting an account. */
let options = noOptions
/** The kind of account that the user was creating when the screen was closed. */
let restoredKind: string | undefined
const mayHaveCreatedAccount = findUnconfirmedChange() !== undefined

const isSelectingAccount = () => state.status === 'selecting'

const stopRefreshingAccounts = () => {
  if (isSelectingAccount()) state = { status: 'typing' }
}

// ---- Using the response of a sign-in ----

const storeSettings = (response: SignInResponse) => {
  const { dataconfigration_listinfocomptegeneral: settings, VD: city, upload } = response
  persistent.accountFormConfig = settings?.CompteGeneralinfoprincipe || 'vide'
  persistent.realTimeSettings = settings?.CompteUserSersocketIo || 'vide'
  persistent.menuSwitches = settings?.GistionApps || 'vide'
  persistent.accountKinds = settings?.optionlistCompteGeneralcat || 'vide'
  persistent.accountClasses = settings?.optionlistCompteGeneralcalss || 'vide'
  persistent.newAccountConfig = settings?.plusOption || 'vide'
  if (settings && city) {
    persistent.city = city.key
    persistent.cityName = city.label
  }
  persistent.uploadServer = isWebAddress(upload.address) ? upload.address : ''
  persistent.canHaveStaff = response.ADDAdminUser
  // This sign-in has told the servers if the user had left their account. The next one may open it again.
  persistent.hasLeftAccount = 'OFF'
  if (response.position === '1') {
    session.needsPosition = 'y'
    session.sentPosition = ''
  }
}

const isAccountFormEnabled = () => accountFormConfigCodec.read(persistent.accountFormConfig).state === 'y'

const ownsMaximumOfAccounts = () => {
  const ownAccounts = accounts.filter(({ role }) => role === 'admin').length
  const { CompteGeneralMaxInscription } = newAccountConfigCodec.read(persistent.newAccountConfig)
  // Without a valid maximum, users can have one account.
  const maximum = Number(CompteGeneralMaxInscription) || 1
  return ownAccounts > 0 && ownAccounts >= maximum
}

const offerOptions = ({ ADDAdminUser }: SignInResponse) => {
  const ownsMaximum = ownsMaximumOfAccounts()
  const canCreate = !ownsMaximum && isAccountFormEnabled() && readKindGroups().length > 0
  if (!canCreate && !accounts.length) {
    options = noOptions
    const warningPopupId = 'tmp1'
    showMessage(warningPopupId, messageForCode(noInformationCode), { closesOnTap: true })
    return
  }
  options = {
    canCreate,
    // Only offered to users who can own accounts themselves, even if they have reached the maximum.
    canJoinAsStaff: (canCreate || ownsMaximum) && ADDAdminUser === 'y' && !isGuest(),
    // Also offered to users with accounts: patients may have several practices, and dentists can be patients.
    canEnterPatientArea: !isGuest(),
  }
}

// ---- Signing in. These functions return a message if the user can't open an account, and never resolve if one opens. ----

/** Shown if the user has to enter their PIN on this phone again, for example because they have changed it on another phone. */
const signInAgain = {
  fr: 'Reconnectez-vous avec votre code PIN.',
  ar: 'سجّل الدخول من جديد برمز PIN الخاص بك.',
  en: 'Sign in again with your PIN.',
}

const refuseSignIn = (code: string) => {
  setTimeout(logOutUser, readingTimeMs)
  const mustSignInAgain = code === signInCodes.unknownDevice
  const text = [messageForCode(code), mustSignInAgain ? html`<br>${localized(signInAgain)}` : nothing]
  const title = `${Lang_txt_G[txtG.errorNumber]} : ${code}`
  return html`<div id="Page_MSG">${notice(text, 'red', { title, id: 'txt_msg' })}</div>`
}

/** Returns undefined if the list of accounts doesn't contain the default account. */
const findDefaultAccount = ({ defaultAccount }: SignInResponse) => {
  // A user's only account counts as the default account.
  if (accounts.length === 1) return accounts[0]
  // Without a default account, the last account in the list takes its place.
  if (defaultAccount.account === 'vide') return accounts.at(-1)
  // If the account is listed several times, the last row counts.
  return accounts.filter(({ account }) => account === defaultAccount.account).at(-1)
}

/** Returns the reason why the user can't open the account, or undefined if they can open it. */
const findObstacle = ({ access, ActiveCompte }: AccountRow) => {
  if (access !== 'ON') return Lang_txt_G[txtG.suspendedByAdministrator]
  if (ActiveCompte === activation.active) return undefined
  return Lang_txt_G[ActiveCompte === activation.closed ? txtG.accountClosed : txtG.awaitingActivation]
}

const enterDefaultAccount = (response: SignInResponse) => {
  const { defaultAccount, accountToken, linkToken, summary } = response
  // If the user can't open the account, the app forgets it again when the message closes.
  storeCurrentAccount({ ...defaultAccount, accountToken, linkToken, summary })
  const listedAccount = findDefaultAccount(response)
  if (!listedAccount) return refuseSignIn(noInformationCode)
  const obstacle = findObstacle(listedAccount)
  if (obstacle) {
    setTimeout(leaveAccount, readingTimeMs)
    const { account, summary } = listedAccount
    return cannotEnterAccountMessage(account, obstacle, { heading: Lang_txt_G[txtG.pleaseWait], icon: summary?.icon })
  }
  openCurrentAccountHome()
  return waitUntilScreenCloses()
}

/**
 * Returns the account that the app creates for new users, named after its kind. Returns undefined if users create accounts
 * with a form, or if the servers don't list this kind.
 */
const automaticAccount = () => {
  if (isAccountFormEnabled()) return undefined
  const { CompteGeneralcatAutoInscription: kind } = newAccountConfigCodec.read(persistent.newAccountConfig)
  const name = kind && accountKindLabel(kind)
  return name ? { name, kind } : undefined
}

const createOrOfferFirstAccount = (response: SignInResponse) => {
  // For users without accounts, the servers send "vide" as the default account.
  persistent.accountAccess = accountAccess.write(response.defaultAccount)
  accounts = []
  stopRefreshingAccounts()
  const newAccount = automaticAccount()
  if (newAccount) return createAccount(newAccount)
  offerOptions(response)
  return undefined
}

/** Whether the user has lost access to the account that was open on this phone. */
const hasLostOpenAccount = () => {
  const { accountSummary, dataOwner, userId } = persistent
  // The summary of the open account is stored until the user leaves the account.
  const wasAccountOpen = accountSummary !== ''
  // `dataOwner` is a string such as "7 4<_>admin": the last user's id, the account's id and the user's role.
  const isSameUser = dataOwner.startsWith(`${userId} `)
  const lastAccountId = accountAccess.read(dataOwner.slice(userId.length + 1)).account
  return wasAccountOpen && isSameUser && !accounts.some(({ account }) => account === lastAccountId)
}

const offerAccounts = (response: SignInResponse) => {
  if (hasLostOpenAccount()) {
    // Without its summary, the account no longer counts as open, so the message about the lost access is only stored once.
    persistent.accountSummary = ''
    persistent.flashMessage ||= 'link'
  }
  if (response.code === signInCodes.noAccounts) return createOrOfferFirstAccount(response)
  if (response.code === signInCodes.accountChanged) isListOutdated = true
  // Without accounts, there is no list to keep up to date.
  if (!accounts.length) stopRefreshingAccounts()
  offerOptions(response)
  return undefined
}

const refusalCodes = [signInCodes.closed, unknownUserCode, signInCodes.unknownDevice, signInCodes.suspended]

const processSignIn = (response: SignInResponse) => {
  const { code } = response
  storeSettings(response)
  if (refusalCodes.includes(code)) return refuseSignIn(code)

  session.sessionToken = response.token
  accounts = response.accounts
  return code === signInCodes.entered ? enterDefaultAccount(response) : offerAccounts(response)
}

const requestSignIn = (options: Pick<RequestOptions, 'fallback' | 'isStillWanted' | 'showBusy'>) =>
  sendRequest(
    signInRequest,
    () => ({
      device: deviceInfo(deviceField.id),
      user: persistent.userId,
      language: persistent.language,
      loggedOut: persistent.hasLeftAccount || 'OFF',
      guestMode: persistent.guestMode,
    }),
    { codes: [...Object.values(signInCodes), unknownUserCode], ...options },
  )

/** Called if no account has opened. `message` says why, in place of the list of accounts. */
const showMessageOrAccounts = (message: TemplateResult | undefined) => {
  if (message) {
    state = { status: 'refused', message }
    // Don't also show a stored message, such as "The account has changed". The new message explains the reason better.
    persistent.flashMessage = ''
  }
  redrawScreen()
  setPageVisible(true)
}

const signInAndShowAccounts = async () => {
  const response = await requestSignIn({ showBusy: () => setPageVisible(false) })
  showMessageOrAccounts(await processSignIn(response))
}

// ---- Refreshing the list of accounts ----

const refreshAccounts = async (onFailure: () => void) => {
  const response = await requestSignIn({ fallback: onFailure, isStillWanted: isSelectingAccount })
  // The user may have begun something else meanwhile, such as sending the code from their practice, which may open another
  // account. Then ignore the response, and end the regular refreshes by never resolving.
  const hasBegunSomethingElse = !isSelectingAccount() || isPatientCodeBeingChecked()
  if (hasBegunSomethingElse) return waitUntilScreenCloses()
  showMessageOrAccounts(await processSignIn(response))
}

const refreshRegularly = (refreshesLeft = maxRefreshes) => {
  if (refreshesLeft === 0) return
  const continueRefreshing = () => refreshRegularly(refreshesLeft - 1)
  setTimeout(() => {
    // Continue after a failed refresh, too.
    if (isSelectingAccount()) void refreshAccounts(continueRefreshing).then(continueRefreshing)
  }, refreshIntervalMs)
}

/** A new account may have been activated while the user was away. */
const refreshAfterReturn = (onFailure: () => void) => {
  // Refresh the list even if the user has begun to type a patient code, but not if a form is open.
  const isTypingPatientCode = state.status === 'typing' && !state.form && accounts.length > 0
  if (isTypingPatientCode) state = { status: 'selecting' }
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
  void createAccount(account).then(showMessageOrAccounts)
}

const openForm = () => {
  state = { status: 'typing', form: newAccountForm(readKindGroups(), createAndEnterAccount, restoredKind) }
  redrawScreen()
}

/** The back key and the back arrow lead from the form to the kinds of accounts, and from there to the list of accounts. */
const getCloseFormAction = () => {
  const form = currentForm()
  if (!form) return undefined
  return () => {
    if (form.hasSelectedKind()) form.returnToKinds()
    else discardInputAndReload()
  }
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
    onTyping: stopRefreshingAccounts,
    onAccepted: patientId => createAndEnterAccount({ name: 'Patient', kind: 'patientdentiste', patientId }),
  })

const accountsAndOptions = () => {
  const { canCreate, canJoinAsStaff, canEnterPatientArea } = options
  const hasOptions = canCreate || canJoinAsStaff || canEnterPatientArea
  if (!accounts.length && !hasOptions) return emptyState(messageForCode(noInformationCode))
  // While a patient code is being checked, everything but the card for this code is disabled, because a correct code opens
  // another account.
  return html`
    <div class="account_choices" ?inert=${isPatientCodeBeingChecked()}>
      ${accounts.length ? accountList() : nothing}
      ${canCreate ? newAccountCard() : nothing}
      ${canJoinAsStaff ? staffInvitationCard() : nothing}
    </div>
    ${canEnterPatientArea ? patientAreaCard() : nothing}`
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

export default defineScreen({
  window: 'whole',
  section: logSection.signIn,
  showsFlashMessages: true,
  onBackKey: goBackInShell,
  getCloseAction: getCloseFormAction,
  guards: [forgetScreensOfLastAccount, requireUser, requireNoAccount],
  isHiddenUntilLoaded: true,
  load: async () => {
    const logoDisplayMs = 500
    await new Promise(resolve => setTimeout(resolve, logoDisplayMs))
    // If an account opens, this function stops at `await`, because the account's home screen replaces this screen.
    if (hasSelectedAccount()) await enterSelectedAccount()
    await signInAndShowAccounts()
    refreshRegularly()
    refreshOnResume(refreshAfterReturn)
  },
  reopenForm: typed => {
    restoredKind = typed[kindFieldId]?.now
    // If the form may have been sent, show the list, so that the user sees whether the account exists.
    const mustCheckList = mayHaveCreatedAccount && accounts.length > 0
    if (state.status !== 'refused' && options.canCreate && !mustCheckList) openForm()
  },
  view: () => html`
    ${pageHeader(Lang_txt_G[txtG.userLogin], { back: getCloseFormAction() })}
    ${state.status === 'refused' ? state.message : (currentForm()?.view() ?? accountsAndOptions())}`,
})

// Exported under the name that the platform's documentation uses.
export { signInAndShowAccounts as function_AutoLoding }
