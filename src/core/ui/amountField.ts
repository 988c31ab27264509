// A text field for prices. Users can type decimals, but the servers expect whole numbers:
//
//   The user types             The field shows                 The screen receives
//   149,90                     149,90, and 150 afterwards      150
//   1200000                    120000, "6 digits at most."     120000
//   a discount above the price nothing, and the reason         ''
import type { TemplateResult } from 'lit-html'
import { amountToNumberText, formatAmount, isZeroOrMissing } from '../formats/amounts'
import { localized } from '../langjs'
import { type FieldOptions, field } from './field'
import { announce } from './liveRegion'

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

/** The field in which the user is typing, until they leave it. */
let activeField: { id: string; text: string } | undefined

/** The last typed amount of each field, by the field's id, until it is valid. Only needed to explain what is wrong. */
const typedAmounts: Record<string, string> = {}

/** Returns '' for zero, so that users needn't delete the zero before they type. */
const roundAmount = (text: string) => {
  const wholeAmount = Math.round(Number(amountToNumberText(text)))
  return String(wholeAmount || '')
}

/** Returns what is wrong with the last typed amount. */
const findError = (id: string, validate: AmountFieldOptions['validate'], maxDigits: number) => {
  const typedAmount = typedAmounts[id] ?? ''
  const shortenedAmount = typedAmount.slice(0, maxDigits)
  const isTooLong = shortenedAmount !== typedAmount
  return validate?.(shortenedAmount) ?? (isTooLong ? localized(tooManyDigits(maxDigits)) : undefined)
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

  const finishTyping = (input: HTMLInputElement) => {
    // If the user has left the field without typing, stop showing the error of their previous input.
    if (activeField?.id !== id) typedAmounts[id] = ''
    activeField = undefined
    const wholeAmount = roundAndShorten(input.value)
    if (input.value !== wholeAmount) input.value = wholeAmount
  }

  const handleInput = (typedText: string, input: HTMLInputElement) => {
    const text = typedText.replace(/[^\d.,٫،]/g, '')
    const amount = roundAndShorten(text)
    // Drop excess digits at once, but leave decimals as the user types them.
    const hasOnlyDigits = /^\d+$/.test(text)
    activeField = { id, text: hasOnlyDigits ? amount : text }
    typedAmounts[id] = roundAmount(text)
    input.onblur = () => finishTyping(input)
    const isInvalid = Boolean(validate?.(amount))
    onInput(isInvalid ? '' : amount)
  }

  const error = findError(id, validate, maxDigits)
  // The amount can also become valid because the user has changed another field that limits it.
  if (!error) typedAmounts[id] = ''

  const typedText = activeField?.id === id ? activeField.text : undefined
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

/** Tells screen reader users that the amount they are typing has cleared another one. */
export const announceClearedAmount = (label: string): void =>
  // Wait a second, because screen readers are still reading the digits that the user types.
  announce(`${label} : 0`, { delayMs: 1000 })
