// What one piece costs, with its discount and its option.
import { amount, inCurrency } from '../core/formats/amounts'
import type { ProductOption } from '../core/wire/store'

const difference = ({ plus, minus }: Pick<ProductOption, 'plus' | 'minus'>) => Number(plus) - Number(minus)

export const unitPrice = (net: string, option?: Pick<ProductOption, 'plus' | 'minus'>) =>
  amount(Number(net) + (option ? difference(option) : 0))

/** "XL (+ 5 DH)" */
export const optionLabel = (option: Pick<ProductOption, 'label' | 'plus' | 'minus'>) => {
  const more = difference(option)
  return more ? `${option.label} (${more > 0 ? '+' : '-'} ${inCurrency(Math.abs(more))})` : option.label
}
