// The button that adds the current product to the favourites. It disappears once it has been used.
import { html, nothing } from 'lit-html'
import { Lang_txt, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { sendRequest } from '../core/request/sendRequest'
import { redrawScreen } from '../core/screen'
import { iconButton, iconForRequestState, liveText } from '../core/ui'
import { moveFocusTo } from '../core/ui/focus'
import { outcomes } from '../core/wire/codec'
import { addFavouriteRequest } from '../core/wire/store'
import { product } from './currentProduct'

const favouriteLabel = { fr: 'Ajouter à vos favoris', ar: 'أضف إلى المفضلة', en: 'Add to your favorites' }

let state: 'ready' | 'sending' | 'added' | 'hidden' = 'ready'

const setState = (next: typeof state) => {
  state = next
  redrawScreen()
}

const addToFavourites = async () => {
  // The cart button is about to take the place of this button, so pressing Enter again would open the cart.
  moveFocusTo(document.querySelector('h1') as HTMLElement)
  setState('sending')
  const { outcome } = await sendRequest(addFavouriteRequest, () => ({ id: product.id }))
  if (outcome === outcomes.done) {
    setState('added')
    setTimeout(() => setState('hidden'), 1000)
  } else {
    // The platform requires that the button disappears without a message, even though the product wasn't added.
    setState('hidden')
  }
}

export const favouriteButton = () => {
  if (state === 'ready') {
    const id = 'ListRecherch_caderbtn_Favorite__id'
    return iconButton('heart-plus', localized(favouriteLabel), addToFavourites, { id })
  }
  return state === 'sending' ? html`<span class="round">${iconForRequestState('busy')}</span>` : nothing
}

/** Appears in the middle of the page for a moment when the product has been added. */
export const largeHeart = () => {
  if (state !== 'added') return nothing
  return html`<img id="IDpageFavorite" src="img/webp/Favorite.png" alt=${liveText(Lang_txt[txt.favouritesList])} width="100">`
}

// Exported under the name that the platform's documentation uses.
export { addToFavourites as function_Favorite }
