// Restores what the user had typed before leaving the screen, and says so in a notice above it. Loaded only when there
// is something to restore.
import { nothing } from 'lit-html'
import { draw } from '../draw'
import { capitalize } from '../formats/capitalize'
import { localized } from '../langjs'
import { button, notice } from '../ui'
import { controlKey, type FormControl, fieldValues, formControls, isCheckable, isHidden, isText } from './formFields'
import {
  discardFieldInput,
  type FieldChange,
  type FieldChanges,
  reloadWithoutForm,
  restoredState,
} from './unsavedInput'

const words = {
  fr: {
    restored: 'Ce que vous aviez saisi est encore là.',
    restoredUnsaved: 'Ce que vous aviez saisi est encore là, mais pas enregistré.',
    clear: 'Effacer la saisie',
    savedMeanwhile: (name: string, value: string) => `${name}\u00a0: ${value} a été enregistré entre-temps.`,
    emptiedMeanwhile: (name: string) => `${name}\u00a0: ce champ a été vidé entre-temps.`,
    willReplace: 'Si vous enregistrez, votre saisie remplacera ces valeurs.',
    changedAfterSending: (name: string, typedText: string) =>
      `${name}\u00a0: vous aviez saisi ${typedText}, mais cela a changé depuis.`,
  },
  ar: {
    restored: 'ما كتبته ما زال هنا.',
    restoredUnsaved: 'ما كتبته ما زال هنا، لكنه لم يُحفظ بعد.',
    clear: 'مسح ما كتبته',
    savedMeanwhile: (name: string, value: string) => `${name}: تم حفظ ${value} في هذه الأثناء.`,
    emptiedMeanwhile: (name: string) => `${name}: تم إفراغ هذا الحقل في هذه الأثناء.`,
    willReplace: 'إذا حفظت، فسيحل ما كتبته محل هذه القيم.',
    changedAfterSending: (name: string, typedText: string) => `${name}: كتبت ${typedText}، لكن ذلك تغيّر بعدها.`,
  },
  en: {
    restored: 'What you typed is still here.',
    restoredUnsaved: 'What you typed is still here, but not saved yet.',
    clear: 'Clear',
    savedMeanwhile: (name: string, value: string) => `${name}: ${value} was saved in the meantime.`,
    emptiedMeanwhile: (name: string) => `${name}: this field was emptied in the meantime.`,
    willReplace: 'If you save, what you typed will replace these values.',
    changedAfterSending: (name: string, typedText: string) =>
      `${name}: you typed ${typedText}, but this has changed since.`,
  },
}

/** A field that somebody else has changed since the user typed something into it. */
interface Conflict {
  message: string
  /** Whether the typed text was sent before. Then saving the form doesn't replace the newer value. */
  wasSent: boolean
}

const wasSent = ({ now, sent }: FieldChange) => sent === now

/** The notice above the view. It says that typed text was restored, and what has changed since the user typed it. */
const inputNotice = (restoredChanges: FieldChange[], conflicts: Conflict[]) => {
  const { restored, restoredUnsaved, willReplace, clear } = localized(words)
  const isRestored = restoredChanges.length > 0
  const sentences: string[] = []
  if (isRestored) sentences.push(restoredChanges.every(wasSent) ? restored : restoredUnsaved)
  sentences.push(...conflicts.map(({ message }) => message))
  if (conflicts.some(({ wasSent }) => !wasSent)) sentences.push(willReplace)
  const clearButton = isRestored ? button(clear, () => reloadWithoutForm(), { kind: 'quiet' }) : nothing
  return notice([sentences.join(' '), clearButton], 'teal', { id: 'unsent' })
}

/** The label of a field, capitalised because it begins a sentence. */
const labelOf = (control: FormControl) => {
  const label = control.ariaLabel || control.labels?.[0]?.textContent || ''
  return capitalize(label.trim().replace(/\s*:$/, ''))
}

/** A value as the field displays it, shortened, and isolated from the writing direction of the sentence around it. */
const displayedText = (control: FormControl, value: string) => {
  const options = control instanceof HTMLSelectElement ? [...control.options] : []
  const text = options.find(option => option.value === value)?.label || value || '–'
  return `\u2068${text.length > 40 ? `${text.slice(0, 40)}…` : text}\u2069`
}

