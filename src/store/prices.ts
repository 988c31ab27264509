// Calculates and formats the prices of products, with their discounts and options.
import { html, type TemplateResult } from 'lit-html'
import { currencySymbol, isGuest } from '../core/account'
import { formatAmount, formatPrice, toNumber } from '../core/formats/amounts'
import { priceWithDiscount } from '../core/ui'
import { hiddenValuePlaceholder } from '../core/ui/hiddenValue'
import type { ProductOption, ProductSummary } from '../core/wire/store'

type OptionPrice = Pick<ProductOption, 'plus' | 'minus'>

/** Returns the amount that an option adds to the product's price. Negative when the option makes the product cheaper. */
const surcharge = ({ plus, minus }: OptionPrice) => toNumber(plus) - toNumber(minus)

/**
 * Returns the product's unit price, including the option's surcharge. `net` is the price after the discount, without the
 * surcharge.
 */
export const unitPriceWithOption = ({ net, option }: { net: string; option?: OptionPrice }): string =>
  formatAmount(toNumber(net) + (option ? surcharge(option) : 0))

/** Returns the option's name and surcharge, for example "XL (+ 5 DH)". */
export const optionLabel = (option: OptionPrice & Pick<ProductOption, 'label'>): string => {
  const amount = surcharge(option)
  if (!amount) return option.label
  return `${option.label} (${amount > 0 ? '+' : '-'} ${formatPrice(Math.abs(amount))})`
}

/** Displays a dash in place of a price. */
const priceDash = () => priceWithDiscount(0, '')

/** Displays the price and the discount of a product. Guests see "**" in place of the amount. */
export const productPriceWithDiscount = ({
  price: fullPrice,
  discount: discountAmount,
}: Pick<ProductSummary, 'price' | 'discount'>): TemplateResult => {
  const currency = currencySymbol()
  if (isGuest()) return html`<span class="price"><strong>${hiddenValuePlaceholder(`** ${currency}`)}</strong></span>`
  const isZeroAfterDiscount = toNumber(fullPrice) === toNumber(discountAmount)
  // The app treats a price of 0 as missing.
  if (isZeroAfterDiscount) return priceDash()
  return priceWithDiscount(fullPrice, currency, discountAmount)
}
