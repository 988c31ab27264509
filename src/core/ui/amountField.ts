import type { TemplateResult } from 'lit-html'
import { toWholeNumber } from '../formats/amounts'
import { type FieldOptions, field } from './field'
import { announce } from './screenReaders'

interface AmountFieldOptions extends Pick<FieldOptions, 'id' | 'label'> {
  value: string
  /** Receives the amount as a whole number, or '' if it's zero. */
  onInput: (amount: string) => void
  maxDigits?: number
}

/** What the user is typing. Only the text can have decimals. */
let typed = { id: '', text: '', amount: '' }

/** A text field for prices. Users can type decimals, but the servers expect whole numbers. */
export const amountField = ({ value, onInput, maxDigits, ...options }: AmountFieldOptions): TemplateResult => {
  const { id } = options
  const isTyped = typed.id === id && typed.amount === value
  return field({
    ...options,
    value: isTyped ? typed.text : value,
    placeholder: '0',
    inputmode: 'decimal',
    onInput: input => {
      const text = input.replace(/[^\d.,٫،]/g, '')
      const number = toWholeNumber(text)
      const amount = number.slice(0, maxDigits)
      const hasDecimals = /[.,٫،]/.test(text) && amount === number
      typed = { id, text: hasDecimals ? text : amount, amount }
      onInput(amount)
    },
  })
}

/** Tells screen reader users that the amount which they are typing has changed another one. */
export const announceAmount = (label: string, amount: string): void => announce(`${label} : ${amount}`)
