// Stores what the user types until it is saved. If they leave the screen and return while the app is still running,
// their input is restored. This only applies to the same user, account and item. If the user changes a price from 5 to
// 6, for example, `changes` contains:
//
//   when they have typed it    price: { before: '5', now: '6' }
//   while it is being saved    price: { before: '5', now: '6', sent: '6' }
//   once it is saved           nothing
import { reloadScreen } from '../navigation'
import { type FormControl, fieldValues, findRestorableFields, formFieldKey } from './formFields'
import { changes, previousValues, setFormOpen, storeFormChanges } from './recordInput'
import { redrawNotices, stopRestoringInput } from './restoredState'

const markChanges = ({ areSent }: { areSent: boolean }, fields = findRestorableFields()) => {
  const displayedValues = fieldValues()
  for (const key of fields.map(formFieldKey)) {
    const change = changes[key]
    if (!change) continue
    // The form may have changed the value, so read it again. Fields that have left the screen keep their last value.
    const now = displayedValues[key] ?? change.now
    changes[key] = { ...change, now, sent: areSent ? now : undefined }
  }
  storeFormChanges()
}

/**
 * Called when the values of these fields, or of all fields by default, are sent. If the user leaves before the response
 * arrives and then returns, the screen doesn't say that their input is unsaved, because it may have been saved.
 */
export const markInputAsSent = (fields?: FormControl[]): void => markChanges({ areSent: true }, fields)

/** Called when the values of these fields, or of all fields by default, were sent, but not saved. */
export const markInputAsNotSent = (fields?: FormControl[]): void => markChanges({ areSent: false }, fields)

/** The next visit then doesn't restore what the user has changed in these fields. */
export const deleteStoredInput = (...fields: FormControl[]): void => {
  for (const key of fields.map(formFieldKey)) delete changes[key]
  storeFormChanges()
}

/** Discards everything that the user typed on this screen. */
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
  Object.assign(previousValues, fieldValues())
  const isWholeFormSaved = savedFields === undefined || Object.keys(changes).length === 0
  // Fields that appear later needn't be filled in with the input from the last visit any more.
  if (isWholeFormSaved) stopRestoringInput()
  redrawNotices()
}
