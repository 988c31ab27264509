// The shop that a person looks through, with what they chose there. It is all that the shop's page knows.
import { session } from '../core/storage/stores'
import { optional, record, text } from '../core/wire/notation'

const shop = record('<@@>', {
  kind: text,
  id: text,
  name: text,
  place: text,
  stars: text,
  icon: optional,
  phone: optional,
  tab: text,
  section: text,
  whatsapp: optional,
})

const key = 'PageTemp_HomeAplication_p8-fournisseur_Boutique'

export const shopInHand = () => shop.read(session[key])

export const handShop = (of: ReturnType<typeof shopInHand>) => {
  session[key] = shop.write(of)
}
