// A switch that shows a class or a product to dentists, or hides it.
import type { TemplateResult } from 'lit-html'
import { reloadWithMessage } from '../core/reloadWithMessage'
import { sendRequest } from '../core/request/sendRequest'
import { actionStatusSwitch, type Outcome } from '../core/ui'
import { outcomes } from '../core/wire/codec'
import type { lab_list_ClassProduits_aficheproduits_yn } from '../core/wire/laboratoryMenus'

interface VisibilitySwitch {
  id: string
  knobId: string
  stateId: string
  label: unknown
  /** The class or the product. `shown` says whether dentists see it. */
  item: { id: string; shown: boolean }
  /** The request that toggles the item's visibility. */
  verb: typeof lab_list_ClassProduits_aficheproduits_yn
  /** Requests whether dentists see the item now. Returns undefined if the item no longer exists. */
  fetchVisibility: () => Promise<boolean | undefined>
  onChange: (isVisible: boolean) => void
}

interface VisibilityChange extends Pick<VisibilitySwitch, 'verb' | 'fetchVisibility'> {
  /** The id of the class or the product. */
  id: string
  wantedVisibility: boolean
}

/**
 * Shows a product class or a product to dentists, or hides it, unless a colleague has just made the same change. Returns the
 * outcome, and whether dentists then see the item.
 */
const changeVisibility = async ({ id, wantedVisibility, verb, fetchVisibility }: VisibilityChange) => {
  let isAlreadyChanged = false
  const getValuesUnlessChanged = async () => {
    isAlreadyChanged = (await fetchVisibility()) === wantedVisibility
    // The request toggles the visibility, so it would undo the colleague's change. Without values, `sendRequest` sends
    // nothing, and the outcome is `done`.
    return isAlreadyChanged ? undefined : { id }
  }
  // The switch doesn't save the fields on the screen, so their unsaved input is kept.
  const { outcome, shown } = await sendRequest(verb, getValuesUnlessChanged, { savedFields: [] })
  return { outcome, isVisible: isAlreadyChanged ? wantedVisibility : shown }
}

/**
 * Returns a switch that shows a product class or a product to dentists, or hides it. It calls `onChange` with the new
 * visibility. If the servers refuse the change, the screen reloads with a message.
 */
export const visibilitySwitch = ({
  item,
  verb,
  fetchVisibility,
  onChange,
  ...options
}: VisibilitySwitch): TemplateResult => {
  const { id, shown: wasVisible } = item
  let isVisible = wasVisible

  // 1. After a tap, the switch calls this function, and shows the outcome for a moment.
  const saveChange = async () => {
    const change = await changeVisibility({ id, wantedVisibility: !wasVisible, verb, fetchVisibility })
    isVisible = change.isVisible
    return change.outcome
  }
  // 2. Then the switch calls this function.
  const showChange = (outcome: Outcome) => {
    if (outcome === outcomes.done) onChange(isVisible)
    else reloadWithMessage()
  }
  return actionStatusSwitch({ ...options, isOn: wasVisible, action: saveChange, onDone: showChange })
}
