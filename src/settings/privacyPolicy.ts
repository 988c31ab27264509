// What the platform does with people's data, as its servers tell for the person's country.
import { html } from 'lit-html'
import { currentCountry } from '../core/account'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { ask } from '../core/request/ask'
import { persistent } from '../core/storage/stores'
import { card, withLtrNumbers } from '../core/ui'
import { privacy } from '../core/wire/settings'
import { settingsHead, settingsScreen } from './settingsScreen'

let text = ''

/** False for a text that was damaged on its way: it is asked for again. */
const read = ({ infodata }: { infodata: string }) => {
  try {
    text = decodeURIComponent(infodata)
    return true
  } catch {
    return false
  }
}

export default settingsScreen({
  isHiddenUntilLoaded: true,
  load: () =>
    ask(privacy, () => ({ country: currentCountry().country, language: persistent.language }), { codes: read }),
  view: () => html`
    ${settingsHead(Lang_txt_G[txtG.privacyPolicy])}
    ${card(html`<p class="policy" dir="auto">${withLtrNumbers(text)}</p>`)}`,
})
