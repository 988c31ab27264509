// The screen that opens the user's account. The default account opens automatically. Otherwise, users select or create an
// account, join another user's account as staff, or enter the patient area of their practice.
import { html, nothing, type TemplateResult } from 'lit-html'
import { accountKindLabel, isGuest } from '../core/account'
import { goBackInShell } from '../core/back'
import { logSection } from '../core/console'
import { maxRefreshes, refreshIntervalMs } from '../core/constants'
import { deviceField, deviceInfo } from '../core/device/info'
import type { FlashMessageKey } from '../core/flashMessages'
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
import { accountCard, enterSelectedAccount, hasSelectedAccount, storeSelectedAccount } from './accountList'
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
  /**
   * The user is selecting an account. The list is refreshed regularly, because the servers may activate or close an account.
   */
  | { status: 'selecting' }
  /** The user is typing, or has no accounts. The list isn't refreshed. */
  | { status: 'typing'; form?: NewAccountForm }
  /** The user has selected or created an account. Responses to earlier requests are ignored. */
  | { status: 'entering'; form?: NewAccountForm }
  /** The screen shows why the user can't sign in or open an account, and then opens the list of users or accounts. */
  | { status: 'refused'; message: unknown }

let state: State = { status: 'selecting' }

const currentForm = () => ('form' in state ? state.form : undefined)

/** The accounts that the user can select. */
let accounts: AccountRow[] = []
/**
 * Whether an account has changed since the list was loaded. Tapping an account then reloads the screen instead of opening the
 * account.
 */
let isListOutdated = false
const noOptions = {
  canCreate: false,
  canJoinAsStaff: false,
  /** Users with accounts can also use the patient area: patients may have several practices, and dentists can be patients. */
  canEnterPatientArea: false,
}
/** The user's options besides selecting an account. */
let options = noOptions
/** The kind of account that the user was creating when the screen was closed. */
let restoredKind: string | undefined
/** Whether an account may have been created although no response arrived. The user can check this in the list of accounts. */
const mayHaveCreatedAccount = findUnconfirmedChange() !== undefined

const isSelectingAccount = () => state.status === 'selecting'

/** Stops refreshing the list of accounts. Called when the user begins to type, or if they have no accounts. */
const stopRefreshingAccounts = () => {
  if (isSelectingAccount()) state = { status: 'typing' }
}

/** Hides the page, creates an account and opens it. If the user can't open the account, returns a message that says why. */
const hidePageAndCreate = (account: NewAccount) => {
  setPageVisible(false)
  return createAccount(account)
}

// ---- Storing the response of a sign-in ----

const missingSetting = 'vide'

/** Stores the servers' settings for accounts. */
const storeAccountSettings = ({ dataconfigration_listinfocomptegeneral: settings }: SignInResponse) => {
  persistent.accountFormConfig = settings?.CompteGeneralinfoprincipe || missingSetting
  persistent.realTimeSettings = settings?.CompteUserSersocketIo || missingSetting
  persistent.menuSwitches = settings?.GistionApps || missingSetting
  persistent.accountKinds = settings?.optionlistCompteGeneralcat || missingSetting
  persistent.accountClasses = settings?.optionlistCompteGeneralcalss || missingSetting
  persistent.newAccountConfig = settings?.plusOption || missingSetting
}

/** Stores the user's city if the response contains the city and the settings for accounts. */
const storeCity = ({ VD: city, dataconfigration_listinfocomptegeneral: settings }: SignInResponse) => {
  if (!settings || !city) return
  persistent.city = city.key
  persistent.cityName = city.label
}

/** Makes the app ask for the phone's location before it opens the account. */
const requirePosition = () => {
  session.needsPosition = 'y'
  session.sentPosition = ''
}

/**
 * Stores the settings from a sign-in response. Also resets `hasLeftAccount`, so that the next sign-in can open the account
 * that the user has just left.
 */
const storeSettings = (response: SignInResponse) => {
  storeAccountSettings(response)
  storeCity(response)
  persistent.uploadServer = isWebAddress(response.upload.address) ? response.upload.address : ''
  persistent.canHaveStaff = response.ADDAdminUser
  persistent.hasLeftAccount = 'OFF'
  const isPositionRequired = response.position === '1'
  if (isPositionRequired) requirePosition()
}

// ---- What the user can do besides selecting an account ----

