// Which account does the user work in? The default account opens by itself. Otherwise, users select one of their accounts,
// create a new one, join somebody else's as staff, or enter the patient area of their practice.
import { html, nothing } from 'lit-html'
import { accountKindLabel, isGuest } from '../core/account'
import { onBackKeyDown as goBackInShell } from '../core/back'
import { logSection } from '../core/console'
import {
  function_AutoLoding_nbrmax as maxRefreshes,
  function_AutoLoding_timemax as refreshIntervalMs,
} from '../core/constants'
import { deviceField, function_deviceinfox as deviceInfo } from '../core/device/info'
import { Lang_txt_G, localized } from '../core/langjs'
import { Function_Lang_CODEERROR as messageForCode } from '../core/langjs/codes'
import * as txtG from '../core/langjs/txtG'
import { setPageVisible } from '../core/loadingOverlay'
import { isWebAddress, openScreen, pressEffectMs, reloadScreen, waitForNextScreen } from '../core/navigation'
import { ask } from '../core/request/ask'
import { Logout_compte as leaveAccount, Logout_user as logOutUser } from '../core/request/logouts'
import { refreshOnResume } from '../core/request/refresh'
import { findScreenToCheck } from '../core/request/unanswered'
import { reloadWithoutForm } from '../core/request/unsavedInput'
import { defineScreen, draw, type Guard } from '../core/screen'
import { persistent, session } from '../core/storage/stores'
import { isWindowSignedIn } from '../core/storage/userStorage'
import { card, emptyState, notice, pageHeader, row, showPressedThen, withLineBreaks } from '../core/ui'
import { showMessage } from '../core/ui/popup'
import {
  type AccountRow,
  accountFormConfigCodec,
  CompteUser_Login,
  newAccountConfigCodec,
  signInCodes,
} from '../core/wire/accounts'
import { textOrVide } from '../core/wire/codec'
import { accountAccess, activation } from '../core/wire/enteredAccount'
import { noInformationCode, unknownUserCode } from '../core/wire/responseCodes'
import { screenOf } from '../core/wire/screenOf'
import type { ResponseOf } from '../core/wire/verb'
import {
  accountCard,
  function_Select_COPMTEGENERAL as enterSelectedAccount,
  hasSelectedAccount,
  function_Login_CompteGeneral as storeSelectedAccount,
} from './accountList'
import { accountNotice, enterAndOpenHome, storeAccount } from './generalAccount'
import {
  function_new_COPMTEGENERAL,
  kindFieldId,
  newAccountForm,
  function_chowconfig1 as readKindGroups,
} from './newAccount'
import { isCheckingCode, patientCodeEntry } from './patientCode'

type SignInResponse = ResponseOf<typeof CompteUser_Login>
type NewAccountForm = ReturnType<typeof newAccountForm>

type State =
  /** The list of accounts is refreshed regularly, because the servers may activate or close an account. */
  | { status: 'selecting' }
  /** The user is typing, or has no accounts. Nothing is refreshed. */
  | { status: 'typing'; form?: NewAccountForm }
  /** The user has selected or created an account. Responses to earlier requests are ignored. */
  | { status: 'entering'; form?: NewAccountForm }
  /** The screen shows why the user can't enter an account, and then logs them out. */
  | { status: 'refused'; message: unknown }

let state: State = { status: 'selecting' }

const currentForm = () => ('form' in state ? state.form : undefined)

/** The user's accounts in the last response. */
let accounts: AccountRow[] = []
/** Whether an account in the list has changed. Then a tap loads the list again instead of entering the account. */
let isListOutdated = false
/** What the user can do besides selecting an account. */
let options = { canCreate: false, canJoinAsStaff: false, canEnterPatientArea: false }
/** The kind of account that the user was creating when the screen was closed. */
let restoredKind: string | undefined
/** Whether an account may have been created although the response was lost. Then it is in the list. */
const mayHaveCreatedAccount = findScreenToCheck() !== undefined

const stopRefreshing = () => {
  if (state.status === 'selecting') state = { status: 'typing' }
}

// ---- Storing the response of a sign-in ----

