// Where users find the store's products: on its first screen, and in the list of each class.
import { html, nothing } from 'lit-html'
import { isGuest } from '../core/account/currentAccount'
import { isZeroOrMissing } from '../core/formats/amounts'
import type { Guard } from '../core/guards'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { pagedList } from '../core/lists/pagedList'
import { openScreen, pressEffectMs } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { clearListCache } from '../core/storage/listCache'
import { persistent, session } from '../core/storage/stores'
import { badge, emptyState, productGrid, productTile, tapHandlerWithPressEffect } from '../core/ui'
import { loyaltyConfigCodec } from '../core/wire/configuration'
import { storeRights } from '../core/wire/rights'
import {
  listedProduct,
  listStoreClassesAndOffersRequest,
  listStoreProductsRequest,
  type ProductSummary,
} from '../core/wire/store'
import type { ResponseOf } from '../core/wire/verb'
import { type OriginScreen, openProduct, productPriceWithDiscount, selectedClassCodec } from './openProduct'
import {
  defineStoreScreen,
  openStoreHome,
  readStoreConfig,
  requireStoreToBeOpen,
  storeGuards,
  storeScreens,
} from './storeScreen'

// ---- A product in a list ----

/** The servers can turn loyalty points off everywhere, or only in the store. */
const hasLoyaltyPoints = () => {
  const { enabled, store } = loyaltyConfigCodec.read(persistent.loyaltyConfig)
  return enabled && store
}

const maxNameLength = 42
const shortenName = (name: string) => (name.length > maxNameLength ? `${name.slice(0, maxNameLength)}...` : name)

const storeProductTile = (product: ProductSummary & { points: string }, currentScreen: OriginScreen) => {
  const { id, name, photo, brand, points, stock } = product
  const earnsPoints = hasLoyaltyPoints() && !isZeroOrMissing(points)
  const isSoldOut = isZeroOrMissing(stock)
  const content = productTile({
    picture: photo,
    name: shortenName(name),
    note: earnsPoints ? badge(`${Lang_txt[txt.loyaltyPoints]} : ${points}`, 'violet') : brand,
    price: isSoldOut ? badge(Lang_txt[txt.outOfStock], 'red') : productPriceWithDiscount(product),
  })
  if (isSoldOut) return html`<div class="sold_out" id="afichePromotion_${id}">${content}</div>`
  const open = tapHandlerWithPressEffect(() => openProduct(product, currentScreen))
  return html`<button type="button" id="afichePromotion_${id}" @click=${open}>${content}</button>`
}

// ---- The first screen, with special offers and the product classes, such as gloves ----

type StoreResponse = ResponseOf<typeof listStoreClassesAndOffersRequest>
type ProductClass = StoreResponse['classes'][number]

let classes: ProductClass[] = []
let offers: StoreResponse['offers'] = []

const openProductClass = (name: string, id: string): void =>
  openScreen(storeScreens.class, {
    delayMs: pressEffectMs,
    sessionValues: { storeClass: selectedClassCodec.write({ name, id }) },
  })

const classTile = ({ id, name, photo, count }: ProductClass) => html`
  <button type="button" class="store_class" id="aficheCategories_${id}"
    @click=${tapHandlerWithPressEffect(() => openProductClass(name, id))}>
    <img src=${photo} alt="" loading="lazy" width="240" height="240"> <strong>${name}</strong> ${badge(count)}
  </button>`

const offersSection = () => html`
  <section id="Promotion_list">
    <h2>${Lang_txt[txt.storeOffers]}</h2>
    <div class="offers">${offers.map(offer => storeProductTile(offer, storeScreens.home))}</div>
  </section>`

export const homeScreen = defineStoreScreen({
  name: storeScreens.home,
  title: () => Lang_txt[txt.store],
  rights: [storeRights.enter],
  guards: [...storeGuards, requireStoreToBeOpen],
  load: async () => {
    // Load the lists of products again when they are opened next.
    clearListCache()
    const { showsOffers, showsClasses } = readStoreConfig()
    const response = await sendRequest(listStoreClassesAndOffersRequest, () => ({}))
    if (showsOffers && !isGuest()) offers = response.offers
    if (showsClasses) classes = response.classes.filter(({ count }) => !isZeroOrMissing(count))
  },
  view: () => {
    const { showsOffers, showsClasses } = readStoreConfig()
    if (!showsOffers && !showsClasses) return emptyState(Lang_txt[txt.categoriesAndOffersHidden])
    if (!offers.length && !classes.length) return emptyState(Lang_txt[txt.noProducts])
    return html`
      ${offers.length ? offersSection() : nothing}
      <div class="store_classes" id="Categories_list">${classes.map(classTile)}</div>`
  },
})

// ---- The products of a class ----

const selectedClass = selectedClassCodec.read(session.storeClass)

const requireSelectedClass: Guard = () => {
  if (selectedClass.id) return true
  openStoreHome()
  return false
}

const products = pagedList({
  owner: `${storeScreens.class} ${selectedClass.id}`,
  rowCodec: listedProduct,
  request: (offset, anchor) =>
    sendRequest(listStoreProductsRequest, () => ({ class: selectedClass.id, offset, anchor })),
  anchor: ({ added }) => added,
})

export const classScreen = defineStoreScreen({
  name: storeScreens.class,
  title: () => selectedClass.name,
  hasBackButton: true,
  rights: [storeRights.enter],
  guards: [requireSelectedClass, ...storeGuards],
  load: products.load,
  view: () =>
    productGrid(
      products.view(
        product => storeProductTile({ ...product, className: selectedClass.name }, storeScreens.class),
        emptyState(Lang_txt[txt.noProducts]),
      ),
      { id: 'Categories_list_classproduits' },
    ),
})

// Exported under the name that the platform's documentation uses.
export { openProductClass as fonction_gotoclassproduit }