/** Whether users can create accounts with a form. */
const isAccountFormEnabled = () => accountFormConfigCodec.read(persistent.accountFormConfig).state === 'y'

/** Whether the user already owns the maximum number of accounts. */
const ownsMaximumOfAccounts = () => {
  const ownAccounts = accounts.filter(({ role }) => role === 'admin').length
  const { CompteGeneralMaxInscription } = newAccountConfigCodec.read(persistent.newAccountConfig)
  // Without a valid maximum, users can have one account.
  const maximum = Number(CompteGeneralMaxInscription) || 1
  return ownAccounts > 0 && ownAccounts >= maximum
}

const canCreateAccount = () => !ownsMaximumOfAccounts() && isAccountFormEnabled() && readKindGroups().length > 0

/** Whether the user can join another user's account as staff. This is only offered to users who can own accounts themselves. */
const canJoinAsStaff = ({ ADDAdminUser }: SignInResponse) => {
  // Users who have reached the maximum can't create another account, but they are still allowed to own accounts.
  const canOwnAccounts = canCreateAccount() || ownsMaximumOfAccounts()
  const canAccountsHaveStaff = ADDAdminUser === 'y'
  return canOwnAccounts && canAccountsHaveStaff && !isGuest()
}

const noOptionsPopupId = 'tmp1'

/** Sets what the user can do besides selecting an account. Shows a message if they have no account and can't create one. */
const offerOptions = (response: SignInResponse) => {
  const canCreate = canCreateAccount()
  const hasOrCanCreateAccount = canCreate || accounts.length > 0
  if (!hasOrCanCreateAccount) {
    options = noOptions
    showMessage(noOptionsPopupId, messageForCode(noInformationCode), { closesOnTap: true })
    return
  }
  options = { canCreate, canJoinAsStaff: canJoinAsStaff(response), canEnterPatientArea: !isGuest() }
}

// ---- Signing in. These functions return a message if the user can't open an account. ----

/** Shown if the user has to enter their PIN on this phone again, for example because they have changed it on another phone. */
const signInAgain = {
  fr: 'Reconnectez-vous avec votre code PIN.',
  ar: 'سجّل الدخول من جديد برمز PIN الخاص بك.',
  en: 'Sign in again with your PIN.',
}

/** Returns a message that says why the user can't sign in. Logs them out after seven seconds. */
const refuseSignIn = (code: string) => {
  setTimeout(logOutUser, readingTimeMs)
  const mustSignInAgain = code === signInCodes.unknownDevice
  const text = [messageForCode(code), mustSignInAgain ? html`<br>${localized(signInAgain)}` : nothing]
  const title = `${Lang_txt_G[txtG.errorNumber]} : ${code}`
  return html`<div id="Page_MSG">${notice(text, 'red', { title, id: 'txt_msg' })}</div>`
}

/** Returns the row of the user's default account in the list of accounts, or undefined if the list doesn't contain it. */
const findDefaultAccount = ({ defaultLink }: SignInResponse) => {
  // A user's only account counts as the default account.
  if (accounts.length === 1) return accounts[0]
  const hasDefaultAccount = defaultLink.account !== 'vide'
  // Without a default account, the last account in the list takes its place.
  if (!hasDefaultAccount) return accounts.at(-1)
  // If the account is listed several times, the last row counts.
  return accounts.filter(({ account }) => account === defaultLink.account).at(-1)
}

/** Returns a message that says why the user can't open the account. */
const obstacleText = ({ access, ActiveCompte }: AccountRow) => {
  if (access !== 'ON') return Lang_txt_G[txtG.suspendedByAdministrator]
  if (ActiveCompte === activation.closed) return Lang_txt_G[txtG.accountClosed]
  return Lang_txt_G[txtG.awaitingActivation]
}

/** Whether the user can open the account: it is active, and their access isn't suspended. */
const canEnter = ({ access, ActiveCompte }: AccountRow) => access === 'ON' && ActiveCompte === activation.active

/** Returns a message that says why the user can't open the account. The list of accounts opens a few seconds later. */
const refuseEntry = (account: AccountRow) => {
  setTimeout(leaveAccount, readingTimeMs)
  const heading = Lang_txt_G[txtG.pleaseWait]
  return cannotEnterAccountMessage(account.account, obstacleText(account), { heading, icon: account.summary?.icon })
}

