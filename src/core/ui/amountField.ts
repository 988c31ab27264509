// A text field for prices. Users can type decimals, but the servers expect whole numbers. For example, if the user types
// "149,90", the screen receives "150", and the field shows this amount once the user leaves it.
import type { TemplateResult } from 'lit-html'
import { amountToNumberText, formatAmount, isZeroOrMissing } from '../formats/amounts'
import { localized } from '../langjs'
import { type FieldOptions, field } from './field'
import { announce } from './liveRegion'

/** Returns '' for zero, so that users needn't delete the zero before they type. */
const roundAmount = (text: string) => {
  const wholeAmount = Math.round(Number(amountToNumberText(text)))
  return String(wholeAmount || '')
}
const roundAndShorten = (text: string, maxDigits: number) => roundAmount(text).slice(0, maxDigits)

const tooManyDigits = (maxDigits: number) => ({
  fr: `${maxDigits} chiffres au plus.`,
  ar: `الحد الأقصى لعدد الأرقام: ${maxDigits}`,
  en: `${maxDigits} digits at most.`,
})

/** The field in which the user is typing, until they leave it. Its text can contain decimals. */
let activeField: { id: string; text: string } | undefined

/**
 * The invalid or too long amounts that the user has typed, by the field's id. Kept to explain the error, because the
 * screen only receives '' or a shortened amount.
 */
const typedAmounts: Record<string, string> = {}

interface AmountFieldOptions extends Pick<FieldOptions, 'id' | 'label' | 'disabled'> {
  /** The loaded amount, or the last one that `onInput` received. */
  value: string
  /** Receives the amount as a whole number, or '' if it's zero or invalid. */
  onInput: (amount: string) => void
  /** Returns the reason why an amount is invalid, or undefined if it's valid. */
  validate?: (amount: string) => string | undefined
  maxDigits?: number
}

const findError = (id: string, validate: AmountFieldOptions['validate'], maxDigits: number) => {
  const typedAmount = typedAmounts[id] ?? ''
  // The field cuts off excess digits, so only validate the digits that remain.
  const shortenedAmount = typedAmount.slice(0, maxDigits)
  const error = validate?.(shortenedAmount)
  if (error !== undefined) return error
  // If the shortened amount is valid, explain why digits were removed.
  return shortenedAmount === typedAmount ? undefined : localized(tooManyDigits(maxDigits))
}

/**
 * Tells screen reader users if this amount was cleared because they typed in another field. For example, a new price
 * can clear the discount. Called before the field is drawn.
 */
const announceIfCleared = (id: string, value: string) => {
  const isTypingInOtherField = activeField !== undefined && activeField.id !== id
  // The field still contains the amount of the last render.
  const input = document.getElementById(id) as HTMLInputElement | null
  const isCleared = input !== null && !isZeroOrMissing(input.value) && isZeroOrMissing(value)
  if (!isTypingInOtherField || !isCleared) return
  const label = document.querySelector(`[for="${id}"]`)
  // Wait a second, because screen readers are still reading the digits that the user types.
  announce(`${label?.textContent} : 0`, { delayMs: 1000 })
}

const displayedText = (id: string, value: string, maxDigits: number) => {
  const typedText = activeField?.id === id ? activeField.text : undefined
  // The screen may have changed the value since the user typed it, for example because it loaded another price.
  if (typedText !== undefined && roundAndShorten(typedText, maxDigits) === value) return typedText
  return isZeroOrMissing(value) ? '' : formatAmount(value)
}

export const amountField = ({
  value,
  onInput,
  validate,
  maxDigits = 6,
  ...options
}: AmountFieldOptions): TemplateResult => {
  const { id, disabled } = options
  const error = findError(id, validate, maxDigits)
  // Forget the typed amount once it is valid, for example because the user has changed another field that limits it.
  if (!error) typedAmounts[id] = ''
  announceIfCleared(id, value)

  const finishTyping = (input: HTMLInputElement) => {
    // If the user has left the field without typing, stop showing the error of their previous input.
    if (activeField?.id !== id) typedAmounts[id] = ''
    activeField = undefined
    const wholeAmount = roundAndShorten(input.value, maxDigits)
    if (input.value !== wholeAmount) input.value = wholeAmount
  }

  const handleInput = (typedText: string, input: HTMLInputElement) => {
    const text = typedText.replace(/[^\d.,٫،]/g, '')
    const amount = roundAndShorten(text, maxDigits)
    // Drop excess digits at once, but leave decimals as the user types them.
    const hasOnlyDigits = /^\d+$/.test(text)
    activeField = { id, text: hasOnlyDigits ? amount : text }
    typedAmounts[id] = roundAmount(text)
    input.onblur = () => finishTyping(input)
    const isInvalid = Boolean(validate?.(amount))
    onInput(isInvalid ? '' : amount)
  }

  return field({
    ...options,
    value: displayedText(id, value, maxDigits),
    error: !disabled && error,
    placeholder: '0',
    inputmode: 'decimal',
    onInput: handleInput,
  })
}
