import { type LogSection, logSection } from '../console'
import type { ScreenName } from '../wire/screenNames'
import type { ScreenPlacement } from './logouts'

/** What requests need to know about the current screen. Set when the screen starts. */
export const screenContext = {
  mode: 'n' as ScreenPlacement,
  section: logSection.general as LogSection,
  /** Where the user can check what the screen has changed. */
  foundOn: '' as ScreenName | '',
  /** True when the screen was also the last one open, for example after a reload. */
  reopened: false,
}
