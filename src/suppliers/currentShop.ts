// The shop that the user is visiting, with the chosen tab and section. The shop's screen gets its details from here.
import { session } from '../core/storage/stores'
import { record, text, textOrVide } from '../core/wire/codec'

const shop = record('<@@>', {
  kind: text,
  id: text,
  name: text,
  place: text,
  stars: text,
  icon: textOrVide,
  phone: textOrVide,
  tab: text,
  section: text,
  whatsapp: textOrVide,
})

export const currentShop = () => shop.read(session.currentShop)

export const setCurrentShop = (of: ReturnType<typeof currentShop>) => {
  session.currentShop = shop.write(of)
}
