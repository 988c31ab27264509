// A person gives a phone number, then an e-mail address, and proves each by the code that it receives.
import { html, nothing } from 'lit-html'
import { currentCountry } from '../core/account'
import { Exmail, ProtictionPageTime } from '../core/constants'
import { function_deviceinfox } from '../core/device/info'
import { validateEmail } from '../core/formats/filters'
import { national } from '../core/formats/phoneNumbers'
import { Function_Lang_CODEERROR, Lang_txt_G } from '../core/langjs'
import { isLeaving, openScreen, reopen } from '../core/navigation'
import { ask } from '../core/request/ask'
import { forgetTyped, typedIsSaved } from '../core/request/typed'
import { draw, installStep, screen } from '../core/screen'
import type { installTemporaries, verifiedContacts } from '../core/storage/keys'
import { persistent } from '../core/storage/stores'
import {
  button,
  codeInput,
  type Field,
  field,
  type IconName,
  icon,
  lines,
  notice,
  pressed,
  progress,
  waiting,
} from '../core/ui'
import { dataNotice } from '../core/ui/legal'
import { md5Hex } from '../core/wire/envelope'
import {
  InstallDivor_CodActivationCompte_mail,
  InstallDivor_CodActivationCompte_mail_RenvoyerEmail,
  InstallDivor_CodActivationCompte_telephonne,
  InstallDivor_CodActivationCompte_telephonne_RenvoyerSMS,
  verificationSettings,
} from '../core/wire/install'
import type { ScreenName } from '../core/wire/screenNames'
import { asked } from './asked'
import { Function_InfoCodeActivation, fonction_ProtictionPageTime, vide_LS_Temp } from './installSteps'
import { stepHead } from './stepHead'

/** The digits of a phone number of the country. */
const longest = () => Number(currentCountry().digits)

const values = (contact: string) => ({
  contact,
  language: persistent.LSL_CG_lang,
  device: function_deviceinfox(4),
})

interface Sent {
  code: string
  sentCode: string
  wait: string
}

type Key = (typeof verifiedContacts)[number] | (typeof installTemporaries)[number]

interface Step {
  icon: IconName
  offered: 'state_TELE' | 'state_MAIL'
  demanded: 'verifi_TELE' | 'verifi_MAIL'
  screens: { entry: ScreenName; code: ScreenName }
  keys: Record<'contact' | 'state' | 'code' | 'wait', Key>
  /** Entries of the general table. */
  texts: Record<'title' | 'needed' | 'message' | 'data' | 'please' | 'resend' | 'changed', number>
  ids: Record<'block' | 'input' | 'change' | 'shown' | 'code' | 'way', string>
  input: Pick<Field, 'type' | 'inputmode' | 'autocomplete'>
  example: () => string
  /** What stands in the field of what was typed. */
  read: (typed: string) => string
  complete: (contact: string) => boolean
  /** A complete contact is shown for a last look, in place of the field. */
  shownBack: boolean
  accepted: readonly string[]
  blockedForNow: string
  send: (contact: string) => Promise<Sent>
  resend: (contact: string) => Promise<{ code: string; wait: string }>
  /** What the phone keeps of the code, to know it again. */
  kept: (code: string) => string
  stateAfterChange?: 'OFF'
}

const phone: Step = {
  icon: 'phone',
  offered: 'state_TELE',
  demanded: 'verifi_TELE',
  screens: { entry: 'Install_Telephonne', code: 'Install_Telephonne_CodeVerification' },
  keys: {
    contact: 'LS_ActivationTelephonne_NumeroPhonne',
    state: 'LS_ActivationTelephonne_StatePhonne',
    code: 'Temp_ActivationTelephonne_CodSms',
    wait: 'Temp_ActivationTelephonne_TimeSendSms',
  },
  texts: { title: 20, needed: 22, message: 21, data: 178, please: 23, resend: 31, changed: 34 },
  ids: {
    block: 'telephonne',
    input: 'input_infoTelephone',
    change: 'Modifierlenumero',
    shown: 'divtelephone',
    code: 'infoSms',
    way: 'SMS',
  },
  input: { type: 'tel', inputmode: 'numeric', autocomplete: 'tel-national' },
  example: () => currentCountry().example,
  read: national,
  complete: number => number.length === longest(),
  shownBack: true,
  accepted: ['1121', '1125', '1128', '1130'],
  blockedForNow: '1127',
  send: number => ask(InstallDivor_CodActivationCompte_telephonne, () => values(number), { codes: 'any' }),
  resend: number =>
    ask(InstallDivor_CodActivationCompte_telephonne_RenvoyerSMS, () => values(number), { codes: 'any' }),
  kept: md5Hex,
  stateAfterChange: 'OFF',
}

