// A switch with which a laboratory shows a product or a product class to dentists, or hides it.
import type { TemplateResult } from 'lit-html'
import { reloadWithMessage } from '../core/reloadWithMessage'
import { sendRequest } from '../core/request/sendRequest'
import { switchWithStatus } from '../core/ui'
import { outcomes } from '../core/wire/codec'
import type { showOrHideProductRequest } from '../core/wire/laboratoryMenus'

interface VisibilitySwitch {
  elementIds: { button: string; knob: string; stateIcon: string }
  label: unknown
  /** The class or the product. `shown` says whether dentists see it. */
  item: { id: string; shown: boolean }
  /** The request that toggles the item's visibility. */
  toggleRequest: typeof showOrHideProductRequest
  /**
   * Asks the servers whether the item is visible to dentists, because a colleague may have changed that. Returns undefined
   * if the item no longer exists.
   */
  fetchCurrentVisibility: () => Promise<boolean | undefined>
  onChange: (isVisible: boolean) => void
}

interface VisibilityChange extends Pick<VisibilitySwitch, 'toggleRequest' | 'fetchCurrentVisibility'> {
  /** The id of the class or the product. */
  id: string
  wantedVisibility: boolean
}

/** Says that the switch saves none of the fields on the screen, so that the app keeps what the user has typed there. */
const keepUnsavedInput = { savedFields: [] }

/** Shows a product or a product class to dentists, or hides it. Returns the outcome, and whether dentists now see it. */
const changeVisibility = async ({ id, wantedVisibility, toggleRequest, fetchCurrentVisibility }: VisibilityChange) => {
  /**
   * Whether a colleague or an earlier attempt has already made the change. The request toggles the visibility, so sending it
   * would undo the change.
   */
  let isAlreadyChanged = false
  const getValuesUnlessChanged = async () => {
    isAlreadyChanged = (await fetchCurrentVisibility()) === wantedVisibility
    // With 'alreadySaved', `sendRequest` sends nothing, and the outcome is `done`.
    return isAlreadyChanged ? 'alreadySaved' : { id }
  }
  const { outcome, shown } = await sendRequest(toggleRequest, getValuesUnlessChanged, keepUnsavedInput)
  // Without a request, there is no response that says whether dentists see the item.
  const isVisible = isAlreadyChanged ? wantedVisibility : shown
  return { outcome, isVisible }
}

/** Returns a switch for showing or hiding a product or a product class. */
export const visibilitySwitch = ({
  elementIds,
  label,
  item,
  toggleRequest,
  fetchCurrentVisibility,
  onChange,
}: VisibilitySwitch): TemplateResult => {
  const { id, shown } = item
  // Updated by `toggleVisibility`, so that `onDone` can pass the saved visibility to `onChange`.
  let savedVisibility = shown
  const toggleVisibility = async () => {
    const change = await changeVisibility({ id, wantedVisibility: !shown, toggleRequest, fetchCurrentVisibility })
    savedVisibility = change.isVisible
    return change.outcome
  }
  return switchWithStatus({
    id: elementIds.button,
    knobId: elementIds.knob,
    stateId: elementIds.stateIcon,
    label,
    isOn: shown,
    action: toggleVisibility,
    onDone: outcome => {
      // If the servers refuse the change, the screen reloads with a message.
      if (outcome === outcomes.done) onChange(savedVisibility)
      else reloadWithMessage()
    },
  })
}
