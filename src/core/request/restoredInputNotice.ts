// The notice above a form that contains the unsaved input of the user's last visit.
import { nothing, type TemplateResult } from 'lit-html'
import { capitalize, joinNonEmpty } from '../formats/strings'
import { localized } from '../langjs'
import { button, notice } from '../ui'
import type { FormControl } from './formFields'
import { type FieldChange, wasSent } from './storedInput'
import { discardInputAndReload } from './unsavedInput'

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

/** A change to a field that somebody else has changed since, with the text that says so. */
export interface Conflict {
  change: FieldChange
  message: string
}

export const conflictMessage = (control: FormControl, change: FieldChange, newerValue: string) => {
  const { changedAfterSending, savedMeanwhile, emptiedMeanwhile } = localized(words)
  const label = labelOf(control)
  if (wasSent(change)) return changedAfterSending(label, displayedText(control, change.now))
  return newerValue ? savedMeanwhile(label, displayedText(control, newerValue)) : emptiedMeanwhile(label)
}

const restoredMessage = (restoredChanges: FieldChange[]) => {
  if (restoredChanges.length === 0) return ''
  const { restored, restoredUnsaved } = localized(words)
  return restoredChanges.every(wasSent) ? restored : restoredUnsaved
}

export const restoredInputNotice = (restoredChanges: FieldChange[], conflicts: Conflict[]): TemplateResult => {
  const { savingReplacesValues, clear } = localized(words)
  const messages = conflicts.map(({ message }) => message)
  // Input that was already sent doesn't replace newer values.
  const warning = conflicts.every(({ change }) => wasSent(change)) ? '' : savingReplacesValues
  const text = joinNonEmpty(' ', restoredMessage(restoredChanges), ...messages, warning)
  const clearButton = button(clear, () => discardInputAndReload(), { kind: 'quiet' })
  return notice([text, restoredChanges.length > 0 ? clearButton : nothing], 'teal', { id: 'unsent' })
}
