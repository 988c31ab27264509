// How amounts are read and written, everywhere the same.
import { currencySymbol } from '../account'
import { persistent } from '../storage/stores'
import { toLatinDigits } from './digits'

/** What parts the decimals on an Arabic keyboard, whose comma stands where its own mark is hard to find. */
const arabicMarks = /[٫،]/g

/** A number as it was typed, in the digits and with the point that servers know. */
export const latinNumber = (text: string) => toLatinDigits(text).trim().replace(arabicMarks, ',').replace(',', '.')

/**
 * What a person typed, as a plain number; '' when it holds none. A comma or a point parts the decimals, blanks part the
 * thousands, and so does a mark that comes again. One that was tapped twice is one, and "د.م." beside a price has none.
 */
export const parseAmount = (text: string) => {
  const marks = toLatinDigits(text)
    .replace(arabicMarks, ',')
    .replace(/[^\d.,]/g, '')
    .replace(/^[.,]+(?=\d+[.,]\d)|(?<=\d)[.,]+(?=[.,]\d|$)/g, '')
  const [, whole = marks, mark = '', rest = ''] = /^(.*)([.,])(\d*)$/.exec(marks) ?? []
  const number =
    whole.includes(mark || ' ') || isThousands(marks) ? marks.replace(/\D/g, '') : `${whole.replace(/\D/g, '')}.${rest}`
  return /\d/.test(number) ? String(Number(number)) : ''
}

/** The currency's own: the dinar of Tunisia has three. */
const decimals = () => {
  try {
    const of = { style: 'currency', currency: persistent.currency.split('-')[1] ?? '' } as const
    return new Intl.NumberFormat('en', of).resolvedOptions().maximumFractionDigits ?? 2
  } catch {
    return 2
  }
}

/** "1.200" is a thousand and more, where prices don't have three decimals. */
const isThousands = (marks: string) => /^[1-9]\d{0,2}[.,]\d{3}$/.test(marks) && decimals() < 3

/** An amount as all servers know it. Some tell it as people write it: "1 311,50". */
export const normalizeAmount = (told: string) =>
  Number.isNaN(Number(told)) && /^[\d\s.,]+$/.test(told) ? parseAmount(told) : told

export const toNumber = (told: string | number | undefined) => Number(normalizeAmount(`${told}`))

/** Many halves of a cent are kept as a hair less, and would be dropped. */
const withHalves = 1 + 1e-14

/** The shortest text of an amount, without the digits that computing leaves behind. What is no number stays as it is. */
export const formatAmount = (value: string | number) => {
  const number = toNumber(value)
  return String(value).trim() === '' || Number.isNaN(number)
    ? String(value)
    : String(Number((number * withHalves).toFixed(decimals())))
}

/** True for what stands for no amount: nothing, and every way to write zero. */
export const isZero = (value: string | number | undefined) => !toNumber(value)

/** What is left to pay. Nothing can be taken off nothing. */
export const netPrice = (price: string | number, discount: string | number = 0) =>
  formatAmount(isZero(price) ? 0 : toNumber(price) - (toNumber(discount) || 0))

export const formatPrice = (value: string | number, money = currencySymbol()) =>
  `${formatAmount(value)} ${money}`.trimEnd()

/** What has no price isn't free: it has to be asked for. */
export const formatPriceOrDash = (value: string | number) => (isZero(value) ? '-' : formatPrice(value))
