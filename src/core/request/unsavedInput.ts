// Stores what the user types until it is saved. If they leave the screen and return while the app is still running,
// their input is restored. This only applies to the same user, account and item. If the user changes a price from 5 to
// 6, for example, `changes` contains:
//
//   when they have typed it    price: { before: '5', now: '6' }
//   while it is being saved    price: { before: '5', now: '6', sent: '6' }
//   once it is saved           nothing
//
// `sendRequest` marks what it sends and saves by itself. To discard all input on a screen, call `discardUnsavedInput`. The
// other functions are for special cases: single fields, or input that is saved without `sendRequest`, for example.
import { reloadScreen } from '../navigation'
import { type FormControl, fieldKey, fieldValues, findRestorableFields, isChoice, isHiddenField } from './formFields'
import { acceptCurrentValues, previousValue, watchFields } from './previousValues'
import { redrawNotices, stopRestoringInput } from './restoredState'
import { deleteInputFromBeforeSignIn, type FieldChange, inputKey, readInput, storeInput } from './storedInput'

/** Begins with the changes from the user's last visit. `screen.ts` reads the same object, but only this file changes it. */
let changes: Record<string, FieldChange> = {}
/** Where `changes` is stored. */
let storageKey = ''
/**
 * True while the user is filling in a form. Changes outside a form aren't stored: a checkbox, for example, may be saved
 * immediately, and restoring its change would save it again.
 */
let isFormOpen = false

const storeFormChanges = () => {
  const hasChanges = Object.values(changes).some(({ now, before }) => now !== before)
  storeInput(storageKey, isFormOpen && hasChanges ? changes : undefined)
}

/** Called when the user opens or closes a form that keeps its input. The next visit only restores that of an open form. */
export const setFormOpen = (isOpen: boolean): void => {
  isFormOpen = isOpen
  storeFormChanges()
  if (!isOpen) stopRestoringInput()
}

const isChangedByForm = (key: string, value: string) => {
  const lastValue = changes[key]?.now ?? previousValue(key)
  // Fields without a last value have just appeared.
  return lastValue !== undefined && lastValue !== value
}

const recordChange = ({ target }: Event) => {
  const changedControl = target as FormControl
  const controls = findRestorableFields()
  if (!controls.includes(changedControl)) return
  // Also record the hidden fields, because they determine which form opens again on the next visit.
  const hiddenControls = controls.filter(isHiddenField)
  const keysToRecord = [changedControl, ...hiddenControls].map(fieldKey)
  for (const [key, now] of Object.entries(fieldValues())) {
    if (keysToRecord.includes(key) || isChangedByForm(key, now)) {
      const earlierChange = changes[key] ?? { before: previousValue(key) }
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
export const trackUnsavedInput = (displayedItemKey: string): Readonly<typeof changes> => {
  deleteInputFromBeforeSignIn()
  storageKey = inputKey(displayedItemKey)
  const changesFromLastVisit = readInput(storageKey)
  // Changes are only stored while a form is open.
  isFormOpen = changesFromLastVisit !== undefined
  changes = changesFromLastVisit ?? {}

  watchFields(recordChange)
  return changes
}

/**
 * Called when the values of these fields, or of all fields by default, are sent, and again if they weren't saved. If the
 * user leaves before the response arrives and then returns, the screen doesn't say that their input is unsaved, because it
 * may have been saved.
 */
export const markInput = (state: 'sent' | 'notSaved', fields = findRestorableFields()): void => {
  const displayedValues = fieldValues()
  for (const key of fields.map(fieldKey)) {
    const change = changes[key]
    if (!change) continue
    // The form may have changed the value, so read it again. Fields that have left the screen keep their last value.
    const now = displayedValues[key] ?? change.now
    changes[key] = { ...change, now, sent: state === 'sent' ? now : undefined }
  }
  storeFormChanges()
}

/** The next visit then doesn't restore what the user has changed in these fields. */
export const deleteStoredInput = (...fields: FormControl[]): void => {
  for (const key of fields.map(fieldKey)) delete changes[key]
  storeFormChanges()
}

export const discardUnsavedInput = (): void => {
  // Empty the object instead of replacing it, because the screen may still be about to restore input from it.
  for (const key in changes) delete changes[key]
  setFormOpen(false)
  redrawNotices()
}

/** Discards what the user typed, and reloads the screen, so that its form is closed or empty again. */
export const discardInputAndReload = (delayMs?: number): void => {
  discardUnsavedInput()
  reloadScreen(delayMs)
}

/** Called when `savedFields`, or all fields by default, were saved. Changes in other fields stay stored. */
export const markInputAsSaved = (savedFields?: FormControl[]): void => {
  deleteStoredInput(...(savedFields ?? findRestorableFields()))
  // Compare later changes with the saved values. For unsaved changes, `changes` still contains the original values.
  acceptCurrentValues()
  const isWholeFormSaved = savedFields === undefined || Object.keys(changes).length === 0
  // Fields that appear later needn't be filled in with the input from the last visit any more.
  if (isWholeFormSaved) stopRestoringInput()
  redrawNotices()
}
