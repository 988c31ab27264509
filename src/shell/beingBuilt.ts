// Stands where a section isn't ready yet, with the way back.
import { isGuest } from '../core/account'
import { Logout_compte } from '../core/changes'
import { ownWords } from '../core/langjs'
import { openScreen } from '../core/navigation'
import { screen } from '../core/screen'
import { session } from '../core/stores'
import { button, emptyState, word } from '../core/ui'
import { screenOf } from '../core/wire/screenNames'
import { accountStart } from './startScreens'

const text = {
  fr: 'Cette rubrique est en cours de construction. Elle arrive bientôt.',
  ar: 'هذا القسم قيد الإنشاء. سيكون متاحًا قريبًا.',
  en: 'This section is being built. It will be here soon.',
}

const leave = { fr: 'Changer de compte', ar: 'تغيير الحساب', en: 'Change account' }

const here = screenOf(window.location.search.slice(1))

/** The screen that the person came from, or the home. A home that isn't ready has no way back. */
const origin = () =>
  [screenOf(session.Historique_HomeAplication), accountStart().start].find(name => name && name !== here)

export default screen({
  window: 'framed',
  tables: 'none',
  view: () => {
    const from = origin()
    const back = from && button(word('back'), () => openScreen(from), { kind: 'secondary', icon: 'back' })
    // The settings will lead out of the account. Until then nobody is to be shut in.
    const out =
      !isGuest() &&
      (here === 'Gistion' || !from) &&
      button(ownWords(leave), () => Logout_compte('b'), { kind: 'secondary', icon: 'log-out' })
    return emptyState(ownWords(text), 'img/webp/Maintenance.webp', [back, out].filter(Boolean))
  },
})
