// How dentists see the prices of a menu. The choice counts once it is saved.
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
import { lab_list_ClassProduits_optionmenu_edit } from '../core/wire/laboratoryMenus'
import { chosenClientKind } from './screenParams'
import { priceDisplayLabels } from './words'

let chosen: string | undefined

export const priceDisplaySetting = (saved: string, { changes, saves }: { changes: boolean; saves: boolean }) => {
  const modes = priceDisplayLabels()
  if (!changes) return row({ leading: 'eye', title: modes[saved], text: Lang_txt[txt.publicDisplay] })
  const mode = chosen ?? (Object.hasOwn(modes, saved) ? saved : '0')
  const function_idSaveGo = async () => {
    const values = () => ({ client: chosenClientKind(), mode: chosen ?? mode })
    return (await ask(lab_list_ClassProduits_optionmenu_edit, values)).outcome
  }
  return html`
    <div class="price_display">
      ${select({
        id: 'idlaboAfichePrixDevi',
        label: Lang_txt[txt.publicDisplay],
        value: mode,
        options: Object.entries(modes).map(([value, label]) => ({ value, label })),
        onChange: value => {
          chosen = value
          draw()
        },
        disabled: isGuest(),
      })}
      ${
        saves
          ? outcomeButton(html`<span class="unseen">${Lang_txt_G[txtG.save]}</span>`, function_idSaveGo, {
              id: 'idSaveGo',
              stateId: 'STATE_Btn_idSaveGo',
              icon: 'check',
              kind: mode === saved ? 'secondary' : 'primary',
              afterOutcome: { [outcomes.done]: reloadScreen },
            })
          : nothing
      }
    </div>`
}
