// A question about a product, sent by WhatsApp: to whoever sells it, or else to the store.
import { isGuest } from '../core/account'
import { shell } from '../core/shell'
import { type Decoded, textOrVide } from '../core/wire/codec'
import type { storeConfigCodec } from '../core/wire/configuration'

interface Asked {
  id: string
  name: string
  price: string
  whatsapp: string
}

/** The number and the text; nothing when nobody can be asked. */
export const inquiryMessage = (
  { id, name, price, whatsapp }: Asked,
  { whatsapp_Afiche, whatsapp_Tele, whatsapp_TextWelcome, whatsapp_TextUrl }: Decoded<typeof storeConfigCodec>,
) => {
  if (isGuest()) return
  if (whatsapp) return { number: whatsapp, text: `NAME : \n${name}\n PRIX : \n${price} \n\n MirVale://ref=${id}` }
  if (whatsapp_Afiche !== 'y' || !textOrVide.read(whatsapp_Tele)) return
  const text = `${whatsapp_TextWelcome}\n\n NAME : \n${name}\n PRIX : \n${price}\n\n${whatsapp_TextUrl}${id}`
  return { number: whatsapp_Tele, text }
}

export const sendByWhatsApp = ({ number, text }: { number: string; text: string }) =>
  shell().whatsapp_globalfonction(number, encodeURIComponent(text))
