// The question about a product that users send by WhatsApp: to its seller, or to the store if the seller has no number.
import { isGuest } from '../core/account/currentAccount'
import type { Decoded } from '../core/wire/codec'
import type { storeConfigCodec } from '../core/wire/configuration'
import type { ProductSummary } from '../core/wire/store'

/** Returns undefined for guests, and if nobody can be asked. */
export const inquiryMessage = (
  { id, name, price, whatsapp }: Pick<ProductSummary, 'id' | 'name' | 'price' | 'whatsapp'>,
  store: Decoded<typeof storeConfigCodec>,
) => {
  if (isGuest()) return undefined
  if (whatsapp) {
    return { phoneNumber: whatsapp, text: `NAME : \n${name}\n PRIX : \n${price} \n\n MirVale://ref=${id}` }
  }
  const canAskStore = store.whatsappEnabled && store.whatsappNumber !== ''
  if (!canAskStore) return undefined
  return {
    phoneNumber: store.whatsappNumber,
    text: `${store.whatsappGreeting}\n\n NAME : \n${name}\n PRIX : \n${price}\n\n${store.whatsappReference}${id}`,
  }
}
