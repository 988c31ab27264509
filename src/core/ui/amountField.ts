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

interface TypedAmount {
  /** Displayed until the user leaves the field, because it can have decimals. */
  text: string
  /** Stays false while the field shows an amount that is too long, so that the user can correct it. */
  hasLeftField: boolean
  /** Whether to explain why the amount is too long or invalid. Once it has become valid, false until the user types again. */
  showsError: boolean
}

/** By the field's id. */
const typedAmounts: Record<string, TypedAmount> = {}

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
    const typedText = hasOnlyDigits ? roundAmount(text) : text
    const typed = { text: typedText, hasLeftField: false, showsError: findError(text) !== undefined }
    typedAmounts[id] = typed
    input.onblur = () => handleLeave(input, typed)
    onInput(validate?.(amount) ? '' : amount)
  }

  const handleLeave = (input: HTMLInputElement, typed: TypedAmount) => {
    // Keep an amount that is too long, so that the user can correct it. If it were shortened here, a second tap on "Save"
    // would save an amount that the user hasn't typed.
    if (isTooLong(input.value)) return
    // If the user returns and leaves again without typing, stop explaining their previous input.
    if (typed.hasLeftField) typed.showsError = false
    typed.hasLeftField = true
    input.value = roundAndShorten(input.value)
  }

  const typed = typedAmounts[id]
  const error = typed?.showsError ? findError(typed.text) : undefined
  // The amount can also become valid because the user has changed another field that limits it.
  if (typed && !error) typed.showsError = false

  // The screen may have changed the value since the user typed it, for example because it loaded another price.
  const isTypedValue = typed && !typed.hasLeftField && roundAndShorten(typed.text) === value
  const storedText = isZeroOrMissing(value) ? '' : formatAmount(value)
  return field({
    ...options,
    value: isTypedValue ? typed.text : storedText,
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

/** Tells screen reader users that the amount they are typing has changed another one. Further digits may change it back. */
export const announceChangedAmount = (label: string, amount: string, isStillTrue?: () => boolean): void =>
  // Wait a second, because screen readers are still reading the digits that the user types.
  announce(`${label} : ${amount}`, { delayMs: 1000, isStillTrue })
