// A switch with which a laboratory shows a product or a product class to dentists, or hides it.
import type { TemplateResult } from 'lit-html'
import { reloadScreen } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { switchWithStatus } from '../core/ui'
import { outcomes } from '../core/wire/codec'
import type { showOrHideProductRequest } from '../core/wire/laboratoryMenus'

interface VisibilitySwitch {
  elementIds: { id: string; knobId: string; stateId: string }
  label: unknown
  /** The class or the product. `shown` says whether dentists see it. */
  item: { id: string; shown: boolean }
  toggleRequest: typeof showOrHideProductRequest
  /** Asks the servers whether dentists see the item. Returns undefined if it no longer exists. */
  fetchCurrentVisibility: () => Promise<boolean | undefined>
  onChange: (isVisible: boolean) => void
}

export const visibilitySwitch = (options: VisibilitySwitch): TemplateResult => {
  const { elementIds, label, toggleRequest, fetchCurrentVisibility, onChange } = options
  const { id, shown } = options.item
  let savedVisibility = shown
  const toggleVisibility = async () => {
    let isAlreadyChanged = false
    const getValuesUnlessChanged = async () => {
      // A colleague or an earlier attempt may have made the change. The request toggles the visibility, so sending it
      // would undo the change.
      isAlreadyChanged = (await fetchCurrentVisibility()) === !shown
      return isAlreadyChanged ? 'alreadySaved' : { id }
    }
    // The switch saves none of the fields on the screen, so the app keeps what the user has typed there.
    const response = await sendRequest(toggleRequest, getValuesUnlessChanged, { savedFields: [] })
    // After 'alreadySaved', nothing was sent, so no response says whether dentists see the item.
    savedVisibility = isAlreadyChanged ? !shown : response.shown
    return response.outcome
  }
  return switchWithStatus({
    ...elementIds,
    label,
    isOn: shown,
    action: toggleVisibility,
    onDone: outcome => {
      if (outcome === outcomes.done) onChange(savedVisibility)
      else reloadScreen()
    },
  })
}