/**
 * Stores the default account, and opens its home screen. If the user can't open the account, returns a message that says why.
 * When this message closes, the app forgets the stored account.
 */
const enterDefaultAccount = (response: SignInResponse) => {
  const { defaultLink, accountToken, linkToken, summary } = response
  storeCurrentAccount({ ...defaultLink, accountToken, linkToken, summary })
  const listedAccount = findDefaultAccount(response)
  if (!listedAccount) return refuseSignIn(noInformationCode)
  if (!canEnter(listedAccount)) return refuseEntry(listedAccount)
  openCurrentAccountHome()
  return waitUntilScreenCloses()
}

/**
 * Returns the account that the app creates for new users, named after its kind. Returns undefined if users create accounts
 * with a form, or if the servers don't list this kind.
 */
const automaticAccount = () => {
  if (isAccountFormEnabled()) return undefined
  const { CompteGeneralcatAutoInscription: automaticKind } = newAccountConfigCodec.read(persistent.newAccountConfig)
  const kindLabel = automaticKind && accountKindLabel(automaticKind)
  return kindLabel ? { name: kindLabel, kind: automaticKind } : undefined
}

/** Stores that the user has no accounts. For such users, the servers send "vide" as the default account. */
const recordNoAccounts = ({ defaultLink }: SignInResponse) => {
  persistent.accountAccess = accountAccess.write(defaultLink)
  accounts = []
}

/**
 * Creates an account automatically for a user who has none, or lets them create it with a form. Returns a message if the user
 * can't open the automatic account.
 */
const createOrOfferFirstAccount = (response: SignInResponse) => {
  recordNoAccounts(response)
  stopRefreshingAccounts()
  const newAccount = automaticAccount()
  // Opens the new account, or returns the message that says why the user can't open it.
  if (newAccount) return hidePageAndCreate(newAccount)
  offerOptions(response)
  return undefined
}

/** Returns the id of the account that was last opened on this phone, or undefined if another user opened it. */
const findLastAccountId = () => {
  // `dataOwner` is a string such as "7 4<_>admin": the last user's id, the account's id and the user's role.
  const { dataOwner, userId } = persistent
  const userPrefix = `${userId} `
  const isSameUser = dataOwner.startsWith(userPrefix)
  return isSameUser ? accountAccess.read(dataOwner.slice(userPrefix.length)).account : undefined
}

/** Whether the user has lost access to the account that was open on this phone. */
const hasLostOpenAccount = () => {
  // The summary of the open account is stored until the user leaves the account.
  const wasAccountOpen = persistent.accountSummary !== ''
  if (!wasAccountOpen) return false
  const lastAccountId = findLastAccountId()
  return lastAccountId !== undefined && !accounts.some(({ account }) => account === lastAccountId)
}

/** The key of the message that the user's access to the account was changed or removed. */
const accessChangedMessage: FlashMessageKey = 'link'

/** Stores a message that the user has lost access to the account that was open on this phone. */
const reportLostAccount = () => {
  // Without its summary, the account no longer counts as open, so the message is only stored once.
  persistent.accountSummary = ''
  persistent.flashMessage ||= accessChangedMessage
}

const refusalCodes = [signInCodes.closed, unknownUserCode, signInCodes.unknownDevice, signInCodes.suspended]

/** Lets the user select an account. Called if no account opens automatically. */
const listAccounts = (response: SignInResponse) => {
  if (response.code === signInCodes.accountChanged) isListOutdated = true
  // Without accounts, there is no list to keep up to date.
  if (!accounts.length) stopRefreshingAccounts()
  offerOptions(response)
}

/** Lets the user select or create an account. Called if the default account doesn't open automatically. */
const offerAccounts = (response: SignInResponse) => {
  if (hasLostOpenAccount()) reportLostAccount()
  if (response.code === signInCodes.noAccounts) return createOrOfferFirstAccount(response)
  listAccounts(response)
  return undefined
}

/** Stores the settings from a sign-in, and opens the default account. Returns a message if the user can't open it. */
const processSignIn = (response: SignInResponse) => {
  const { code } = response
  storeSettings(response)
  if (refusalCodes.includes(code)) return refuseSignIn(code)

  session.sessionToken = response.token
  accounts = response.accounts
  // If the account opens, this promise never resolves, because the account's home screen replaces this screen.
  if (code === signInCodes.entered) return enterDefaultAccount(response)
  // Returns undefined if the user has to select or create an account.
  return offerAccounts(response)
}

