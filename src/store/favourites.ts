import { html } from 'lit-html'
import { keyed } from 'lit-html/directives/keyed.js'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { cardList } from '../core/lists/cardList'
import { reloadScreen } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { redrawScreen } from '../core/screen'
import {
  button,
  buttonWithStatus,
  card,
  emptyState,
  iconButton,
  labelWithScreenReaderText,
  priceWithDiscount,
  row,
} from '../core/ui'
import { outcomes } from '../core/wire/codec'
import { storeRights } from '../core/wire/rights'
import { type Favourite, listFavouritesRequest, removeFavouriteRequest } from '../core/wire/store'
import { openProduct, productThumbnail } from './openProduct'
import { defineStoreScreen, storeScreens } from './storeScreen'

let favourites: Favourite[] = []
let count = 0

const deletionsToConfirm = new Set<Favourite>()

const askToConfirmDeletion = (favourite: Favourite): void => {
  deletionsToConfirm.add(favourite)
  redrawScreen()
}

const deleteFavourite = async (favourite: Favourite) => {
  const { outcome } = await sendRequest(removeFavouriteRequest, () => ({ favouriteId: favourite.favouriteId }))
  if (outcome === outcomes.done) {
    favourites = favourites.filter(otherFavourite => otherFavourite !== favourite)
    count--
    redrawScreen()
  }
  return outcome
}

const deletionQuestion = (favourite: Favourite) => {
  const deleteLabel = labelWithScreenReaderText(Lang_txt[txt.removeFromList], favourite.name)
  return html`
    <p>${Lang_txt[txt.confirmDeletion]}</p>
    <div class="pair">
      ${button(Lang_txt[txt.cancel], () => reloadScreen(500), { kind: 'secondary' })}
      ${buttonWithStatus(deleteLabel, () => deleteFavourite(favourite), { kind: 'danger', icon: 'trash' })}
    </div>`
}

const favouriteCard = (favourite: Favourite) => {
  const { name, className, photo, unitPrice } = favourite
  const isAsking = deletionsToConfirm.has(favourite)
  const deleteLabel = `${Lang_txt[txt.removeFromList]} : ${name}`
  const content = [
    row({
      leading: productThumbnail(photo),
      title: name,
      text: html`${className} ${priceWithDiscount(unitPrice)}`,
      trailing: isAsking ? '' : iconButton('trash', deleteLabel, () => askToConfirmDeletion(favourite)),
      // The first tap on the delete button removes the button, so a double tap would otherwise open the product's page.
      onTap: isAsking ? undefined : () => openProduct(favourite, storeScreens.favourites),
    }),
    isAsking ? deletionQuestion(favourite) : '',
  ]
  // Without the key, lit-html would reuse the elements of a deleted card for the next one, whose delete button would then
  // still show the outcome of the deletion.
  return keyed(favourite.favouriteId, card(content, { class: 'kept_product' }))
}

export default defineStoreScreen({
  name: storeScreens.favourites,
  title: () => Lang_txt[txt.favouritesList],
  subtitle: () => `${Lang_txt[txt.savedProducts]}\u00a0: ${count}`,
  rights: [storeRights.enter],
  load: async () => {
    const response = await sendRequest(listFavouritesRequest, () => ({}))
    favourites = response.favourites
    count = Number(response.count) || 0
  },
  view: () => (favourites.length ? cardList(favourites, favouriteCard) : emptyState(Lang_txt[txt.noResults])),
})

// Exported under the names that the platform's documentation uses.
export { askToConfirmDeletion as fonction_action, deleteFavourite as fonction_dell }
