// A question about a product, sent by WhatsApp to its seller. Products without a seller's number use the store's.
import { isGuest } from '../core/account'
import { shell } from '../core/shell'
import { type Decoded, textOrVide } from '../core/wire/codec'
import type { storeConfigCodec } from '../core/wire/configuration'
import type { ProductSummary } from '../core/wire/store'

interface Message {
  phoneNumber: string
  text: string
}

type Product = Pick<ProductSummary, 'id' | 'name' | 'price' | 'whatsapp'>
type StoreConfig = Decoded<typeof storeConfigCodec>

const messageToSeller = ({ id, name, price, whatsapp }: Product): Message => ({
  phoneNumber: whatsapp,
  text: `NAME : \n${name}\n PRIX : \n${price} \n\n MirVale://ref=${id}`,
})

const messageToStore = ({ id, name, price }: Product, store: StoreConfig): Message => ({
  phoneNumber: store.whatsapp_Tele,
  text: `${store.whatsapp_TextWelcome}\n\n NAME : \n${name}\n PRIX : \n${price}\n\n${store.whatsapp_TextUrl}${id}`,
})

/**
 * Returns a question about a product, addressed to its seller or else to the store. Undefined for guests, and if there is no
 * number to write to.
 */
export const inquiryMessage = (product: Product, store: StoreConfig): Message | undefined => {
  if (isGuest()) return
  if (product.whatsapp) return messageToSeller(product)
  const hasStoreNumber = store.whatsapp_Afiche === 'y' && textOrVide.read(store.whatsapp_Tele) !== ''
  return hasStoreNumber ? messageToStore(product, store) : undefined
}

export const sendByWhatsApp = ({ phoneNumber, text }: Message) =>
  shell().whatsapp_globalfonction(phoneNumber, encodeURIComponent(text))
