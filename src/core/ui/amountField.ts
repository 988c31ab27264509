// A field for a price. It holds a whole amount, as servers want it, and shows what is typed until the person goes on.
import { amount, isZero, readAmount } from '../formats/amounts'
import { type Field, field } from './form'

/** More digits than this are no price. */
const longest = 6

/** Nothing for zero, so that nobody has to delete it before they type. */
const whole = (typed: string) => {
  const rounded = Math.round(Number(readAmount(typed)))
  return rounded ? String(rounded).slice(0, longest) : ''
}

/** What stands in the field that is being filled in: a mark and the digits behind it don't change the amount. */
let typing = { id: '', text: '' }

interface AmountField extends Pick<Field, 'id' | 'label' | 'disabled'> {
  /** As it was loaded, or as `onInput` gave it. An amount that nobody touches stays as it came. */
  value: string
  onInput: (amount: string) => void
}

export const amountField = ({ value, onInput, ...of }: AmountField) =>
  field({
    ...of,
    value: typing.id === of.id && whole(typing.text) === value ? typing.text : isZero(value) ? '' : amount(value),
    placeholder: '0',
    inputmode: 'decimal',
    onInput: (typed, input) => {
      const text = typed.replace(/[^\d.,٫]/g, '')
      const rounded = whole(text)
      typing = { id: of.id, text: /^\d+$/.test(text) ? rounded : text }
      input.onblur = () => {
        typing = { id: '', text: '' }
        if (whole(input.value) !== input.value) input.value = whole(input.value)
      }
      onInput(rounded)
    },
  })