/** Requests a sign-in. The response contains the user's accounts. */
const requestSignIn = (options: Pick<RequestOptions, 'fallback' | 'isStillWanted' | 'showBusy'>) =>
  sendRequest(
    signInRequest,
    () => ({
      device: deviceInfo(deviceField.id),
      user: persistent.userId,
      language: persistent.language,
      // "ON" if the user has just left an account, so that the sign-in doesn't open this account again.
      loggedOut: persistent.hasLeftAccount || 'OFF',
      guestMode: persistent.guestMode,
    }),
    { codes: [...Object.values(signInCodes), unknownUserCode], ...options },
  )

/** Shows a message that says why the user can't open an account, in place of the list of accounts. */
const showRefusal = (message: TemplateResult) => {
  state = { status: 'refused', message }
  // Don't also show a stored message, such as "The account has changed". The new message explains the reason better.
  persistent.flashMessage = ''
}

/** Called if no account has opened. Shows the page with the message that says why, or with the list of accounts. */
const showMessageOrAccounts = (message: TemplateResult | undefined) => {
  if (message) showRefusal(message)
  redrawScreen()
  setPageVisible(true)
}

/** Signs the user in, and opens the default account. If no account opens, shows the list of accounts or a message. */
const signInAndShowAccounts = async () => {
  const showLoadingOverlay = () => setPageVisible(false)
  const response = await requestSignIn({ showBusy: showLoadingOverlay })
  // If an account opens, this function stops here, and the page stays hidden until the account's home screen replaces it.
  const message = await processSignIn(response)
  showMessageOrAccounts(message)
}

// ---- Refreshing the list of accounts ----

/**
 * Signs the user in again, without hiding the page, to refresh the list of accounts. If there is no response, calls
 * `onFailure`, and the list stays as it is.
 */
const refreshAccounts = async (onFailure: () => void) => {
  const response = await requestSignIn({ fallback: onFailure, isStillWanted: isSelectingAccount })
  // The user may have begun something else meanwhile, such as sending the code from their practice, which may open another
  // account. Then ignore the response, and end the regular refreshes by never resolving.
  const hasBegunSomethingElse = !isSelectingAccount() || isPatientCodeBeingChecked()
  if (hasBegunSomethingElse) return waitUntilScreenCloses()
  showMessageOrAccounts(await processSignIn(response))
}

/**
 * Refreshes the list of accounts at regular intervals, until the user selects an account or begins to type, but at most
 * `refreshesLeft` times.
 */
const refreshRegularly = (refreshesLeft = maxRefreshes) => {
  if (refreshesLeft === 0) return
  const continueRefreshing = () => refreshRegularly(refreshesLeft - 1)
  setTimeout(() => {
    // Continue after a failed refresh, too.
    if (isSelectingAccount()) void refreshAccounts(continueRefreshing).then(continueRefreshing)
  }, refreshIntervalMs)
}

/** Lets the list of accounts refresh even if the user has begun to type a patient code. Does nothing if a form is open. */
const allowRefresh = () => {
  const isTypingPatientCode = state.status === 'typing' && !state.form && accounts.length > 0
  if (isTypingPatientCode) state = { status: 'selecting' }
}

/** Refreshes the list of accounts when the user returns to the app, because a new account may have been activated meanwhile. */
const refreshAfterReturn = (onFailure: () => void) => {
  allowRefresh()
  return refreshAccounts(onFailure)
}

// ---- Selecting or creating an account ----

/** Opens the account that the user has tapped. Ignores further taps. */
const selectAccount = (account: AccountRow) => {
  // The account may have changed, so load the list again first.
  if (isListOutdated) return reloadScreen()
  if (state.status === 'entering') return
  state = { status: 'entering' }
  storeSelectedAccount(account)
}

const createAndEnterAccount = (account: NewAccount) => {
  state = { status: 'entering', form: currentForm() }
  void hidePageAndCreate(account).then(showMessageOrAccounts)
}

const openForm = () => {
  state = { status: 'typing', form: newAccountForm(readKindGroups(), createAndEnterAccount, restoredKind) }
  redrawScreen()
}

