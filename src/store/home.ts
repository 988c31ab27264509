// The store's first screen, with special offers and the product classes, such as gloves.
import { html, nothing } from 'lit-html'
import { isGuest } from '../core/account/currentAccount'
import { isZeroOrMissing } from '../core/formats/amounts'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { openScreen, pressEffectMs } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { clearListCache } from '../core/storage/listCache'
import { badge, emptyState, tapHandlerWithPressEffect } from '../core/ui'
import { storeRights } from '../core/wire/rights'
import { listStoreClassesAndOffersRequest } from '../core/wire/store'
import type { ResponseOf } from '../core/wire/verb'
import { selectedClassCodec, storeProductTile } from './openProduct'
import { defineStoreScreen, readStoreConfig, requireStoreToBeOpen, storeGuards, storeScreens } from './storeScreen'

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

export default defineStoreScreen({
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

// Exported under the name that the platform's documentation uses.
export { openProductClass as fonction_gotoclassproduit }
