import type { LogSection } from '../console'
import type { ScreenName } from '../wire/screenNames'
import type { ScreenPlacement } from './logouts'

/** What the requests of a screen have to know of it. Its start says so. */
export const screenContext = {
  mode: 'n' as ScreenPlacement,
  section: 5 as LogSection,
  /** Where to look for what it changes. */
  foundOn: '' as ScreenName | '',
  /** Whether it only stands there again. */
  reopened: false,
}
