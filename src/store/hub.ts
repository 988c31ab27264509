// The store's entrance: what is on offer, and the classes of everything that it sells.
import { html, nothing } from 'lit-html'
import { isGuest } from '../core/account'
import { isZero } from '../core/formats/amounts'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { forgetList } from '../core/lists/listCache'
import { openScreen } from '../core/navigation'
import { ask } from '../core/request/ask'
import { session } from '../core/storage/stores'
import { badge, emptyState, withPressEffect } from '../core/ui'
import { Mirvale_list_Stors } from '../core/wire/store'
import type { ReplyOf } from '../core/wire/verb'
import { pickedClassCodec } from './handOver'
import { storeProductTile } from './storeProductTile'
import { readStoreConfig, requireOpenStore, requireStoreAccess, storeHomeScreenName, storeScreen } from './storeScreen'

type Hub = ReplyOf<typeof Mirvale_list_Stors>

let classes: Hub['classes'] = []
let offers: Hub['offers'] = []

const fonction_gotoclassproduit = (name: string, id: string) => {
  session.storeClass = pickedClassCodec.write({ name, id })
  openScreen('HomeAplication_p2_class', { in: 'content', after: 400 })
}

const classTile = ({ id, name, photo, count }: Hub['classes'][number]) => html`
  <button type="button" class="store_class" id="aficheCategories_${id}"
    @click=${withPressEffect(() => fonction_gotoclassproduit(name, id))}>
    <img src=${photo} alt="" loading="lazy" width="240" height="240"> <strong>${name}</strong> ${badge(count)}
  </button>`

export default storeScreen({
  name: storeHomeScreenName,
  title: () => Lang_txt[txt.store],
  rights: ['spopvazuzozoduv_ny'],
  guards: [requireStoreAccess, requireOpenStore],
  load: async () => {
    forgetList()
    const { ListPromotion, ListCategories } = readStoreConfig()
    const hub = await ask(Mirvale_list_Stors, () => ({}))
    if (ListPromotion === 'y' && !isGuest()) offers = hub.offers
    if (ListCategories === 'y') classes = hub.classes.filter(({ count }) => !isZero(count))
  },
  view: () => {
    const { ListPromotion, ListCategories } = readStoreConfig()
    if (ListPromotion === 'n' && ListCategories === 'n') return emptyState(Lang_txt[txt.categoriesAndOffersHidden])
    if (!offers.length && !classes.length) return emptyState(Lang_txt[txt.noProducts])
    return html`
      ${
        offers.length
          ? html`
            <section id="Promotion_list">
              <h2>${Lang_txt[txt.storeOffers]}</h2>
              <div class="offers">${offers.map(offer => storeProductTile(offer, 'H'))}</div>
            </section>`
          : nothing
      }
      <div class="store_classes" id="Categories_list">${classes.map(classTile)}</div>`
  },
})