const storeConfiguration = ({ VD, dataconfigration_listinfocomptegeneral: configuration }: SignInResponse) => {
  persistent.accountFormConfig = configuration?.CompteGeneralinfoprincipe || 'vide'
  persistent.realTimeSettings = configuration?.CompteUserSersocketIo || 'vide'
  persistent.menuSwitches = configuration?.GistionApps || 'vide'
  persistent.accountKinds = configuration?.optionlistCompteGeneralcat || 'vide'
  persistent.accountClasses = configuration?.optionlistCompteGeneralcalss || 'vide'
  persistent.newAccountConfig = configuration?.plusOption || 'vide'
  if (!configuration || !VD) return
  persistent.city = VD.key
  persistent.cityName = VD.label
}

const storeSignIn = (response: SignInResponse) => {
  storeConfiguration(response)
  persistent.uploadServer = isWebAddress(response.upload.address) ? response.upload.address : ''
  persistent.canHaveStaff = response.ADDAdminUser
  persistent.hasLeftAccount = 'OFF'
  if (response.position === '1') {
    session.needsPosition = 'y'
    session.sentPosition = ''
  }
}

// ---- What the user can do besides selecting an account ----

const isFormEnabled = () => accountFormConfigCodec.read(persistent.accountFormConfig).state === 'y'

const hasMaximumOfAccounts = () => {
  const ownAccounts = accounts.filter(({ role }) => role === 'admin').length
  const maximum = Number(newAccountConfigCodec.read(persistent.newAccountConfig).CompteGeneralMaxInscription)
  // If the maximum isn't a number, users can have one account.
  return ownAccounts > 0 && !(ownAccounts < maximum)
}

const updateOptions = ({ ADDAdminUser }: SignInResponse) => {
  const hasMaximum = hasMaximumOfAccounts()
  const canCreate = !hasMaximum && isFormEnabled() && readKindGroups().length > 0
  const canHaveAccount = hasMaximum || canCreate
  options = {
    canCreate,
    canJoinAsStaff: canHaveAccount && ADDAdminUser === 'y' && !isGuest(),
    // Also for users with other accounts: a patient may have several practices, and dentists are patients elsewhere.
    canEnterPatientArea: (canHaveAccount || accounts.length > 0) && !isGuest(),
  }
  if (!canHaveAccount && !accounts.length) showMessage('tmp1', messageForCode(noInformationCode), { closesOnTap: true })
}

// ---- Signing in. These functions return a message if the user can't enter an account. ----

const signInAgain = {
  fr: 'Reconnectez-vous avec votre code PIN.',
  ar: 'سجّل الدخول من جديد برمز PIN الخاص بك.',
  en: 'Sign in again with your PIN.',
}

const refuseUser = (code: string) => {
  setTimeout(logOutUser, 7000)
  // For example, because the user has changed their PIN on another phone.
  const mustSignInAgain = code === signInCodes.unknownDevice
  const text = [messageForCode(code), mustSignInAgain ? html`<br>${localized(signInAgain)}` : nothing]
  const title = `${Lang_txt_G[txtG.errorNumber]} : ${code}`
  return html`<div id="Page_MSG">${notice(text, 'red', { title, id: 'txt_msg' })}</div>`
}

const findDefaultAccount = ({ defaultLink }: SignInResponse) => {
  const hasDefault = accounts.length > 1 && defaultLink.account !== 'vide'
  const candidates = hasDefault ? accounts.filter(({ account }) => account === defaultLink.account) : accounts
  return candidates.at(-1)
}

const obstacleText = ({ access, ActiveCompte }: AccountRow) => {
  if (access !== 'ON') return Lang_txt_G[txtG.suspendedByAdministrator]
  if (ActiveCompte === activation.closed) return Lang_txt_G[txtG.accountClosed]
  return Lang_txt_G[txtG.awaitingActivation]
}

const enterDefaultAccount = (response: SignInResponse) => {
  const { defaultLink, accountToken, linkToken, summary } = response
  storeAccount({ ...defaultLink, accountToken, linkToken, summary })
  const account = findDefaultAccount(response)
  if (!account) return refuseUser(noInformationCode)
  if (account.access === 'ON' && account.ActiveCompte === activation.active) return enterAndOpenHome()
  setTimeout(leaveAccount, 7000)
  const heading = Lang_txt_G[txtG.pleaseWait]
  return accountNotice(account.account, obstacleText(account), { heading, icon: account.summary?.icon })
}

