// Records what the user changes in a form, and stores it for their next visit. The form may change other fields at the same
// time. If the user types a price, for example, this happens in this order:
//
//   `rememberPreviousValues`   the discount was 5
//   the form's own listener    clears the discount
//   `recordChange`             records the new price, and that the discount has changed from 5 to nothing
import {
  type FormControl,
  fieldValues,
  findRestorableFields,
  formFieldKey,
  isChoice,
  isHiddenField,
} from './formFields'
import { stopRestoringInput } from './restoredState'
import { deleteInputFromBeforeSignIn, type FieldChanges, inputKey, readInput, storeInput } from './storedInput'

/** Begins with the changes from the user's last visit. */
export let changes: FieldChanges = {}
/** Where `changes` is stored. */
let storageKey = ''
/**
 * True while the user is filling in a form. Changes outside a form aren't stored: a checkbox, for example, may be saved
 * immediately, and restoring its change would save it again.
 */
let isFormOpen = false

export const storeFormChanges = (): void => {
  const hasChanges = Object.values(changes).some(({ now, before }) => now !== before)
  storeInput(storageKey, isFormOpen && hasChanges ? changes : undefined)
}

/** Called when the user opens or closes a form that keeps its input. The next visit only restores that of an open form. */
export const setFormOpen = (isOpen: boolean): void => {
  isFormOpen = isOpen
  storeFormChanges()
  if (!isOpen) stopRestoringInput()
}

/** The values that the fields had right before the latest change. */
export const previousValues: Record<string, string> = {}

/** Called when the user enters a field, and when they have changed it, before the form handles the change. */
const rememberPreviousValues = ({ type, target }: Event) => {
  const values = fieldValues()
  // A changed field already has its new value.
  if (type !== 'focusin') delete values[formFieldKey(target as FormControl)]
  Object.assign(previousValues, values)
}

const isChangedByForm = (key: string, value: string) => {
  const lastValue = changes[key]?.now ?? previousValues[key]
  // Fields without a last value have just appeared.
  return lastValue !== undefined && lastValue !== value
}

const recordChange = ({ target }: Event) => {
  const changedControl = target as FormControl
  const controls = findRestorableFields()
  if (!controls.includes(changedControl)) return
  // Also record the hidden fields, because they determine which form opens again on the next visit.
  const hiddenControls = controls.filter(isHiddenField)
  const keysToRecord = [changedControl, ...hiddenControls].map(formFieldKey)
  for (const [key, now] of Object.entries(fieldValues())) {
    if (keysToRecord.includes(key) || isChangedByForm(key, now)) {
      const earlierChange = changes[key] ?? { before: previousValues[key] }
      changes[key] = { ...earlierChange, now }
    }
  }

  // A form is open if the user types something, or if the screen has hidden fields.
  isFormOpen ||= !isChoice(changedControl) || hiddenControls.length > 0
  if (!isFormOpen) return
  storeFormChanges()
  // With this attribute, the app doesn't interrupt the user, for example with an advertisement or a reload.
  document.getElementById('AllPage')?.setAttribute('data-written', 'y')
}

/**
 * Called when a screen opens. Starts to record what the user changes, and returns the object that contains these
 * changes. It already contains the unsaved changes from the last visit for the same item (`displayedItemKey`).
 */
export const trackUnsavedInput = (displayedItemKey: string): FieldChanges => {
  deleteInputFromBeforeSignIn()
  storageKey = inputKey(displayedItemKey)
  const changesFromLastVisit = readInput(storageKey)
  // Changes are only stored while a form is open.
  isFormOpen = changesFromLastVisit !== undefined
  changes = changesFromLastVisit ?? {}

  document.addEventListener('focusin', rememberPreviousValues)
  for (const event of ['input', 'change']) {
    // `capture` calls this function before the form's own listener.
    document.addEventListener(event, rememberPreviousValues, { capture: true })
    document.addEventListener(event, recordChange)
  }
  return changes
}
