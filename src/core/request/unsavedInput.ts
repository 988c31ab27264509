// Stores what the user types until it is saved, however they leave the screen. While the app runs, it is restored for
// the same user in the same account, on the same screen, for the same item.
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
import { findScreenToCheckChange } from './unconfirmedChanges'

export interface FieldChange {
  /** The value that the user has given the field. */
  now: string
  /** The value before the user changed it. */
  before?: string
  /** The value that was sent, as long as nobody knows whether it was saved. */
  sent?: string
}
/** The fields that the user has changed on a screen, by `formFieldKey`. */
export type FieldChanges = Record<string, FieldChange>

// ---- Storing the changes of the current screen ----

let changes: FieldChanges = {}
/** The key of the current screen and item in `session.unsavedInput`. */
let storageKey = ''
/**
 * Whether a form is open: the user has typed text, or a hidden field says which form a tap has opened. Otherwise, the
 * changes aren't stored, because a checkbox or select alone may save at once, and restoring it would save it again.
 */
let isFormOpen = false

/** Reads the stored changes of all screens. */
const readStored = (): Record<string, FieldChanges> => JSON.parse(session.unsavedInput || '{}')

/**
 * Stores what the user has changed on the current screen, in place of what was stored for this screen before. Stores
 * nothing if no form is open, or if all fields have their original values again.
 */
const storeChanges = () => {
  const stored = readStored()
  delete stored[storageKey]
  const hasChanges = Object.values(changes).some(({ now, before }) => now !== before)
  if (isFormOpen && hasChanges) stored[storageKey] = changes
  session.unsavedInput = JSON.stringify(stored)
}

// ---- Recording the changes while the user types ----

/** The values of the fields before the last change, by `formFieldKey`. */
const previousValues: ReturnType<typeof fieldValues> = {}

/**
 * Remembers the current values of the fields, so that the next change can be compared with them. Runs when the user
 * enters a field, and again right before the form handles a change, because the form may then change other fields.
 */
const recordPreviousValues = ({ target, type }: Event) => {
  const values = fieldValues()
  const isChange = type !== 'focusin'
  // The field that the user has changed already has its new value, so keep the value that was remembered before.
  if (isChange) delete values[formFieldKey(target as FormControl)]
  Object.assign(previousValues, values)
}

/**
 * Records the current values of the fields with these keys. Also records all fields that the form itself has changed: a
 * new price, for example, clears the discount.
 */
const recordValues = (keys: string[]) => {
  for (const [key, value] of Object.entries(fieldValues())) {
    const earlierChange = changes[key]
    const lastValue = earlierChange ? earlierChange.now : previousValues[key]
    // A field without a last value has just appeared.
    const isChangedByForm = lastValue !== undefined && lastValue !== value
    if (!keys.includes(key) && !isChangedByForm) continue
    // `before` stays the value from before the first change.
    changes[key] = earlierChange ? { ...earlierChange, now: value } : { before: lastValue, now: value }
  }
}

/** Sets an attribute that keeps anything else, such as an advertisement, from opening in place of the form. */
const keepFormOpen = () => document.getElementById('AllPage')?.setAttribute('data-written', 'y')

/** Called after each change of a field. Records its new value, and stores it if it belongs to a form. */
const recordChange = ({ target }: Event) => {
  const changedControl = target as FormControl
  const controls = findRestorableFields()
  // Some fields, such as passwords, are never stored.
  if (!controls.includes(changedControl)) return

  // A screen can have several forms that open at a tap. Its hidden fields say which one is open, so record them too:
  // without them, the form couldn't be opened again to restore the user's input.
  const hiddenControls = controls.filter(isHiddenField)
  recordValues([changedControl, ...hiddenControls].map(formFieldKey))

  // Outside a form, a checkbox or select may save at once. Restoring its change would save it again.
  const belongsToForm = isTextField(changedControl) || hiddenControls.length > 0
  if (belongsToForm) isFormOpen = true
  storeChanges()
  if (isFormOpen) keepFormOpen()
}

/** Starts to record every change of a field on this screen. */
const listenForChanges = () => {
  document.addEventListener('focusin', recordPreviousValues)
  for (const event of ['input', 'change']) {
    // The argument `true` makes this listener run before those of the form, which may change other fields.
    document.addEventListener(event, recordPreviousValues, true)
    document.addEventListener(event, recordChange)
  }
}

// ---- Opening a screen ----

/**
 * Returns the beginning of the keys in `session.unsavedInput` for the screen at this address: the current user, their
 * account and the address. The rest of each key is the item that the screen shows.
 */
