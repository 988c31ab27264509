// The user's accounts. The default account opens automatically. Otherwise, users tap one of their accounts, create one, join
// another user's account as staff, or enter the patient area of their practice.
import { html, nothing } from 'lit-html'
import './accounts.css'
import { accountKindLabel, accountPictureUrl, currentAccountIdAndRole, isGuest } from '../core/account/currentAccount'
import { openAccount, userOnThisPhone } from '../core/account/signInState'
import { goBackInShell } from '../core/back'
import { logSection, writeLog } from '../core/console'
import { maxRefreshes, refreshIntervalMs } from '../core/constants'
import { isWebAddress } from '../core/formats/isWebAddress'
import type { Guard } from '../core/guards'
import { Lang_txt_G } from '../core/langjs'
import { messageForCode } from '../core/langjs/codes'
import * as txtG from '../core/langjs/txtG'
import { setPageVisible } from '../core/loadingOverlay'
import { openScreen, pressEffectMs, reloadScreen, runWhenPressEffectEnds } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { defineScreen, redrawScreen } from '../core/screen'
import { persistent, session } from '../core/storage/stores'
import { isUserSignedIn } from '../core/storage/userStorage'
import { avatar, card, icon, lineBreaksToHtml, pageHeader, row, tapHandlerWithPressEffect } from '../core/ui'
import { showMessage } from '../core/ui/popup'
import {
  type AccountRow,
  accountEnteredCode,
  enterAccountRequest,
  signInCodes,
  signInRequest,
} from '../core/wire/accounts'
import { text } from '../core/wire/codec'
import { accountSummary } from '../core/wire/enteredAccount'
import { toScreenName } from '../core/wire/knownScreens'
import { noInformationCode, unknownUserCode } from '../core/wire/responseCodes'
import type { ResponseOf } from '../core/wire/verb'
import { automaticAccount, canCreateWithForm, createAndOpenAccount, maxOwnAccounts, newAccountForm } from './newAccount'
import { patientCodeCard } from './patientCode'
import { findObstacle, refuseAccount, refuseSignIn } from './refusals'

// ---- Before the screen opens ----

const requireUser: Guard = () => {
  if (text.read(persistent.userId)) return true
  persistent.startScreen = 'Compte_User'
  openScreen('Compte_User')
  return false
}

const requireNoOpenAccount: Guard = () => {
  const isAccountOpen = currentAccountIdAndRole().account !== '' && toScreenName(persistent.startScreen) === 'Home'
  // In a browser, the user may have opened the account in another window. They still have to sign in here.
  if (!isAccountOpen || !isUserSignedIn()) return true
  openScreen('Home', { delayMs: 100 })
  return false
}

// ---- Signing in ----

type SignInResponse = ResponseOf<typeof signInRequest>

const refusalCodes = [signInCodes.closed, unknownUserCode, signInCodes.unknownDevice, signInCodes.suspended]

/** Returns the response if users have to select or create an account themselves. Every other outcome leaves the screen. */
const signIn = async (): Promise<SignInResponse> => {
  const response = await sendRequest(
    signInRequest,
    () => ({ ...userOnThisPhone(), hasLeftAccount: persistent.hasLeftAccount, guestMode: persistent.guestMode }),
    { codes: [...Object.values(signInCodes), unknownUserCode] },
  )
  const { code } = response
  storeSettings(response)
  if (refusalCodes.includes(code)) return refuseSignIn(code)
  session.sessionToken = response.token
  if (code === signInCodes.entered) return openDefaultAccount(response)
  const firstAccount = code === signInCodes.noAccounts && automaticAccount()
  return firstAccount ? createAndOpenAccount(firstAccount) : response
}

const storeSettings = ({ configuration, city, upload, canHaveStaff, needsPosition }: SignInResponse) => {
  // This sign-in has told the servers if the user had left their account. The next one may open it again.
  persistent.hasLeftAccount = false
  Object.assign(persistent, configuration)
  if (city) {
    persistent.city = city.key
    persistent.cityName = city.label
  }
  persistent.uploadServer = isWebAddress(upload.address) ? upload.address : ''
  persistent.canHaveStaff = canHaveStaff
  session.needsPosition = needsPosition
}

const openDefaultAccount = ({ accounts, defaultAccount, accountToken, linkToken, summary }: SignInResponse) => {
  const listed = accounts.find(({ account }) => account === defaultAccount.account) ?? accounts.at(-1)
  if (!listed) return refuseSignIn(noInformationCode)
  const obstacle = findObstacle(listed)
  if (obstacle) return refuseAccount(listed.account, obstacle, listed.icon)
  return openAccount({ ...defaultAccount, accountToken, linkToken, summary })
}

// ---- The cards. They refresh until the user creates or opens an account. ----

/** Undefined until the user is signed in. */
let signInResponse: SignInResponse | undefined
let step: 'selecting' | 'creating' | 'opening' = 'selecting'

