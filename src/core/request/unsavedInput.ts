// What a person types stays until it is saved, whatever the reason a screen is left for: the same person finds it again in
// the same account, on the same screen, for the same thing, as long as the app runs.
import { currentAccess } from '../account'
import { draw } from '../draw'
import { reopen } from '../navigation'
import { persistent, session } from '../storage/stores'
import { textOrVide } from '../wire/codec'
import { screenToCheck } from './unanswered'

export type FormControl = HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement
/** What was changed, by the ids of the fields. */
export type Typed = Record<string, FieldChange>
export interface FieldChange {
  now: string
  /** What stood there until the person changed it. */
  before?: string
  /** What left for the servers, when nobody knows yet what became of it. */
  sent?: string
}

/** Radio buttons share a name, and one value. */
export const controlKey = ({ type, name, id }: FormControl) => (type === 'radio' ? name : id)

/** Never secrets nor what only the form writes, and a search is no save. */
const isKept = (control: FormControl) =>
  !/^(password|file|search)$/.test(control.type) && !control.matches('[autocomplete="one-time-code"], [readonly]')

export const formControls = () =>
  [...document.querySelectorAll<FormControl>('#AllPage :is(input, textarea, select)')].filter(isKept)

/** What the fields hold. */
export const fieldValues = (): Record<string, string> =>
  Object.fromEntries(
    formControls().flatMap(one => {
      const isOn = one.matches(':checked')
      if (one.type === 'radio' && !isOn) return []
      return [[controlKey(one), one.type === 'checkbox' ? `${isOn}` : one.value]]
    }),
  )

let place = ''
let typed: Typed = {}
/** What the fields held before the last change. */
const stood: ReturnType<typeof fieldValues> = {}
/** A choice alone may be a save of its own, which must not be repeated. A form that a tap opened holds a hidden field. */
let isForm = false

const all = (): Record<string, Typed> => JSON.parse(session.unsavedInput || '{}')

const keep = () => {
  const { [place]: _, ...others } = all()
  const unsaved = isForm && Object.values(typed).some(({ now, before }) => now !== before)
  session.unsavedInput = JSON.stringify(unsaved ? { ...others, [place]: typed } : others)
}

/** Whoever changes one field has changed it by now, but the form hasn't touched the others yet. */
const noteBefore = ({ target, type }: Event) => {
  const shown = fieldValues()
  if (type !== 'focusin') delete shown[controlKey(target as FormControl)]
  Object.assign(stood, shown)
}

const note = ({ target }: Event) => {
  const control = target as FormControl
  const shown = formControls()
  if (!shown.includes(control)) return
  const hidden = shown.filter(({ type }) => type === 'hidden')
  const meant = [control, ...hidden].map(controlKey)
  // Whatever the form did to other fields is the person's, too: a new price ends the discount.
  for (const [key, now] of Object.entries(fieldValues())) {
    const before = typed[key] ? typed[key].before : stood[key]
    if (meant.includes(key) || now !== (typed[key]?.now ?? stood[key] ?? now)) {
      typed[key] = { now, before, sent: typed[key]?.sent }
    }
  }
  isForm ||= hidden.length > 0 || !/^(checkbox|radio|select-one)$/.test(control.type)
  keep()
  // From now on nothing that nobody asked for opens in its place.
  if (isForm) document.getElementById('AllPage')?.setAttribute('data-written', 'y')
}

/** What the screen shows above its view, and does after it was drawn, as long as something of before is there. */
export const restoredState: { unanswered?: unknown; unsent?: unknown; fill?: () => void } = {}

/** Once somebody has saved, nothing above says otherwise, unless it is about what else they typed, or did elsewhere. */
const end = (isAll = true) => {
  keep()
  if (isAll || !Object.keys(typed).length) Object.assign(restoredState, { unsent: undefined, fill: undefined })
  if (screenToCheck() === undefined) restoredState.unanswered = undefined
  draw()
}

/** How the places on the screen with this address begin, for this person in this account. */
const placesOn = (address: string) => [persistent.userId, textOrVide.read(currentAccess().account), address, ''].join()

/** Whether something that was typed there waits for them. */
export const hasUnsavedInput = (address: string) => Object.keys(all()).some(at => at.startsWith(placesOn(address)))

/** Begins to listen on a screen that is about this thing, and gives what was left there. */
export const trackTyped = (thing: string) => {
  // A page to return to is no thing.
  place = placesOn(window.location.search) + (/\bPAGE_/.test(thing) ? '' : thing)
  const left = all()
  typed = left[place] ?? {}
  isForm = place in left
  // Whoever typed before somebody signed in was perhaps somebody else.
  if (persistent.userId)
    session.unsavedInput = JSON.stringify(Object.fromEntries(Object.entries(left).filter(([at]) => at[0] !== ',')))
  document.addEventListener('focusin', noteBefore)
  for (const event of ['input', 'change']) {
    document.addEventListener(event, noteBefore, true)
    document.addEventListener(event, note)
  }
  return typed
}

/**
 * What stands in these fields leaves for the servers, as they show it now. Until it is known that nothing came of it, nobody
 * is told that it isn't saved.
 */
export const markSent = (isSent: boolean, fields = formControls()) => {
  const shown = fieldValues()
  for (const key of fields.map(controlKey)) {
    const one = typed[key]
    const now = shown[key] ?? one?.now
    if (one && now !== undefined) typed[key] = { ...one, now, sent: isSent ? now : undefined }
  }
  keep()
}

/** Forgets all that was typed here. */
export const forgetTyped = () => {
  // Whoever is about to put it back finds nothing any more.
  for (const key in typed) delete typed[key]
  isForm = false
  end()
}

/** Starts the screen over without the form that the person has closed. */
export const reopenWithoutForm = (after?: number) => {
  forgetTyped()
  reopen(after)
}

/** What stands in these fields is no longer this person's. */
export const forgetFields = (...fields: FormControl[]) => {
  for (const key of fields.map(controlKey)) delete typed[key]
  keep()
}

/** What stands on the screen was saved, or some of it; a part that isn't open now goes on waiting. */
export const markSaved = (some?: FormControl[]) => {
  forgetFields(...(some ?? formControls()))
  Object.assign(stood, fieldValues())
  end(!some)
}