const keyPrefix = (address: string) =>
  [persistent.userId, textOrVide.read(currentAccountIdAndRole().account), address, ''].join()

/** Returns the key in `session.unsavedInput` for the current screen and the item that it shows. */
const keyForItem = (item: string) => {
  // A value such as `PAGE_list` names a part of the screen, not an item.
  const isPartOfScreen = /\bPAGE_/.test(item)
  return keyPrefix(window.location.search) + (isPartOfScreen ? '' : item)
}

/** Whether there is unsaved input for the screen at this address. */
export const hasUnsavedInput = (address: string): boolean =>
  Object.keys(readStored()).some(key => key.startsWith(keyPrefix(address)))

/** Deletes what was typed before the user signed in, because somebody else may have typed it. */
const deleteInputFromBeforeSignIn = () => {
  // Keys begin with the user's id, followed by a comma.
  const hasUser = (key: string) => !key.startsWith(',')
  const ownEntries = Object.entries(readStored()).filter(([key]) => hasUser(key))
  session.unsavedInput = JSON.stringify(Object.fromEntries(ownEntries))
}

/**
 * Starts to record what the user changes on this screen. Returns the unsaved changes from their last visit. `item`
 * identifies what the screen shows, for example an ad, because each item has its own changes.
 */
export const trackUnsavedInput = (item: string) => {
  const stored = readStored()
  storageKey = keyForItem(item)
  changes = stored[storageKey] ?? {}
  // Changes are only stored while a form is open, so stored changes mean that the user has left an open form.
  isFormOpen = storageKey in stored
  if (persistent.userId) deleteInputFromBeforeSignIn()
  listenForChanges()
  return changes
}

/** What the screen shows above its view, and the function that restores unsaved input after each render. */
export const restoredState: { unconfirmedChangeNotice?: unknown; inputNotice?: unknown; fillNextField?: () => void } =
  {}

// ---- Saving or discarding the changes ----

/** Marks the changes of these fields as sent, or removes the mark. By default, for all fields. */
const setSentMark = ({ isSent }: { isSent: boolean }, controls = findRestorableFields()) => {
  const values = fieldValues()
  for (const key of controls.map(formFieldKey)) {
    const change = changes[key]
    if (!change) continue
    // The field may no longer be on the screen.
    const now = values[key] ?? change.now
    changes[key] = { ...change, now, sent: isSent ? now : undefined }
  }
  storeChanges()
}

/** Marks the current values of these fields as sent. Until the mark is removed, the user isn't told to save them. */
export const markInputAsSent = (controls?: FormControl[]): void => setSentMark({ isSent: true }, controls)

/** Removes the mark, because the values of these fields weren't saved. */
export const markInputAsNotSent = (controls?: FormControl[]): void => setSentMark({ isSent: false }, controls)

/**
 * Removes the notices above the form that no longer apply: about restored input, and about a write without a response.
 * `isWholeForm` is false if only some fields were saved.
 */
const removeNotices = ({ isWholeForm }: { isWholeForm: boolean }) => {
  const hasChanges = Object.keys(changes).length > 0
  if (isWholeForm || !hasChanges) Object.assign(restoredState, { inputNotice: undefined, fillNextField: undefined })
  const hasUnansweredWrite = findScreenToCheckChange() !== undefined
  if (!hasUnansweredWrite) restoredState.unconfirmedChangeNotice = undefined
  redrawScreen()
}

/** Discards what the user typed in these fields. */
export const deleteStoredInput = (...controls: FormControl[]): void => {
  for (const key of controls.map(formFieldKey)) delete changes[key]
  storeChanges()
}

/** Discards everything that the user typed on this screen. */
export const discardUnsavedInput = (): void => {
  // Emptied in place, so that `refillUnsavedInput` finds nothing if it is about to run.
  for (const key in changes) delete changes[key]
  isFormOpen = false
  storeChanges()
  removeNotices({ isWholeForm: true })
}

/** Discards what the user typed, and reloads the screen, so that its form is closed or empty again. */
export const discardInputAndReload = (delayMs?: number): void => {
  discardUnsavedInput()
  reloadScreen(delayMs)
}

/**
 * Called when these fields were saved, so that their input isn't restored later. By default, all fields of the screen.
 */
export const markInputAsSaved = (savedFields?: FormControl[]): void => {
  deleteStoredInput(...(savedFields ?? findRestorableFields()))
  // The next change is compared with the saved values.
  Object.assign(previousValues, fieldValues())
  removeNotices({ isWholeForm: savedFields === undefined })
}
