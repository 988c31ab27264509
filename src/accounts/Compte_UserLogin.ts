// In which account does the person work? The default one opens by itself; otherwise they choose one, open one, join
// one as staff, or enter a patient's space.
import { html, nothing } from 'lit-html'
import { accountKindLabel, isGuest } from '../core/account'
import { onBackKeyDown } from '../core/back'
import { logSection } from '../core/console'
import { function_AutoLoding_nbrmax, function_AutoLoding_timemax } from '../core/constants'
import { function_deviceinfox } from '../core/device/info'
import { Lang_txt_G, localized } from '../core/langjs'
import { Function_Lang_CODEERROR } from '../core/langjs/codes'
import * as txtG from '../core/langjs/txtG'
import { isWebAddress, openScreen, reloadScreen, waitForNextScreen } from '../core/navigation'
import { ask } from '../core/request/ask'
import { Logout_compte, Logout_user } from '../core/request/logouts'
import { refreshOnResume } from '../core/request/refresh'
import { findScreenToCheck } from '../core/request/unanswered'
import { reloadWithoutForm } from '../core/request/unsavedInput'
import { showPage } from '../core/reveal'
import { draw, type Guard, screen } from '../core/screen'
import { persistent, session } from '../core/storage/stores'
import { isSignedInHere } from '../core/storage/userStorage'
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
import { accountAccess } from '../core/wire/enteredAccount'
import { noInformationCode, unknownUserCode } from '../core/wire/responseCodes'
import { screenOf } from '../core/wire/screenOf'
import type { ResponseOf } from '../core/wire/verb'
import {
  accountCard,
  function_Login_CompteGeneral,
  function_Select_COPMTEGENERAL,
  hasChosenAccount,
} from './accountList'
import { accountNotice, enterAndOpenHome, keepAccount } from './generalAccount'
import { function_chowconfig1, function_new_COPMTEGENERAL, kindFieldId, newAccountForm } from './newAccount'
import { isCheckingCode, patientCodeEntry } from './patientCode'

type SignIn = ResponseOf<typeof CompteUser_Login>
type Form = ReturnType<typeof newAccountForm>

type State =
  /** The servers may open an account or close one meanwhile: the list is kept up to date. */
  | { is: 'looking' }
  /** The person types a code or describes a new account, or there is no list: what stands there stays. */
  | { is: 'writing'; form?: Form }
  /** They have decided: no answer that is still on its way may act. */
  | { is: 'entering'; form?: Form }
  /** A log-out follows, which no later answer may undo. */
  | { is: 'refused'; why: unknown }

let state: State = { is: 'looking' }

const currentForm = () => ('form' in state ? state.form : undefined)

/** The accounts, as the servers told them last. */
let accounts: AccountRow[] = []
/** One of them changed behind the list: a tap asks for the list again. */
let outdated = false
/** What the person can do besides entering one of them. */
let offers = { form: false, staff: false, patient: false }
/** The kind of the account whose form was left. */
let begun: string | undefined
/** An account that was asked for may stand in the list, although no answer told so. */
const mayBeListed = findScreenToCheck() !== undefined

const endRefresh = () => {
  if (state.is === 'looking') state = { is: 'writing' }
}

// ---- What a sign-in brings ----

