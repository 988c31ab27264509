// A new PIN for the signed-in person. Only the server knows the one in use.
import { html, nothing } from 'lit-html'
import { isGuest } from '../core/account'
import { Divor_maxpin } from '../core/constants'
import { guestFoot } from '../core/guest'
import { Lang_txt_G, ownWords } from '../core/langjs'
import { Function_Lang_CODEERROR } from '../core/langjs/codes'
import { reopen } from '../core/navigation'
import { unanswered } from '../core/request/unanswered'
import { draw } from '../core/screen'
import { codeInput, foot, notice, outcomeButton } from '../core/ui'
import { Gistion_G1_AccountProtection_edit } from '../core/wire/settings'
import { everybody, saveIds, sendChange, settingsHead, settingsScreen } from './settingsScreen'

const notTheSame = {
  fr: 'Les deux nouveaux codes ne sont pas identiques.',
  ar: 'الرمزان الجديدان غير متطابقين.',
  en: 'The two new passwords are not the same.',
}

const changed = '1175'
const wrong = '1179'

const pins = { CurrentPassword: '', NewPassword: '', RetypePassword: '' }
/** It stays until the person types again, though the screen starts over. */
let answer: string = history.state?.answer ?? ''
if (answer) history.replaceState(null, '')
/** The new code was typed in two ways: its second box starts over. */
let differs = false

const isWhole = (...names: (keyof typeof pins)[]) => names.every(name => pins[name].length === Divor_maxpin)
const isReady = () => isWhole('CurrentPassword', 'NewPassword', 'RetypePassword')

/** Those without an answer before this screen opened anew count, too. */
let attempts = unanswered() === undefined ? 0 : 1

const function_edit_info = async () => {
  const change = (current: keyof typeof pins) => {
    const values = () => {
      attempts++
      return { pins: { current: pins[current], next: pins.NewPassword } }
    }
    return sendChange(Gistion_G1_AccountProtection_edit, values, { codes: [changed, wrong], ...saveIds })
  }
  answer = await change('CurrentPassword')
  // An attempt whose answer got lost may have changed it: whoever went on with the old code would be locked out.
  if (answer === wrong && attempts > 1) answer = await change('NewPassword')
  draw()
  history.replaceState({ answer }, '')
  reopen(1500)
  return undefined
}

const type = (id: keyof typeof pins) => (code: string) => {
  pins[id] = code
  answer = ''
  if (id !== 'CurrentPassword') {
    differs = isWhole('NewPassword', 'RetypePassword') && pins.NewPassword !== pins.RetypePassword
    if (differs) pins.RetypePassword = ''
  }
  draw()
}

const entry = (id: keyof typeof pins, label: string, error?: unknown) => html`
  <h2 class="pin_label">${label}</h2>
  ${codeInput({
    id,
    length: Divor_maxpin,
    secret: true,
    label,
    error,
    onInput: type(id),
  })}`

const action = () => {
  if (answer || !isReady()) return nothing
  if (isGuest()) return guestFoot()
  return foot(outcomeButton(Lang_txt_G[184], function_edit_info, { ...saveIds, icon: 'check' }), { id: 'PAGE_edit' })
}

export default settingsScreen({
  checks: [everybody],
  view: () => html`
    ${settingsHead(Lang_txt_G[140])}
    ${notice(Lang_txt_G[61], 'teal', { title: Lang_txt_G[192] })}
    ${entry('CurrentPassword', Lang_txt_G[189], answer === wrong && Function_Lang_CODEERROR(wrong))}
    ${entry('NewPassword', Lang_txt_G[190])}
    ${entry('RetypePassword', Lang_txt_G[191], differs && ownWords(notTheSame))}
    ${answer === changed ? notice(Function_Lang_CODEERROR(changed), 'green', { id: 'txt_msg' }) : nothing}
    ${action()}`,
})
