// Stores what the user types until it is saved, so that it isn't lost when they leave the screen. While the app runs,
// it is restored for the same user in the same account, on the same screen, for the same item.
import { currentAccountIdAndRole } from '../account'
import { redrawScreen } from '../draw'
import { reloadScreen } from '../navigation'
import { persistent, session } from '../storage/stores'
import { textOrVide } from '../wire/codec'
import {
  type FormControl,
  fieldValues,
  findRestorableFields,
  formFieldKey,
  isHiddenField,
  isTextField,
} from './formFields'
import { findUnconfirmedChange } from './unconfirmedChanges'

/**
 * How the user has changed a field. Changes are stored under these names, and a browser tab that is open during an
 * update of the app still has to read them afterwards.
 */
export interface FieldChange {
  /** The field's new value. */
  now: string
  /** The value before the user changed it. */
  before?: string
  /** The value that was sent, as long as nobody knows whether it was saved. */
  sent?: string
}
/** The user's changes on a screen. The keys come from `formFieldKey`. */
export type FieldChanges = Record<string, FieldChange>

// ---- Storing the changes of the current screen ----

let changes: FieldChanges = {}
/** The key of the current screen and item in `session.unsavedInput`. */
let storageKey = ''
/**
 * Whether the user is filling in a form. Otherwise, their changes aren't stored: a checkbox or select outside a form
 * may be saved immediately, and restoring its change would save it again.
 */
let isFormOpen = false

/** Reads the stored changes of all screens. */
const readStored = (): Record<string, FieldChanges> => JSON.parse(session.unsavedInput || '{}')

/**
 * Stores what the user has changed on the current screen, in place of what was stored for this screen before. Stores
 * nothing if no form is open, or if all fields have their original values again.
 */
const storeFormChanges = () => {
  const stored = readStored()
  delete stored[storageKey]
  const hasChanges = Object.values(changes).some(({ now: newValue, before: oldValue }) => newValue !== oldValue)
  if (isFormOpen && hasChanges) stored[storageKey] = changes
  session.unsavedInput = JSON.stringify(stored)
}

// ---- Recording the changes while the user types ----

/** The values that the fields had before the user or the form changed them. The keys come from `formFieldKey`. */
const previousValues: ReturnType<typeof fieldValues> = {}

/** Remembers the current values of all fields, so that later changes can be compared with them. */
const rememberAllValues = () => {
  Object.assign(previousValues, fieldValues())
}

/**
 * Called when the user has changed a field, right before the form handles the change. Remembers the values of the other
 * fields, because the form may then change them.
 */
const rememberValuesOfOtherFields = ({ target: changedControl }: Event) => {
  const { [formFieldKey(changedControl as FormControl)]: newValue, ...otherValues } = fieldValues()
  Object.assign(previousValues, otherValues)
}

/** Records the new value of a field. The first change also records the value that the field had before. */
const recordValue = (key: string, newValue: string) => {
  const change = changes[key] ?? { before: previousValues[key] }
  changes[key] = { ...change, now: newValue }
}

/** Whether the form itself has changed this field. A new price, for example, clears the discount. */
const isChangedByForm = (key: string, value: string) => {
  const lastValue = changes[key]?.now ?? previousValues[key]
  const hasJustAppeared = lastValue === undefined
  return !hasJustAppeared && lastValue !== value
}

/** Records the current values of these fields, and of those that the form has changed at the same time. */
const recordValues = (fields: FormControl[]) => {
  const keys = fields.map(formFieldKey)
  for (const [key, value] of Object.entries(fieldValues())) {
    if (keys.includes(key) || isChangedByForm(key, value)) recordValue(key, value)
  }
}

/** Sets an attribute so that the app doesn't interrupt the user, for example with an advertisement or a reload. */
const keepFormOpen = () => document.getElementById('AllPage')?.setAttribute('data-written', 'y')

/**
 * Called when a field has changed. Records its new value, and those of the hidden fields, because they determine which
 * form opens again. A form is open if the user types something, or if the screen has hidden fields. Outside a form,
 * nothing is stored, because a checkbox may be saved immediately.
 */
const recordChange = ({ target }: Event) => {
  const changedControl = target as FormControl
  const controls = findRestorableFields()
  const isRestorable = controls.includes(changedControl)
  if (!isRestorable) return
  const hiddenControls = controls.filter(isHiddenField)
  recordValues([changedControl, ...hiddenControls])

  const belongsToForm = isTextField(changedControl) || hiddenControls.length > 0
  isFormOpen ||= belongsToForm
  if (!isFormOpen) return
  storeFormChanges()
  keepFormOpen()
}

/**
 * Starts to record every change of a field on this screen. With `capture`, a function is called before the form handles
 * the change. It remembers the values of the other fields, because the form may then change them, too.
 */
const listenForChanges = () => {
  document.addEventListener('focusin', rememberAllValues)
  for (const event of ['input', 'change']) {
    document.addEventListener(event, rememberValuesOfOtherFields, { capture: true })
    document.addEventListener(event, recordChange)
  }
}

// ---- Opening a screen ----

/**
 * Each key in `session.unsavedInput` consists of the user, their account, the screen's address and the displayed item.
 * Returns the part before the item.
 */
