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
import { currentAccountIdAndRole } from '../account/currentAccount'
import { redrawScreen } from '../draw'
import { reloadScreen } from '../navigation'
import { persistent, session } from '../storage/stores'
import {
  acceptCurrentValues,
  type FormControl,
  fieldKey,
  fieldValues,
  findRestorableFields,
  isChoice,
  isHiddenField,
  previousValue,
  watchFields,
} from './formFields'
import { hideSettledChangeNotice } from './unconfirmedChanges'

/**
 * How the user has changed a field, until the change is saved. Don't rename these properties: they are stored, and a
 * browser tab that is open during an update of the app still has to read them afterwards.
 */
export interface FieldChange {
  /** What the user has typed. */
  now: string
  /** The value before the user changed it. */
  before?: string
  /** The value that was sent, until it is clear whether it was saved. */
  sent?: string
}
/** The user's changes on a screen. The keys come from `fieldKey`. */
export type FieldChanges = Readonly<Record<string, FieldChange>>

/** Begins with the changes from the user's last visit. */
let changes: Record<string, FieldChange> = {}
/** Where `changes` is stored. */
let storageKey = ''
/**
 * True while the user is filling in a form. Changes outside a form aren't stored: a checkbox, for example, may be saved
 * immediately, and restoring its change would save it again.
 */
let isFormOpen = false

// ---- While the user types ----

/** Called when a screen opens. Its input is stored separately for each `displayedItemKey`. */
export const trackUnsavedInput = (displayedItemKey: string): void => {
  deleteInputFromBeforeSignIn()
  storageKey = inputKey(displayedItemKey)
  const changesFromLastVisit = readStoredInput()[storageKey]
  // Changes are only stored while a form is open.
  isFormOpen = changesFromLastVisit !== undefined
  changes = changesFromLastVisit ?? {}

  watchFields(recordChange)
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

/** Called when the user opens or closes a form that keeps its input. The next visit only restores that of an open form. */
export const setFormOpen = (isOpen: boolean): void => {
  isFormOpen = isOpen
  storeFormChanges()
  if (!isOpen) stopRestoringInput()
}

// ---- When the input is sent and saved ----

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

/** The next visit then doesn't restore what the user has changed in these fields. */
export const deleteStoredInput = (...fields: FormControl[]): void => {
  for (const key of fields.map(fieldKey)) delete changes[key]
  storeFormChanges()
}

export const discardUnsavedInput = (): void => {
  changes = {}
  setFormOpen(false)
  redrawNotices()
}

/** Discards what the user typed, and reloads the screen, so that its form is closed or empty again. */
export const discardInputAndReload = (delayMs?: number): void => {
  discardUnsavedInput()
  reloadScreen(delayMs)
}

const redrawNotices = () => {
  hideSettledChangeNotice()
  redrawScreen()
}

// ---- When the user returns ----

export const hasInputToRestore = (): boolean => Object.keys(changes).length > 0

/** Whether the user's input was sent, but it's unclear whether it was saved. */
export const wasSent = ({ now: typedValue, sent: sentValue }: FieldChange): boolean => sentValue === typedValue

/** Says above the form that its input was restored. */
export let restoredInputNotice: unknown
export const setRestoredInputNotice = (notice?: unknown): void => {
  restoredInputNotice = notice
}

/** Restores the input of one field. Undefined if there is none, and once the form was saved or closed. */
let fillNextField: (() => void) | undefined
export const isRestoringInput = (): boolean => fillNextField !== undefined
/** Called after each render, because a field that was filled in may reveal others. */
export const restoreNextField = (): void => fillNextField?.()

const stopRestoringInput = () => {
  restoredInputNotice = undefined
  fillNextField = undefined
}

/** `reopenForm` opens the form that the input belongs to, which may be closed when the screen opens. */
export const restoreUnsavedInput = async (reopenForm?: (typed: FieldChanges) => unknown): Promise<void> => {
  const { createFieldFiller } = await import('./refillUnsavedInput')
  reopenForm?.(changes)
  fillNextField = createFieldFiller(changes)
  redrawScreen()
}

// ---- The stored input of all screens ----

const readStoredInput = (): Record<string, FieldChanges> => JSON.parse(session.unsavedInput || '{}')
const storeInput = (input: Record<string, FieldChanges>) => {
  session.unsavedInput = JSON.stringify(input)
}

const storeFormChanges = () => {
  const hasChanges = Object.values(changes).some(({ now, before }) => now !== before)
  const { [storageKey]: _, ...otherScreens } = readStoredInput()
  storeInput(isFormOpen && hasChanges ? { ...otherScreens, [storageKey]: changes } : otherScreens)
}

/** The displayed item follows, so that the whole key is "7,12,?Gistion,5", for example. */
const keyBeforeItem = (screenAddress: string) => {
  const accountId = currentAccountIdAndRole().account
  return `${persistent.userId},${accountId},${screenAddress},`
}

/** Returns the key for the current screen. */
const inputKey = (displayedItemKey: string) => {
  // Values such as `PAGE_list` name a part of the screen instead of an item.
  const isPartOfScreen = /\bPAGE_/.test(displayedItemKey)
  return keyBeforeItem(window.location.search) + (isPartOfScreen ? '' : displayedItemKey)
}

export const hasUnsavedInput = (screenAddress: string): boolean =>
  Object.keys(readStoredInput()).some(key => key.startsWith(keyBeforeItem(screenAddress)))

/** If a user is signed in, deletes what was typed before they signed in, because somebody else may have typed it. */
const deleteInputFromBeforeSignIn = () => {
  if (!persistent.userId) return
  // Each key begins with the user's id and a comma. Before the sign-in, the id is empty.
  const ownEntries = Object.entries(readStoredInput()).filter(([key]) => !key.startsWith(','))
  storeInput(Object.fromEntries(ownEntries))
}
