// Stands where a section isn't ready yet, with the way back.
import { html, nothing } from 'lit-html'
import { Divor_lang } from '../core/constants'
import { openScreen } from '../core/navigation'
import { screen } from '../core/screen'
import { screenOf } from '../core/screenNames'
import { persistent, session } from '../core/stores'
import { button } from '../core/ui'
import { accountStart } from './startScreens'

const words = {
  fr: { text: 'Cette rubrique est en cours de construction. Elle arrive bientôt.', back: 'Retour' },
  ar: { text: 'هذا القسم قيد الإنشاء. سيكون متاحًا قريبًا.', back: 'رجوع' },
  en: { text: 'This section is being built. It will be here soon.', back: 'Back' },
}

/** The screen that the person came from, or the home. A home that isn't ready has no way back. */
const origin = () => {
  const here = screenOf(window.location.search.slice(1))
  return [screenOf(session.Historique_HomeAplication), accountStart().start].find(name => name && name !== here)
}

export default screen({
  window: 'framed',
  tables: 'none',
  view: () => {
    const { text, back } = words[(persistent.LSL_CG_lang || Divor_lang) as keyof typeof words] ?? words.fr
    const from = origin()
    return html`
      <div class="still">
        <img src="img/webp/Maintenance.webp" alt="" width="180" height="180">
        <p>${text}</p>
        ${from ? button(back, () => openScreen(from), { kind: 'secondary', icon: 'back' }) : nothing}
      </div>`
  },
})
