// The field in which new users choose a PIN. They have to enter it twice.
import { html, type TemplateResult } from 'lit-html'
import { keyed } from 'lit-html/directives/keyed.js'
import { pinLength } from '../core/constants'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { pinMismatchText } from '../core/pinMismatchText'
import { redrawScreen } from '../core/screen'
import { codeInput } from '../core/ui'
import { focusField } from './pinInput'

export const newPinFieldId = 'input_pin'

/** The PIN that the user has entered once. */
let firstPin = ''
let isMismatched = false
/** When this key changes, lit-html replaces the field with a new one, which is empty. */
let fieldKey = 0

export const clearNewPin = (): void => {
  firstPin = ''
  isMismatched = false
  fieldKey++
}

/** The screen is redrawn after `onChosen`. */
export const newPinInput = (onChosen: (pin: string) => void): TemplateResult => {
  const onComplete = (pin: string) => {
    const previousPin = firstPin
    clearNewPin()
    if (previousPin === '') firstPin = pin
    else if (previousPin === pin) onChosen(pin)
    else isMismatched = true
    redrawScreen()
    focusField(newPinFieldId)
  }
  return html`
    <p>${Lang_txt_G[firstPin ? txtG.repeatPin : txtG.choosePin]}</p>
    ${keyed(
      fieldKey,
      codeInput({
        id: newPinFieldId,
        length: pinLength,
        secret: true,
        label: Lang_txt_G[firstPin ? txtG.repeatPin : txtG.pin],
        error: isMismatched && pinMismatchText(),
        onComplete,
      }),
    )}`
}
