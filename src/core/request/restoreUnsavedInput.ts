// Restores what the user typed on their last visit to the screen, and says so above the form. Loaded only when there is
// something to restore.
import { nothing, type TemplateResult } from 'lit-html'
import { redrawScreen } from '../draw'
import { capitalize, joinNonEmpty, toComparableText } from '../formats/strings'
import { localized } from '../langjs'
import { reloadScreen } from '../navigation'
import { button, notice } from '../ui'
import {
  changesToRestore,
  continueEarlierChange,
  discardFieldInput,
  type FieldChange,
  type FormControl,
  fieldKey,
  fieldValues,
  findRestorableFields,
  isChoice,
  isHiddenField,
  restoredInputNotice,
  setRestoredInputNotice,
} from './unsavedInput'

/** Fills in the fields that are displayed now, and others when they appear. */
export const restoreUnsavedInput = (): void => {
  // A tap may reveal other fields, or another option may become available.
  const observer = new MutationObserver(restoreDisplayedFields)
  observer.observe(document.body, { attributes: true, childList: true, subtree: true })
  restoreDisplayedFields()
}

/** The servers' value for each field of the form that has appeared. */
let savedValues: Record<string, string> = {}
let restoredChanges: FieldChange[] = []
/** Changes to fields that somebody else has changed since, with the text that says so. */
let conflicts: { change: FieldChange; message: string }[] = []

const restoreDisplayedFields = () => {
  const displayedValues = fieldValues()
  const control = findRestorableFields().find(canRestore)
  // Begin a new notice for the first field, or if the user has saved or closed the form that the last notice was about.
  if (control && !restoredInputNotice) [savedValues, restoredChanges, conflicts] = [{}, [], []]
  // Keep the value that each field had when it first appeared, because filling in other fields may change it.
  savedValues = { ...displayedValues, ...savedValues }
  if (!control) return
  restoreField(control, displayedValues[fieldKey(control)])
  if (restoredChanges.length > 0 || conflicts.length > 0) setRestoredInputNotice(inputNotice())
  redrawScreen()
  // This field may have changed or revealed others, so look for the next one again.
  restoreDisplayedFields()
}

/** Whether there is input for this field, and the field accepts it now. */
const canRestore = (control: FormControl) => {
  const value = changesToRestore[fieldKey(control)]?.now
  // If the value isn't among the options of a select, the select would become empty.
  if (control instanceof HTMLSelectElement) return [...control.options].some(option => option.value === value)
  // Of several radio buttons, only the one with this value can be selected.
  if (control.type === 'radio') return control.value === value
  return value !== undefined
}

/** Whether the user's input was sent, but not confirmed. */
const wasSent = ({ now: typedValue, sent: sentValue }: FieldChange) => sentValue === typedValue

/**
 * If the user has changed a price from 5 to 6, for example:
 *
 *   the servers now have    the field shows                             the notice says
 *   5                       6                                           that the input was restored
 *   6                       6                                           nothing
 *   7, and 6 wasn't sent    6                                           that somebody has saved 7 in the meantime
 *   7, and 6 was sent       7, because 6 may have been saved before     that the user had typed 6
 */
const restoreField = (control: FormControl, displayedValue?: string) => {
  const key = fieldKey(control)
  const change = changesToRestore[key] as FieldChange
  const savedValue = savedValues[key] ?? ''
  // The next visit needs hidden fields again, to open the same part of the form.
  const isNeededAgain = isHiddenField(control)

  // If the user has undone their change, keep what somebody else may have saved since. But if a restored price has emptied the
  // discount, for example, fill in the discount again, even if it is the old one.
  const isUndone = change.now === change.before && displayedValue === savedValue
  if (isUndone && !isNeededAgain) return discardFieldInput(key)

  const hasConflict = change.before !== undefined && savedValue !== change.before && savedValue !== change.now
  const canQuoteValue = !/^(hidden|checkbox|radio)$/.test(control.type)
  // The servers may have stored the sent text with other spaces or quotes, for example.
  const isOnlyReformatted = wasSent(change) && toComparableText(savedValue) === toComparableText(change.now)
  if (hasConflict && canQuoteValue && !isOnlyReformatted)
    conflicts.push({ change, message: conflictMessage(control, change, savedValue) })
  if (hasConflict && wasSent(change)) return discardFieldInput(key)

  const isDisplayed = displayedValue === change.now
  if (isDisplayed && !isNeededAgain) return discardFieldInput(key)
  continueEarlierChange(key, change)
  if (isDisplayed) return
  fillIn(control, change.now)
  // The form may already contain the change, such as rights that were saved although the response was lost.
  if (fieldValues()[key] !== displayedValue) restoredChanges.push(change)
}

const fillIn = (control: FormControl, value: string) => {
  const input = control as HTMLInputElement
  if (control.type === 'radio') input.checked = true
  else if (control.type === 'checkbox') input.checked = value === 'true'
  else control.value = value
  // Forms react to `change` for choices, and to `input` for all other fields.
  control.dispatchEvent(new Event(isChoice(control) ? 'change' : 'input', { bubbles: true }))
  // Some fields round their value when they lose focus.
  control.dispatchEvent(new Event('blur'))
}

// ---- The notice ----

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

const labelOf = (control: FormControl) => {
  const label = control.getAttribute('aria-label') || control.labels?.[0]?.textContent || ''
  return capitalize(label.trim().replace(/\s*:$/, ''))
}

/** Returns a value as the field displays it, to quote it in a sentence. */
const displayedText = (control: FormControl, value: string) => {
  const options = control instanceof HTMLSelectElement ? [...control.options] : []
  const text = options.find(option => option.value === value)?.label || value || '–'
  const shortText = text.length > 40 ? `${text.slice(0, 40)}…` : text
  // These invisible characters keep Latin and Arabic texts from changing each other's order.
  return `\u2068${shortText}\u2069`
}

const conflictMessage = (control: FormControl, change: FieldChange, newerValue: string) => {
  const { changedAfterSending, savedMeanwhile, emptiedMeanwhile } = localized(words)
  const label = labelOf(control)
  if (wasSent(change)) return changedAfterSending(label, displayedText(control, change.now))
  return newerValue ? savedMeanwhile(label, displayedText(control, newerValue)) : emptiedMeanwhile(label)
}

const inputNotice = (): TemplateResult => {
  const { restored, restoredUnsaved, savingReplacesValues, clear } = localized(words)
  const isRestored = restoredChanges.length > 0
  const restoredMessage = restoredChanges.every(wasSent) ? restored : restoredUnsaved
  const messages = conflicts.map(({ message }) => message)
  // Input that was already sent doesn't replace newer values.
  const warning = conflicts.every(({ change }) => wasSent(change)) ? '' : savingReplacesValues
  const text = joinNonEmpty(' ', isRestored ? restoredMessage : '', ...messages, warning)
  const clearForm = () => {
    // Keep what the user has typed in other forms on this screen. The form itself may be hidden behind another tab.
    discardFieldInput(...Object.keys(savedValues))
    reloadScreen()
  }
  const clearButton = button(clear, clearForm, { kind: 'quiet' })
  return notice([text, isRestored ? clearButton : nothing], 'teal', { id: 'unsent' })
}
