// The user's accounts. The default account opens automatically. Otherwise, users tap one of their accounts, create one, join
// another user's account as staff, or enter the patient area of their practice.
import { html, nothing } from 'lit-html'
import { accountKindLabel, accountPictureUrl, currentAccountIdAndRole } from '../core/account/currentAccount'
import { goBackInShell } from '../core/back'
import { logSection, writeLog } from '../core/console'
import { maxRefreshes, refreshIntervalMs } from '../core/constants'
import type { Guard } from '../core/guards'
import { Lang_txt_G } from '../core/langjs'
import { messageForCode } from '../core/langjs/codes'
import * as txtG from '../core/langjs/txtG'
import { setPageVisible } from '../core/loadingOverlay'
import { openScreen, pressEffectMs, reloadScreen, runWhenPressEffectEnds } from '../core/navigation'
import { defineScreen, redrawScreen } from '../core/screen'
import { forgetScreenOfLastAccount } from '../core/storage/resets'
import { persistent } from '../core/storage/stores'
import { isUserSignedIn } from '../core/storage/userStorage'
import { avatar, card, icon, lineBreaksToHtml, pageHeader, row, tapHandlerWithPressEffect } from '../core/ui'
import { showMessage } from '../core/ui/popup'
import type { AccountRow } from '../core/wire/accounts'
import { text } from '../core/wire/codec'
import { toScreenName } from '../core/wire/knownScreens'
import { noInformationCode } from '../core/wire/responseCodes'
import { type AccountChoices, signInAndOpenAccount } from './accountSignIn'
import { enterSelectedAccount, selectAccountAndReload } from './enterAccount'
import { newAccountForm } from './newAccount'
import { patientCodeCard } from './patientCode'
import { inactiveReasons, type Refusal } from './refusals'

/** Undefined until the user is signed in. */
let choices: AccountChoices | undefined
let isCreatingAccount = false
let refusal: Refusal | undefined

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

// ---- Signing in, which usually opens the default account ----

/** Shows why the user can't sign in or open an account, and then leaves the screen. */
const showRefusal = (newRefusal: Refusal) => {
  refusal = newRefusal
  redrawScreen()
  setPageVisible(true)
  setTimeout(refusal.leave, 7000)
}

/** Never resolves if an account opens, so that this screen stays hidden until the account's home screen replaces it. */
const signIn = async () => {
  const result = await signInAndOpenAccount()
  if ('message' in result) return showRefusal(result)
  choices = result
  redrawScreen()
}

/** The servers may activate or close an account at any time. */
const refreshRegularly = async () => {
  for (let refreshes = 0; refreshes < maxRefreshes; refreshes++) {
    await new Promise(resolve => setTimeout(resolve, refreshIntervalMs))
    if (refusal || isCreatingAccount || !choices?.accounts.length) return
    await signIn()
  }
}

// ---- The cards ----

/** Returns the reason why the user can't open an account, or undefined if they can open it. */
const findObstacle = ({ role, hasAccess, state }: AccountRow) => {
  // Only staff can be suspended.
  const isSuspended = !hasAccess && role !== 'admin'
  if (isSuspended) return { text: () => Lang_txt_G[txtG.suspendedByAdministrator], icon: 'lock' } as const
  return inactiveReasons[state]
}

const selectAccount = (account: AccountRow) => {
  // The reloaded screen signs in, but doesn't open the tapped account.
  if (choices?.mustSignInAgain) return reloadScreen()
  runWhenPressEffectEnds(() => {
    writeLog(logSection.signIn, `Account : ${account.account}`)
    selectAccountAndReload(account)
  })
}

const accountCard = (account: AccountRow) => {
  const { link, summary } = account
  const obstacle = findObstacle(account)
  const reasonOrKind = obstacle ? obstacle.text() : accountKindLabel(summary?.kind ?? '')
  const role = Lang_txt_G[account.role === 'admin' ? txtG.mainAccount : txtG.secondaryAccount]
  return card(
    row({
      id: `Connectez_${link}`,
      leading: avatar(accountPictureUrl(summary?.icon)),
      // Without a summary, there is no name, so the role takes its place.
      title: summary ? summary.name : role,
      text: html`${reasonOrKind}<small>${summary ? `${role} · ` : nothing}<bdi>${account.account}</bdi></small>`,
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
        isCreatingAccount = true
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

const cards = ({ accounts, canCreate, canJoinAsStaff, canEnterPatientCode }: AccountChoices) => [
  accounts.length > 0 ? accountList(accounts) : nothing,
  canCreate ? newAccountCard() : nothing,
  canJoinAsStaff ? staffInvitationCard() : nothing,
  canEnterPatientCode ? patientCodeCard(showRefusal) : nothing,
]

// ---- The screen ----

const content = () => {
  if (refusal) return refusal.message
  if (isCreatingAccount) return newAccountForm(showRefusal)
  return choices && cards(choices)
}

export default defineScreen({
  window: 'whole',
  section: logSection.signIn,
  showsUnconfirmedChange: true,
  onBackKey: goBackInShell,
  prepare: forgetScreenOfLastAccount,
  guards: [requireUser, requireNoOpenAccount],
  isHiddenUntilLoaded: true,
  load: async () => {
    const logoDisplayMs = 500
    await new Promise(resolve => setTimeout(resolve, logoDisplayMs))
    const entryRefusal = await enterSelectedAccount()
    if (entryRefusal) return showRefusal(entryRefusal)
    await signIn()
    if (choices?.lacksKinds) showMessage('warning', messageForCode(noInformationCode))
    void refreshRegularly()
  },
  view: () => html`${pageHeader(Lang_txt_G[txtG.userLogin])} ${content()}`,
})

// Exported under the name that the platform's documentation uses.
export { selectAccount as function_Login_CompteGeneral }
