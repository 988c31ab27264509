import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import type { IconName } from '../core/ui'
import { activation } from '../core/wire/enteredAccount'

/** Why a user or an account can't be selected, by its state. Undefined if they can be selected. */
export const inactiveReasons: Record<string, { text: () => string; icon: IconName } | undefined> = {
  [activation.pending]: { text: () => Lang_txt_G[txtG.awaitingActivation], icon: 'clock' },
  [activation.closed]: { text: () => Lang_txt_G[txtG.accountClosed], icon: 'ban' },
}
