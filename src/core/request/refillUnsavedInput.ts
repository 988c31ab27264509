// Restores what the user typed before leaving the screen. Loaded only when there is something to restore.
import { redrawScreen } from '../draw'
import { type FormControl, fieldKey, fieldValues, findRestorableFields, isChoice, isHiddenField } from './formFields'
import { type Conflict, conflictMessage, restoredInputNotice } from './restoredInputNotice'
import { restoredState } from './restoredState'
import { type FieldChange, type FieldChanges, wasSent } from './storedInput'
import { deleteStoredInput } from './unsavedInput'

/** Whether the value can be filled into this field now. */
const accepts = (control: FormControl, value: string) => {
  // If the value isn't among the options of a select, the select would become empty.
  if (control instanceof HTMLSelectElement) return [...control.options].some(option => option.value === value)
  // Of several radio buttons, only the one with this value can be selected.
  return control.type !== 'radio' || control.value === value
}

const fillIn = (control: FormControl, value: string) => {
  const input = control as HTMLInputElement
  if (control.type === 'radio') input.checked = true
  else if (control.type === 'checkbox') input.checked = value === 'true'
  else control.value = value
  // Forms react to `change` for choices, and to `input` for all other fields.
  control.dispatchEvent(new Event(isChoice(control) ? 'change' : 'input', { bubbles: true }))
  // Some fields round their value when they lose focus.
  control.dispatchEvent(new Event('blur'))
}

/** Whether somebody else has saved another value since the user changed the field. */
const hasNewerValue = ({ now: typedValue, before: originalValue }: FieldChange, savedValue: string) =>
  originalValue !== undefined && savedValue !== originalValue && savedValue !== typedValue

const chooseAction = (change: FieldChange, savedValue: string, displayedValue?: string) => {
  // Input that was already sent mustn't replace what somebody else has saved since.
  if (hasNewerValue(change, savedValue) && wasSent(change)) return 'keepNewerValue'
  return displayedValue === change.now ? 'alreadyDisplayed' : 'fillIn'
}

/**
 * Fills in what the user typed before leaving the screen. Fills one field after each render, because a field may reveal
 * other fields, immediately or after another tap.
 */
export const refillUnsavedInput = (changes: FieldChanges): void => {
  const remainingChanges = new Map(Object.entries(changes))
  /** The servers' value for each field that has appeared. */
  let savedValues: Record<string, string> = {}
  const restoredChanges: FieldChange[] = []
  const conflicts: Conflict[] = []

  const canRestore = (control: FormControl) => {
    const change = remainingChanges.get(fieldKey(control))
    return change !== undefined && accepts(control, change.now)
  }

  /** Tells the user if somebody else has changed the field, too. */
  const reportConflict = (control: FormControl, change: FieldChange, savedValue: string) => {
    const canQuoteValue = !/^(hidden|checkbox|radio)$/.test(control.type)
    if (!canQuoteValue || !hasNewerValue(change, savedValue)) return
    conflicts.push({ change, message: conflictMessage(control, change, savedValue) })
  }

  /** `screen.ts` calls this after each render. */
  const fillNextField = () => {
    const displayedValues = fieldValues()
    // Keep the value that each field had when it first appeared, because filling in other fields may change it.
    savedValues = { ...displayedValues, ...savedValues }
    const control = findRestorableFields().find(canRestore)
    if (!control) return
    const key = fieldKey(control)
    const change = remainingChanges.get(key) as FieldChange
    // Remove the change before filling in the field, which may already call this function again.
    remainingChanges.delete(key)

    const savedValue = savedValues[key] ?? ''
    reportConflict(control, change, savedValue)
    const action = chooseAction(change, savedValue, displayedValues[key])
    if (action === 'fillIn') {
      restoredChanges.push(change)
      fillIn(control, change.now)
    } else if (action === 'keepNewerValue' || !isHiddenField(control)) {
      // Only hidden fields need their value again on the next visit, to open the same part of the form.
      deleteStoredInput(control)
    }
    if (restoredChanges.length > 0 || conflicts.length > 0) {
      restoredState.inputNotice = restoredInputNotice(restoredChanges, conflicts)
    }
    redrawScreen()
  }

  restoredState.fillNextField = fillNextField
  redrawScreen()
}
