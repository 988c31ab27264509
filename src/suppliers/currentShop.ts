// The shop that the user is visiting, with the selected tab and section.
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { session } from '../core/storage/stores'
import { everywhere } from '../core/wire/ads'
import { separatedFields, text, textOrVide } from '../core/wire/codec'

const shopCodec = separatedFields('<@@>', {
  kind: text,
  id: text,
  name: text,
  /** The city and the district, or "ALL" for all cities. */
  place: text,
  stars: text,
  icon: textOrVide,
  phone: textOrVide,
  tab: text,
  section: text,
  whatsapp: textOrVide,
})

/** If the user isn't visiting a shop, all fields are ''. */
export const currentShop = () => shopCodec.read(session.currentShop)

/** Called only when the place is displayed, because the user can change the language while visiting the shop. */
export const placeLabel = (place: string): string => (place === everywhere ? Lang_txt[txt.shopInAllCities] : place)

export const setCurrentShop = (shop: ReturnType<typeof currentShop>): void => {
  session.currentShop = shopCodec.write(shop)
}
