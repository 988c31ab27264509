import { openFromHere } from '../core/back'
import { contentFrame } from '../core/navigation'
import { noteOnItsWay } from '../core/request/unanswered'
import { persistent } from '../core/storage/stores'
import type { ScreenName } from '../core/wire/screenNames'

/**
 * Opens what comes while the person does something else, and the way back leads there. If that screen was telling what
 * became of an action, the one that stays does.
 */
export const interruptWith = (screen: ScreenName) => {
  const page = contentFrame()?.contentDocument
  if (page?.getElementById('unanswered')) noteOnItsWay()
  persistent.news ||= page?.querySelector<HTMLElement>('[data-news]')?.dataset.news ?? ''
  openFromHere(screen, { in: 'content' })
}
