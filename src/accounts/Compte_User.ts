// Who is using this phone? People find themselves in the list, are found by their PIN, or register.
import { html, nothing } from 'lit-html'
import { keyed } from 'lit-html/directives/keyed.js'
import { isGuest } from '../core/account'
import { onBackKeyDown } from '../core/back'
import { logSection } from '../core/console'
import { clearNotifications } from '../core/device/notifications'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { openScreen, openScreenByName, reloadScreen, runAfterTapFeedback, waitForNextScreen } from '../core/navigation'
import { ask } from '../core/request/ask'
import { Logout_user } from '../core/request/logouts'
import { refreshOnResume } from '../core/request/refresh'
import { findScreenToCheck } from '../core/request/unanswered'
import { discardInput, reloadWithoutForm } from '../core/request/unsavedInput'
import { draw, type Guard, screen } from '../core/screen'
import { vide_localStorage_LS, vide_Storage_Temp2 } from '../core/storage/resets'
import { persistent, session } from '../core/storage/stores'
import { card, iconButton, pageHeader, row, showPressedThen, tabBar } from '../core/ui'
import { CompteUser_list, type DeviceUser, deviceUser, userListCodes } from '../core/wire/deviceUsers'
import { md5Hex } from '../core/wire/envelope'
import { guestRecord } from '../core/wire/install'
import { screenOf } from '../core/wire/screenOf'
import { finishSignIn, personCard, thisPhone } from './deviceUser'
import { hiddenAccountsSearch, hiddenPinFieldId } from './hiddenAccounts'
import { focusOn, pinBox, pinFieldId } from './pinBox'
import { registrationForm } from './registrationForm'

interface Found {
  person: DeviceUser
  mark?: 'mail' | 'telephone'
}

let people: Found[] = []
let AryyLISTCOMPTEHide: DeviceUser[] = []

type Block = () => unknown

let tab: 'people' | 'new' | 'hidden' = 'people'
let block: Block = () => nothing
/** Missing once it was sent: whoever registers next starts anew. */
let form: ReturnType<typeof registrationForm> | undefined
let canClose = false
/** Somebody who registered may stand in the list, although no answer told so. */
const mayBeListed = findScreenToCheck() !== undefined

const show = (next: Block, { close = false, of = tab } = {}) => {
  if (next === form) form.comeBack()
  block = next
  canClose = close
  tab = of
  draw()
}

/** A phone that nobody uses yet opens the registration by itself. */
const registers = () => tab === 'new' || block === form

const function_VerificationPIN_Afiche = (person: DeviceUser) => {
  if (!person.pin) return finishSignIn(person)
  show(pinBox(person), { close: true })
  focusOn(pinFieldId)
}

const openRegistration = () => {
  const unsent = form
  if (unsent) setTimeout(() => show(unsent, { close: true, of: 'new' }), 400)
  else reloadScreen(400)
}

const openHidden = () =>
  setTimeout(() => {
    show(hiddenAccountsSearch(AryyLISTCOMPTEHide, openHidden), { of: 'hidden' })
    focusOn(hiddenPinFieldId)
  }, 400)

const list = () => html`
  <section id="Page_list">
    <div id="ListCompteUser">
      ${people.map(({ person, mark }) =>
        personCard(person, {
          id: `Connectez_${person.id}`,
          mark,
          onTap: () => function_VerificationPIN_Afiche(person),
        }),
      )}
    </div>
    ${isGuest() ? nothing : card(row({ lead: 'user-plus', title: Lang_txt_G[txtG.newUser], trail: nothing, onTap: showPressedThen(openRegistration) }), { class: 'new_person' })}
  </section>`

/** The screen opens anew, unless somebody would have to type again what they had begun to register. */
const openPeople = () => {
  const begun = document.getElementById('AllPage')?.dataset.written && form
  if (begun) {
    setTimeout(() => {
      show(people.length ? list : begun, { of: 'people' })
      void function_AutoLoding(() => {}).then(draw)
    }, 400)
  } else {
    discardInput()
    runAfterTapFeedback(reloadScreen)
  }
}

// ---- Who is found ----

const visit = () => {
  const { automatic, account } = guestRecord.read(persistent.guestAccount)
  const { user: id, state: ActiveCompte, pin } = account
  const visitor = { ...deviceUser.read(''), id, name: Lang_txt_G[txtG.guest], ActiveCompte, pin }
  if (ActiveCompte === '1' && automatic) {
    finishSignIn(visitor)
    return waitForNextScreen()
  }
  people = [{ person: visitor }]
  block = list
  if (ActiveCompte === '1') return
  setTimeout(() => {
    vide_localStorage_LS()
    vide_Storage_Temp2()
    persistent.installScreen = 'Install__ApiInfoBaze'
    openScreen('Install__ApiInfoBaze')
  }, 5000)
}

