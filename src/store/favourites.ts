// What a person has marked for later.
import { html } from 'lit-html'
import { keyed } from 'lit-html/directives/keyed.js'
import { currency } from '../core/account'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { longList } from '../core/lists/longList'
import { reopen } from '../core/navigation'
import { reportNotDone } from '../core/reportNotDone'
import { ask } from '../core/request/ask'
import { draw } from '../core/screen'
import { button, card, iconButton, labelWithContext, outcomeButton, price, row } from '../core/ui'
import {
  type Favourite,
  Mirvale_list_Stors_listProduitsFavorite,
  Mirvale_list_Stors_listProduitsFavoriteDell,
} from '../core/wire/store'
import { openProduct } from './handOver'
import { nothingYet, storeScreen, thumbnail } from './storeScreen'

let favourites: Favourite[] = []
let count = 0

/** Those that are about to go, once the person says so. */
const doubtful = new Set<Favourite>()

const fonction_action = (favourite: Favourite) => {
  doubtful.add(favourite)
  draw()
}

const fonction_dellOFF = (favourite: Favourite) => {
  doubtful.delete(favourite)
  draw()
}

const fonction_dell = async (favourite: Favourite) => {
  const { outcome } = await ask(Mirvale_list_Stors_listProduitsFavoriteDell, () => ({ favourite: favourite.favourite }))
  if (outcome === 'on') {
    favourites = favourites.filter(other => other !== favourite)
    count--
    draw()
  }
  return outcome
}

const question = (favourite: Favourite) => html`
  <p>${Lang_txt[txt.confirmDeletion]}</p>
  <div class="pair">
    ${button(Lang_txt[txt.cancel], () => fonction_dellOFF(favourite), { kind: 'secondary' })}
    ${outcomeButton(labelWithContext(Lang_txt[txt.removeFromList], favourite.name), () => fonction_dell(favourite), {
      kind: 'danger',
      icon: 'trash',
      next: { off: reportNotDone, vide: reopen },
    })}
  </div>`

const favouriteCard = (favourite: Favourite) => {
  const { name, className, photo, unitPrice } = favourite
  const sure = !doubtful.has(favourite)
  return card(
    [
      row({
        lead: thumbnail(photo),
        title: name,
        text: html`${className} ${price(unitPrice, currency())}`,
        trail: sure
          ? iconButton('trash', `${Lang_txt[txt.removeFromList]} : ${name}`, () => fonction_action(favourite))
          : '',
        // The finger that asked is still there.
        onTap: sure ? () => openProduct(favourite, 'F') : undefined,
      }),
      sure ? '' : question(favourite),
    ],
    { class: 'kept_product' },
  )
}

/** The next product has buttons of its own, not those that removed this one. */
const ownCard = (of: Favourite) => keyed(of.favourite, favouriteCard(of))

const howToMark = {
  fr: 'Appuyez sur le cœur d’un produit pour le retrouver ici.',
  ar: 'اضغط على القلب في صفحة المنتج لتجده هنا.',
  en: 'Tap the heart on a product to find it here again.',
}

export default storeScreen({
  name: 'HomeAplication_p2_Favorite',
  title: () => Lang_txt[txt.favouritesList],
  subtitle: () => `${Lang_txt[txt.savedProducts]}\u00a0: ${count}`,
  rights: ['spopvazuzozoduv_ny'],
  load: async () => {
    const reply = await ask(Mirvale_list_Stors_listProduitsFavorite, () => ({}))
    favourites = reply.favourites
    count = Number(reply.count) || 0
  },
  view: () =>
    favourites.length
      ? longList(favourites, ownCard, { shows: favourite => doubtful.has(favourite) })
      : nothingYet(Lang_txt[txt.noResults], howToMark),
})
