// Restores what the user typed before leaving the screen, and shows a notice about it. Loaded only when there is
// something to restore.
import { nothing } from 'lit-html'
import { redrawScreen } from '../draw'
import { capitalize } from '../formats/capitalize'
import { joinNonEmpty } from '../formats/joinNonEmpty'
import { localized } from '../langjs'
import { button, notice } from '../ui'
import {
  type FormControl,
  fieldValues,
  findRestorableFields,
  formFieldKey,
  isHiddenField,
  isTextField,
} from './formFields'
import {
  deleteStoredInput,
  discardInputAndReload,
  type FieldChange,
  type FieldChanges,
  restoredState,
} from './unsavedInput'

const words = {
  fr: {
    restored: 'Ce que vous aviez saisi est encore là.',
    restoredUnsaved: 'Ce que vous aviez saisi est encore là, mais pas enregistré.',
    clear: 'Effacer la saisie',
    savedMeanwhile: (name: string, value: string) => `${name}\u00a0: ${value} a été enregistré entre-temps.`,
    emptiedMeanwhile: (name: string) => `${name}\u00a0: ce champ a été vidé entre-temps.`,
    savingReplacesValues: 'Si vous enregistrez, votre saisie remplacera ces valeurs.',
    changedAfterSending: (name: string, typedText: string) =>
      `${name}\u00a0: vous aviez saisi ${typedText}, mais cela a changé depuis.`,
  },
  ar: {
    restored: 'ما كتبته ما زال هنا.',
    restoredUnsaved: 'ما كتبته ما زال هنا، لكنه لم يُحفظ بعد.',
    clear: 'مسح ما كتبته',
    savedMeanwhile: (name: string, value: string) => `${name}: تم حفظ ${value} في هذه الأثناء.`,
    emptiedMeanwhile: (name: string) => `${name}: تم إفراغ هذا الحقل في هذه الأثناء.`,
    savingReplacesValues: 'إذا حفظت، فسيحل ما كتبته محل هذه القيم.',
    changedAfterSending: (name: string, typedText: string) => `${name}: كتبت ${typedText}، لكن ذلك تغيّر بعدها.`,
  },
  en: {
    restored: 'What you typed is still here.',
    restoredUnsaved: 'What you typed is still here, but not saved yet.',
    clear: 'Clear',
    savedMeanwhile: (name: string, value: string) => `${name}: ${value} was saved in the meantime.`,
    emptiedMeanwhile: (name: string) => `${name}: this field was emptied in the meantime.`,
    savingReplacesValues: 'If you save, what you typed will replace these values.',
    changedAfterSending: (name: string, typedText: string) =>
      `${name}: you typed ${typedText}, but this has changed since.`,
  },
}

/** A field that somebody else has changed since the user typed something into it. */
interface Conflict {
  message: string
  /**
   * Whether saving the form replaces the newer value. False if the user's text was already sent, because the form then
   * shows the newer value instead of the text.
   */
  replacesNewerValue: boolean
}

/** Whether the user's input was sent, but it's unclear whether it was saved. */
const wasSent = ({ now: typedValue, sent: sentValue }: FieldChange) => sentValue === typedValue

/** Returns a message that tells the user that their input was restored, or '' if no input was restored. */
const restoredMessage = (restoredChanges: FieldChange[]) => {
  if (restoredChanges.length === 0) return ''
  const { restored, restoredUnsaved } = localized(words)
  const mayBeSaved = restoredChanges.every(wasSent)
  return mayBeSaved ? restored : restoredUnsaved
}

/** Returns the warning that saving the form would replace what somebody else has saved, or '' if it wouldn't. */
const replacementWarning = (conflicts: Conflict[]) =>
  conflicts.some(({ replacesNewerValue }) => replacesNewerValue) ? localized(words).savingReplacesValues : ''

