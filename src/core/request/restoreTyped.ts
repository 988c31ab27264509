// Restores what the user had typed before leaving the screen, and says so in a notice above it. Loaded only when there
// is something to restore.
import { nothing } from 'lit-html'
import { draw } from '../draw'
import { capitalize } from '../formats/capitalize'
import { localized } from '../langjs'
import { button, notice } from '../ui'
import {
  controlKey,
  type FieldChange,
  type FormControl,
  fieldValues,
  forgetFields,
  formControls,
  reopenWithoutForm,
  restoredState,
  type Typed,
} from './unsavedInput'

const words = {
  fr: {
    typed: 'Ce que vous aviez saisi est encore là.',
    unsaved: 'Ce que vous aviez saisi est encore là, mais pas enregistré.',
    clear: 'Effacer la saisie',
    meanwhile: (name: string, now: string) => `${name}\u00a0: ${now} a été enregistré entre-temps.`,
    emptied: (name: string) => `${name}\u00a0: ce champ a été vidé entre-temps.`,
    replaces: 'Si vous enregistrez, votre saisie remplacera ces valeurs.',
    since: (name: string, mine: string) => `${name}\u00a0: vous aviez saisi ${mine}, mais cela a changé depuis.`,
  },
  ar: {
    typed: 'ما كتبته ما زال هنا.',
    unsaved: 'ما كتبته ما زال هنا، لكنه لم يُحفظ بعد.',
    clear: 'مسح ما كتبته',
    meanwhile: (name: string, now: string) => `${name}: تم حفظ ${now} في هذه الأثناء.`,
    emptied: (name: string) => `${name}: تم إفراغ هذا الحقل في هذه الأثناء.`,
    replaces: 'إذا حفظت، فسيحل ما كتبته محل هذه القيم.',
    since: (name: string, mine: string) => `${name}: كتبت ${mine}، لكن ذلك تغيّر بعدها.`,
  },
  en: {
    typed: 'What you typed is still here.',
    unsaved: 'What you typed is still here, but not saved yet.',
    clear: 'Clear',
    meanwhile: (name: string, now: string) => `${name}: ${now} was saved in the meantime.`,
    emptied: (name: string) => `${name}: this field was emptied in the meantime.`,
    replaces: 'If you save, what you typed will replace these values.',
    since: (name: string, mine: string) => `${name}: you typed ${mine}, but this has changed since.`,
  },
}

/** The notice above the view. It says that typed text was restored, and what has changed since the user typed it. */
const restoredNotice = ({
  isRestored,
  isUnsaved,
  changes,
}: {
  isRestored: boolean
  isUnsaved: boolean
  changes: string[]
}) => {
  const { unsaved, typed, clear } = localized(words)
  const text = [isRestored && (isUnsaved ? unsaved : typed), ...changes].filter(Boolean).join(' ')
  const clearButton = isRestored ? button(clear, () => reopenWithoutForm(), { kind: 'quiet' }) : nothing
  return notice([text, clearButton], 'teal', { id: 'unsent' })
}

/** The label of a field, capitalised because it begins a sentence. */
const nameOf = (control: FormControl) =>
  capitalize((control.ariaLabel || (control.labels?.[0]?.textContent ?? '')).trim().replace(/\s*:$/, ''))

/** A value as the user sees it, shortened, and isolated from the writing direction of the sentence around it. */
const readIn = (control: FormControl, value: string) => {
  const options = control instanceof HTMLSelectElement ? [...control.options] : []
  const text = options.find(one => one.value === value)?.label || value || '–'
  return `\u2068${text.length > 40 ? `${text.slice(0, 40)}…` : text}\u2069`
}

/** Whether the field can take the value. A select that doesn't offer it, or not yet, would become empty. */
const takes = (control: FormControl, value?: string) =>
  value !== undefined &&
  (control instanceof HTMLSelectElement
    ? [...control.options].some(option => option.value === value)
    : control.type !== 'radio' || control.value === value)

const isChoice = ({ type }: FormControl) => type === 'checkbox' || type === 'radio'

/** Changes a field and fires the same events as if the user had done it. */
const setValue = (control: FormControl, value: string) => {
  if (isChoice(control)) (control as HTMLInputElement).checked = control.type === 'radio' || value === 'true'
  else control.value = value
  const eventType = isChoice(control) || control.matches('select') ? 'change' : 'input'
  control.dispatchEvent(new Event(eventType, { bubbles: true }))
  // Some fields round what was typed when they lose the focus.
  control.dispatchEvent(new Event('blur'))
}

/**
 * Decides what to do with a field in which the user had typed something. `saved` is the servers' value, `displayed` the
 * one that the field holds now.
 */
const decide = (control: FormControl, change: FieldChange, saved: string, displayed?: string) => {
  const typedText = change.now
  const wasSent = change.sent === typedText
  /** Whether somebody else has saved another value since the user changed the field. */
  const hasNewerValue = change.before !== undefined && saved !== change.before && saved !== typedText
  // If the typed text had already been sent, the newer value wins.
  const isOutdated = hasNewerValue && wasSent
  // A hidden field stores which part of the screen is open, or combines several choices.
  const isHidden = control.type === 'hidden'
  return {
    wasSent,
    reportsChange: hasNewerValue && !isHidden && !isChoice(control),
    restores: !isOutdated && displayed !== typedText,
    forgets: isOutdated || (!isHidden && displayed === typedText),
  }
}

/** Restores typed text field by field, because each may reveal others, immediately or after another tap. */
export const restoreTyped = (typed: Typed) => {
  const text = localized(words)
  const remaining = new Map(Object.entries(typed))
  const changes: string[] = []
  let replacesChanges = false
  let isRestored = false
  let isUnsaved = false
  /** The servers' values, recorded before any field is filled in, because that may change other fields. */
  let savedValues: ReturnType<typeof fieldValues> = {}

  const describeChange = (control: FormControl, typedText: string, saved: string, wasSent: boolean) => {
    const name = nameOf(control)
    if (wasSent) return text.since(name, readIn(control, typedText))
    return saved ? text.meanwhile(name, readIn(control, saved)) : text.emptied(name)
  }

  const fillNextField = () => {
    const displayedValues = fieldValues()
    savedValues = { ...displayedValues, ...savedValues }
    const control = formControls().find(control => takes(control, remaining.get(controlKey(control))?.now))
    if (!control) return
    const key = controlKey(control)
    const change = remaining.get(key) as FieldChange
    remaining.delete(key)

    const saved = savedValues[key] ?? ''
    const { wasSent, reportsChange, restores, forgets } = decide(control, change, saved, displayedValues[key])
    if (reportsChange) {
      changes.push(describeChange(control, change.now, saved, wasSent))
      if (!wasSent) replacesChanges = true
    }
    if (forgets) forgetFields(control)
    if (restores) {
      setValue(control, change.now)
      isRestored = true
      if (!wasSent) isUnsaved = true
    }
    if (isRestored || changes.length) {
      const sentences = replacesChanges ? [...changes, text.replaces] : changes
      restoredState.unsent = restoredNotice({ isRestored, isUnsaved, changes: sentences })
    }
    // Each render calls this function again, until no field is left.
    draw()
  }
  restoredState.fill = fillNextField
  draw()
}
