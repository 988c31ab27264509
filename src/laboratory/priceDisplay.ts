// The setting that decides how dentists see the prices of a catalogue.
import { html, nothing } from 'lit-html'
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
import { priceModeLabels } from './labels'
import { selectedPracticeKind } from './screenParams'

/** The price mode that the user has selected. Saving it reloads the screen. */
let selectedMode: string | undefined

interface PriceDisplaySetting {
  savedMode: string
  /** Without it, the setting is only displayed. */
  canSelect: boolean
  canSave: boolean
}

export const priceDisplaySetting = ({ savedMode, canSelect, canSave }: PriceDisplaySetting) => {
  const labels = priceModeLabels()
  if (!canSelect) return row({ leading: 'eye', title: labels[savedMode], text: Lang_txt[txt.publicDisplay] })

  const isKnownMode = Object.hasOwn(labels, savedMode)
  const currentMode = selectedMode ?? (isKnownMode ? savedMode : priceModes.hidden)
  /** Saves the selected price mode. */
  const function_idSaveGo = async () => {
    const getValues = () => ({ client: selectedPracticeKind(), mode: selectedMode ?? currentMode })
    const { outcome } = await ask(lab_list_ClassProduits_optionmenu_edit, getValues)
    return outcome
  }
  const saveButton = () =>
    outcomeButton(html`<span class="unseen">${Lang_txt_G[txtG.save]}</span>`, function_idSaveGo, {
      id: 'idSaveGo',
      stateId: 'STATE_Btn_idSaveGo',
      icon: 'check',
      kind: currentMode === savedMode ? 'secondary' : 'primary',
      afterOutcome: { [outcomes.done]: reloadScreen },
    })
  return html`
    <div class="price_display">
      ${select({
        id: 'idlaboAfichePrixDevi',
        label: Lang_txt[txt.publicDisplay],
        value: currentMode,
        options: Object.entries(labels).map(([value, label]) => ({ value, label })),
        onChange: value => {
          selectedMode = value
          draw()
        },
        disabled: isGuest(),
      })}
      ${canSave ? saveButton() : nothing}
    </div>`
}
