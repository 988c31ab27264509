// Stores what the user types until it is saved, however they leave the screen. While the app runs, it is restored for
// the same user in the same account, on the same screen, for the same item.
import { currentAccess } from '../account'
import { draw } from '../draw'
import { reloadScreen } from '../navigation'
import { persistent, session } from '../storage/stores'
import { textOrVide } from '../wire/codec'
import { controlKey, type FormControl, fieldValues, formControls, isHidden, isText } from './formFields'
import { findScreenToCheck } from './unanswered'

export interface FieldChange {
  /** The value that the user has given the field. */
  now: string
  /** The value before the user changed it. */
  before?: string
  /** The value that was sent, as long as nobody knows whether it was saved. */
  sent?: string
}
/** The fields that the user has changed on a screen, by `controlKey`. */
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

/** Stores the changes of the current screen, or deletes them if all fields have their original values again. */
const storeChanges = () => {
  const { [storageKey]: _, ...otherScreens } = readStored()
  const hasChanges = Object.values(changes).some(({ now, before }) => now !== before)
  const stored = isFormOpen && hasChanges ? { ...otherScreens, [storageKey]: changes } : otherScreens
  session.unsavedInput = JSON.stringify(stored)
}

// ---- Recording the changes while the user types ----

/** The values of the fields before the last change. */
const previousValues: ReturnType<typeof fieldValues> = {}

/** Records the values before a change. When an `input` event fires, the changed field already has its new value. */
const recordPreviousValues = ({ target, type }: Event) => {
  const values = fieldValues()
  if (type !== 'focusin') delete values[controlKey(target as FormControl)]
  Object.assign(previousValues, values)
}

/** Records the current values of these fields, and of any others that the form has changed in turn. */
const recordValues = (keys: string[]) => {
  for (const [key, value] of Object.entries(fieldValues())) {
    const previousValue = previousValues[key]
    const change = changes[key] ?? { before: previousValue, now: previousValue }
    // A new price, for example, clears the discount.
    const isChangedByForm = change.now !== undefined && change.now !== value
    if (keys.includes(key) || isChangedByForm) changes[key] = { ...change, now: value }
  }
}

/** Keeps anything else, such as an advertisement, from opening in place of the form. */
const keepFormOpen = () => document.getElementById('AllPage')?.setAttribute('data-written', 'y')

/** Records and stores what the user has changed. */
const recordChange = ({ target }: Event) => {
  const changedControl = target as FormControl
  const controls = formControls()
  if (!controls.includes(changedControl)) return
  const hiddenControls = controls.filter(isHidden)
  recordValues([changedControl, ...hiddenControls].map(controlKey))
  if (isText(changedControl) || hiddenControls.length > 0) isFormOpen = true
  storeChanges()
  if (isFormOpen) keepFormOpen()
}

const listenForChanges = () => {
  document.addEventListener('focusin', recordPreviousValues)
  for (const event of ['input', 'change']) {
    document.addEventListener(event, recordPreviousValues, true)
    document.addEventListener(event, recordChange)
  }
}

// ---- Opening a screen ----

/**
 * What the keys in `session.unsavedInput` begin with, for the screen at this address and the current user and account.
 */
const keyPrefix = (address: string) => [persistent.userId, textOrVide.read(currentAccess().account), address, ''].join()

const keyForItem = (item: string) => {
  // A value such as `PAGE_list` names a part of the screen, not an item.
  const isPartOfScreen = /\bPAGE_/.test(item)
  return keyPrefix(window.location.search) + (isPartOfScreen ? '' : item)
}

/** Whether there is unsaved input for the screen at this address. */
export const hasUnsavedInput = (address: string) =>
  Object.keys(readStored()).some(key => key.startsWith(keyPrefix(address)))

/** Deletes what was typed before the user signed in, because somebody else may have typed it. */
const deleteInputFromBeforeSignIn = () => {
  const hasUser = (key: string) => !key.startsWith(',')
  const ownEntries = Object.entries(readStored()).filter(([key]) => hasUser(key))
  session.unsavedInput = JSON.stringify(Object.fromEntries(ownEntries))
}

/**
 * Starts to record what the user changes on this screen, and returns what they had changed there before. `item` is what
 * the screen is about.
 */
export const trackInput = (item: string) => {
  const stored = readStored()
  storageKey = keyForItem(item)
  changes = stored[storageKey] ?? {}
  isFormOpen = storageKey in stored
  if (persistent.userId) deleteInputFromBeforeSignIn()
  listenForChanges()
  return changes
}

/** What the screen shows above its view, and the function that restores unsaved input after each render. */
export const restoredState: { unansweredNotice?: unknown; inputNotice?: unknown; fillNextField?: () => void } = {}

// ---- Saving or discarding the changes ----

/** Records whether the current values of these fields were sent. By default, for all fields. */
const recordSent = (isSent: boolean, controls = formControls()) => {
  const values = fieldValues()
  for (const key of controls.map(controlKey)) {
    const change = changes[key]
    if (!change) continue
    const now = values[key] ?? change.now
    changes[key] = { ...change, now, sent: isSent ? now : undefined }
  }
  storeChanges()
}

/** Marks the current values of these fields as sent. Until the mark is removed, the user isn't told to save them. */
export const markAsSent = (controls?: FormControl[]) => recordSent(true, controls)

/** Removes the mark, because the values of these fields weren't saved. */
export const markAsNotSent = (controls?: FormControl[]) => recordSent(false, controls)

/** Removes the notices that no longer apply. `isWholeForm` is false if only some fields were saved. */
const removeNotices = ({ isWholeForm }: { isWholeForm: boolean }) => {
  const hasChanges = Object.keys(changes).length > 0
  if (isWholeForm || !hasChanges) Object.assign(restoredState, { inputNotice: undefined, fillNextField: undefined })
  const hasUnansweredWrite = findScreenToCheck() !== undefined
  if (!hasUnansweredWrite) restoredState.unansweredNotice = undefined
  draw()
}

/** Discards what the user typed in these fields. */
export const discardFieldInput = (...controls: FormControl[]) => {
  for (const key of controls.map(controlKey)) delete changes[key]
  storeChanges()
}

/** Discards everything that the user typed on this screen. */
export const discardInput = () => {
  // Emptied in place, so that `restoreInput` finds nothing if it is about to run.
  for (const key in changes) delete changes[key]
  isFormOpen = false
  storeChanges()
  removeNotices({ isWholeForm: true })
}

/** Reloads the screen without the form that the user has closed. */
export const reloadWithoutForm = (after?: number) => {
  discardInput()
  reloadScreen(after)
}

/** Discards the stored values of the saved fields; by default of all fields that the screen shows. */
export const markAsSaved = (savedFields?: FormControl[]) => {
  discardFieldInput(...(savedFields ?? formControls()))
  Object.assign(previousValues, fieldValues())
  removeNotices({ isWholeForm: savedFields === undefined })
}