const mail: Step = {
  icon: 'mail',
  offered: 'state_MAIL',
  demanded: 'verifi_MAIL',
  screens: { entry: 'Install_Mail', code: 'Install_Mail_CodeVerification' },
  keys: {
    contact: 'LS_ActivationMail_Mail',
    state: 'LS_ActivationMail_StateMail',
    code: 'Temp_ActivationMail_Codemail',
    wait: 'Temp_ActivationMail_Timesendemail',
  },
  texts: { title: 40, needed: 176, message: 41, data: 179, please: 42, resend: 44, changed: 45 },
  ids: {
    block: 'mail',
    input: 'input_infoMail',
    change: 'Modifiermail',
    shown: 'divmail',
    code: 'infoEmail',
    way: 'Email',
  },
  input: { type: 'email', inputmode: 'email', autocomplete: 'email' },
  example: () => Exmail,
  read: typed => typed,
  complete: validateEmail,
  shownBack: false,
  accepted: ['1134', '1126', '1136', '1137'],
  blockedForNow: '1135',
  send: address => ask(InstallDivor_CodActivationCompte_mail, () => values(address), { codes: 'any' }),
  // The server wants its own code back.
  resend: address =>
    ask(
      InstallDivor_CodActivationCompte_mail_RenvoyerEmail,
      () => ({ ...values(address), sentCode: persistent.Temp_ActivationMail_Codemail }),
      { codes: 'any' },
    ),
  kept: code => code,
}

const goOn = () => openScreen(Function_InfoCodeActivation(), { after: 100 })

const openStep = (name: ScreenName, after = 100) => {
  persistent.LS_PageGoINSTALL = name
  openScreen(name, { after })
}

const common = {
  window: 'whole',
  section: 1,
  bind: () => fonction_ProtictionPageTime('a', ProtictionPageTime),
} as const

/** Whoever chose the wrong country begins anew. */
const cancelButton = () =>
  button(Lang_txt_G[187], () => vide_LS_Temp(1000), { id: 'btn_anullinstalation', kind: 'quiet' })

// ---- The number or the address ----

const entry = (step: Step) => {
  const { keys, texts, ids } = step
  let typed = ''
  let state: 'typing' | 'pressed' | 'sending' = 'typing'
  let refusal = ''

  const send = async () => {
    state = 'sending'
    draw()
    const contact = typed
    const { code, sentCode, wait } = await step.send(contact)
    if (!step.accepted.includes(code)) {
      const later = code === step.blockedForNow
      // A number is typed anew, an address is mended.
      if (step.shownBack) forgetTyped()
      refusal = [Function_Lang_CODEERROR(code), ...(later ? [Lang_txt_G[27], sentCode] : [])].join('\n')
      reopen(later ? 5000 : 2000)
      return draw()
    }
    persistent[keys.contact] = contact
    typedIsSaved()
    if (verificationSettings.read(persistent.LS_InfoCodeActivation)[step.demanded]) {
      persistent[keys.wait] = wait
      persistent[keys.code] = step.kept(sentCode)
      return openStep(step.screens.code)
    }
    persistent[keys.code] = ''
    persistent[keys.state] = 'OFF'
    goOn()
  }

  const press = (action: () => void) =>
    pressed(() => {
      if (state !== 'typing') return
      state = 'pressed'
      setTimeout(action, 400)
    })

  const edit = () => {
    state = 'typing'
    typed = ''
    draw()
  }

  const buttons = () => [
    button(Lang_txt_G[25], press(send), { id: `on_${ids.block}` }),
    step.shownBack ? button(Lang_txt_G[26], press(edit), { id: `off_${ids.block}`, kind: 'quiet' }) : nothing,
  ]

  const confirmation = () => html`
    <div id="onoff_${ids.block}" class="confirmation">
      ${step.shownBack ? html`<p class="contact">${icon(step.icon)} <bdi id="listele_infoTelephone">${typed}</bdi></p>` : nothing}
      <div id="btn_${ids.block}" ?hidden=${state === 'sending'}>${buttons()}</div>
      <p id="infoajax" ?hidden=${state !== 'sending' || refusal !== ''}>${state === 'sending' ? waiting() : nothing}</p>
      ${refusal && notice(lines(refusal), 'red', { id: 'msg_sql' })}
    </div>`

  return screen({
    ...common,
    checks: [installStep, asked(step.offered, step.demanded)],
    view: () => html`
      ${stepHead(step.icon, Lang_txt_G[texts.title], [Lang_txt_G[texts.needed], '. ', Lang_txt_G[texts.message]])}
      ${field({
        ...step.input,
        id: ids.input,
        label: Lang_txt_G[texts.please],
        hint: [Lang_txt_G[24], step.example()],
        placeholder: step.example(),
        dir: 'ltr',
        value: typed,
        onInput: value => {
          typed = step.read(value)
          draw()
        },
        hidden: step.shownBack && step.complete(typed),
      })}
      ${step.complete(typed) ? confirmation() : nothing}
      ${dataNotice(Lang_txt_G[texts.data])}
      ${cancelButton()}`,
  })
}

