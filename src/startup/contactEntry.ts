// Where a person types their phone number, or their e-mail address.
import { html, nothing } from 'lit-html'
import { Lang_txt_G } from '../core/langjs'
import { Function_Lang_CODEERROR } from '../core/langjs/codes'
import * as txtG from '../core/langjs/txtG'
import { reloadScreen } from '../core/navigation'
import { discardInput, markAsSaved } from '../core/request/unsavedInput'
import { draw, requireInstallStep, screen } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { button, field, icon, notice, showPressedThen, spinner, withLineBreaks } from '../core/ui'
import { dataNotice } from '../core/ui/legal'
import { verificationSettingsCodec } from '../core/wire/install'
import { cancelInstallButton, contactScreenDefaults, goOn, mailStep, openStep, phoneStep, type Step } from './contacts'
import { skipIfVerified } from './skipIfVerified'
import { stepHead } from './stepHead'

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
      if (step.shownBack) discardInput()
      refusal = [Function_Lang_CODEERROR(code), ...(later ? [Lang_txt_G[txtG.availableAfter], sentCode] : [])].join(
        '\n',
      )
      reloadScreen(later ? 5000 : 2000)
      return draw()
    }
    persistent[keys.contact] = contact
    markAsSaved()
    if (verificationSettingsCodec.read(persistent.verificationSettings)[step.demanded]) {
      persistent[keys.wait] = wait
      persistent[keys.code] = step.toStored(sentCode)
      return openStep(step.screens.code)
    }
    persistent[keys.code] = ''
    persistent[keys.state] = 'OFF'
    goOn()
  }

  const press = (action: () => void) =>
    showPressedThen(() => {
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
    button(Lang_txt_G[txtG.confirm], press(send), { id: `on_${ids.block}` }),
    step.shownBack
      ? button(Lang_txt_G[txtG.editContact], press(edit), { id: `off_${ids.block}`, kind: 'quiet' })
      : nothing,
  ]

  const confirmation = () => html`
    <div id="onoff_${ids.block}" class="confirmation">
      ${step.shownBack ? html`<p class="contact">${icon(step.icon)} <bdi id="listele_infoTelephone">${typed}</bdi></p>` : nothing}
      <div id="btn_${ids.block}" ?hidden=${state === 'sending'}>${buttons()}</div>
      <p id="infoajax" ?hidden=${state !== 'sending' || refusal !== ''}>${state === 'sending' ? spinner() : nothing}</p>
      ${refusal && notice(withLineBreaks(refusal), 'red', { id: 'msg_sql' })}
    </div>`

  return screen({
    ...contactScreenDefaults,
    guards: [requireInstallStep, skipIfVerified(step.offered, step.demanded)],
    view: () => html`
      ${stepHead(step.icon, texts().title, [texts().needed, '. ', texts().message])}
      ${field({
        ...step.input,
        id: ids.input,
        label: texts().please,
        hint: [Lang_txt_G[txtG.example], step.example()],
        placeholder: step.example(),
        dir: 'ltr',
        value: typed,
        error: step.refuses?.(typed),
        onInput: value => {
          typed = step.read(value)
          draw()
        },
        hidden: step.shownBack && step.complete(typed),
      })}
      ${step.complete(typed) ? confirmation() : nothing}
      ${dataNotice(texts().data)}
      ${cancelInstallButton()}`,
  })
}

export const phoneEntryScreen = entry(phoneStep)
export const mailEntryScreen = entry(mailStep)
