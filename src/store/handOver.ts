// What the store's screens leave for each other: the class or the product that was chosen. Every list hands over what it
// knows of a product, so that its page shows at once.
import { isGuest } from '../core/account'
import { openScreen } from '../core/navigation'
import { session } from '../core/storage/stores'
import { type Decoded, record, text, textOrVide } from '../core/wire/codec'
import { type ProductSummary, productFields } from '../core/wire/store'

export const pickedClassCodec = record('<@>', 'name', 'id')

export const pickedProductCodec = record('<@@>', {
  kind: text,
  ...productFields,
  /** Where the page leads back to. */
  origin: text,
  whatsapp: text,
  quantity: text,
  option: textOrVide,
})
export type PickedProduct = Decoded<typeof pickedProductCodec>

const origins = {
  H: 'HomeAplication_p2',
  C: 'HomeAplication_p2_class',
  F: 'HomeAplication_p2_Favorite',
  P: 'HomeAplication_p2_Panier',
} as const
export type OriginScreen = keyof typeof origins

export const originScreenOf = (letter: string) =>
  Object.hasOwn(origins, letter) ? origins[letter as OriginScreen] : origins.H

export const handedProduct = () => pickedProductCodec.read(session.handOver)

/** The product's page shows the same choice when it opens again. An option stays chosen until another one is. */
export const keepQuantityAndOption = (quantity: number, option = handedProduct().option) => {
  const picked = { ...handedProduct(), kind: 'STORS', quantity: String(quantity), option }
  session.handOver = pickedProductCodec.write(picked)
}

export const openProduct = (item: ProductSummary, origin: OriginScreen, { quantity = '1', option = '' } = {}) => {
  // A guest sees no price anywhere.
  const price = isGuest() ? '0' : item.price
  session.handOver = pickedProductCodec.write({ ...item, price, kind: 'STORS', origin, quantity, option })
  // An offer at the entrance chooses its class too.
  if (origin === 'H') session.storeClass = pickedClassCodec.write({ name: item.className, id: item.class })
  openScreen('HomeAplication_p2_produit', { in: 'content', after: 400 })
}
