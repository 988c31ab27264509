// Shows a class or a product to dentists, or hides it. The server flips it and tells how it stands then.
import { notDone } from '../core/request/notDone'
import { outcomeSwitch } from '../core/ui'
import type { Written } from '../core/wire/notation'

interface DisplaySwitch {
  id: string
  knobId: string
  stateId: string
  label: unknown
  shown: boolean
  /** How it stands by now. */
  stands: () => Promise<boolean | undefined>
  flip: () => Promise<{ outcome: Written; shown: boolean }>
  onFlipped: (shown: boolean) => void
}

export const displaySwitch = ({ shown, stands, flip, onFlipped, ...of }: DisplaySwitch) => {
  let flipped = shown
  return outcomeSwitch({
    ...of,
    on: shown,
    action: async () => {
      // Somebody who hides what a colleague has hidden would show it again.
      if ((await stands()) === !shown) {
        flipped = !shown
        return 'on'
      }
      const reply = await flip()
      flipped = reply.shown
      return reply.outcome
    },
    onDone: outcome => (outcome === 'on' ? onFlipped(flipped) : notDone()),
  })
}
