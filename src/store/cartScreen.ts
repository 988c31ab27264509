// The cart, with the store's current prices. Tapping a line opens its product, where the user can order it.
import { html, nothing } from 'lit-html'
import { repeat } from 'lit-html/directives/repeat.js'
import { currencySymbol } from '../core/account'
import { formatPriceOrDash } from '../core/formats/amounts'
import { Lang_txt, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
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
  markNumbersAsLtr,
  notice,
  pageFooter,
  priceWithDiscount,
  row,
  uiText,
} from '../core/ui'
import { storeRights } from '../core/wire/rights'
import { fetchCartPricesRequest, type PricedCartLine, storedCart } from '../core/wire/store'
import type { ResponseOf } from '../core/wire/verb'
import { cartLines, clearCart, removeFromCart } from './cart'
import { openProduct } from './screenParams'
import { storeScreens } from './screens'
import { canAccountOrder, defineStoreScreen, emptyStoreListMessage, productThumbnail } from './storeScreen'

/** The lines of the cart with their current prices, as the store returned them. */
let pricedLines: PricedCartLine[] = []
/** The number of products and their total price. Undefined while the prices are loading. */
let totals: { count: string; total: string } | undefined
/** True when the store no longer sells some of the products that were in the cart. */
let wereProductsDiscontinued = false

type PricedCart = ResponseOf<typeof fetchCartPricesRequest>

/**
 * Requests the current prices of the products in the cart. Also returns the cart that was sent, so that the caller can tell
 * whether the user has changed the cart since then.
 */
const requestPrices = async () => {
  let sentCart = ''
  const response = await sendRequest(fetchCartPricesRequest, () => {
    // Called before each attempt, so each attempt sends the current cart.
    sentCart = persistent.cart
    return { cart: sentCart }
  })
  return { ...response, sentCart }
}

/** Whether the response lacks some of the products in the cart, because the store no longer sells them. */
const areProductsMissing = ({ lines }: PricedCart) => lines.length < storedCart.read(persistent.cart).length

/** Replaces the stored cart with the one in the response, which only contains products that the store still sells. */
const updateStoredCart = ({ cart, count }: PricedCart) => {
  // `cart` is undefined if the store no longer sells any of the products. The user then has to clear the cart themselves.
  if (cart === undefined) return
  persistent.cart = cart
  persistent.cartCount = count
}

/**
 * Displays the prices and the total that the store has returned, and updates the stored cart. If products are missing
 * from the response, a notice says that they are no longer sold.
 */
const showPrices = (pricedCart: PricedCart) => {
  if (areProductsMissing(pricedCart)) wereProductsDiscontinued = true
  updateStoredCart(pricedCart)
  const { lines, count, total } = pricedCart
  pricedLines = lines
  totals = { count, total }
  redrawScreen()
}

/** Loads the current prices of the products in the cart, and their total. */
const loadCartPrices = async (): Promise<void> => {
  totals = undefined
  const isEmpty = cartLines().length === 0
  if (isEmpty) pricedLines = []
  // Show that the total is loading, or that the cart is empty.
  redrawScreen()
  if (isEmpty) return
  const { sentCart, ...pricedCart } = await requestPrices()
  // Each change of the cart loads the prices again, so ignore the prices of an earlier cart.
  const hasCartChanged = persistent.cart !== sentCart
  if (!hasCartChanged) showPrices(pricedCart)
}

/** Deletes a product from the cart, announces this to users of screen readers, and loads the new total. */
const deleteFromCart = (line: PricedCartLine): void => {
  removeFromCart({ product: line.id, option: line.option })
  pricedLines = pricedLines.filter(otherLine => otherLine !== line)
  announce(uiText('done'))
  void loadCartPrices()
}

/** Clears the cart, and shows that it's empty. */
const emptyCart = (): void => {
  clearCart()
  void loadCartPrices()
}

const orderText = { fr: 'Commander', ar: 'اطلب', en: 'Order' }

/**
 * Returns the quantity and the price as one string. Screen readers would skip a one-digit quantity that is a string of its own,
 * because the style sheet formats it with `::first-letter`.
 */
const quantityAndPrice = ({ quantity, unitPrice }: PricedCartLine) => `${quantity} × ${formatPriceOrDash(unitPrice)}`

/**
 * Returns a card for a product in the cart. Tapping the card opens the product's page, where the user can order the product.
 */
const lineCard = (line: PricedCartLine) => {
  const { name, photo, optionLabel, quantity, total, option } = line
  const orderLabel = canAccountOrder() ? html`<b>${localized(orderText)} ${icon('chevron-right', 20)}</b>` : ''
  const deleteLabel = `${Lang_txt[txt.removeFromList]} : ${name} ${optionLabel}`
  return card(
    row({
      leading: productThumbnail(photo),
      title: html`${markNumbersAsLtr(name)} ${optionLabel ? badge(optionLabel) : ''}`,
      text: html`
        ${quantityAndPrice(line)}
        <span class="to_order">
          ${priceWithDiscount(total, currencySymbol())} ${orderLabel}
        </span>`,
      trailing: iconButton('trash', deleteLabel, () => deleteFromCart(line)),
      onTap: () => openProduct(line, storeScreens.cart, { quantity, option }),
    }),
    { class: 'kept_product' },
  )
}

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

const emptyCartPicture = 'img/webp/cart-empty-360-380.png'

const clearCartButton = (kind: 'quiet' | 'secondary') =>
  button(Lang_txt[txt.clearCart], emptyCart, { kind, icon: 'trash' })

/** Displays the number of products and their total price. Displays "…" while the prices are loading. */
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
    const isNothingSold = cartLines().length > 0
    if (isNothingSold) {
      return emptyState(localized(noLongerSold).all, emptyCartPicture, clearCartButton('secondary'))
    }
    return emptyStoreListMessage(Lang_txt[txt.cartIsEmpty], emptyCartHint, emptyCartPicture)
  },
})

// Exported under the names that the platform's documentation uses.
export { deleteFromCart as fonction_dell, emptyCart as function_vide_Panier, loadCartPrices as function_AutoLoding }
