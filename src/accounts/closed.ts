import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import type { IconName } from '../core/ui'

/** What people and accounts say that can't be entered yet, or no more, by the state that the servers give them. */
export const closedReasons: Record<string, { text: () => string; icon: IconName } | undefined> = {
  0: { text: () => Lang_txt_G[txtG.awaitingActivation], icon: 'clock' },
  2: { text: () => Lang_txt_G[txtG.accountClosed], icon: 'ban' },
}
