// The user's accounts. The default account opens automatically. Otherwise, users tap one of their accounts, create one, join
// another user's account as staff, or enter the patient area of their practice.
import { html, nothing, type TemplateResult } from 'lit-html'
import { accountKindLabel, accountPictureUrl, currentAccountIdAndRole, isGuest } from '../core/account/currentAccount'
import { forgetCurrentAccount } from '../core/account/signInState'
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
import {
  avatar,
  card,
  emptyState,
  icon,
  lineBreaksToHtml,
  pageHeader,
  row,
  tapHandlerWithPressEffect,
} from '../core/ui'
import { showMessage } from '../core/ui/popup'
import type { AccountRow } from '../core/wire/accounts'
import { text } from '../core/wire/codec'
import { toScreenName } from '../core/wire/knownScreens'
import { noInformationCode } from '../core/wire/responseCodes'
import { type AccountChoices, openAccountAfterSignIn, requestSignIn, type SignInResponse } from './accountSignIn'
import { enterSelectedAccount, selectAccountAndReload } from './enterAccount'
import { inactiveReasons } from './inactiveReasons'
import { createAndOpenAccount, type NewAccount, newAccountForm } from './newAccount'
import { isPatientCodeBeingChecked, isPatientCodeInUse, patientCodeInputCard } from './patientCode'
import type { Refusal } from './refusals'

let choices: AccountChoices = {
  status: 'choosing',
  accounts: [],
  mustSignInAgain: false,
  canCreate: false,
  canJoinAsStaff: false,
}

let state:
  | { name: 'choosing' }
  /** The user has just tapped an account. Until the press effect ends, another tap replaces this one. */
  | { name: 'tapped' }
  /** The user still sees their accounts, but can't select another one. */
  | { name: 'opening' }
  | { name: 'creating'; form: ReturnType<typeof newAccountForm> }
  | { name: 'refused'; message: TemplateResult } = { name: 'choosing' }

const show = (newState: typeof state) => {
  state = newState
  redrawScreen()
}

// ---- Before the screen opens ----

const requireUser: Guard = () => {
  if (text.read(persistent.userId)) return true
  persistent.startScreen = 'Compte_User'
  openScreen('Compte_User')
  return false
}

const requireNoOpenAccount: Guard = () => {
  if (!currentAccountIdAndRole().account) return true
  const isAccountOpen = toScreenName(persistent.startScreen) === 'Home'
  if (!isAccountOpen) {
    // For example, the app was closed while it said why the default account can't be opened.
    forgetCurrentAccount()
    return true
  }
  // In a browser, the user may have opened the account in another window. They still have to sign in here.
  if (!isUserSignedIn()) return true
  openScreen('Home', { delayMs: 100 })
  return false
}

// ---- Signing in, which usually opens the default account ----

const readingTimeMs = 7000

/** Shows why the user can't sign in or open an account, and then leaves the screen. */
const showRefusal = ({ message, leave }: Refusal) => {
  show({ name: 'refused', message })
  setPageVisible(true)
  setTimeout(leave, readingTimeMs)
}

const showChoices = (newChoices: AccountChoices) => {
  // `mustSignInAgain` stays true after a refresh of the list, because only the reload on the user's next tap signs them in again.
  choices = { ...newChoices, mustSignInAgain: choices.mustSignInAgain || newChoices.mustSignInAgain }
  if (!choices.accounts.length && !choices.canCreate) showMessage('warning', messageForCode(noInformationCode))
  show({ name: 'choosing' })
  setPageVisible(true)
}

/** Never resolves if an account opens, so that this screen stays hidden until the account's home screen replaces it. */
const openAccountOrShowChoices = async (response: SignInResponse) => {
  state = { name: 'opening' }
  const result = await openAccountAfterSignIn(response)
  if (result.status === 'refused') showRefusal(result)
  else showChoices(result)
}

const signInAndOpenAccount = async () => openAccountOrShowChoices(await requestSignIn())

// ---- Refreshing the list of accounts, because the servers may activate or close an account at any time ----

/** A refresh may open an account, so the user must only be looking at the list. */
const canRefresh = () => state.name === 'choosing' && choices.accounts.length > 0 && !isPatientCodeInUse()

/** If there is no usable response, calls `onFailure`, and never resolves. */
const refresh = async (onFailure: () => void) => {
  const response = await requestSignIn({ fallback: onFailure })
  if (canRefresh()) await openAccountOrShowChoices(response)
}

/** Ends when the user begins something else. */
const scheduleRefresh = (refreshesLeft = maxRefreshes) => {
  if (refreshesLeft === 0) return
  const scheduleNext = () => scheduleRefresh(refreshesLeft - 1)
  setTimeout(() => {
    if (canRefresh()) refresh(scheduleNext).then(scheduleNext)
  }, refreshIntervalMs)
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
  if (choices.mustSignInAgain) return reloadScreen()
  if (state.name === 'opening') return
  // Prevents a refresh of the list, which may open another account.
  state = { name: 'tapped' }
  runWhenPressEffectEnds(() => {
    state = { name: 'opening' }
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
      leading: avatar('', accountPictureUrl(summary?.icon)),
      // Without a summary, there is no name, so the role takes its place.
      title: summary ? summary.name : role,
      text: html`${reasonOrKind}<small>${summary ? `${role} · ` : nothing}<bdi>${account.account}</bdi></small>`,
      trailing: icon(obstacle?.icon ?? 'chevron-right'),
      onTap: obstacle ? undefined : tapHandlerWithPressEffect(() => selectAccount(account)),
    }),
    { class: 'account' },
  )
}

const createAccountOrShowRefusal = async (account: NewAccount) => showRefusal(await createAndOpenAccount(account))

const openForm = () => show({ name: 'creating', form: newAccountForm(createAccountOrShowRefusal) })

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
      onTap: tapHandlerWithPressEffect(() =>
        openScreen('Compte_UserLogin_QR', { target: 'window', delayMs: pressEffectMs }),
      ),
    }),
    { id: 'Page_BtnQRInvitationCOPMTEGENERAL' },
  )

const cards = () => {
  const { accounts, canCreate, canJoinAsStaff } = choices
  if (!accounts.length && !canCreate) return emptyState(messageForCode(noInformationCode))
  const accountList = () => html`
    <section id="Page_ListeCOPMTEGENERAL">
      <h2>${Lang_txt_G[txtG.accountList]}</h2>
      <div id="id_ListeCOPMTEGENERAL">${accounts.map(accountCard)}</div>
    </section>`
  // Also offered to users with accounts: patients may have several practices, and dentists can be patients.
  const patientArea = isGuest() ? nothing : patientCodeInputCard(showRefusal)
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

// ---- The screen ----

const content = () => {
  if (state.name === 'creating') return state.form.view()
  return state.name === 'refused' ? state.message : cards()
}

/** Leads back to the accounts. */
const closeFormAction = () => (state.name === 'creating' ? state.form.close : undefined)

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
    await enterSelectedAccount()
    await signInAndOpenAccount()
    scheduleRefresh()
  },
  view: () => html`${pageHeader(Lang_txt_G[txtG.userLogin], { back: closeFormAction() })} ${content()}`,
})

// Exported under the names that the platform's documentation uses.
export { selectAccount as function_Login_CompteGeneral, signInAndOpenAccount as function_AutoLoding }
