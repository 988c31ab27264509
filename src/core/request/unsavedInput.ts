// Stores what the user types until it is saved. If they leave the screen and return while the app is still running,
// `restoreUnsavedInput.ts` fills it in again, but only for the same user, account and item. If the user changes a price from 5
// to 6, for example, `changes` contains:
//
//   when they have typed it              price: { before: '5', now: '6' }
//   when it is sent                      price: { before: '5', now: '6', sent: '6' }
//   if nobody knows whether it is saved  the same
//   if it wasn't saved                   price: { before: '5', now: '6' }
//   once it is saved                     nothing
//
// `sendRequest` marks what it sends and saves by itself. To discard all input on a screen, call `discardUnsavedInput`. The
// other functions are for special cases: single fields, or input that is saved without `sendRequest`, for example.
import { currentAccountIdAndRole } from '../account/currentAccount'
import { redrawScreen } from '../draw'
import { reloadScreen } from '../navigation'
import { persistent, session } from '../storage/stores'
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

/** The user's changes on this visit, including those that the app has restored. */
let changes: Record<string, FieldChange> = {}
/** The changes of the last visit that the app hasn't restored yet, because their fields may appear later. */
export let changesToRestore: Record<string, FieldChange> = {}
/**
 * True while the user is filling in a form. Changes outside a form aren't stored: a checkbox, for example, may be saved
 * immediately, and restoring its change would save it again.
 */
let isFormOpen = false

// ---- When a screen opens ----

/** The key under which this screen's changes are stored. */
let storageKey = ''

/** The input is stored separately for each `displayedItemKey`. */
export const trackUnsavedInput = (displayedItemKey: string): void => {
  deleteInputFromBeforeSignIn()
  storageKey = inputKey(displayedItemKey)
  const changesFromLastVisit = readStoredInput()[storageKey]
  // Changes are only stored while a form is open.
  isFormOpen = changesFromLastVisit !== undefined
  changesToRestore = { ...changesFromLastVisit }

  document.addEventListener('focusin', rememberValues)
  for (const event of ['input', 'change']) {
    // Runs before the form's own listeners, because a form may change other fields when the user changes one.
    document.addEventListener(event, rememberOtherValues, { capture: true })
    document.addEventListener(event, recordChange)
  }
}

// ---- While the user types ----

/** The value that each field had before its latest change. Undefined for a field that has just appeared. */
const previousValues: Record<string, string> = {}

const rememberValues = () => {
  Object.assign(previousValues, fieldValues())
}

const rememberOtherValues = ({ target }: Event) => {
  // The changed field already has its new value.
  const { [fieldKey(target as FormControl)]: _, ...otherValues } = fieldValues()
  Object.assign(previousValues, otherValues)
}

const recordChange = ({ target }: Event) => {
  const changedControl = target as FormControl
  if (!changedControl.matches(fieldsToStore)) return
  // The user may type before the app has restored their earlier input in this field.
  delete changesToRestore[fieldKey(changedControl)]
  const controls = findRestorableFields()
  // Also record the hidden fields, because they determine which form opens again on the next visit.
  const keysToRecord = [changedControl, ...controls.filter(isHiddenField)].map(fieldKey)
  for (const [key, now] of Object.entries(fieldValues(controls))) {
    if (keysToRecord.includes(key) || isChangedByForm(key, now)) {
      const earlierChange = changes[key] ?? { before: previousValues[key] }
      changes[key] = { ...earlierChange, now }
    }
  }

  // Choices on a screen without any text or hidden fields may take effect at once, so they aren't a form.
  isFormOpen ||= !controls.every(isChoice)
  if (!isFormOpen) return
  storeFormChanges()
  // With this attribute, the app doesn't interrupt the user, for example with an advertisement or a reload.
  document.getElementById('AllPage')?.setAttribute('data-written', 'y')
}

const isChangedByForm = (key: string, value: string) => {
  const lastValue = changes[key]?.now ?? previousValues[key]
  // Fields without a last value have just appeared.
  return lastValue !== undefined && lastValue !== value
}

const storeFormChanges = () => {
  const allChanges = { ...changes, ...changesToRestore }
  const hasChanges = Object.values(allChanges).some(({ now, before }) => now !== before)
  const { [storageKey]: _, ...otherScreens } = readStoredInput()
  storeInput(isFormOpen && hasChanges ? { ...otherScreens, [storageKey]: allChanges } : otherScreens)
}

/** Called when the user opens or closes a form that keeps its input. The next visit only restores that of an open form. */
export const setFormOpen = (isOpen: boolean): void => {
  isFormOpen = isOpen
  storeFormChanges()
  if (!isOpen) restoredInputNotice = undefined
}

