// The setting that decides how dentists see the prices of a catalogue.
import { html, nothing, type TemplateResult } from 'lit-html'
import { isGuest } from '../core/account'
import { Lang_txt, Lang_txt_G } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import * as txtG from '../core/langjs/txtG'
import { reloadScreen } from '../core/navigation'
import { ask } from '../core/request/ask'
import { draw } from '../core/screen'
import { outcomeButton, row, select } from '../core/ui'
import { outcomes } from '../core/wire/codec'
import { lab_list_ClassProduits_optionmenu_edit, priceModes } from '../core/wire/laboratoryMenus'
import { priceModeLabels, priceModeOptions } from './labels'
import { selectedPracticeKind } from './screenParams'

/** The price mode that the user has selected but not saved yet. Never reset, because saving reloads the screen. */
let selectedMode: string | undefined

/** Returns the price mode that the setting displays: the user's selection, or else the saved mode. */
const displayedMode = (savedMode: string) => {
  const isKnownMode = Object.hasOwn(priceModeLabels(), savedMode)
  return selectedMode ?? (isKnownMode ? savedMode : priceModes.hidden)
}

/** Saves the displayed price mode for the selected kind of practice. */
const savePriceMode = async (savedMode: string) => {
  const getValues = () => ({ client: selectedPracticeKind(), mode: displayedMode(savedMode) })
  const { outcome } = await ask(lab_list_ClassProduits_optionmenu_edit, getValues)
  return outcome
}

/** Returns the button that saves the setting. It's highlighted when there is something to save. */
const saveButton = (savedMode: string) =>
  outcomeButton(html`<span class="unseen">${Lang_txt_G[txtG.save]}</span>`, () => savePriceMode(savedMode), {
    id: 'idSaveGo',
    stateId: 'STATE_Btn_idSaveGo',
    icon: 'check',
    kind: displayedMode(savedMode) === savedMode ? 'secondary' : 'primary',
    afterOutcome: { [outcomes.done]: reloadScreen },
  })

interface PriceVisibilityControl {
  savedMode: string
  /** False if the user can only read the setting. */
  canSelect: boolean
  canSave: boolean
}

/** Renders the setting for how dentists see the prices: not at all, always, or on request. */
export const priceVisibilityControl = ({ savedMode, canSelect, canSave }: PriceVisibilityControl): TemplateResult => {
  if (!canSelect) return row({ leading: 'eye', title: priceModeLabels()[savedMode], text: Lang_txt[txt.publicDisplay] })
  return html`
    <div class="price_display">
      ${select({
        id: 'idlaboAfichePrixDevi',
        label: Lang_txt[txt.publicDisplay],
        value: displayedMode(savedMode),
        options: priceModeOptions(),
        onChange: value => {
          selectedMode = value
          draw()
        },
        disabled: isGuest(),
      })}
      ${canSave ? saveButton(savedMode) : nothing}
    </div>`
}

// The names in the platform's documents.
export { savePriceMode as function_idSaveGo }
