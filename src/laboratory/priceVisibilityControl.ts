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

/** The price visibility setting that the user has selected but not saved yet. Never reset, because saving reloads the screen. */
let selectedMode: string | undefined

/** Returns the price visibility setting that the setting displays: the user's selection, or else the saved mode. */
const displayedMode = (savedMode: string) => {
  const isKnownMode = Object.hasOwn(priceVisibilityLabels(), savedMode)
  return selectedMode ?? (isKnownMode ? savedMode : priceVisibility.hidden)
}

/** Saves the displayed price visibility setting for the selected kind of practice. */
const savePriceVisibility = async (savedMode: string) => {
  const getValues = () => ({ client: selectedPracticeKind(), mode: displayedMode(savedMode) })
  const { outcome } = await sendRequest(lab_list_ClassProduits_optionmenu_edit, getValues)
  return outcome
}

/** Returns the button that saves the setting. It's highlighted when there is something to save. */
const saveButton = (savedMode: string) =>
  actionStatusButton(html`<span class="unseen">${Lang_txt_G[txtG.save]}</span>`, () => savePriceVisibility(savedMode), {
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
  if (!canSelect)
    return row({ leading: 'eye', title: priceVisibilityLabels()[savedMode], text: Lang_txt[txt.publicDisplay] })
  return html`
    <div class="price_display">
      ${select({
        id: 'idlaboAfichePrixDevi',
        label: Lang_txt[txt.publicDisplay],
        value: displayedMode(savedMode),
        options: priceVisibilityOptions(),
        onChange: value => {
          selectedMode = value
          redrawScreen()
        },
        disabled: isGuest(),
      })}
      ${canSave ? saveButton(savedMode) : nothing}
    </div>`
}

// The names in the platform's documents.
export { savePriceVisibility as function_idSaveGo }
