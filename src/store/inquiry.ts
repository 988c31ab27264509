// Sends a question about a product by WhatsApp: to the product's seller, or to the store if the seller has no number.
import { isGuest } from '../core/account'
import { mainWindow } from '../core/shell'
import { type Decoded, optionalText } from '../core/wire/codec'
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
 * Returns a question about a product, addressed to the product's seller or, if the seller has no number, to the store. Returns
 * undefined for guests, and if nobody can be asked.
 */
export const inquiryMessage = (product: Product, store: StoreConfig): Message | undefined => {
  if (isGuest()) return undefined
  if (product.whatsapp) return messageToSeller(product)
  const acceptsQuestions = store.whatsapp_Afiche === 'y'
  const hasNumber = optionalText.read(store.whatsapp_Tele) !== ''
  return acceptsQuestions && hasNumber ? messageToStore(product, store) : undefined
}

export const sendByWhatsApp = ({ phoneNumber, text }: Message): void =>
  mainWindow().whatsapp_globalfonction(phoneNumber, encodeURIComponent(text))
