// The shop that the user is visiting, with the selected tab and section.
import { session } from '../core/storage/stores'
import { separatedFields, text, textOrVide } from '../core/wire/codec'

const shopCodec = separatedFields('<@@>', {
  kind: text,
  id: text,
  name: text,
  /** The city and the district. */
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

export const setCurrentShop = (shop: ReturnType<typeof currentShop>): void => {
  session.currentShop = shopCodec.write(shop)
}
