// The setting that decides how dentists see the prices of a catalogue.
import { html, nothing, type TemplateResult } from 'lit-html'
import { isGuest } from '../core/account'
import { Lang_txt, Lang_txt_G } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import * as txtG from '../core/langjs/txtG'
import { reloadScreen } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { redrawScreen } from '../core/screen'
import { actionStatusButton, row, select } from '../core/ui'
import { outcomes } from '../core/wire/codec'
import { lab_list_ClassProduits_optionmenu_edit, priceVisibility } from '../core/wire/laboratoryMenus'
import { priceVisibilityLabels, priceVisibilityOptions } from './labels'
import { selectedPracticeKind } from './screenParams'

/** The setting that the user has selected but not saved yet. Never reset, because saving reloads the screen. */
let selectedVisibility: string | undefined

/** Saves how dentists see the prices in the catalogue for the selected kind of practice, and returns the outcome. */
const savePriceVisibility = async (displayedVisibility: string) => {
  const getValues = () => ({
    practiceKind: selectedPracticeKind(),
    // Read again before each attempt, so that a retry sends what the user has selected by then.
    mode: selectedVisibility ?? displayedVisibility,
  })
  const { outcome } = await sendRequest(lab_list_ClassProduits_optionmenu_edit, getValues)
  return outcome
}

/** Returns the button that saves the displayed setting. It's highlighted if the setting has changed. */
const saveButton = (visibility: string, hasChanged: boolean) =>
  actionStatusButton(
    html`<span class="unseen">${Lang_txt_G[txtG.save]}</span>`,
    () => savePriceVisibility(visibility),
    {
      id: 'idSaveGo',
      stateId: 'STATE_Btn_idSaveGo',
      icon: 'check',
      kind: hasChanged ? 'primary' : 'secondary',
      afterOutcome: { [outcomes.done]: reloadScreen },
    },
  )

interface PriceVisibilityControl {
  savedVisibility: string
  /** False if the user may only read the setting. */
  hasSelect: boolean
  /** False if the user may not save the setting. Guests, for example, see a disabled select without a button. */
  hasSaveButton: boolean
}

/** Renders the setting for how dentists see the prices: not at all, always, or on request. */
export const priceVisibilityControl = ({
  savedVisibility,
  hasSelect,
  hasSaveButton,
}: PriceVisibilityControl): TemplateResult => {
  const labels = priceVisibilityLabels()
  if (!hasSelect) return row({ leading: 'eye', title: labels[savedVisibility], text: Lang_txt[txt.publicDisplay] })
  // The select has no option for an unknown value.
  const initialVisibility = Object.hasOwn(labels, savedVisibility) ? savedVisibility : priceVisibility.hidden
  const visibility = selectedVisibility ?? initialVisibility
  return html`
    <div class="price_display">
      ${select({
        id: 'idlaboAfichePrixDevi',
        label: Lang_txt[txt.publicDisplay],
        value: visibility,
        options: priceVisibilityOptions(),
        onChange: value => {
          selectedVisibility = value
          redrawScreen()
        },
        disabled: isGuest(),
      })}
      ${hasSaveButton ? saveButton(visibility, visibility !== savedVisibility) : nothing}
    </div>`
}

// The names in the platform's documents.
export { savePriceVisibility as function_idSaveGo }