/** Returns a button that discards the restored input. */
const clearButton = () => button(localized(words).clear, () => discardInputAndReload(), { kind: 'quiet' })

/**
 * Returns the notice above the form. It says that the user's input was restored, or which fields somebody else has
 * changed in the meantime, or both. It also warns the user if saving the form would replace these newer values.
 */
const inputNotice = (restoredChanges: FieldChange[], conflicts: Conflict[]) => {
  const conflictMessages = conflicts.map(({ message }) => message)
  const text = joinNonEmpty(' ', restoredMessage(restoredChanges), ...conflictMessages, replacementWarning(conflicts))
  const hasRestoredInput = restoredChanges.length > 0
  return notice([text, hasRestoredInput ? clearButton() : nothing], 'teal', { id: 'unsent' })
}

/** Returns the label of a field. The label is capitalised, because it begins a sentence. */
const labelOf = (control: FormControl) => {
  const label = control.ariaLabel || control.labels?.[0]?.textContent || ''
  return capitalize(label.trim().replace(/\s*:$/, ''))
}

/**
 * Returns a value as the field displays it, to quote it in a sentence. Long texts are shortened. The invisible
 * characters around the value keep Latin and Arabic texts from changing each other's order.
 */
const displayedText = (control: FormControl, value: string) => {
  const options = control instanceof HTMLSelectElement ? [...control.options] : []
  const text = options.find(option => option.value === value)?.label || value || '–'
  const shortText = text.length > 40 ? `${text.slice(0, 40)}…` : text
  return `\u2068${shortText}\u2069`
}

/** Whether somebody else has saved another value since the user changed the field. */
const hasNewerValue = ({ now: typedValue, before: originalValue }: FieldChange, savedValue: string) => {
  const hasSavedValueChanged = originalValue !== undefined && savedValue !== originalValue
  return hasSavedValueChanged && savedValue !== typedValue
}

/** Returns a message about the value that somebody else has saved since the user changed the field. */
const describeNewerValue = (control: FormControl, change: FieldChange, savedValue: string) => {
  const { changedAfterSending, savedMeanwhile, emptiedMeanwhile } = localized(words)
  const label = labelOf(control)
  if (wasSent(change)) return changedAfterSending(label, displayedText(control, change.now))
  return savedValue ? savedMeanwhile(label, displayedText(control, savedValue)) : emptiedMeanwhile(label)
}

/**
 * Returns the conflict to show in the notice if somebody else has saved another value, or undefined if there is none.
 */
const findConflict = (control: FormControl, change: FieldChange, savedValue: string): Conflict | undefined => {
  const canQuoteValue = !/^(hidden|checkbox|radio)$/.test(control.type)
  if (!canQuoteValue || !hasNewerValue(change, savedValue)) return undefined
  return { message: describeNewerValue(control, change, savedValue), replacesNewerValue: !wasSent(change) }
}

interface FieldState {
  /** The value that is stored on the servers. */
  savedValue: string
  /** Whether the field already shows what the user typed. */
  isFilledIn: boolean
}

/** Whether somebody else has changed the value after the user's input was sent. If so, the newer value is kept. */
const isOutdated = (change: FieldChange, savedValue: string) => wasSent(change) && hasNewerValue(change, savedValue)

/** Decides whether the stored input of a field is filled in, deleted, or kept for the next visit. */
const decideAction = (control: FormControl, change: FieldChange, { savedValue, isFilledIn }: FieldState) => {
  // Somebody else has changed the field since the input was sent, so their value stays.
  if (isOutdated(change, savedValue)) return 'delete'
  if (!isFilledIn) return 'fillIn'
  // The field already has this value. Hidden fields need it again on the next visit, to open the same part of the form.
  return isHiddenField(control) ? 'keep' : 'delete'
}