// ---- The code ----

const code = (step: Step) => {
  const { keys, texts, ids } = step
  let waited = -1
  let state: 'typing' | 'right' | 'wrong' | 'changed' = 'typing'
  let asking = false
  let message = ''

  const wait = () => Number(persistent[keys.wait]) || 0

  const check = (typed: string) => {
    if (state !== 'typing' || isLeaving()) return
    if (step.kept(typed) !== persistent[keys.code]) {
      state = 'wrong'
      reopen(2000)
      return draw()
    }
    state = 'right'
    persistent[keys.wait] = ''
    persistent[keys.code] = ''
    persistent[keys.state] = 'ON'
    draw()
    goOn()
  }

  const change = () =>
    setTimeout(() => {
      persistent[keys.wait] = ''
      persistent[keys.contact] = ''
      persistent[keys.code] = ''
      if (step.stateAfterChange) persistent[keys.state] = step.stateAfterChange
      state = 'changed'
      draw()
      openStep(step.screens.entry, 1000)
    }, 400)

  const resend = async () => {
    asking = true
    draw()
    const reply = await step.resend(persistent[keys.contact])
    if (reply.code === '1131') {
      persistent[keys.wait] = String(wait() + Number(reply.wait))
      return reopen(100)
    }
    message = Function_Lang_CODEERROR(reply.code)
    draw()
    reopen(2000)
  }

  /** A code is typed anew, never mended. */
  const empty = ({ target }: Event) => {
    const input = target as HTMLInputElement
    input.value = ''
    input.dispatchEvent(new Event('input'))
  }

  const resendRow = () => html`
    <div id="Renvoyer${ids.way}progressBar" class="resend">
      ${
        waited < wait()
          ? html`<p id="instalRenvoyer${ids.way}txt">${Lang_txt_G[texts.resend]}</p>`
          : button(Lang_txt_G[texts.resend] ?? '', resend, {
              id: `instalRenvoyer${ids.way}url`,
              kind: 'secondary',
              hidden: asking,
            })
      }
      ${progress(Math.max(waited, 0), wait(), Lang_txt_G[texts.resend])}
    </div>`

  return screen({
    ...common,
    checks: [installStep],
    view: () => html`
      ${stepHead('shield', Lang_txt_G[28])}
      <button type="button" id=${ids.change} class="contact" @click=${pressed(change)}>
        ${icon(step.icon)}
        <bdi id=${ids.shown}>${state === 'changed' ? Lang_txt_G[texts.changed] : persistent[keys.contact]}</bdi>
        ${icon('pencil', 20)}
      </button>
      <p class="code_prompt">${Lang_txt_G[29]}</p>
      ${
        state === 'wrong'
          ? notice(Lang_txt_G[30], 'red', { id: `${ids.code}MsgEror` })
          : html`<div @focusin=${empty}>${codeInput({ id: ids.code, length: 4, label: Lang_txt_G[28], onComplete: check })}</div>`
      }
      ${message && notice(message, 'red', { id: `txtdetection${ids.way}` })}
      ${state === 'right' ? nothing : resendRow()}
      ${cancelButton()}`,
    bind: () => {
      common.bind()
      const timer = setInterval(() => {
        // It would show the emptied stores.
        if (isLeaving()) return
        waited++
        if (waited >= wait()) clearInterval(timer)
        draw()
      }, 1000)
    },
  })
}

export const phoneEntry = entry(phone)
export const phoneCode = code(phone)
export const mailEntry = entry(mail)
export const mailCode = code(mail)
