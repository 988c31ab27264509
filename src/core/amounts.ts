// How an amount is written, everywhere the same.
import { currency } from './account'

/** At most two decimals, and none of the digits that computing leaves behind. What is no number stays as it is. */
export const amount = (value: string | number) => {
  const number = Number(value)
  return String(value).trim() === '' || Number.isNaN(number) ? String(value) : String(Math.round(number * 100) / 100)
}

/** True for what stands for no amount: nothing, and every way to write zero. */
export const isZero = (value: string | number | undefined) => !Number(value)

/** As a person reads it: thousands stand apart, and cents have two digits. */
export const inCurrency = (value: string | number, money = currency()) => {
  const written = amount(value)
    .replace(/\.\d$/, '$&0')
    .replace(/^-?\d{4,}/, whole => whole.replace(/\B(?=(\d{3})+$)/g, '\u00a0'))
  return `${written} ${money}`
}
