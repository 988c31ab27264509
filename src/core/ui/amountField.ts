// A field for a price. It holds a whole amount, as servers want it, and shows what is typed until the person goes on.
import { formatAmount, isZero, parseAmount } from '../formats/amounts'
import { localized } from '../langjs'
import { type Field, field } from './form'
import { announce } from './liveRegion'

/** Nothing for zero, so that nobody has to delete it before they type. */
const rounded = (typed: string) => String(Math.round(Number(parseAmount(typed))) || '')
const whole = (typed: string, longest: number) => rounded(typed).slice(0, longest)

const tooLong = (longest: number) => ({
  fr: `${longest} chiffres au plus.`,
  ar: `الحد الأقصى لعدد الأرقام: ${longest}`,
  en: `${longest} digits at most.`,
})

/** What stands in the field that is being filled in: a mark and the digits behind it don't change the amount. */
let typing = { id: '', text: '' }

/** What a field hasn't taken as it was typed. It stops the form once: whoever leaves it again as it is has seen why. */
const refused: Record<string, string> = {}

interface AmountField extends Pick<Field, 'id' | 'label' | 'disabled'> {
  /** As it was loaded, or as `onInput` gave it. An amount that nobody touches stays as it came. */
  value: string
  onInput: (amount: string) => void
  /** Why the form doesn't take an amount, if so. It gets none in its place. */
  refuses?: (amount: string) => string | undefined
  /** More digits than this are no price. */
  longest?: number
}

/** What each field held when it was drawn last. */
const drawn: Record<string, string> = {}

/** One field may empty another: nobody who can't see that sells at another price unawares. */
const tellEmptied = (id: string, value: string) => {
  const isEmptied = isZero(value) && !isZero(drawn[id] ?? '')
  drawn[id] = value
  const label = document.querySelector(`[for="${id}"]`)
  if (isEmptied && typing.id && typing.id !== id) announce(`${label?.textContent} : 0`, undefined, 1000)
}

export const amountField = ({ value, onInput, refuses, longest = 6, ...of }: AmountField) => {
  const taken = typing.id === of.id && whole(typing.text, longest) === value
  const last = refused[of.id] ?? ''
  const error = refuses?.(last.slice(0, longest)) ?? (last.length > longest && localized(tooLong(longest)))
  // What was too much may be right by now, beside another price.
  if (!error) refused[of.id] = ''
  tellEmptied(of.id, value)
  return field({
    ...of,
    value: taken ? typing.text : isZero(value) ? '' : formatAmount(value),
    error: !of.disabled && error,
    placeholder: '0',
    inputmode: 'decimal',
    onInput: (typed, input) => {
      const text = typed.replace(/[^\d.,٫،]/g, '')
      const price = whole(text, longest)
      typing = { id: of.id, text: /^\d+$/.test(text) ? price : text }
      refused[of.id] = rounded(text)
      input.onblur = () => {
        if (typing.id !== of.id) refused[of.id] = ''
        typing = { id: '', text: '' }
        const shown = whole(input.value, longest)
        if (shown !== input.value) input.value = shown
      }
      onInput(refuses?.(price) ? '' : price)
    },
  })
}
