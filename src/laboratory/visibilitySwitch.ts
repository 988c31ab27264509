// A switch that shows a class or a product to dentists, or hides it.
import { reloadWithMessage } from '../core/reloadWithMessage'
import { ask } from '../core/request/ask'
import { outcomeSwitch } from '../core/ui'
import { outcomes } from '../core/wire/codec'
import type { lab_list_ClassProduits_aficheproduits_yn } from '../core/wire/laboratoryMenus'

interface VisibilitySwitch {
  id: string
  knobId: string
  stateId: string
  label: unknown
  /** The class or the product. */
  item: { id: string; shown: boolean }
  /** The request that toggles the item's visibility. */
  verb: typeof lab_list_ClassProduits_aficheproduits_yn
  /** Fetches whether the item is visible now. Returns undefined if it no longer exists. */
  fetchVisibility: () => Promise<boolean | undefined>
  onChange: (isVisible: boolean) => void
}

/**
 * A switch that shows a class or a product to dentists, or hides it. It calls `onChange` with the new visibility. If the
 * servers refuse the change, the screen reloads with a message.
 */
export const visibilitySwitch = ({ item, verb, fetchVisibility, onChange, ...options }: VisibilitySwitch) => {
  const { id, shown: wasVisible } = item
  let newVisibility = wasVisible

  /** Requests the change and stores the result in `newVisibility`. */
  const toggleVisibility = async () => {
    let isAlreadyChanged = false
    const getValues = async () => {
      // The request toggles the visibility. If a colleague has already changed it, the request would change it back.
      isAlreadyChanged = (await fetchVisibility()) === !wasVisible
      // Without values, nothing is sent, and the change counts as done.
      return isAlreadyChanged ? undefined : { id }
    }
    // The switch doesn't save the fields on the screen, so their unsaved input is kept.
    const { outcome, shown } = await ask(verb, getValues, { savedFields: [] })
    newVisibility = isAlreadyChanged ? !wasVisible : shown
    return outcome
  }

  return outcomeSwitch({
    ...options,
    isOn: wasVisible,
    action: toggleVisibility,
    onDone: outcome => {
      if (outcome === outcomes.done) onChange(newVisibility)
      else reloadWithMessage()
    },
  })
}
