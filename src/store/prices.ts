// What one piece costs, with its discount and its option.
import { amount, inCurrency, isZero } from '../core/amounts'
import type { ProductOption, StoreItem } from '../core/wire/store'

/** A discount on nothing gives nothing. */
export const netPrice = ({ price, discount }: Pick<StoreItem, 'price' | 'discount'>) =>
  isZero(price) ? 0 : Number(price) - Number(discount)

const difference = ({ plus, minus }: Pick<ProductOption, 'plus' | 'minus'>) => Number(plus) - Number(minus)

export const unitPrice = (net: number, option?: Pick<ProductOption, 'plus' | 'minus'>) =>
  amount(net + (option ? difference(option) : 0))

/** "XL (+ 5 DH)" */
export const optionLabel = (option: Pick<ProductOption, 'label' | 'plus' | 'minus'>) => {
  const more = difference(option)
  return more ? `${option.label} (${more > 0 ? '+' : '-'} ${inCurrency(Math.abs(more))})` : option.label
}
