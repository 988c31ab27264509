// The setting that decides whether dentists see the prices of a catalogue.
import { html, nothing, type TemplateResult } from 'lit-html'
import { isGuest } from '../core/account'
import { Lang_txt, Lang_txt_G } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import * as txtG from '../core/langjs/txtG'
import { reloadScreen } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { redrawScreen } from '../core/screen'
import { buttonWithStatus, row, select } from '../core/ui'
import { outcomes } from '../core/wire/codec'
import { changePriceVisibilityRequest, priceVisibility } from '../core/wire/laboratoryMenus'
import { priceVisibilityLabels, priceVisibilityOptions } from './labels'
import { selectedPracticeKind } from './screenParams'

/** Never reset, because saving reloads the screen. */
let selectedVisibility: string | undefined

const selectedOrSavedVisibility = (savedVisibility: string) => {
  if (selectedVisibility !== undefined) return selectedVisibility
  // The select has no option for an unknown value, so show "hidden" instead.
  const isKnown = Object.hasOwn(priceVisibilityLabels(), savedVisibility)
  return isKnown ? savedVisibility : priceVisibility.hidden
}

const savePriceVisibility = async (savedVisibility: string) => {
  // Called again before each retry, so that the request always contains what the user has selected by then.
  const getValues = () => ({
    practiceKind: selectedPracticeKind(),
    priceVisibility: selectedOrSavedVisibility(savedVisibility),
  })
  const { outcome } = await sendRequest(changePriceVisibilityRequest, getValues)
  return outcome
}

const saveButton = (savedVisibility: string) => {
  const isChanged = selectedOrSavedVisibility(savedVisibility) !== savedVisibility
  return buttonWithStatus(
    html`<span class="unseen">${Lang_txt_G[txtG.save]}</span>`,
    () => savePriceVisibility(savedVisibility),
    {
      id: 'idSaveGo',
      stateId: 'STATE_Btn_idSaveGo',
      icon: 'check',
      kind: isChanged ? 'primary' : 'secondary',
      afterOutcome: { [outcomes.done]: reloadScreen },
    },
  )
}

const visibilitySelect = (savedVisibility: string) =>
  select({
    id: 'idlaboAfichePrixDevi',
    label: Lang_txt[txt.publicDisplay],
    value: selectedOrSavedVisibility(savedVisibility),
    options: priceVisibilityOptions(),
    onChange: value => {
      selectedVisibility = value
      redrawScreen()
    },
    disabled: isGuest(),
  })

export const priceVisibilityText = (savedVisibility: string): TemplateResult =>
  row({
    leading: 'eye',
    title: priceVisibilityLabels()[savedVisibility],
    text: Lang_txt[txt.publicDisplay],
  })

export const priceVisibilityControl = (
  savedVisibility: string,
  { hasSaveButton }: { hasSaveButton: boolean },
): TemplateResult => html`
    <div class="price_display">
      ${visibilitySelect(savedVisibility)}
      ${hasSaveButton ? saveButton(savedVisibility) : nothing}
    </div>`

// Exported under the name that the platform's documentation uses.
export { savePriceVisibility as function_idSaveGo }
