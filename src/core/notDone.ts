import { reopen } from './navigation'
import { persistent } from './storage/stores'
import type { News } from './whatBecame'

/**
 * Somebody else was quicker, or the change was refused. The screen shows how things stand now, and says so: what the
 * person tapped is often gone, just as if it had been done.
 */
export const notDone = (after?: number, why: News = 'notDone') => {
  persistent.news = why
  reopen(after)
}