/** The servers may activate or close an account at any time. */
const refreshRegularly = async () => {
  for (let refreshes = 0; refreshes < maxRefreshes; refreshes++) {
    await new Promise(resolve => setTimeout(resolve, refreshIntervalMs))
    if (step !== 'selecting' || !signInResponse?.accounts.length) return
    signInResponse = await signIn()
    redrawScreen()
  }
}

const accountCard = (account: AccountRow) => {
  const obstacle = findObstacle(account)
  const reasonOrKind = obstacle ? obstacle.text() : accountKindLabel(account.kind)
  const role = Lang_txt_G[account.role === 'admin' ? txtG.mainAccount : txtG.secondaryAccount]
  return card(
    row({
      id: `Connectez_${account.link}`,
      leading: avatar(accountPictureUrl(account.icon)),
      // Without a name, the role takes its place.
      title: account.name || role,
      text: html`${reasonOrKind}<small>${account.name && `${role} · `}<bdi>${account.account}</bdi></small>`,
      trailing: icon(obstacle?.icon ?? 'chevron-right'),
      onTap: obstacle ? undefined : tapHandlerWithPressEffect(() => selectAccount(account)),
    }),
    { class: 'account' },
  )
}

const accountList = (accounts: AccountRow[]) => html`
  <section id="Page_ListeCOPMTEGENERAL">
    <h2>${Lang_txt_G[txtG.accountList]}</h2>
    <div id="id_ListeCOPMTEGENERAL">${accounts.map(accountCard)}</div>
  </section>`

const newAccountCard = () =>
  card(
    row({
      id: 'id_BtnCriationCOPMTEGENERAL_afichhe',
      leading: 'home',
      title: Lang_txt_G[txtG.newAccount],
      text: lineBreaksToHtml(Lang_txt_G[txtG.newAccountHint]),
      onTap: tapHandlerWithPressEffect(() => {
        step = 'creating'
        redrawScreen()
        window.scrollTo(0, 0)
      }),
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
      onTap: tapHandlerWithPressEffect(() =>
        openScreen('Compte_UserLogin_QR', { target: 'window', delayMs: pressEffectMs }),
      ),
    }),
    { id: 'Page_BtnQRInvitationCOPMTEGENERAL' },
  )

const ownsMaximum = ({ accounts }: SignInResponse) =>
  accounts.filter(({ role }) => role === 'admin').length >= maxOwnAccounts()

const cards = (response: SignInResponse) => {
  const { code, accounts, canHaveStaff } = response
  const canCreate = !ownsMaximum(response) && canCreateWithForm()
  const canJoinAsStaff = (canCreate || ownsMaximum(response)) && canHaveStaff && !isGuest()
  return [
    accounts.length > 0 ? accountList(accounts) : nothing,
    canCreate ? newAccountCard() : nothing,
    canJoinAsStaff ? staffInvitationCard() : nothing,
    canCreate && code === signInCodes.noAccounts ? patientCodeCard() : nothing,
  ]
}

// ---- Opening another account ----

const selectAccount = (account: AccountRow) => {
  // The servers want a new sign-in first. The reloaded screen doesn't open the tapped account.
  if (signInResponse?.code === signInCodes.accountChanged) return reloadScreen()
  runWhenPressEffectEnds(() => openAccountIfAllowed(account))
}

const openAccountIfAllowed = async (row: AccountRow) => {
  const { account, role, link } = row
  writeLog(logSection.signIn, `Account : ${account}`)
  step = 'opening'
  setPageVisible(false)
  const { code } = await sendRequest(enterAccountRequest, () => ({ ...userOnThisPhone(), account, role, link }), {
    codes: [accountEnteredCode, unknownUserCode],
  })
  if (code === unknownUserCode) return refuseSignIn(code)
  // The label of the account's kind is the last field of the stored summary.
  return openAccount({ ...row, summary: `${accountSummary.write(row)}<_>${accountKindLabel(row.kind) ?? ''}` })
}

// ---- The screen ----

export default defineScreen({
  window: 'whole',
  section: logSection.signIn,
  showsUnconfirmedChange: true,
  onBackKey: goBackInShell,
  prepare: () => {
    // The next account opens on its start screen.
    session.contentScreen = ''
  },
  guards: [requireUser, requireNoOpenAccount],
  isHiddenUntilLoaded: true,
  load: async () => {
    const logoDisplayMs = 500
    await new Promise(resolve => setTimeout(resolve, logoDisplayMs))
    signInResponse = await signIn()
    // The user may create an account, but the servers offer no kind of account.
    const lacksKinds = !ownsMaximum(signInResponse) && !canCreateWithForm()
    if (lacksKinds) showMessage('warning', messageForCode(noInformationCode))
    void refreshRegularly()
  },
  view: () => html`
    ${pageHeader(Lang_txt_G[txtG.userLogin])}
    ${step === 'creating' ? newAccountForm() : signInResponse && cards(signInResponse)}`,
})

// Exported under the names that the platform's documentation uses.
export {
  openAccountIfAllowed as function_Select_COPMTEGENERAL,
  selectAccount as function_Login_CompteGeneral,
  signIn as function_AutoLoding,
}
