import { html } from 'lit-html'
import { isGuest } from '../core/account/currentAccount'
import { discountedPrice, formatAmount, formatPrice } from '../core/formats/amounts'
import { priceWithDiscount } from '../core/ui'
import { hiddenPrice } from '../core/ui/texts/hiddenValue'
import type { ProductOption, ProductSummary } from '../core/wire/store'

type OptionPrice = Pick<ProductOption, 'plus' | 'minus'>

const surcharge = ({ plus, minus }: OptionPrice) => Number(plus) - Number(minus)

export const unitPriceWithOption = (
  { price, discount }: Pick<ProductSummary, 'price' | 'discount'>,
  option?: OptionPrice,
): string => formatAmount(Number(discountedPrice(price, discount)) + (option ? surcharge(option) : 0))

/** For example "XL (+ 5 DH)". */
export const optionLabel = (option: OptionPrice & Pick<ProductOption, 'label'>): string => {
  const amount = surcharge(option)
  if (!amount) return option.label
  return `${option.label} (${amount > 0 ? '+' : '-'} ${formatPrice(Math.abs(amount))})`
}

export const productPriceWithDiscount = ({ price, discount }: Pick<ProductSummary, 'price' | 'discount'>) => {
  if (isGuest()) return html`<span class="price"><strong>${hiddenPrice()}</strong></span>`
  return priceWithDiscount(price, discount)
}
