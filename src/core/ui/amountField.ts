// A field for a price. It holds a whole amount, as servers want it, and shows what is typed until the person goes on.
import { amount, isZero, readAmount } from '../formats/amounts'
import { ownWords } from '../langjs'
import { type Field, field } from './form'
import { say } from './spoken'

/** Nothing for zero, so that nobody has to delete it before they type. */
const rounded = (typed: string) => String(Math.round(Number(readAmount(typed))) || '')
const whole = (typed: string, longest: number) => rounded(typed).slice(0, longest)

/** Why a discount isn't taken, or not the whole of an amount. */
const refusals = (longest: number) => ({
  fr: { tooMuch: 'Doit rester sous le prix.', tooLong: `${longest} chiffres au plus.` },
  ar: { tooMuch: 'يجب أن يقل عن السعر.', tooLong: `الحد الأقصى لعدد الأرقام: ${longest}` },
  en: { tooMuch: 'Must be below the price.', tooLong: `${longest} digits at most.` },
})

/** What stands in the field that is being filled in: a mark and the digits behind it don't change the amount. */
let typing = { id: '', text: '', isCut: false }

/** Why a field hasn't taken what was typed. It stops the form once: whoever leaves the field again as it is has seen it. */
const refused: Record<string, string> = {}

interface AmountField extends Pick<Field, 'id' | 'label' | 'disabled'> {
  /**
   * As it was loaded, or as `onInput` gave it; anything else says that the amount wasn't taken.
   * An amount that nobody touches stays as it came.
   */
  value: string
  onInput: (amount: string) => void
  /** More digits than this are no price. */
  longest?: number
}

/** What each field held when it was drawn last. */
const held: Record<string, string> = {}

/** One field may empty another: nobody who can't see that sells at another price unawares. */
const tellEmptied = (id: string, value: string) => {
  const isEmptied = isZero(value) && !isZero(held[id] ?? '')
  held[id] = value
  const label = document.querySelector(`[for="${id}"]`)
  if (isEmptied && typing.id && typing.id !== id) say(`${label?.textContent} : 0`, undefined, 1000)
}

export const amountField = ({ value, onInput, longest = 6, ...of }: AmountField) => {
  const here = typing.id === of.id
  const taken = here && whole(typing.text, longest) === value
  const own = ownWords(refusals(longest))
  tellEmptied(of.id, value)
  if (here) refused[of.id] = taken ? (typing.isCut ? own.tooLong : '') : own.tooMuch
  return field({
    ...of,
    value: taken ? typing.text : isZero(value) ? '' : amount(value),
    error: !of.disabled && refused[of.id],
    placeholder: '0',
    inputmode: 'decimal',
    onInput: (typed, input) => {
      const text = typed.replace(/[^\d.,٫،]/g, '')
      const price = whole(text, longest)
      typing = { id: of.id, text: /^\d+$/.test(text) ? price : text, isCut: price !== rounded(text) }
      input.onblur = () => {
        if (typing.id !== of.id) refused[of.id] = ''
        typing = { id: '', text: '', isCut: false }
        const shown = whole(input.value, longest)
        if (shown !== input.value) input.value = shown
      }
      onInput(price)
    },
  })
}
