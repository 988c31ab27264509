// The rights that an administrator is editing.
import { html } from 'lit-html'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { threeWayMerge } from '../core/request/mergingForm'
import { redrawScreen } from '../core/screen'
import { announce } from '../core/ui'
import { redrawAndBlockMovedSwitches } from './redrawAndBlockMovedSwitches'

export interface RightsForm {
  /** The rights that the staff member had when the form was loaded. */
  storedRights: ReadonlySet<string>
  /** The rights that are switched on. */
  heldRights: Set<string>
  /** Also true if the user has switched a right off and on again. */
  hasChanges: boolean
  /** Without a plan for parcels, the rights within the subscription aren't displayed. */
  hasParcelPlan: boolean
}

export const setRight = (form: RightsForm, right: string, isOn: boolean): void => {
  if (isOn) form.heldRights.add(right)
  else form.heldRights.delete(right)
  // Tell screen reader users that these switches don't save at once, unlike those in the list of staff.
  if (!form.hasChanges) announce(Lang_txt[txt.pressToSave])
  form.hasChanges = true
  // The switches of the rights that depend on this one appear or disappear, and move the switches below.
  redrawAndBlockMovedSwitches()
}

// ---- Unsaved changes ----
// If the administrator leaves without saving, the app stores and restores the value of a hidden field like typed text. For
// example, "a,b a,c" means that `b` was switched off and `c` was switched on. If another administrator has switched on `d` in the
// meantime, the restored rights are `a`, `c` and `d`.

/** Sorts the rights, so that a different order doesn't count as a change. */
export const toSortedList = (rights: Iterable<string>): string[] => [...rights].sort()

const restoreUnsavedRights = (form: RightsForm, unsavedRights: string) => {
  // Without `filter`, an empty list would be read as one right without a name.
  const [before = [], after = []] = unsavedRights.split(' ').map(list => list.split(',').filter(Boolean))
  const merged = threeWayMerge({
    current: { rights: toSortedList(form.storedRights) },
    before: { rights: before },
    after: { rights: after },
  })
  form.heldRights = new Set(merged.rights)
  form.hasChanges = true
  redrawScreen()
}

export const unsavedRightsField = (form: RightsForm) => {
  const value = `${toSortedList(form.storedRights).join()} ${toSortedList(form.heldRights).join()}`
  const onRestored = ({ target }: Event) => restoreUnsavedRights(form, (target as HTMLInputElement).value)
  return html`<input type="hidden" id="input_supervisorspermissions_New" value=${value} @input=${onRestored}>`
}
