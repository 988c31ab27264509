// What one piece costs, with its discount and its option, and how it is shown.
import { html } from 'lit-html'
import { currency, isGuest } from '../core/account'
import { formatAmount, inCurrency, toNumber } from '../core/formats/amounts'
import { price } from '../core/ui'
import { redactionMark } from '../core/ui/redactionMark'
import type { ProductOption, ProductSummary } from '../core/wire/store'

const difference = ({ plus, minus }: Pick<ProductOption, 'plus' | 'minus'>) => toNumber(plus) - toNumber(minus)

export const unitPrice = (net: string, option?: Pick<ProductOption, 'plus' | 'minus'>) =>
  formatAmount(toNumber(net) + (option ? difference(option) : 0))

/** "XL (+ 5 DH)" */
export const optionLabel = (option: Pick<ProductOption, 'label' | 'plus' | 'minus'>) => {
  const more = difference(option)
  return more ? `${option.label} (${more > 0 ? '+' : '-'} ${inCurrency(Math.abs(more))})` : option.label
}

/** A price as everybody may see it: guests don't, and some things have none. */
export const shownPrice = ({ price: full, discount }: Pick<ProductSummary, 'price' | 'discount'>) => {
  if (isGuest()) return html`<span class="price"><strong>${redactionMark(`** ${currency()}`)}</strong></span>`
  return toNumber(full) === toNumber(discount) ? price(0, currency()) : price(full, currency(), discount)
}
