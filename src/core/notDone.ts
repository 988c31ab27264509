import { reopen } from './navigation'
import type { News } from './news'
import { persistent } from './storage/stores'

/**
 * Somebody else was quicker, or the change was refused. The screen shows how things stand now, and says so: what the
 * person tapped is often gone, just as if it had been done.
 */
export const notDone = (after?: number, why: News = 'notDone') => {
  persistent.news = why
  reopen(after)
}
