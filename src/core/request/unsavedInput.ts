// Stores what the user types until it is saved. If they leave the screen and return while the app is still running, their
// input is restored. This only applies to the same user, account and item.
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
 * How the user has changed a field. Don't rename these properties: they are stored, and a browser tab that is open during
 * an update of the app still has to read them afterwards.
 */
export interface FieldChange {
  /** The field's new value. */
  now: string
  /** The value before the user changed it. */
  before?: string
  /** The value that was sent, until it is clear whether it was saved. */
  sent?: string
}
/** The user's changes on a screen. The keys come from `formFieldKey`. */
export type FieldChanges = Record<string, FieldChange>

// ---- Storing the changes of the current screen ----

let changes: FieldChanges = {}
/** The key of the current screen and item in `session.unsavedInput`. */
let storageKey = ''
/**
 * Whether the user is filling in a form. Changes outside a form aren't stored: a checkbox, for example, may be saved
 * immediately, and restoring its change would save it again.
 */
let isFormOpen = false

/** Reads the stored changes of all screens. */
const readStored = (): Record<string, FieldChanges> => JSON.parse(session.unsavedInput || '{}')

/** Stores what the user has changed on the current screen, in place of what was stored for this screen before. */
const storeFormChanges = () => {
  const stored = readStored()
  delete stored[storageKey]
  const hasChanges = Object.values(changes).some(({ now: newValue, before: oldValue }) => newValue !== oldValue)
  // Store nothing outside a form, or if all fields have their original values again.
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

/** Records the new value of a changed field, and also stores it if the user is filling in a form. */
const recordChange = ({ target }: Event) => {
  const changedControl = target as FormControl
  const controls = findRestorableFields()
  const isRestorable = controls.includes(changedControl)
  if (!isRestorable) return
  // Also record the hidden fields, because they determine which form opens again on the next visit.
  const hiddenControls = controls.filter(isHiddenField)
  recordValues([changedControl, ...hiddenControls])

  // A form is open if the user types something, or if the screen has hidden fields.
  const belongsToForm = isTextField(changedControl) || hiddenControls.length > 0
  isFormOpen ||= belongsToForm
  // Outside a form, a change may be saved immediately, and restoring it would save it again.
  if (!isFormOpen) return
  storeFormChanges()
  keepFormOpen()
}

/** Starts to record every change of a field on this screen. */
const listenForChanges = () => {
  // When the user enters a field, remember its value before they change it.
  document.addEventListener('focusin', rememberAllValues)
  for (const event of ['input', 'change']) {
    // `capture` calls this function before the form handles the change, because the form may then change other fields.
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

/** Returns the key in `session.unsavedInput` for the current screen and the item that it shows. */
const keyForItem = (displayedItemKey: string) => {
  // Leave out values such as `PAGE_list`, which name a part of the screen instead of an item.
  const isPartOfScreen = /\bPAGE_/.test(displayedItemKey)
  return keyPrefix(window.location.search) + (isPartOfScreen ? '' : displayedItemKey)
}

/** Whether there is unsaved input for the screen at this address. */
export const hasUnsavedInput = (screenAddress: string): boolean =>
  Object.keys(readStored()).some(key => key.startsWith(keyPrefix(screenAddress)))

/** If a user is signed in, deletes what was typed before they signed in, because somebody else may have typed it. */
const deleteInputFromBeforeSignIn = () => {
  if (!persistent.userId) return
  // Each key begins with the user's id and a comma. Before the sign-in, the id is empty.
  const hasUser = (key: string) => !key.startsWith(',')
  const ownEntries = Object.entries(readStored()).filter(([key]) => hasUser(key))
  session.unsavedInput = JSON.stringify(Object.fromEntries(ownEntries))
}

/**
 * Called when a screen opens. Starts to record what the user changes, and returns the object that contains these changes.
 * It already contains the unsaved changes from the last visit for the same item (`displayedItemKey`).
 */
export const trackUnsavedInput = (displayedItemKey: string): FieldChanges => {
  deleteInputFromBeforeSignIn()
  storageKey = keyForItem(displayedItemKey)
  const changesFromLastVisit = readStored()[storageKey]
  // Changes are only stored while a form is open.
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

/** Marks the user's changes in these fields as sent, or as not sent (`areSent`). */
const markChanges = ({ areSent }: { areSent: boolean }, fields = findRestorableFields()) => {
  const displayedValues = fieldValues()
  for (const key of fields.map(formFieldKey)) {
    const change = changes[key]
    if (!change) continue
    // The form may have changed the value, so read it again. A field that is no longer on the screen keeps its last value.
    const newValue = displayedValues[key] ?? change.now
    const sentValue = areSent ? newValue : undefined
    changes[key] = { ...change, now: newValue, sent: sentValue }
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

// ---- Saving or discarding the changes ----

/** Removes the notice about restored input, and stops restoring input into fields that appear later. */
const stopRestoringInput = () => {
  restoredState.inputNotice = undefined
  restoredState.fillNextField = undefined
}

/** Renders the screen again, without the notice that a change may not have been saved if there is no such change left. */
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
 * Empties `changes` instead of replacing the object. The screen may still be about to restore input from this object, and
 * must not restore what was discarded.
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

/** Called when `savedFields`, or all fields by default, were saved. Changes in other fields stay stored. */
export const markInputAsSaved = (savedFields?: FormControl[]): void => {
  deleteStoredInput(...(savedFields ?? findRestorableFields()))
  // Compare later changes with the saved values. For unsaved changes, `changes` still contains the original values.
  rememberAllValues()
  const isWholeFormSaved = savedFields === undefined || Object.keys(changes).length === 0
  // Fields that appear later needn't be filled in with the input from the last visit any more.
  if (isWholeFormSaved) stopRestoringInput()
  redrawNotices()
}
