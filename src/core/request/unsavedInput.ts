// Stores what the user types until it is saved, however they leave the screen. While the app runs, it is restored for
// the same user in the same account, on the same screen, for the same item.
import { currentAccess } from '../account'
import { draw } from '../draw'
import { reloadScreen } from '../navigation'
import { persistent, session } from '../storage/stores'
import { textOrVide } from '../wire/codec'
import { screenToCheck } from './unanswered'

export type FormControl = HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement
/** What the user has typed into the fields of a screen, by `controlKey`. */
export type Typed = Record<string, FieldChange>
export interface FieldChange {
  /** The typed value. */
  now: string
  /** The value before the user changed it. */
  before?: string
  /** The value that was sent, as long as nobody knows whether it was saved. */
  sent?: string
}

/** Radio buttons with the same name have one value, so they count as one field. */
export const controlKey = ({ type, name, id }: FormControl) => (type === 'radio' ? name : id)

/** Whether to keep what is typed: not in secret, file or search fields, nor in those that only the form fills in. */
const isKept = (control: FormControl) =>
  !/^(password|file|search)$/.test(control.type) && !control.matches('[autocomplete="one-time-code"], [readonly]')

export const formControls = () =>
  [...document.querySelectorAll<FormControl>('#AllPage :is(input, textarea, select)')].filter(isKept)

/** The values of all fields, by `controlKey`. */
export const fieldValues = (): Record<string, string> => {
  const values: Record<string, string> = {}
  for (const control of formControls()) {
    const isChecked = control.matches(':checked')
    if (control.type === 'radio' && !isChecked) continue
    values[controlKey(control)] = control.type === 'checkbox' ? `${isChecked}` : control.value
  }
  return values
}

/** The key of the current screen and item in `session.unsavedInput`. */
let screenKey = ''
let typed: Typed = {}
/** The values of the fields before the last change. */
const previousValues: ReturnType<typeof fieldValues> = {}
/**
 * Whether there is a form to restore: text was typed, or a hidden field shows that a tap has opened a form. A checkbox
 * or select alone may save at once, and restoring it would save it again.
 */
let isForm = false

/** Reads what is stored for all screens. */
const readStored = (): Record<string, Typed> => JSON.parse(session.unsavedInput || '{}')

/** Stores what was typed on the current screen, or deletes it if nothing differs from before. */
const storeTyped = () => {
  const { [screenKey]: _, ...otherScreens } = readStored()
  const hasChanges = Object.values(typed).some(({ now, before }) => now !== before)
  const stored = isForm && hasChanges ? { ...otherScreens, [screenKey]: typed } : otherScreens
  session.unsavedInput = JSON.stringify(stored)
}

/** Records the values before a change. When an `input` event fires, the changed field already has its new value. */
const recordPreviousValues = ({ target, type }: Event) => {
  const values = fieldValues()
  if (type !== 'focusin') delete values[controlKey(target as FormControl)]
  Object.assign(previousValues, values)
}

/** Records the field that the user has changed, the hidden fields, and any others that the form has changed in turn. */
const recordChange = ({ target }: Event) => {
  const control = target as FormControl
  const controls = formControls()
  if (!controls.includes(control)) return
  const hiddenControls = controls.filter(({ type }) => type === 'hidden')
  const alwaysRecorded = [control, ...hiddenControls].map(controlKey)
  for (const [key, now] of Object.entries(fieldValues())) {
    const change = typed[key]
    const before = change ? change.before : previousValues[key]
    const lastValue = change ? change.now : previousValues[key]
    // A new price, for example, clears the discount.
    const isChangedByForm = lastValue !== undefined && lastValue !== now
    if (alwaysRecorded.includes(key) || isChangedByForm) typed[key] = { now, before, sent: change?.sent }
  }
  const isText = !/^(checkbox|radio|select-one)$/.test(control.type)
  if (isText || hiddenControls.length > 0) isForm = true
  storeTyped()
  // Keeps anything else, such as an advertisement, from opening in place of the form.
  if (isForm) document.getElementById('AllPage')?.setAttribute('data-written', 'y')
}

/** What remains from earlier screens: notices above the view, and `fill`, which restores typed text on each render. */
export const restoredState: { unanswered?: unknown; unsent?: unknown; fill?: () => void } = {}

/** Removes the notices that no longer apply after a save. `isWholeForm` is false if only some fields were saved. */
const removeNotices = ({ isWholeForm }: { isWholeForm: boolean }) => {
  const hasTypedText = Object.keys(typed).length > 0
  if (isWholeForm || !hasTypedText) Object.assign(restoredState, { unsent: undefined, fill: undefined })
  const hasUnansweredWrite = screenToCheck() !== undefined
  if (!hasUnansweredWrite) restoredState.unanswered = undefined
  draw()
}

/**
 * What the keys in `session.unsavedInput` begin with, for the screen at this address and the current user and account.
 */
const keyPrefix = (address: string) => [persistent.userId, textOrVide.read(currentAccess().account), address, ''].join()

/** Whether there is typed text to restore on the screen at this address. */
export const hasUnsavedInput = (address: string) =>
  Object.keys(readStored()).some(key => key.startsWith(keyPrefix(address)))

/**
 * Starts to record what the user types, and returns what they had typed there before. `item` is what the screen is
 * about.
 */
export const trackTyped = (item: string) => {
  // A value such as `PAGE_list` names a part of the screen, not an item.
  const isPartOfScreen = /\bPAGE_/.test(item)
  screenKey = keyPrefix(window.location.search) + (isPartOfScreen ? '' : item)
  const stored = readStored()
  typed = stored[screenKey] ?? {}
  isForm = screenKey in stored
  if (persistent.userId) {
    // Text that was typed before the user signed in may be somebody else's. Its keys begin with an empty user id.
    const ownEntries = Object.entries(stored).filter(([key]) => !key.startsWith(','))
    session.unsavedInput = JSON.stringify(Object.fromEntries(ownEntries))
  }
  document.addEventListener('focusin', recordPreviousValues)
  for (const event of ['input', 'change']) {
    document.addEventListener(event, recordPreviousValues, true)
    document.addEventListener(event, recordChange)
  }
  return typed
}

/**
 * Marks the current values of these fields as sent, or removes the mark if they weren't saved after all. While they are
 * marked, the user isn't told that they are unsaved.
 */
export const markSent = (isSent: boolean, controls = formControls()) => {
  const values = fieldValues()
  for (const key of controls.map(controlKey)) {
    const change = typed[key]
    const now = values[key] ?? change?.now
    if (change && now !== undefined) typed[key] = { ...change, now, sent: isSent ? now : undefined }
  }
  storeTyped()
}

/** Forgets everything that was typed on this screen. */
export const forgetTyped = () => {
  // Emptied in place, so that `restoreTyped` finds nothing if it is about to run.
  for (const key in typed) delete typed[key]
  isForm = false
  storeTyped()
  removeNotices({ isWholeForm: true })
}

/** Reloads the screen without the form that the user has closed. */
export const reopenWithoutForm = (after?: number) => {
  forgetTyped()
  reloadScreen(after)
}

/** Forgets what the user typed in these fields. */
export const forgetFields = (...controls: FormControl[]) => {
  for (const key of controls.map(controlKey)) delete typed[key]
  storeTyped()
}

/** After a save, forgets what was typed in the saved fields; by default in all fields that the screen shows. */
export const markSaved = (savedFields?: FormControl[]) => {
  forgetFields(...(savedFields ?? formControls()))
  Object.assign(previousValues, fieldValues())
  removeNotices({ isWholeForm: savedFields === undefined })
}