/** Whether the value can be filled into this field now. */
const accepts = (control: FormControl, value: string) => {
  // If the value isn't among the options of a select, the select would become empty.
  if (control instanceof HTMLSelectElement) return [...control.options].some(option => option.value === value)
  // Of several radio buttons, only the one with this value can be selected.
  return control.type !== 'radio' || control.value === value
}

/** Sets the value of a field. Of several radio buttons, `control` is the one to select. */
const setValue = (control: FormControl, value: string) => {
  const input = control as HTMLInputElement
  if (control.type === 'radio') input.checked = true
  else if (control.type === 'checkbox') input.checked = value === 'true'
  else control.value = value
}

/** Fills in a field, and then fires the events to which forms react when the user fills it in. */
const fillIn = (control: FormControl, value: string) => {
  setValue(control, value)
  // Forms react to `input` for text fields, and to `change` for all others.
  const eventName = isTextField(control) ? 'input' : 'change'
  control.dispatchEvent(new Event(eventName, { bubbles: true }))
  // Some fields round their value when they lose focus.
  control.dispatchEvent(new Event('blur'))
}

// ---- Restoring one field after another ----

/** What is still to be restored on this screen, and what has been restored so far. */
interface Progress {
  /** The stored changes of the fields that haven't been restored yet. The keys come from `formFieldKey`. */
  remainingChanges: Map<string, FieldChange>
  /** The servers' value for each field that has appeared. */
  savedValues: ReturnType<typeof fieldValues>
  restoredChanges: FieldChange[]
  conflicts: Conflict[]
}

/** Returns a field on the screen that can be filled in with its stored value, if there is one. */
const findNextField = (remainingChanges: Progress['remainingChanges']) =>
  findRestorableFields().find(control => {
    const change = remainingChanges.get(formFieldKey(control))
    return change !== undefined && accepts(control, change.now)
  })

/** Fills in the stored input of a field, or deletes it if it isn't needed, and records the result for the notice. */
const restoreField = (
  { restoredChanges, conflicts }: Progress,
  control: FormControl,
  change: FieldChange,
  state: FieldState,
) => {
  const conflict = findConflict(control, change, state.savedValue)
  if (conflict) conflicts.push(conflict)

  const action = decideAction(control, change, state)
  if (action === 'delete') deleteStoredInput(control)
  if (action === 'fillIn') {
    restoredChanges.push(change)
    fillIn(control, change.now)
  }
}

/** Updates the notice above the form, if there is anything to say. */
const updateNotice = ({ restoredChanges, conflicts }: Progress) => {
  const needsNotice = restoredChanges.length > 0 || conflicts.length > 0
  if (needsNotice) restoredState.inputNotice = inputNotice(restoredChanges, conflicts)
}

/**
 * Called after each render. Restores one field, and renders the screen again, so that this function is called for the
 * next field.
 */
const restoreNextField = (progress: Progress) => {
  const displayedValues = fieldValues()
  // Keep the value that each field had when it first appeared, because filling in other fields may change it.
  progress.savedValues = { ...displayedValues, ...progress.savedValues }
  const control = findNextField(progress.remainingChanges)
  if (!control) return
  const key = formFieldKey(control)
  const change = progress.remainingChanges.get(key) as FieldChange
  // Remove the change before filling in the field, which may already call this function again.
  progress.remainingChanges.delete(key)

  const isFilledIn = displayedValues[key] === change.now
  restoreField(progress, control, change, { savedValue: progress.savedValues[key] ?? '', isFilledIn })
  updateNotice(progress)
  redrawScreen()
}

/**
 * Fills in what the user typed before leaving the screen. Fills one field after each render, because a field may reveal
 * other fields, immediately or after another tap.
 */
export const refillUnsavedInput = (changes: FieldChanges): void => {
  const remainingChanges = new Map(Object.entries(changes))
  const progress: Progress = { remainingChanges, savedValues: {}, restoredChanges: [], conflicts: [] }
  restoredState.fillNextField = () => restoreNextField(progress)
  redrawScreen()
}
