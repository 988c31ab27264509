// Shows a class or a product to dentists, or hides it. The server flips it and tells how it stands then.

import { reloadWithMessage } from '../core/reloadWithMessage'
import { ask } from '../core/request/ask'
import { outcomeSwitch } from '../core/ui'
import { outcomes } from '../core/wire/codec'
import type { lab_list_ClassProduits_aficheproduits_yn } from '../core/wire/laboratoryMenus'

interface DisplaySwitch {
  id: string
  knobId: string
  stateId: string
  label: unknown
  /** What is shown or hidden, and by which verb. */
  item: { id: string; shown: boolean }
  verb: typeof lab_list_ClassProduits_aficheproduits_yn
  /** How it stands by now. */
  stands: () => Promise<boolean | undefined>
  onFlipped: (shown: boolean) => void
}

export const visibilitySwitch = ({ item, verb, stands, onFlipped, ...of }: DisplaySwitch) => {
  const { id, shown } = item
  let flipped = shown
  return outcomeSwitch({
    ...of,
    isOn: shown,
    action: async () => {
      let isDone = false
      const values = async () => {
        // Somebody who hides what a colleague has hidden would show it again.
        isDone = (await stands()) === !shown
        return isDone ? undefined : { id }
      }
      const reply = await ask(verb, values, { savedFields: [] })
      flipped = isDone ? !shown : reply.shown
      return reply.outcome
    },
    onDone: outcome => (outcome === outcomes.done ? onFlipped(flipped) : reloadWithMessage()),
  })
}