const nobody: string[] = [userListCodes.noneOnPhone, userListCodes.noneForContact]
const somebody: string[] = [userListCodes.foundOnPhone, userListCodes.foundForContact]

/** An answer that only tells what went wrong says nothing of the phone. */
const isBlocked = ({ BlackListIMIE }: { BlackListIMIE: string }) => !['', 'n'].includes(BlackListIMIE)

const function_AutoLoding = async (fallback?: () => void) => {
  // Whoever has gone on from the list stays where they are.
  const isWanted = () => !fallback || block === list
  const reply = await ask(CompteUser_list, thisPhone, {
    codes: reply => isBlocked(reply) || isGuest() || [...nobody, ...somebody].includes(reply.code),
    fallback,
    isStillWanted: isWanted,
  })
  if (!isWanted()) return
  if (isBlocked(reply)) {
    openScreen('PageEvents_BlackListIMIE', { after: 100 })
    return waitForNextScreen()
  }
  if (isGuest()) return visit()
  form ??= registrationForm({
    asked: reply.COMPTEUSERINFOPRINCIPE,
    contacts: () => tab === 'new',
    show: message => {
      form = undefined
      show(message)
    },
  })
  if (nobody.includes(reply.code)) {
    people = []
    block = form
    return
  }
  const found: Found[] = [
    ...reply.ListCompte_Mail.map(person => ({ person, mark: 'mail' as const })),
    ...reply.ListCompte_Telephonne.map(person => ({ person, mark: 'telephone' as const })),
    ...reply.ListCompte_IMIE.map(person => ({ person })),
  ]
  const isHidden = ({ person }: Found) => person.Login_hide && persistent.canHideUsers === 'y'
  AryyLISTCOMPTEHide = found.filter(isHidden).map(({ person }) => person)
  people = found.filter(one => !isHidden(one))
  if (found.length || reply.code === userListCodes.foundOnPhone) block = list
}

// ---- The start ----

const nobodySignedIn: Guard = () => {
  session.contentScreen = ''
  session.returnScreen = ''
  if (!persistent.userId) return true
  persistent.appChangeToken = persistent.appChangeTokenPending
  openScreen('Compte_UserLogin', { after: 100 })
  return false
}

const recorded: Guard = name => {
  if (screenOf(persistent.startScreen) === name) return true
  if (!openScreenByName(persistent.startScreen)) openScreen('index', { after: 100 })
  return false
}

/** Whoever uses the phone next takes nothing over from the person before, however that one left. */
const forgetLastPerson = () => {
  Logout_user('c')
  persistent.hasLeftAccount = 'OFF'
  session.needsPosition = ''
  clearNotifications()
}

/** The next installation sees by these whether the country's settings changed. */
const commitSettings = () => {
  const settings = persistent.verificationSettings || 'vide'
  persistent.lastVerificationSettings = settings
  persistent.lastVerificationHash = md5Hex(settings)
}

/** Behind somebody's PIN stands the list that they were chosen from. */
const close = () => (tab === 'people' ? openPeople() : reloadWithoutForm(500))

export default screen({
  window: 'whole',
  section: logSection.signIn,
  showsFlash: true,
  backKey: onBackKeyDown,
  getCloseAction: () => (canClose ? close : undefined),
  guards: [nobodySignedIn, recorded],
  waits: true,
  load: async () => {
    forgetLastPerson()
    commitSettings()
    await function_AutoLoding()
    // An activation may take a day.
    refreshOnResume(fallback => function_AutoLoding(fallback).then(draw))
  },
  resume: () => form && people.length && !mayBeListed && show(form, { close: true, of: 'new' }),
  view: () => html`
    ${pageHeader(Lang_txt_G[txtG.userAccount], {
      id: 'txt_1',
      lead: canClose
        ? iconButton('back', Lang_txt_G[txtG.cancel], showPressedThen(close), { id: 'btn_anullinstalation' })
        : undefined,
    })}
    ${tabBar(
      [
        {
          id: 'idgoto_p1',
          textId: 'txt_m1',
          icon: 'users',
          label: Lang_txt_G[txtG.userList],
          active: tab === 'people' && !registers(),
          onTap: openPeople,
        },
        {
          id: 'idgoto_p2',
          icon: 'user-plus',
          label: Lang_txt_G[txtG.newUser],
          active: registers(),
          onTap: openRegistration,
        },
        {
          id: 'idgoto_p3',
          icon: 'eye-off',
          label: Lang_txt_G[txtG.hiddenAccount],
          active: tab === 'hidden',
          hidden: ['', 'n'].includes(persistent.canHideUsers),
          onTap: openHidden,
        },
      ],
      { hidden: isGuest(), below: true },
    )}
    ${keyed(block, block())}`,
})
