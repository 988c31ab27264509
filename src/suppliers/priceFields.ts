// The fields for a product's price and discount, with the final price below them.
import { html, nothing } from 'lit-html'
import { currencySymbol } from '../core/account/currentAccount'
import { discountedPrice, formatPriceOrDash, isZeroOrMissing, serverAmountToNumberText } from '../core/formats/amounts'
import { createDiscountValidator } from '../core/formats/discount'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { amountField, announceClearedAmount } from '../core/ui/amountField'
import type { OwnProduct } from './products'

export const createPriceFields = () => {
  let price = ''
  let discount = ''
  /** False for a new product, and once the user has edited the price or the discount. */
  let showsStoredPrice = false

  const discountLabel = () => `${Lang_txt[txt.reduction]} (${currencySymbol()})`

  const inputFields = () => html`
    <div class="pair">
      ${amountField({
        id: 'txt_i7',
        label: html`${Lang_txt[txt.price]} (${currencySymbol()})`,
        value: price,
        onInput: amount => {
          price = amount
          if (!isZeroOrMissing(discount)) announceClearedAmount(discountLabel())
          // The discount must be below the price.
          discount = ''
          showsStoredPrice = false
        },
      })}
      ${amountField({
        id: 'txt_i9',
        label: discountLabel(),
        value: discount,
        disabled: isZeroOrMissing(price),
        validate: createDiscountValidator(price),
        onInput: amount => {
          discount = amount
          showsStoredPrice = false
        },
      })}
    </div>`

  const finalPrice = () => {
    // An existing product first shows its final price even without a discount.
    const isShown = !isZeroOrMissing(price) && (showsStoredPrice || !isZeroOrMissing(discount))
    if (!isShown) return nothing
    return html`
      <p id="aficheprixfin" class="final_price">
        ${Lang_txt[txt.finalPrice]} <strong id="txt_i10">${formatPriceOrDash(discountedPrice(price, discount))}</strong>
      </p>`
  }

  return {
    fill: (stored: OwnProduct) => {
      showsStoredPrice = true
      price = stored.price
      // Without a price, there is nothing to reduce.
      discount = isZeroOrMissing(price) ? '' : stored.discount
    },
    // For the servers, "0" stands for no price and no discount.
    values: () => ({
      price: serverAmountToNumberText(price) || '0',
      discount: serverAmountToNumberText(discount) || '0',
    }),
    view: () => [inputFields(), finalPrice()],
  }
}
