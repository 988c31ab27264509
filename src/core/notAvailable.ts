// Stands where the app has no such service, with the way back.
import { openNamed, openScreen } from './navigation'
import { screen } from './screen'
import { session } from './stores'
import { button, emptyState, word } from './ui'
import type { ScreenName } from './wire/screenNames'

/** `home` is where the screen was opened from, unless the person came from elsewhere. */
export const notAvailable = (home: ScreenName) =>
  screen({
    window: 'framed',
    tables: 'none',
    view: () => {
      const goBack = () => openNamed(session.Historique_HomeAplication) || openScreen(home)
      const back = button(word('back'), goBack, { kind: 'secondary', icon: 'back' })
      return emptyState(word('unavailable'), 'img/webp/Nothing_360-380.png', back)
    },
  })
