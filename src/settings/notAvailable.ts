// Stands where the app has no such service, with the way back.
import { openNamed, openScreen } from '../core/navigation'
import { screen } from '../core/screen'
import { session } from '../core/storage/stores'
import { button, emptyState, word } from '../core/ui'
import type { ScreenName } from '../core/wire/screenNames'

/** `home` is where the screen was opened from; the person may have come from elsewhere unless it is the only way. */
export const notAvailable = (home: ScreenName, { onlyWay = false } = {}) =>
  screen({
    window: 'framed',
    tables: 'none',
    view: () => {
      const goBack = () => {
        if (onlyWay || !openNamed(session.Historique_HomeAplication)) openScreen(home)
      }
      const back = button(word('back'), goBack, { kind: 'secondary', icon: 'back' })
      return emptyState(word('unavailable'), 'img/webp/Nothing_360-380.png', back)
    },
  })