// ---- When the input is sent and saved ----

/**
 * Records and returns the displayed values of these fields, or of all fields by default. Must be called at the tap on "Save",
 * because the user may type something else before the response arrives.
 */
export const recordInputToSave = (fields?: FormControl[]): Record<string, string> => {
  const values = fieldValues(fields)
  for (const [key, now] of Object.entries(values)) {
    // The form may have changed the value since the user typed it.
    if (changes[key]) changes[key] = { ...changes[key], now }
  }
  return values
}

/**
 * Called when the input is sent, and again if it wasn't saved. If the user leaves before the response arrives and then
 * returns, the screen doesn't say that their input is unsaved, because it may have been saved.
 */
export const markInput = (state: 'sent' | 'notSaved', values: Record<string, string>): void => {
  for (const [key, value] of Object.entries(values)) {
    if (changes[key]) changes[key] = { ...changes[key], sent: state === 'sent' ? value : undefined }
  }
  storeFormChanges()
}

/** Changes in other fields stay stored, and so does what the user has typed since the tap on "Save". */
export const markInputAsSaved = (values = recordInputToSave()): void => {
  for (const [key, savedValue] of Object.entries(values)) {
    const now = changes[key]?.now ?? savedValue
    if (now === savedValue) delete changes[key]
    // Leave out the value before the change: it's unclear whether the field will show the saved one or be empty again.
    else changes[key] = { now }
    delete changesToRestore[key]
  }
  storeFormChanges()
  // Compare later changes with the saved values. For unsaved changes, `changes` still contains the original values.
  rememberValues()
  const hasUnsavedField = findRestorableFields().some(control => changes[fieldKey(control)])
  if (!hasUnsavedField) restoredInputNotice = undefined
  redrawNotices()
}

const redrawNotices = () => {
  hideSettledChangeNotice()
  redrawScreen()
}

// ---- When the input is discarded ----

/** Discards what the user has changed in some fields. The keys come from `fieldKey`. */
export const discardFieldInput = (...keys: string[]): void => {
  for (const key of keys) {
    delete changes[key]
    delete changesToRestore[key]
  }
  storeFormChanges()
}

export const discardUnsavedInput = (): void => {
  changes = {}
  changesToRestore = {}
  setFormOpen(false)
  redrawNotices()
}

/** Discards what the user typed, and reloads the screen, so that its form is closed or empty again. */
export const discardInputAndReload = (delayMs?: number): void => {
  discardUnsavedInput()
  reloadScreen(delayMs)
}

// ---- When the user returns ----

/** Says above the form that its input was restored. */
export let restoredInputNotice: unknown

export const setRestoredInputNotice = (notice: unknown): void => {
  restoredInputNotice = notice
}

/** Called when the app restores a field. Its earlier change then counts as one of this visit. */
export const continueEarlierChange = (key: string, change: FieldChange): void => {
  changes[key] = change
  delete changesToRestore[key]
}

// ---- The fields on the screen ----

export type FormControl = HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement

export const isChoice = ({ type }: FormControl): boolean => /^(checkbox|radio|select-one)$/.test(type)

/** Hidden fields store which part of the screen is open, or several choices in one value. */
export const isHiddenField = ({ type }: FormControl): boolean => type === 'hidden'

const excludedFields = '[type="password"], [type="file"], [type="search"], [autocomplete="one-time-code"], [readonly]'
const fieldsToStore = `#AllPage :is(input, textarea, select):not(${excludedFields})`

/** Leaves out fields like the switches of the rights editor, whose changes are all stored as the value of one hidden field. */
export const findRestorableFields = (): FormControl[] => [
  ...document.querySelectorAll<FormControl>(`${fieldsToStore}:not([data-stored-in-hidden-field] *)`),
]

/** Radio buttons with the same name are one field, so their key is the name. */
export const fieldKey = ({ type, name, id }: FormControl): string => (type === 'radio' ? name : id)

/** The keys come from `fieldKey`. */
export const fieldValues = (fields = findRestorableFields()): Record<string, string> => {
  const values: Record<string, string> = {}
  for (const control of fields) {
    const isChecked = control.matches(':checked')
    const isUnselectedRadioButton = control.type === 'radio' && !isChecked
    if (isUnselectedRadioButton) continue
    values[fieldKey(control)] = control.type === 'checkbox' ? `${isChecked}` : control.value
  }
  return values
}

// ---- The stored input of all screens ----

const readStoredInput = (): Record<string, FieldChanges> => JSON.parse(session.unsavedInput || '{}')
const storeInput = (input: Record<string, FieldChanges>) => {
  session.unsavedInput = JSON.stringify(input)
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
