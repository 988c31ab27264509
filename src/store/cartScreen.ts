// The cart, as the store prices it now. Each line is ordered on the page of its product.
import { html, nothing } from 'lit-html'
import { repeat } from 'lit-html/directives/repeat.js'
import { currency } from '../core/account'
import { amountOrDash } from '../core/formats/amounts'
import { Lang_txt, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { ask } from '../core/request/ask'
import { draw } from '../core/screen'
import { persistent } from '../core/storage/stores'
import {
  badge,
  button,
  card,
  emptyState,
  foot,
  icon,
  iconButton,
  notice,
  price,
  row,
  say,
  withNumbersInOrder,
  word,
} from '../core/ui'
import { Mirvale_list_Stors_listProduitsPanier, type PricedCartLine, storedCart } from '../core/wire/store'
import { cartLines, emptyCart, removeFromCart } from './cart'
import { openProduct } from './handOver'
import { accountCanOrder } from './ordering'
import { nothingYet, storeScreen, thumbnail } from './storeScreen'

let lines: PricedCartLine[] = []
/** None while the store is still counting. */
let totals: { count: string; total: string } | undefined
/** Whether some of the cart is no longer sold. */
let unsold = false

const function_AutoLoding = async () => {
  totals = undefined
  const isEmpty = !cartLines().length
  if (isEmpty) lines = []
  draw()
  if (isEmpty) return
  let sent = ''
  const reply = await ask(Mirvale_list_Stors_listProduitsPanier, () => {
    sent = persistent.cart
    return { cart: sent }
  })
  // The person has changed the cart since: another answer is on its way, or none is needed.
  if (persistent.cart !== sent) return
  if (reply.cart !== '' && reply.cart !== 'vide') {
    persistent.cart = reply.cart
    persistent.cartCount = reply.count
  }
  lines = reply.lines
  totals = reply
  unsold ||= lines.length < storedCart.read(sent).length
  draw()
}

const fonction_dell = (gone: PricedCartLine) => {
  removeFromCart({ product: gone.id, option: gone.option })
  lines = lines.filter(line => line !== gone)
  say(word('done'))
  void function_AutoLoding()
}

const function_vide_Panier = () => {
  emptyCart()
  void function_AutoLoding()
}

/** A cart is no order: each of its lines leads to one. */
const toOrder = { fr: 'Commander', ar: 'اطلب', en: 'Order' }

const lineCard = (line: PricedCartLine) => {
  const { name, photo, optionLabel, unitPrice, quantity, total, option } = line
  // As one text, or a quantity of one digit isn't heard.
  const each = `${quantity} × ${amountOrDash(unitPrice)}`
  return card(
    row({
      lead: thumbnail(photo),
      title: html`${withNumbersInOrder(name)} ${optionLabel ? badge(optionLabel) : ''}`,
      text: html`
        ${each}
        <span class="to_order">
          ${price(total, currency())} ${accountCanOrder() ? html`<b>${localized(toOrder)} ${icon('chevron-right', 20)}</b>` : ''}
        </span>`,
      trail: iconButton('trash', `${Lang_txt[txt.removeFromList]} : ${name} ${optionLabel}`, () => fonction_dell(line)),
      onTap: () => openProduct(line, 'P', { quantity, option }),
    }),
    { class: 'kept_product' },
  )
}

const howToFill = {
  fr: 'Ce que vous ajoutez au panier vous attend ici.',
  ar: 'ما تضيفه إلى السلة ينتظرك هنا.',
  en: 'What you add to the cart waits for you here.',
}

const noLongerSold = {
  fr: {
    all: 'Le contenu de votre panier n’est plus vendu.',
    some: 'Nous avons retiré de votre panier ce qui n’est plus vendu.',
  },
  ar: { all: 'لم يعد محتوى سلتك يُباع.', some: 'أزلنا من سلتك ما لم يعد يُباع.' },
  en: {
    all: 'What is in your cart is no longer sold.',
    some: 'We removed from your cart what is no longer sold.',
  },
}

const cartPicture = 'img/webp/cart-empty-360-380.png'

const emptying = (kind: 'quiet' | 'secondary') =>
  button(Lang_txt[txt.clearCart], function_vide_Panier, { kind, icon: 'trash' })

const sums = () => html`
  <dl class="cart_sums">
    <dt>${Lang_txt[txt.productCount]}</dt><dd>${totals?.count ?? '…'}</dd>
    <dt>${Lang_txt[txt.totalPrice]}</dt><dd><strong>${totals ? amountOrDash(totals.total) : '…'}</strong></dd>
  </dl>`

export default storeScreen({
  name: 'HomeAplication_p2_Panier',
  title: () => Lang_txt[txt.cart],
  rights: ['spopvazuzozoduv_panier'],
  load: function_AutoLoding,
  view: () => {
    if (lines.length)
      return html`
        ${unsold ? notice(localized(noLongerSold).some, 'orange') : nothing}
        ${repeat(lines, ({ id, option }) => `${id} ${option}`, lineCard)}
        ${emptying('quiet')} ${foot(sums())}`
    if (cartLines().length) return emptyState(localized(noLongerSold).all, cartPicture, emptying('secondary'))
    return nothingYet(Lang_txt[txt.cartIsEmpty], howToFill, cartPicture)
  },
})
