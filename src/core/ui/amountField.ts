// A field for a price. It holds a whole amount, as servers want it, and shows what is typed until the person goes on.
import { amount, isZero, readAmount } from '../formats/amounts'
import { ownWords } from '../langjs'
import { type Field, field } from './form'

/** More digits than this are no price. */
const longest = 6

/** Nothing for zero, so that nobody has to delete it before they type. */
const rounded = (typed: string) => String(Math.round(Number(readAmount(typed))) || '')
const whole = (typed: string) => rounded(typed).slice(0, longest)

/** Why a discount isn't taken, or not the whole of an amount. */
const refusals = {
  fr: { tooMuch: 'Doit rester sous le prix.', tooLong: 'Six chiffres au plus.' },
  ar: { tooMuch: 'يجب أن يقل عن السعر.', tooLong: 'ستة أرقام على الأكثر.' },
  en: { tooMuch: 'Must be below the price.', tooLong: 'Six digits at most.' },
}

/** What stands in the field that is being filled in: a mark and the digits behind it don't change the amount. */
let typing = { id: '', text: '', isCut: false }

interface AmountField extends Pick<Field, 'id' | 'label' | 'disabled'> {
  /**
   * As it was loaded, or as `onInput` gave it; anything else says that the amount wasn't taken.
   * An amount that nobody touches stays as it came.
   */
  value: string
  onInput: (amount: string) => void
}

export const amountField = ({ value, onInput, ...of }: AmountField) => {
  const here = typing.id === of.id
  const taken = here && whole(typing.text) === value
  const own = ownWords(refusals)
  return field({
    ...of,
    value: taken ? typing.text : isZero(value) ? '' : amount(value),
    error: here && !taken ? own.tooMuch : here && typing.isCut ? own.tooLong : '',
    placeholder: '0',
    inputmode: 'decimal',
    onInput: (typed, input) => {
      const text = typed.replace(/[^\d.,٫]/g, '')
      const price = whole(text)
      typing = { id: of.id, text: /^\d+$/.test(text) ? price : text, isCut: price !== rounded(text) }
      input.onblur = () => {
        typing = { id: '', text: '', isCut: false }
        if (whole(input.value) !== input.value) input.value = whole(input.value)
      }
      onInput(price)
    },
  })
}
