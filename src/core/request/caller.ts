import type { Section } from './console'
import type { WindowMode } from './logouts'

/** Where the calling screen runs and logs, and whether it only stands there again. The screen's start sets them. */
export const caller: { mode: WindowMode; section: Section; reopened: boolean } = {
  mode: 'n',
  section: 5,
  reopened: false,
}
