// The cart, with the store's current prices. Tapping a line opens its product, where the user can order it.
import { html } from 'lit-html'
import { formatPriceOrDash } from '../core/formats/amounts'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { reloadScreen } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { persistent } from '../core/storage/stores'
import {
  badge,
  button,
  card,
  emptyState,
  iconButton,
  markNumbersAsLtr,
  pageFooter,
  priceWithDiscount,
  row,
} from '../core/ui'
import { storeRights } from '../core/wire/rights'
import { fetchCartPricesRequest, type PricedCartLine } from '../core/wire/store'
import type { ResponseOf } from '../core/wire/verb'
import { clearCart, removeFromCart, replaceCart } from './cart'
import { openProduct, productThumbnail } from './openProduct'
import { defineStoreScreen, storeScreens } from './storeScreen'

/** Undefined if the cart is empty. */
let pricedCart: ResponseOf<typeof fetchCartPricesRequest> | undefined

const loadCartPrices = async (): Promise<void> => {
  if (!Number(persistent.cartCount)) return
  pricedCart = await sendRequest(fetchCartPricesRequest, () => ({ cart: persistent.cart }))
  // `cart` is undefined if the store no longer sells any of the products.
  if (pricedCart.cart !== undefined) replaceCart(pricedCart.cart, pricedCart.count)
}

const deleteFromCart = ({ id, option }: PricedCartLine): void => {
  removeFromCart({ product: id, option })
  reloadScreen(500)
}

const clearCartAndReload = (): void => {
  clearCart()
  reloadScreen(1000)
}

const lineCard = (line: PricedCartLine) => {
  const { name, photo, optionLabel, quantity, unitPrice, total, option } = line
  // Screen readers would skip a one-digit quantity that is a string of its own, because the style sheet formats it with
  // `::first-letter`.
  const quantityAndPrice = `${quantity} × ${formatPriceOrDash(unitPrice)}`
  const deleteLabel = `${Lang_txt[txt.removeFromList]} : ${name} ${optionLabel}`
  return card(
    row({
      leading: productThumbnail(photo),
      title: html`${markNumbersAsLtr(name)} ${optionLabel ? badge(optionLabel) : ''}`,
      text: html`${quantityAndPrice} ${priceWithDiscount(total)}`,
      trailing: iconButton('trash', deleteLabel, () => deleteFromCart(line)),
      onTap: () => openProduct(line, storeScreens.cart, { quantity, option }),
    }),
    { class: 'kept_product' },
  )
}

export default defineStoreScreen({
  name: storeScreens.cart,
  title: () => Lang_txt[txt.cart],
  rights: [storeRights.buy],
  load: loadCartPrices,
  view: () => {
    if (!pricedCart?.lines.length) return emptyState(Lang_txt[txt.cartIsEmpty], 'img/webp/cart-empty-360-380.png')
    const { lines, count, total } = pricedCart
    const totals = html`
      <dl class="cart_sums">
        <dt>${Lang_txt[txt.productCount]}</dt><dd>${count}</dd>
        <dt>${Lang_txt[txt.totalPrice]}</dt><dd><strong>${formatPriceOrDash(total)}</strong></dd>
      </dl>`
    return html`
      ${lines.map(lineCard)}
      ${button(Lang_txt[txt.clearCart], clearCartAndReload, { kind: 'quiet', icon: 'trash' })}
      ${pageFooter(totals)}`
  },
})

// Exported under the names that the platform's documentation uses.
export {
  clearCartAndReload as function_vide_Panier,
  deleteFromCart as fonction_dell,
  loadCartPrices as function_AutoLoding,
}
