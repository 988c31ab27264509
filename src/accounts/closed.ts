import type { IconName } from '../core/ui'

/** What people and accounts say that can't be entered yet, or no more, by the state that the servers give them. */
export const closed: Record<string, { text: number; icon: IconName } | undefined> = {
  0: { text: 80, icon: 'clock' },
  2: { text: 65, icon: 'ban' },
}
