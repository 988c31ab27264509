// A screen that was left in the middle of something: what was typed stands there again, and a line above it says so.
// Loaded only when something was left.
import { nothing } from 'lit-html'
import { draw } from '../draw'
import { capitalised } from '../formats/capitalised'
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

const line = (isBack: boolean, isUnsaved: boolean, moved: string[]) => {
  const { unsaved, typed, clear } = localized(words)
  const text = [isBack && (isUnsaved ? unsaved : typed), ...moved].filter(Boolean).join(' ')
  return notice([text, isBack ? button(clear, () => reopenWithoutForm(), { kind: 'quiet' }) : nothing], 'teal', {
    id: 'unsent',
  })
}

/** A sentence begins with it. */
const nameOf = (control: FormControl) =>
  capitalised((control.ariaLabel || (control.labels?.[0]?.textContent ?? '')).trim().replace(/\s*:$/, ''))

/** A value as people read it, apart from the words around it. */
const readIn = (control: FormControl, value: string) => {
  const options = control instanceof HTMLSelectElement ? [...control.options] : []
  const text = options.find(one => one.value === value)?.label || value || '–'
  return `\u2068${text.length > 40 ? `${text.slice(0, 40)}…` : text}\u2069`
}

/** What a list doesn't offer, or not yet, would leave it empty. */
const takes = (control: FormControl, value?: string) =>
  value !== undefined &&
  (control instanceof HTMLSelectElement
    ? [...control.options].some(option => option.value === value)
    : control.type !== 'radio' || control.value === value)

const isChoice = ({ type }: FormControl) => type === 'checkbox' || type === 'radio'

/** As if the person did it again. */
const put = (control: FormControl, value: string) => {
  if (isChoice(control)) (control as HTMLInputElement).checked = control.type === 'radio' || value === 'true'
  else control.value = value
  control.dispatchEvent(
    new Event(isChoice(control) || control.matches('select') ? 'change' : 'input', { bubbles: true }),
  )
  // Some fields round what was typed once the person goes on.
  control.dispatchEvent(new Event('blur'))
}

/** What is done about a field that was left: once what was typed has left for the servers, the newer word stands. */
const decide = (control: FormControl, { now, before, sent }: FieldChange, saved: string, shown?: string) => {
  const isSent = sent === now
  const isNewer = saved !== now && saved !== (before ?? saved)
  const yields = isNewer && isSent
  // A hidden field says what is open, or holds many choices as one.
  const isHidden = control.type === 'hidden'
  return {
    isSent,
    tells: isNewer && !isHidden && !isChoice(control),
    fills: !yields && shown !== now,
    forgets: yields || (!isHidden && shown === now),
  }
}

/** Field by field: each may show more to fill in, at once or when a tap opens it. */
export const restoreTyped = (typed: Typed) => {
  const left = new Map(Object.entries(typed))
  const text = localized(words)
  const moved: string[] = []
  let replaces = ''
  let isBack = false
  let isUnsaved = false
  /** What the servers hold: one field may change another when it is filled in. */
  let saved: ReturnType<typeof fieldValues> = {}
  // Each drawing calls it: it fills one field in and has the screen drawn again, until none is left.
  restoredState.fill = () => {
    const shown = fieldValues()
    saved = { ...shown, ...saved }
    const control = formControls().find(one => takes(one, left.get(controlKey(one))?.now))
    if (!control) return
    const key = controlKey(control)
    const mine = left.get(key) as FieldChange
    const now = saved[key] ?? ''
    const { isSent, tells, fills, forgets } = decide(control, mine, now, shown[key])
    left.delete(key)
    if (tells) {
      const name = nameOf(control)
      if (isSent) moved.push(text.since(name, readIn(control, mine.now)))
      else moved.push(now ? text.meanwhile(name, readIn(control, now)) : text.emptied(name))
      if (!isSent) replaces = text.replaces
    }
    if (forgets) forgetFields(control)
    if (fills) {
      put(control, mine.now)
      isBack = true
      isUnsaved ||= !isSent
    }
    if (isBack || moved.length) restoredState.unsent = line(isBack, isUnsaved, [...moved, replaces])
    draw()
  }
  draw()
}