/** Creates the first account of a new user automatically, if the servers want so. Otherwise, the user has to do it. */
const welcomeNewUser = (response: SignInResponse) => {
  persistent.accountAccess = accountAccess.write(response.defaultLink)
  accounts = []
  stopRefreshing()
  const kind = newAccountConfigCodec.read(persistent.newAccountConfig).CompteGeneralcatAutoInscription
  const name = accountKindLabel(kind)
  if (!isFormEnabled() && kind && name) return function_new_COPMTEGENERAL({ name, kind })
  updateOptions(response)
}

/** Tells the user once if they have lost access to their last account while the app was closed. */
const reportLostAccess = () => {
  const { dataOwner, userId, accountSummary } = persistent
  const hadAccount = accountSummary !== '' && dataOwner.startsWith(`${userId} `)
  if (!hadAccount) return
  const stillHasAccess = accounts.some(({ account }) => dataOwner.startsWith(`${userId} ${account}<_>`))
  if (stillHasAccess) return
  persistent.accountSummary = ''
  persistent.flashMessage ||= 'link'
}

const refusalCodes = [signInCodes.closed, unknownUserCode, signInCodes.unknownDevice, signInCodes.suspended]
const listCodes = [signInCodes.leftAccount, signInCodes.lostAccount, signInCodes.accountChanged]

/** Stores the response, and opens the default account or updates the list, depending on the code. */
const processSignIn = (response: SignInResponse) => {
  const { code } = response
  storeSignIn(response)
  if (refusalCodes.includes(code)) return refuseUser(code)

  session.sessionToken = response.token
  accounts = response.accounts
  if (code === signInCodes.entered) return enterDefaultAccount(response)
  reportLostAccess()
  if (code === signInCodes.noAccounts) return welcomeNewUser(response)
  if (code === signInCodes.accountChanged) isListOutdated = true
  if (!accounts.length) stopRefreshing()
  updateOptions(response)
}

/** Signs the user in and loads their accounts. A refresh passes a `fallback`, and shows nothing if it fails. */
const function_AutoLoding = async (fallback?: () => void) => {
  const response = await ask(
    CompteUser_Login,
    () => ({
      device: deviceInfo(deviceField.id),
      user: persistent.userId,
      language: persistent.language,
      loggedOut: persistent.hasLeftAccount || 'OFF',
      guestMode: persistent.guestMode,
    }),
    {
      codes: [signInCodes.noAccounts, signInCodes.entered, ...listCodes, ...refusalCodes],
      fallback,
      isStillWanted: () => !fallback || state.status === 'selecting',
      onAttempt: () => {
        if (!fallback) setPageVisible(false)
      },
    },
  )
  // Don't interrupt what the user has begun since the request was sent.
  if (state.status !== 'selecting' || isCheckingCode()) return waitForNextScreen()
  return processSignIn(response)
}

/** Waits for a request, and shows the message that it returns, if any. */
const showResult = async (request: Promise<unknown>) => {
  const message = await request
  if (message) {
    state = { status: 'refused', message }
    // Don't show the stored message as well: this one explains better why the user has left their account.
    persistent.flashMessage = ''
  }
  draw()
  setPageVisible(true)
}

const refreshRegularly = async () => {
  for (let refreshesLeft = maxRefreshes; refreshesLeft > 0; refreshesLeft--) {
    await new Promise(resolve => setTimeout(resolve, refreshIntervalMs))
    if (state.status !== 'selecting') return
    // If the refresh fails, its fallback ends the wait, and the list stays as it is.
    await new Promise<void>(resolve => void showResult(function_AutoLoding(resolve)).then(resolve))
  }
}

// ---- Selecting or creating an account ----

const selectAccount = (account: AccountRow) => {
  if (isListOutdated) return reloadScreen()
  if (state.status === 'entering') return
  state = { status: 'entering' }
  storeSelectedAccount(account)
}