const keyPrefix = (screenAddress: string) =>
  [persistent.userId, textOrVide.read(currentAccountIdAndRole().account), screenAddress, ''].join()

/**
 * Returns the key in `session.unsavedInput` for the current screen and the item that it shows. A value such as
 * `PAGE_list` names a part of the screen, not an item.
 */
const keyForItem = (displayedItemKey: string) => {
  const isPartOfScreen = /\bPAGE_/.test(displayedItemKey)
  return keyPrefix(window.location.search) + (isPartOfScreen ? '' : displayedItemKey)
}

/** Whether there is unsaved input for the screen at this address. */
export const hasUnsavedInput = (screenAddress: string): boolean =>
  Object.keys(readStored()).some(key => key.startsWith(keyPrefix(screenAddress)))

/**
 * If a user is signed in, deletes what was typed before they signed in, because somebody else may have typed it. The
 * keys of such input begin with a comma, because the user id before the comma is empty.
 */
const deleteInputFromBeforeSignIn = () => {
  if (!persistent.userId) return
  const hasUser = (key: string) => !key.startsWith(',')
  const ownEntries = Object.entries(readStored()).filter(([key]) => hasUser(key))
  session.unsavedInput = JSON.stringify(Object.fromEntries(ownEntries))
}

/**
 * Called when a screen opens. Starts to record the user's changes, and returns the object that contains them. The
 * object begins with the unsaved changes from the last visit for the same item (`displayedItemKey`). If there are any,
 * a form was open, because only forms store changes.
 */
export const trackUnsavedInput = (displayedItemKey: string): FieldChanges => {
  deleteInputFromBeforeSignIn()
  storageKey = keyForItem(displayedItemKey)
  const changesFromLastVisit = readStored()[storageKey]
  const wasFormOpen = changesFromLastVisit !== undefined
  isFormOpen = wasFormOpen
  changes = changesFromLastVisit ?? {}
  listenForChanges()
  return changes
}

/** The notices above the screen's view, and the function that restores unsaved input after each render. */
export const restoredState: { unconfirmedChangeNotice?: unknown; inputNotice?: unknown; fillNextField?: () => void } =
  {}

// ---- Sending the changes ----

/**
 * Records the values of the fields that the user has changed: as sent, or as not sent if the servers haven't saved
 * them. The form may have changed the values itself, so the current ones are read again. A field that is no longer on
 * the screen keeps its last value.
 */
const updateChanges = ({ areSent }: { areSent: boolean }, fields = findRestorableFields()) => {
  const displayedValues = fieldValues()
  for (const key of fields.map(formFieldKey)) {
    const change = changes[key]
    if (!change) continue
    const newValue = displayedValues[key] ?? change.now
    const sentValue = areSent ? newValue : undefined
    changes[key] = { ...change, now: newValue, sent: sentValue }
  }
  storeFormChanges()
}

/**
 * Called when these fields are sent, by default all of them. If the user leaves the screen before the response arrives,
 * the notice about restored input then doesn't say that the input is unsaved.
 */
export const markInputAsSent = (fields?: FormControl[]): void => updateChanges({ areSent: true }, fields)

/** Called when the values of these fields were sent, but not saved. */
export const markInputAsNotSent = (fields?: FormControl[]): void => updateChanges({ areSent: false }, fields)

// ---- Saving or discarding the changes ----

/** Removes the notice about restored input, and stops restoring input into fields that appear later. */
const stopRestoringInput = () => {
  restoredState.inputNotice = undefined
  restoredState.fillNextField = undefined
}

/** Removes the notice about an unconfirmed change if no such change is left, and renders the screen again. */
const redrawNotices = () => {
  const hasUnconfirmedChange = findUnconfirmedChange() !== undefined
  if (!hasUnconfirmedChange) restoredState.unconfirmedChangeNotice = undefined
  redrawScreen()
}

/** Discards what the user typed in these fields. */
export const deleteStoredInput = (...fields: FormControl[]): void => {
  for (const key of fields.map(formFieldKey)) delete changes[key]
  storeFormChanges()
}

/**
 * Empties `changes` instead of replacing the object, because `refillUnsavedInput` may be about to use the same object.
 */
const emptyChanges = () => {
  for (const key in changes) delete changes[key]
}

/** Discards everything that the user typed on this screen. */
export const discardUnsavedInput = (): void => {
  emptyChanges()
  isFormOpen = false
  storeFormChanges()
  stopRestoringInput()
  redrawNotices()
}

/** Discards what the user typed, and reloads the screen, so that its form is closed or empty again. */
export const discardInputAndReload = (delayMs?: number): void => {
  discardUnsavedInput()
  reloadScreen(delayMs)
}

/**
 * Called when these fields were saved, by default all of them. Deletes their stored changes, and remembers the current
 * values, with which later changes are compared. Changes in other fields stay stored, together with the values before
 * them. If the whole form was saved, also stops restoring the input from the last visit.
 */
export const markInputAsSaved = (savedFields?: FormControl[]): void => {
  deleteStoredInput(...(savedFields ?? findRestorableFields()))
  rememberAllValues()
  const isWholeFormSaved = savedFields === undefined || Object.keys(changes).length === 0
  if (isWholeFormSaved) stopRestoringInput()
  redrawNotices()
}