const keepConfiguration = ({ VD, dataconfigration_listinfocomptegeneral: configuration }: SignIn) => {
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

const hasForm = () => accountFormConfigCodec.read(persistent.accountFormConfig).state === 'y'

const offer = ({ ADDAdminUser }: SignIn) => {
  const owned = accounts.filter(({ role }) => role === 'admin').length
  const most = Number(newAccountConfigCodec.read(persistent.newAccountConfig).CompteGeneralMaxInscription)
  const full = owned > 0 && !(owned < most)
  const form = !full && hasForm() && function_chowconfig1().length > 0
  const any = full || form
  // Patients may have several practices, and practices are patients elsewhere.
  const patient = (any || accounts.length > 0) && !isGuest()
  offers = { form, staff: any && ADDAdminUser === 'y' && !isGuest(), patient }
  if (!any && !accounts.length) showMessage('tmp1', Function_Lang_CODEERROR(noInformationCode), { closes: true })
}

const pinAgain = {
  fr: 'Reconnectez-vous avec votre code PIN.',
  ar: 'سجّل الدخول من جديد برمز PIN الخاص بك.',
  en: 'Sign in again with your PIN.',
}

const refuse = (code: string) => {
  setTimeout(Logout_user, 7000, 'a')
  // A phone is no longer known once the person has changed their PIN on another one.
  const help = code === signInCodes.unknownDevice ? html`<br>${localized(pinAgain)}` : nothing
  const text = [Function_Lang_CODEERROR(code), help]
  const title = `${Lang_txt_G[txtG.errorNumber]} : ${code}`
  return html`<div id="Page_MSG">${notice(text, 'red', { title, id: 'txt_msg' })}</div>`
}

const enterDefault = ({ defaultLink, accountToken, linkToken, summary }: SignIn) => {
  keepAccount({ ...defaultLink, accountToken, linkToken, summary })
  const entry =
    accounts.length > 1 && defaultLink.account !== 'vide'
      ? accounts.filter(({ account }) => account === defaultLink.account).at(-1)
      : accounts.at(-1)
  if (!entry) return refuse(noInformationCode)
  if (entry.access === 'ON' && entry.ActiveCompte === '1') return enterAndOpenHome()
  setTimeout(Logout_compte, 7000, 'a')
  const state =
    entry.access !== 'ON'
      ? txtG.suspendedByAdministrator
      : entry.ActiveCompte === '2'
        ? txtG.accountClosed
        : txtG.awaitingActivation
  return accountNotice(entry.account, Lang_txt_G[state], {
    lead: Lang_txt_G[txtG.pleaseWait],
    icon: entry.summary?.icon,
  })
}

const welcomeNewcomer = (reply: SignIn) => {
  persistent.accountAccess = accountAccess.write(reply.defaultLink)
  accounts = []
  endRefresh()
  const kind = newAccountConfigCodec.read(persistent.newAccountConfig).CompteGeneralcatAutoInscription
  const name = accountKindLabel(kind)
  if (!hasForm() && kind && name) return function_new_COPMTEGENERAL({ name, kind })
  offer(reply)
}

/** Whoever was let go while the app was closed is told so once, like those who have it open. */
const tellRemoved = () => {
  const { dataOwner, userId: user, accountSummary: wasIn } = persistent
  if (!wasIn || !dataOwner.startsWith(`${user} `)) return
  if (accounts.some(({ account }) => dataOwner.startsWith(`${user} ${account}<_>`))) return
  persistent.accountSummary = ''
  persistent.flashMessage ||= 'link'
}

const refusals = [signInCodes.closed, unknownUserCode, signInCodes.unknownDevice, signInCodes.suspended]
const lists = [signInCodes.leftAccount, signInCodes.lostAccount, signInCodes.accountChanged]

/**
 * Signs the person in. Comes back with what has to be said in place of their accounts, if anything. A refresh brings a
 * fallback of its own, and its failure shows nothing.
 */
const function_AutoLoding = async (fallback?: () => void) => {
  const reply = await ask(
    CompteUser_Login,
    () => ({
      device: function_deviceinfox(4),
      user: persistent.userId,
      language: persistent.language,
      loggedOut: persistent.hasLeftAccount || 'OFF',
      guestMode: persistent.guestMode,
    }),
    {
      codes: [signInCodes.noAccounts, signInCodes.entered, ...lists, ...refusals],
      fallback,
      // A refresh doesn't interrupt what the user has begun meanwhile.
      isStillWanted: () => !fallback || state.is === 'looking',
      onAttempt: () => {
        if (!fallback) showPage(false)
      },
    },
  )
  // Nor does a late answer take them out of it, or out of a patient’s code that is being checked.
  if (state.is !== 'looking' || isCheckingCode()) return waitForNextScreen()

  const { code } = reply
  keepConfiguration(reply)
  persistent.uploadServer = isWebAddress(reply.upload.address) ? reply.upload.address : ''
  persistent.canHaveStaff = reply.ADDAdminUser
  persistent.hasLeftAccount = 'OFF'
  if (reply.position === '1') {
    session.needsPosition = 'y'
    session.sentPosition = ''
  }
  if (refusals.includes(code)) return refuse(code)

  session.sessionToken = reply.token
  accounts = reply.accounts
  if (code === signInCodes.entered) return enterDefault(reply)
  tellRemoved()
  if (code === signInCodes.noAccounts) return welcomeNewcomer(reply)
  if (code === signInCodes.accountChanged) outdated = true
  if (!accounts.length) endRefresh()
  offer(reply)
}

const settle = async (request: Promise<unknown>) => {
  const why = await request
  if (why) {
    state = { is: 'refused', why }
    // It says better why somebody was led out of their account.
    persistent.flashMessage = ''
  }
  draw()
  showPage(true)
}

const refresh = async () => {
  for (let left = function_AutoLoding_nbrmax; left > 0; left--) {
    await new Promise(next => setTimeout(next, function_AutoLoding_timemax))
    if (state.is !== 'looking') return
    // The phone's network may wake after the person, who goes on seeing the list.
    await new Promise<void>(next => void settle(function_AutoLoding(next)).then(next))
  }
}

// ---- What the person does ----

const choose = (account: AccountRow) => {
  if (outdated) return reloadScreen()
  if (state.is === 'entering') return
  state = { is: 'entering' }
  function_Login_CompteGeneral(account)
}

const openAccount = (account: Parameters<typeof function_new_COPMTEGENERAL>[0]) => {
  state = { is: 'entering', form: currentForm() }
  void settle(function_new_COPMTEGENERAL(account))
}

const openForm = () => {
  state = { is: 'writing', form: newAccountForm(function_chowconfig1(), openAccount, begun) }
  draw()
}

const list = () => html`
  <section id="Page_ListeCOPMTEGENERAL">
    <h2>${Lang_txt_G[txtG.accountList]}</h2>
    <div id="id_ListeCOPMTEGENERAL">
      ${accounts.map(account => accountCard(account, () => choose(account)))}
    </div>
  </section>`

const otherWays = () => html`
  ${
    offers.form
      ? card(
          row({
            id: 'id_BtnCriationCOPMTEGENERAL_afichhe',
            lead: 'home',
            title: Lang_txt_G[txtG.newAccount],
            text: withLineBreaks(Lang_txt_G[txtG.newAccountHint]),
            onTap: showPressedThen(openForm),
          }),
          { id: 'Page_BtnCriationCOPMTEGENERAL_afichhe' },
        )
      : nothing
  }
  ${
    offers.staff
      ? card(
          row({
            id: 'id_BtnQRInvitationCOPMTEGENERAL',
            lead: 'qr',
            tone: 'violet',
            title: Lang_txt_G[txtG.qrInvitation],
            text: withLineBreaks(Lang_txt_G[txtG.qrInvitationHint]),
            onTap: showPressedThen(() => openScreen('Compte_UserLogin_QR', { after: 400 })),
          }),
          { id: 'Page_BtnQRInvitationCOPMTEGENERAL' },
        )
      : nothing
  }`

const patientSpace = () =>
  patientCodeEntry({
    begin: endRefresh,
    enter: patient => openAccount({ name: 'Patient', kind: 'patientdentiste', patient }),
  })

const choices = () => {
  if (!accounts.length && !Object.values(offers).includes(true))
    return emptyState(Function_Lang_CODEERROR(noInformationCode))
  return html`
    <div class="account_choices" ?inert=${isCheckingCode()}>${accounts.length ? list() : nothing} ${otherWays()}</div>
    ${offers.patient ? patientSpace() : nothing}`
}

// ---- The start ----

const personSignedIn: Guard = () => {
  session.contentScreen = ''
  session.returnScreen = ''
  if (textOrVide.read(persistent.userId)) return true
  persistent.startScreen = 'Compte_User'
  openScreen('Compte_User')
  return false
}

/** Whoever is in an account already goes on to its home, unless it was another window that has signed them in. */
const noAccountYet: Guard = () => {
  const entered = !['', 'vide<_>vide'].includes(persistent.accountAccess)
  if (entered && screenOf(persistent.startScreen) === 'Home') {
    // That one goes on working in it.
    if (!isSignedInHere()) return true
    openScreen('Home', { after: 100 })
    return false
  }
  // An account that couldn't be entered must not lead back here for ever.
  if (entered) persistent.accountAccess = ''
  return true
}

/** An open form closes before anything else happens, one step after the other. */
const closes = () => {
  const form = currentForm()
  return form && (() => form.back() || reloadWithoutForm())
}

export default screen({
  window: 'whole',
  section: logSection.signIn,
  showsFlash: true,
  backKey: onBackKeyDown,
  getCloseAction: closes,
  guards: [personSignedIn, noAccountYet],
  waits: true,
  load: async () => {
    // Long enough for the logo to be seen: most people are led on to their home at once.
    await new Promise(done => setTimeout(done, 500))
    if (hasChosenAccount()) return settle(function_Select_COPMTEGENERAL())
    await settle(function_AutoLoding())
    void refresh()
    // An activation may take a day.
    refreshOnResume(fallback => {
      // Whoever left a patient’s code half typed waits for it all the same.
      if (state.is === 'writing' && !state.form && accounts.length) state = { is: 'looking' }
      return settle(function_AutoLoding(fallback))
    })
  },
  resume: typed => {
    begun = typed[kindFieldId]?.now
    if (state.is !== 'refused' && offers.form && !(mayBeListed && accounts.length)) openForm()
  },
  view: () => html`
    ${pageHeader(Lang_txt_G[txtG.userLogin], { back: closes() })}
    ${state.is === 'refused' ? state.why : (currentForm()?.view() ?? choices())}`,
})