const createAccount = (account: Parameters<typeof function_new_COPMTEGENERAL>[0]) => {
  state = { status: 'entering', form: currentForm() }
  void showResult(function_new_COPMTEGENERAL(account))
}

const openForm = () => {
  state = { status: 'typing', form: newAccountForm(readKindGroups(), createAccount, restoredKind) }
  draw()
}

/** Returns the function that closes the form step by step, or undefined if no form is open. */
const formCloseAction = () => {
  const form = currentForm()
  if (!form) return undefined
  return () => {
    const hasReturnedToKinds = form.returnToKinds()
    if (!hasReturnedToKinds) reloadWithoutForm()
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
      text: withLineBreaks(Lang_txt_G[txtG.newAccountHint]),
      onTap: showPressedThen(openForm),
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
      text: withLineBreaks(Lang_txt_G[txtG.qrInvitationHint]),
      onTap: showPressedThen(() => openScreen('Compte_UserLogin_QR', { delayMs: pressEffectMs })),
    }),
    { id: 'Page_BtnQRInvitationCOPMTEGENERAL' },
  )

const otherOptions = () => html`
  ${options.canCreate ? newAccountCard() : nothing}
  ${options.canJoinAsStaff ? staffInvitationCard() : nothing}`

const patientAreaCard = () =>
  patientCodeEntry({
    onInput: stopRefreshing,
    onAccepted: patient => createAccount({ name: 'Patient', kind: 'patientdentiste', patient }),
  })

const accountsAndOptions = () => {
  const hasOptions = Object.values(options).includes(true)
  if (!accounts.length && !hasOptions) return emptyState(messageForCode(noInformationCode))
  return html`
    <div class="account_choices" ?inert=${isCheckingCode()}>${accounts.length ? accountList() : nothing} ${otherOptions()}</div>
    ${options.canEnterPatientArea ? patientAreaCard() : nothing}`
}

// ---- Opening the screen ----

const requireUser: Guard = () => {
  session.contentScreen = ''
  session.returnScreen = ''
  if (textOrVide.read(persistent.userId)) return true
  persistent.startScreen = 'Compte_User'
  openScreen('Compte_User')
  return false
}

/** If the user is already in an account, opens its home screen instead. */
const requireNoAccount: Guard = () => {
  const hasAccount = !['', 'vide<_>vide'].includes(persistent.accountAccess)
  if (hasAccount && screenOf(persistent.startScreen) === 'Home') {
    // The user works in the account in another browser window, which goes on using it.
    if (!isWindowSignedIn()) return true
    openScreen('Home', { delayMs: 100 })
    return false
  }
  // The account couldn't be opened. If it stayed stored, the app would try again and again.
  if (hasAccount) persistent.accountAccess = ''
  return true
}

export default defineScreen({
  window: 'whole',
  section: logSection.signIn,
  showsFlashMessages: true,
  onBackKey: goBackInShell,
  getCloseAction: formCloseAction,
  guards: [requireUser, requireNoAccount],
  isHiddenUntilLoaded: true,
  load: async () => {
    // Show the logo for a moment, because the home screen usually opens at once.
    await new Promise(resolve => setTimeout(resolve, 500))
    if (hasSelectedAccount()) return showResult(enterSelectedAccount())
    await showResult(function_AutoLoding())
    void refreshRegularly()
    // The activation of an account may take a day, so the list may have changed.
    refreshOnResume(fallback => {
      // Refresh even if the user has begun to type a patient code.
      if (state.status === 'typing' && !state.form && accounts.length) state = { status: 'selecting' }
      return showResult(function_AutoLoding(fallback))
    })
  },
  reopenForm: typed => {
    restoredKind = typed[kindFieldId]?.now
    const isAccountListed = mayHaveCreatedAccount && accounts.length > 0
    if (state.status !== 'refused' && options.canCreate && !isAccountListed) openForm()
  },
  view: () => html`
    ${pageHeader(Lang_txt_G[txtG.userLogin], { back: formCloseAction() })}
    ${state.status === 'refused' ? state.message : (currentForm()?.view() ?? accountsAndOptions())}`,
})
