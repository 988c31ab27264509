// A save that fails for good takes the whole app through a test of its servers, and the screen starts anew. The person
// learns then that it failed, and finds again what they had typed. Loaded only when that happens.

import { ownWords } from '../langjs'
import { persistent, session } from '../storage/stores'
import { tell } from '../ui'
import { caller } from './ask'
import { Function_console } from './console'

const words = {
  fr: { failed: 'L’enregistrement n’a pas abouti. Réessayez.', typed: 'Ce que vous aviez saisi est encore là.' },
  ar: { failed: 'لم يتم الحفظ. أعد المحاولة.', typed: 'ما كتبته ما زال هنا.' },
  en: { failed: 'Saving did not work. Please try again.', typed: 'What you typed is still here.' },
}

type Control = HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement
type Typed = Record<string, string | boolean>

const isChoice = (control: Control): control is HTMLInputElement => /^(checkbox|radio)$/.test(control.type)

/** Secrets are never kept, and a search is no save. */
const controls = () =>
  [...document.querySelectorAll<Control>('#AllPage :is(input, textarea, select)')].filter(
    ({ type, autocomplete }) => !/^(password|file|search)$/.test(type) && autocomplete !== 'one-time-code',
  )

/** Radio buttons share a name. */
const nameOf = ({ id, name, value }: Control) => id || `${name} ${value}`

/** The screen, the person and the account. */
const place = () =>
  [window.location.search, persistent.LS_CompteUser_ID, persistent.LS_CompteUser_IDCompteGeneral].join()

export const keepTyped = () => {
  const all = controls()
  const isText = (control: Control) => !isChoice(control) && !control.matches('select') && control.value !== ''
  const held = all.map(control => [nameOf(control), isChoice(control) ? control.checked : control.value])
  // A switch alone may be a save of its own, which must not be repeated.
  session.unsent = JSON.stringify({ place: place(), typed: all.some(isText) ? Object.fromEntries(held) : {} })
}

/** As if it were typed again; a choice first, because it may show more to fill in. */
const putBack = (typed: Typed) => {
  for (const control of controls()) {
    const value = typed[nameOf(control)]
    if (!isChoice(control) || value === undefined || value === control.checked) continue
    if (value || control.type === 'checkbox') control.click()
  }
  let found = false
  for (const control of controls()) {
    const value = typed[nameOf(control)]
    if (isChoice(control) || typeof value !== 'string' || value === control.value) continue
    control.value = value
    control.dispatchEvent(new Event(control.matches('select') ? 'change' : 'input', { bubbles: true }))
    found = true
  }
  return found
}

export const tellUnsent = () => {
  const kept = JSON.parse(session.unsent) as { place: string; typed: Typed }
  session.unsent = ''
  Function_console(caller.section, 'a save has failed')
  const { failed, typed } = ownWords(words)
  tell(kept.place === place() && putBack(kept.typed) ? `${failed} ${typed}` : failed)
}

/** For a screen whose form doesn't stand there by itself: `open` shows it, and it is filled in again. */
export const resumeUnsent = (open: (typed: Typed) => unknown) => {
  const kept = JSON.parse(session.unsent) as { place: string; typed: Typed }
  if (kept.place !== place()) return
  open(kept.typed)
  tellUnsent()
}
