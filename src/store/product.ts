// One product of the store: its pictures, what is said of it, and the way to order it.
import { html, nothing } from 'lit-html'
import './store.css'
import { isGuest } from '../core/account'
import { goBack, openFromHere } from '../core/back'
import { amountOrDash, isZero, netPrice, toNumber } from '../core/formats/amounts'
import { guestFoot } from '../core/guest'
import { requireHandOver } from '../core/handOver'
import { Lang_txt, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { function_MENU } from '../core/menus'
import { ask } from '../core/request/ask'
import { draw, screen } from '../core/screen'
import {
  badge,
  button,
  card,
  emptyState,
  iconButton,
  labelWithContext,
  liveText,
  loadingState,
  pageHead,
  requestStateIcon,
  withLineBreaks,
  withNumbersInOrder,
} from '../core/ui'
import { moveFocus } from '../core/ui/focus'
import { photos } from '../core/ui/photos'
import { Mirvale_list_Stors_Article_Favorite, Mirvale_list_Stors_Produit } from '../core/wire/store'
import { cartLines } from './cart'
import { handedProduct, originScreenOf } from './handOver'
import { inquiryMessage, sendByWhatsApp } from './inquiry'
import { checkoutCanceller, orderFooter } from './orderFooter'
import { accountCanOrder, type Purchase } from './ordering'
import { shownPrice } from './prices'
import { goToStore, mayBuy, readStoreConfig, requireOpenStore, requireStoreAccess } from './storeScreen'

const handed = handedProduct()

/** What the list knew, until the store tells more. */
let product = { ...handed, description: '' }
let morePhotos: string[] = []
let video = ''
let loaded = false

let purchase: Purchase

const startPurchase = (options: Purchase['options'] = []) => {
  const { quantity, option } = handedProduct()
  purchase = {
    id: handed.id,
    net: netPrice(product.price, product.discount),
    stock: toNumber(product.stock) || 0,
    options,
    option: option ? options.find(({ id }) => id === option) : options[0],
    quantity: Number(quantity) || 1,
  }
}
startPurchase()

const function_AutoLoding = async () => {
  const { option } = handedProduct()
  const reply = await ask(Mirvale_list_Stors_Produit, () => ({ id: handed.id, option }))
  // The store has stopped selling it since: it refused an order, or no longer knows the option that was chosen.
  if (!reply.product && (loaded || option)) {
    product.stock = '0'
    purchase.stock = 0
  }
  loaded = true
  if (!reply.product) return
  const whatsapp = reply.product.whatsapp || product.whatsapp
  product = { ...product, ...reply.product, id: handed.id, option, whatsapp }
  morePhotos = reply.photos
  video = reply.video
  startPurchase(reply.options)
}

// ---- Favourite ----

const mark = { fr: 'Ajouter à vos favoris', ar: 'أضف إلى المفضلة', en: 'Add to your favorites' }

let favourite: 'ready' | 'sending' | 'marked' | 'answered' = 'ready'

const setFavourite = (next: typeof favourite) => {
  favourite = next
  draw()
}

const function_Favorite = async () => {
  // In the heart's place comes the cart, which nobody meant.
  moveFocus(document.querySelector('h1') as HTMLElement)
  setFavourite('sending')
  const { outcome } = await ask(Mirvale_list_Stors_Article_Favorite, () => ({ id: handed.id }))
  if (outcome !== 'on') return setFavourite('answered')
  setFavourite('marked')
  setTimeout(setFavourite, 1000, 'answered')
}

const favouriteButton = () => {
  if (favourite === 'ready')
    return iconButton('heart-plus', localized(mark), function_Favorite, { id: 'ListRecherch_caderbtn_Favorite__id' })
  if (favourite === 'sending') return html`<span class="round">${requestStateIcon('ajax2')}</span>`
  return nothing
}

// ---- What is shown ----

const cartButton = () => {
  const count = cartLines().length
  const open = () => openFromHere('HomeAplication_p2_Panier', { in: 'content', after: 400 })
  return iconButton('cart', Lang_txt[txt.cart], open, { id: 'idPanier', count: count > 9 ? '+9' : count })
}

const film = () =>
  video
    ? [
        {
          picture: `https://img.youtube.com/vi/${encodeURIComponent(video)}/0.jpg`,
          name: product.name,
          content: html`<iframe title=${product.name} loading="lazy" allowfullscreen
            src="https://www.youtube.com/embed/${encodeURIComponent(video)}?feature=player_embedded"></iframe>`,
        },
      ]
    : []

const facts = () => {
  const { id, name, brand, stock, description } = product
  return card([
    html`
      <div class="product_title"><h2>${withNumbersInOrder(name)}</h2> ${shownPrice(product)}</div>
      <dl class="product_facts">
        <dt>${Lang_txt[txt.reference]}</dt><dd>${id}</dd>
        ${brand ? html`<dt>${Lang_txt[txt.brand]} :</dt><dd>${brand}</dd>` : nothing}
        <dt>${Lang_txt[txt.stock]} :</dt><dd>${isZero(stock) ? badge(Lang_txt[txt.outOfStock], 'red') : stock}</dd>
      </dl>`,
    description ? html`<h3>${Lang_txt[txt.descriptionHeading]} :</h3><p>${withLineBreaks(description)}</p>` : nothing,
  ])
}

const askButton = () => {
  const price = amountOrDash(netPrice(product.price, product.discount))
  const message = inquiryMessage({ ...product, price }, readStoreConfig())
  return message
    ? button(Lang_txt[txt.whatsapp], () => sendByWhatsApp(message), {
        id: 'whatsappStors',
        kind: 'secondary',
        icon: 'whatsapp',
      })
    : nothing
}

const footer = () => {
  if (isGuest()) return loaded && purchase.stock > 0 ? guestFoot() : nothing
  return mayBuy() && accountCanOrder() ? orderFooter(purchase, loaded, function_AutoLoding) : nothing
}

const page = () => html`
  <div class="product">
    ${photos({ name: product.name, pictures: [product.photo, ...morePhotos], more: film() })} ${facts()}
  </div>
  ${askButton()} ${footer()}
  ${favourite === 'marked' ? html`<img id="IDpageFavorite" src="img/webp/Favorite.png" alt=${liveText(Lang_txt[txt.favouritesList])} width="100">` : nothing}`

export default screen({
  window: 'framed',
  menu: () => function_MENU('p2'),
  guards: [requireOpenStore, requireHandOver(['STORS', 'NOTIFICATION', 'ADS'], goToStore), requireStoreAccess],
  load: function_AutoLoding,
  above: () => originScreenOf(handed.origin),
  closes: checkoutCanceller,
  view: () => html`
    ${pageHead(product.name ? labelWithContext(product.className, product.name) : product.className, {
      back: goBack,
      actions: [html`${product.name ? favouriteButton() : nothing}`, html`${mayBuy() ? cartButton() : nothing}`],
    })}
    ${product.name ? page() : loaded ? emptyState(Lang_txt[txt.noProducts]) : loadingState()}`,
})
