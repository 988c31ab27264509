// The cart, with the store's current prices. Tapping a line opens its product, where the user can order it.
import { html, nothing } from 'lit-html'
import { repeat } from 'lit-html/directives/repeat.js'
import { currencySymbol } from '../core/account/currentAccount'
import { formatPriceOrDash } from '../core/formats/amounts'
import { Lang_txt, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { cancelPendingNavigation } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { redrawScreen } from '../core/screen'
import { persistent } from '../core/storage/stores'
import {
  announce,
  badge,
  button,
  card,
  emptyState,
  icon,
  iconButton,
  loadingMessage,
  markNumbersAsLtr,
  notice,
  pageFooter,
  priceWithDiscount,
  row,
  uiText,
} from '../core/ui'
import { storeRights } from '../core/wire/rights'
import { fetchCartPricesRequest, type PricedCartLine } from '../core/wire/store'
import { cartLines, clearCart, removeFromCart, replaceCart } from './cart'
import { openProduct, storeScreens } from './navigation'
import { accountMayOrder } from './storeAccess'
import { defineStoreScreen, emptyStoreListMessage, productThumbnail } from './storeScreen'

const orderText = { fr: 'Commander', ar: 'اطلب', en: 'Order' }

const emptyCartHint = {
  fr: 'Ce que vous ajoutez au panier vous attend ici.',
  ar: 'ما تضيفه إلى السلة ينتظرك هنا.',
  en: 'What you add to the cart waits for you here.',
}

const noLongerSold = {
  fr: {
    all: 'Les produits de votre panier ne sont plus en vente.',
    some: 'Nous avons retiré de votre panier les produits qui ne sont plus en vente.',
  },
  ar: { all: 'منتجات سلتك لم تعد تُباع.', some: 'أزلنا من سلتك ما لم يعد يُباع.' },
  en: {
    all: 'The products in your cart are no longer sold.',
    some: 'Products that are no longer sold have been removed from your cart.',
  },
}

let pricedLines: PricedCartLine[] = []
/** Undefined while the prices are loading. */
let totals: { count: string; total: string } | undefined
/** Stays true: the stored cart is then updated, so later responses don't show this. */
let wereProductsDiscontinued = false

/** Increases with each load, because only the latest one may show its prices. */
let loadCount = 0

const loadCartPrices = async (): Promise<void> => {
  const loadNumber = ++loadCount
  const isEmpty = cartLines().length === 0
  totals = isEmpty ? { count: '0', total: '0' } : undefined
  if (isEmpty) pricedLines = []
  // After a change, show that the total is loading, or that the cart is empty.
  redrawScreen()
  if (isEmpty) return
  let sentCart = ''
  const getCart = () => {
    // Each attempt sends the current cart.
    sentCart = persistent.cart
    return { cart: sentCart }
  }
  const isStillWanted = () => loadNumber === loadCount
  const { lines, count, total, cart } = await sendRequest(fetchCartPricesRequest, getCart, { isStillWanted })
  if (!isStillWanted()) return
  // The user may have changed the cart in another browser window.
  if (persistent.cart !== sentCart) return loadCartPrices()
  // The response lacks products that the store no longer sells.
  if (lines.length < cartLines().length) wereProductsDiscontinued = true
  // `cart` is undefined if none of the products are left. The user then has to clear the cart themselves.
  if (cart !== undefined) replaceCart(cart, count)
  pricedLines = lines
  totals = { count, total }
  redrawScreen()
}

const deleteFromCart = (line: PricedCartLine): void => {
  cancelPendingNavigation()
  removeFromCart({ product: line.id, option: line.option })
  pricedLines = pricedLines.filter(otherLine => otherLine !== line)
  announce(uiText('done'))
  void loadCartPrices()
}

const clearCartAndReload = (): void => {
  cancelPendingNavigation()
  clearCart()
  void loadCartPrices()
}

const lineCard = (line: PricedCartLine) => {
  const { name, photo, optionLabel, quantity, unitPrice, total, option } = line
  // Screen readers would skip a one-digit quantity that is a string of its own, because the style sheet formats it with
  // `::first-letter`.
  const quantityAndPrice = `${quantity} × ${formatPriceOrDash(unitPrice)}`
  const orderLabel = accountMayOrder() ? html`<b>${localized(orderText)} ${icon('chevron-right', 20)}</b>` : ''
  const deleteLabel = `${Lang_txt[txt.removeFromList]} : ${name} ${optionLabel}`
  return card(
    row({
      leading: productThumbnail(photo),
      title: html`${markNumbersAsLtr(name)} ${optionLabel ? badge(optionLabel) : ''}`,
      text: html`
        ${quantityAndPrice}
        <span class="to_order">
          ${priceWithDiscount(total, currencySymbol())} ${orderLabel}
        </span>`,
      trailing: iconButton('trash', deleteLabel, () => deleteFromCart(line)),
      onTap: () => openProduct(line, storeScreens.cart, { quantity, option }),
    }),
    { class: 'kept_product' },
  )
}

const emptyCartPicture = 'img/webp/cart-empty-360-380.png'

const clearCartButton = (kind: 'quiet' | 'secondary') =>
  button(Lang_txt[txt.clearCart], clearCartAndReload, { kind, icon: 'trash' })

const totalsList = () => html`
  <dl class="cart_sums">
    <dt>${Lang_txt[txt.productCount]}</dt><dd>${totals?.count ?? '…'}</dd>
    <dt>${Lang_txt[txt.totalPrice]}</dt><dd><strong>${totals ? formatPriceOrDash(totals.total) : '…'}</strong></dd>
  </dl>`

export default defineStoreScreen({
  name: storeScreens.cart,
  title: () => Lang_txt[txt.cart],
  rights: [storeRights.buy],
  load: loadCartPrices,
  view: () => {
    if (pricedLines.length) {
      return html`
        ${wereProductsDiscontinued ? notice(localized(noLongerSold).some, 'orange') : nothing}
        ${repeat(pricedLines, ({ id, option }) => `${id} ${option}`, lineCard)}
        ${clearCartButton('quiet')} ${pageFooter(totalsList())}`
    }
    // The user has deleted the last line shown here, but another browser window has added others.
    if (!totals) return loadingMessage()
    const areAllDiscontinued = cartLines().length > 0
    if (areAllDiscontinued) {
      return emptyState(localized(noLongerSold).all, emptyCartPicture, clearCartButton('secondary'))
    }
    return emptyStoreListMessage(Lang_txt[txt.cartIsEmpty], emptyCartHint, emptyCartPicture)
  },
})

// Exported under the names that the platform's documentation uses.
export {
  clearCartAndReload as function_vide_Panier,
  deleteFromCart as fonction_dell,
  loadCartPrices as function_AutoLoding,
}
