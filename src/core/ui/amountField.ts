// A text field for prices. Users can type decimals, but the servers expect whole numbers:
//
//   The user types             The field shows                 The screen receives
//   149,90                     149,90, and 150 afterwards      150
//   1200000                    1200000, "6 digits at most."    120000
//   a discount above the price nothing, and the reason         ''
import type { TemplateResult } from 'lit-html'
import { amountToNumberText, formatAmount, isZeroOrMissing, toNumber } from '../formats/amounts'
import { localized } from '../langjs'
import { type FieldOptions, field } from './field'
import { announce } from './screenReaders'

const tooManyDigits = (maxDigits: number) => ({
  fr: `${maxDigits} chiffres au plus.`,
  ar: `الحد الأقصى لعدد الأرقام: ${maxDigits}`,
  en: `${maxDigits} digits at most.`,
})

interface AmountFieldOptions extends Pick<FieldOptions, 'id' | 'label' | 'disabled'> {
  /** The loaded amount, or the last one that `onInput` received. */
  value: string
  /** Receives the amount as a whole number, or '' if it's zero or invalid. */
  onInput: (amount: string) => void
  /** Returns the reason why an amount is invalid, or undefined if it's valid. */
  validate?: (amount: string) => string | undefined
  maxDigits?: number
}

interface TypingState {
  /** Displayed until the user leaves the field, because it can have decimals. An amount that is too long stays even then. */
  typedText?: string
  /** A typed amount that is too long or invalid. Kept until it becomes valid, to explain what is wrong. */
  wrongText?: string
}

/** By the field's id. */
const typingStates: Record<string, TypingState> = {}

/** Returns '' for zero, so that users needn't delete the zero before they type. */
const roundAmount = (text: string) => {
  const wholeAmount = Math.round(Number(amountToNumberText(text)))
  return String(wholeAmount || '')
}

export const amountField = ({
  value,
  onInput,
  validate,
  maxDigits = 6,
  ...options
}: AmountFieldOptions): TemplateResult => {
  const { id, disabled } = options
  const roundAndShorten = (text: string) => roundAmount(text).slice(0, maxDigits)

  const isTooLong = (text: string) => roundAmount(text).length > maxDigits
  const findError = (text: string) =>
    validate?.(roundAndShorten(text)) ?? (isTooLong(text) ? localized(tooManyDigits(maxDigits)) : undefined)

  const handleInput = (inputText: string, input: HTMLInputElement) => {
    // Without `slice`, a pasted number with more than 21 digits would become "1e+21".
    const text = inputText.replace(/[^\d.,٫،]/g, '').slice(0, 20)
    const amount = roundAndShorten(text)
    // Drop leading zeros at once, but leave decimals as the user types them.
    const hasOnlyDigits = /^\d+$/.test(text)
    typingStates[id] = { typedText: hasOnlyDigits ? roundAmount(text) : text, wrongText: findError(text) && text }
    input.onblur = () => handleLeave(input)
    onInput(validate?.(amount) ? '' : amount)
  }

  const handleLeave = (input: HTMLInputElement) => {
    // Keep an amount that is too long, so that the user can correct it. If it were shortened here, a second tap on "Save"
    // would save an amount that the user hasn't typed.
    if (isTooLong(input.value)) return
    const { typedText, wrongText } = typingStates[id] ?? {}
    // If the user has left the field without typing, stop explaining their previous input.
    typingStates[id] = typedText === undefined ? {} : { wrongText }
    input.value = roundAndShorten(input.value)
  }

  const { typedText, wrongText = '' } = typingStates[id] ?? {}
  const error = findError(wrongText)
  // The amount can also become valid because the user has changed another field that limits it.
  if (!error) typingStates[id] = { typedText }

  // The screen may have changed the value since the user typed it, for example because it loaded another price.
  const isTypedValue = typedText !== undefined && roundAndShorten(typedText) === value
  const storedText = isZeroOrMissing(value) ? '' : formatAmount(value)
  return field({
    ...options,
    value: isTypedValue ? typedText : storedText,
    error: !disabled && error,
    placeholder: '0',
    inputmode: 'decimal',
    onInput: handleInput,
  })
}

// ---- Discounts ----

const mustBeBelowPrice = {
  fr: 'Doit être inférieure au prix.',
  ar: 'يجب أن يقل عن السعر.',
  en: 'Must be below the price.',
}

export const isDiscountTooHigh = (discount: string, price: string): boolean =>
  !isZeroOrMissing(price) && !(toNumber(discount) < toNumber(price))

export const discountError = (discount: string, price: string): string | undefined =>
  isDiscountTooHigh(discount, price) ? localized(mustBeBelowPrice) : undefined

/** Tells screen reader users that the amount they are typing has cleared another one. */
export const announceClearedAmount = (label: string): void =>
  // Wait a second, because screen readers are still reading the digits that the user types.
  announce(`${label} : 0`, { delayMs: 1000 })
