// A switch that shows a class or a product to dentists, or hides it.
import type { TemplateResult } from 'lit-html'
import { reloadWithMessage } from '../core/reloadWithMessage'
import { sendRequest } from '../core/request/sendRequest'
import { actionStatusSwitch } from '../core/ui'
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
 * Shows a product class or a product to dentists, or hides it. Returns the outcome, and whether dentists then see the item.
 */
const changeVisibility = async ({ id, wantedVisibility, verb, fetchVisibility }: VisibilityChange) => {
  /** Set by `getValues`: true if a colleague has made the same change meanwhile. */
  let isAlreadyChanged = false
  const getValues = async () => {
    const currentVisibility = await fetchVisibility()
    isAlreadyChanged = currentVisibility === wantedVisibility
    // The request toggles the visibility, so it would undo the same change by a colleague. Returning undefined tells `sendRequest`
    // not to send the request, and the outcome is `done`.
    if (isAlreadyChanged) return undefined
    return { id }
  }
  // The switch doesn't save the fields on the screen, so their unsaved input is kept.
  const response = await sendRequest(verb, getValues, { savedFields: [] })
  // The response contains the new visibility, unless the request was skipped.
  const isVisible = isAlreadyChanged ? wantedVisibility : response.shown
  return { outcome: response.outcome, isVisible }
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
  /** Set by `action` when the servers have responded. `onDone` then passes the value to `onChange`. */
  let newVisibility = wasVisible
  return actionStatusSwitch({
    ...options,
    isOn: wasVisible,
    action: async () => {
      const change = await changeVisibility({ id, wantedVisibility: !wasVisible, verb, fetchVisibility })
      newVisibility = change.isVisible
      return change.outcome
    },
    // Called after `action`, when the switch has displayed the outcome for a moment.
    onDone: outcome => {
      if (outcome === outcomes.done) onChange(newVisibility)
      else reloadWithMessage()
    },
  })
}
