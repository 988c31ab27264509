// A field for a price. Servers expect whole amounts, but the field also accepts decimals and shows them until the user
// leaves it.
import { formatAmount, isZeroOrMissing, parseAmount } from '../formats/amounts'
import { localized } from '../langjs'
import { type FieldOptions, field } from './form'
import { announce } from './liveRegion'

/** Rounds an amount. Returns '' for zero, so that users needn't delete the zero before they type. */
const roundAmount = (text: string) => String(Math.round(Number(parseAmount(text))) || '')
const roundAndShorten = (text: string, maxDigits: number) => roundAmount(text).slice(0, maxDigits)

const tooManyDigits = (maxDigits: number) => ({
  fr: `${maxDigits} chiffres au plus.`,
  ar: `الحد الأقصى لعدد الأرقام: ${maxDigits}`,
  en: `${maxDigits} digits at most.`,
})

/** The field that the user is typing in, and its text. */
let current = { id: '', text: '' }

/**
 * The rounded amount that was typed in each field, before it was shortened or refused. If it's invalid, the field shows
 * the reason until the user has come back to the field and left it again.
 */
const typedAmounts: Record<string, string> = {}

interface AmountFieldOptions extends Pick<FieldOptions, 'id' | 'label' | 'disabled'> {
  /** The loaded amount, or the last one that `onInput` received. */
  value: string
  /** Receives a whole amount, or '' if it's invalid. */
  onInput: (amount: string) => void
  /** Returns why an amount is invalid, or undefined if it's valid. */
  validate?: (amount: string) => string | undefined
  maxDigits?: number
}

const findError = (id: string, validate: AmountFieldOptions['validate'], maxDigits: number) => {
  const typedAmount = typedAmounts[id] ?? ''
  const isTooLong = typedAmount.length > maxDigits
  return validate?.(typedAmount.slice(0, maxDigits)) ?? (isTooLong && localized(tooManyDigits(maxDigits)))
}

const displayedValues: Record<string, string> = {}

/** Typing in one field can clear another one. Announces this, so that screen reader users don't save a wrong price. */
const announceIfCleared = (id: string, value: string) => {
  const wasCleared = isZeroOrMissing(value) && !isZeroOrMissing(displayedValues[id] ?? '')
  displayedValues[id] = value
  const isTypingInOtherField = current.id !== '' && current.id !== id
  if (!wasCleared || !isTypingInOtherField) return
  const label = document.querySelector(`[for="${id}"]`)
  announce(`${label?.textContent} : 0`, { delayMs: 1000 })
}

export const amountField = ({ value, onInput, validate, maxDigits = 6, ...options }: AmountFieldOptions) => {
  const { id, disabled } = options
  const error = findError(id, validate, maxDigits)
  // An amount that was too high can be valid now, because the limit may depend on another field.
  if (!error) typedAmounts[id] = ''
  announceIfCleared(id, value)

  const isBeingTyped = current.id === id && roundAndShorten(current.text, maxDigits) === value
  const loadedText = isZeroOrMissing(value) ? '' : formatAmount(value)

  const finishTyping = (input: HTMLInputElement) => {
    const hasTyped = current.id === id
    if (!hasTyped) typedAmounts[id] = ''
    current = { id: '', text: '' }
    const wholeAmount = roundAndShorten(input.value, maxDigits)
    if (input.value !== wholeAmount) input.value = wholeAmount
  }

  return field({
    ...options,
    value: isBeingTyped ? current.text : loadedText,
    error: !disabled && error,
    placeholder: '0',
    inputmode: 'decimal',
    onInput: (typedText, input) => {
      const text = typedText.replace(/[^\d.,٫،]/g, '')
      const amount = roundAndShorten(text, maxDigits)
      const hasOnlyDigits = /^\d+$/.test(text)
      current = { id, text: hasOnlyDigits ? amount : text }
      typedAmounts[id] = roundAmount(text)
      input.onblur = () => finishTyping(input)
      onInput(validate?.(amount) ? '' : amount)
    },
  })
}