/** Goes back one step: from the form to the selection of the account's kind, or from there to the list of accounts. */
const closeForm = (form: NewAccountForm) => {
  if (form.hasSelectedKind()) form.returnToKinds()
  else discardInputAndReload()
}

/** Returns the action of the back key and the back arrow, or undefined if the user isn't creating an account. */
const getCloseFormAction = () => {
  const form = currentForm()
  return form && (() => closeForm(form))
}

// ---- The view ----

/** Returns the list in which the user selects an account. */
const accountList = () => html`
  <section id="Page_ListeCOPMTEGENERAL">
    <h2>${Lang_txt_G[txtG.accountList]}</h2>
    <div id="id_ListeCOPMTEGENERAL">
      ${accounts.map(account => accountCard(account, () => selectAccount(account)))}
    </div>
  </section>`

/** Returns a card that opens the form for a new account. */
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

/** Returns a card that opens the scanner for an invitation. The user then joins another user's account as staff. */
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

/** Returns up to two cards: one for creating an account, and one for joining another user's account as staff. */
const otherOptions = () => html`
  ${options.canCreate ? newAccountCard() : nothing}
  ${options.canJoinAsStaff ? staffInvitationCard() : nothing}`

const patientAreaCard = () =>
  patientCodeInputCard({
    onTyping: stopRefreshingAccounts,
    onAccepted: patientId => createAndEnterAccount({ name: 'Patient', kind: 'patientdentiste', patientId }),
  })

/** Returns the list of accounts, and cards for the user's other options, such as creating an account. */
const accountsAndOptions = () => {
  const { canCreate, canJoinAsStaff, canEnterPatientArea } = options
  const hasOptions = canCreate || canJoinAsStaff || canEnterPatientArea
  if (!accounts.length && !hasOptions) return emptyState(messageForCode(noInformationCode))
  // While a patient code is being checked, everything but the card for this code is disabled, because a correct code opens
  // another account.
  return html`
    <div class="account_choices" ?inert=${isPatientCodeBeingChecked()}>${accounts.length ? accountList() : nothing} ${otherOptions()}</div>
    ${canEnterPatientArea ? patientAreaCard() : nothing}`
}

// ---- Opening the screen ----

/** Opens this screen only if somebody is signed in. Otherwise, opens the list of users. */
const requireUser: Guard = () => {
  if (textOrVide.read(persistent.userId)) return true
  persistent.startScreen = 'Compte_User'
  openScreen('Compte_User')
  return false
}

/** Whether an account is stored. The servers send "vide" for the account and the role if the user has no accounts. */
const hasStoredAccount = () => !['', 'vide<_>vide'].includes(persistent.accountAccess)

/**
 * Deletes the stored account if it couldn't be opened, for example because it is suspended. Otherwise, the app would keep
 * trying to open it.
 */
const forgetUnopenedAccount = () => {
  const hasOpenedAccount = toScreenName(persistent.startScreen) === 'Home'
  if (hasStoredAccount() && !hasOpenedAccount) persistent.accountAccess = ''
}

/** Opens this screen only if the user isn't in an account yet. Otherwise, opens the home screen of the account. */
const requireNoAccount: Guard = () => {
  forgetUnopenedAccount()
  // In a browser, the user may have opened the account in another window. They still have to sign in here.
  const isInAccount = hasStoredAccount() && isUserSignedIn()
  if (isInAccount) openScreen('Home', { delayMs: 100 })
  return !isInAccount
}

/** How long the user sees the logo before the first request. */
const logoDisplayMs = 500

/** Opens the account that the user selected before this screen reloaded, if any. Otherwise, signs the user in. */
const load = async () => {
  await new Promise(resolve => setTimeout(resolve, logoDisplayMs))
  // If an account opens, this function stops at `await`, because the account's home screen replaces this screen.
  if (hasSelectedAccount()) return showMessageOrAccounts(await enterSelectedAccount())
  await signInAndShowAccounts()
  // No account has opened, so keep the list of accounts up to date.
  refreshRegularly()
  refreshOnResume(refreshAfterReturn)
}

export default defineScreen({
  window: 'whole',
  section: logSection.signIn,
  showsFlashMessages: true,
  onBackKey: goBackInShell,
  getCloseAction: getCloseFormAction,
  guards: [forgetScreensOfLastAccount, requireUser, requireNoAccount],
  isHiddenUntilLoaded: true,
  load,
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