/** Whether somebody else has saved another value since the user changed the field. */
const hasNewerValue = ({ now, before }: FieldChange, savedValue: string) =>
  before !== undefined && savedValue !== before && savedValue !== now

/** Says what somebody else has saved since the user changed the field. */
const describeNewerValue = (control: FormControl, change: FieldChange, savedValue: string) => {
  const { changedAfterSending, savedMeanwhile, emptiedMeanwhile } = localized(words)
  const label = labelOf(control)
  if (wasSent(change)) return changedAfterSending(label, displayedText(control, change.now))
  return savedValue ? savedMeanwhile(label, displayedText(control, savedValue)) : emptiedMeanwhile(label)
}

/** Decides what happens to the text that the user had typed into a field. */
const decideAction = (control: FormControl, change: FieldChange, savedValue: string, displayedValue?: string) => {
  // The typed text was sent, and somebody has changed the value after that.
  if (wasSent(change) && hasNewerValue(change, savedValue)) return 'discard'
  if (displayedValue !== change.now) return 'restore'
  // The field already shows the typed text. A hidden field stays recorded, because it says which form is open.
  return isHidden(control) ? 'keep' : 'discard'
}

/** Whether the field can have this value. A select that doesn't offer the value, or not yet, would become empty. */
const accepts = (control: FormControl, value: string) => {
  if (control instanceof HTMLSelectElement) return [...control.options].some(option => option.value === value)
  return control.type !== 'radio' || control.value === value
}

/** Changes a field and fires the same events as if the user had done it. */
const setValue = (control: FormControl, value: string) => {
  if (isCheckable(control)) (control as HTMLInputElement).checked = control.type === 'radio' || value === 'true'
  else control.value = value
  control.dispatchEvent(new Event(isText(control) ? 'input' : 'change', { bubbles: true }))
  // Some fields round what was typed when they lose the focus.
  control.dispatchEvent(new Event('blur'))
}

/** Restores typed text field by field, because each may reveal others, immediately or after another tap. */
export const restoreInput = (changes: FieldChanges) => {
  const remainingChanges = new Map(Object.entries(changes))
  const restoredChanges: FieldChange[] = []
  const conflicts: Conflict[] = []
  /** The servers' values, recorded before any field is filled in, because that may change other fields. */
  let savedValues: ReturnType<typeof fieldValues> = {}

  const canBeFilled = (control: FormControl) => {
    const change = remainingChanges.get(controlKey(control))
    return change !== undefined && accepts(control, change.now)
  }

  /** Restores or discards what the user had typed into this field, and records what the notice has to say about it. */
  const fillField = (control: FormControl, change: FieldChange, savedValue: string, displayedValue?: string) => {
    const hasReadableValue = !isHidden(control) && !isCheckable(control)
    if (hasReadableValue && hasNewerValue(change, savedValue))
      conflicts.push({ message: describeNewerValue(control, change, savedValue), wasSent: wasSent(change) })

    const action = decideAction(control, change, savedValue, displayedValue)
    if (action === 'discard') discardFieldInput(control)
    if (action === 'restore') {
      restoredChanges.push(change)
      setValue(control, change.now)
    }
  }

  const fillNextField = () => {
    const displayedValues = fieldValues()
    savedValues = { ...displayedValues, ...savedValues }
    const control = formControls().find(canBeFilled)
    if (!control) return
    const key = controlKey(control)
    const change = remainingChanges.get(key) as FieldChange
    // Removed first, because filling in a field may render the screen, and each render calls this function again.
    remainingChanges.delete(key)

    fillField(control, change, savedValues[key] ?? '', displayedValues[key])
    const hasNews = restoredChanges.length > 0 || conflicts.length > 0
    if (hasNews) restoredState.inputNotice = inputNotice(restoredChanges, conflicts)
    // Calls this function for the next field.
    draw()
  }
  restoredState.fillNextField = fillNextField
  draw()
}
