// A request that fails for good takes the whole app through a test of its servers, and the screen starts anew. A form
// that sends through `unsent` gets back then what the person had typed, and says so.
import { nothing } from 'lit-html'
import { ownWords } from './langjs'
import { session } from './stores'
import { notice } from './ui'

const words = {
  fr: 'Aucune réponse n’est arrivée. Votre saisie est encore là : réessayez.',
  ar: 'لم يصل أي رد. ما كتبته ما زال هنا: أعد المحاولة.',
  en: 'No answer arrived. What you typed is still here: try again.',
}

type Control = HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement

const controls = () =>
  [...document.querySelectorAll<Control>('#AllPage :is(input, textarea, select)')].filter(
    ({ type }) => !['password', 'file'].includes(type),
  )

const isChoice = (control: Control): control is HTMLInputElement => /^(checkbox|radio)$/.test(control.type)

/** Radio buttons share a name. */
const nameOf = ({ id, name, value }: Control) => id || `${name} ${value}`

/** `form` says which form it is, and what it is about. */
export const unsent = (form: string) => {
  let isBack = false

  /** As if it were typed again; a choice first, because it may show more to fill in. */
  const putBack = (kept: Record<string, string | boolean>) => {
    for (const control of controls()) {
      const value = kept[nameOf(control)]
      if (!isChoice(control) || value === undefined || value === control.checked) continue
      if (value || control.type === 'checkbox') control.click()
    }
    for (const control of controls()) {
      const value = kept[nameOf(control)]
      if (isChoice(control) || typeof value !== 'string' || value === control.value) continue
      control.value = value
      control.dispatchEvent(new Event(control.matches('select') ? 'change' : 'input', { bubbles: true }))
    }
  }

  return {
    /** Keeps what stands in the form until there is an answer. */
    send: async <Answer>(request: () => Promise<Answer>) => {
      const held = controls().map(control => [nameOf(control), isChoice(control) ? control.checked : control.value])
      session.unsent = JSON.stringify({ form, held: Object.fromEntries(held) })
      const answer = await request()
      session.unsent = ''
      isBack = false
      return answer
    },
    /** Call it when the form stands. */
    putBack: () => {
      const kept = JSON.parse(session.unsent || '{}')
      if (kept.form !== form) return
      session.unsent = ''
      isBack = true
      putBack(kept.held)
    },
    notice: () => (isBack ? notice(ownWords(words), 'orange') : nothing),
  }
}
