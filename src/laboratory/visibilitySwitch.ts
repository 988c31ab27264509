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
  item: { id: string; shown: boolean }
  /** The request that toggles the item's visibility. */
  verb: typeof lab_list_ClassProduits_aficheproduits_yn
  /** Fetches whether the item is visible now. Returns undefined if it no longer exists. */
  fetchVisibility: () => Promise<boolean | undefined>
  onChange: (isVisible: boolean) => void
}

export const visibilitySwitch = ({ item, verb, fetchVisibility, onChange, ...options }: VisibilitySwitch) => {
  const { id, shown: wasVisible } = item
  let isVisible = wasVisible

  const toggleVisibility = async () => {
    let isAlreadyToggled = false
    const getValues = async () => {
      // This request toggles: if a colleague has just hidden the item, sending it would show the item again.
      isAlreadyToggled = (await fetchVisibility()) === !wasVisible
      return isAlreadyToggled ? undefined : { id }
    }
    const { outcome, shown } = await ask(verb, getValues, { savedFields: [] })
    isVisible = isAlreadyToggled ? !wasVisible : shown
    return outcome
  }

  return outcomeSwitch({
    ...options,
    isOn: wasVisible,
    action: toggleVisibility,
    onDone: outcome => {
      if (outcome === outcomes.done) onChange(isVisible)
      else reloadWithMessage()
    },
  })
}
