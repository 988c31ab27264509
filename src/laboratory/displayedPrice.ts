// Decides what a dentist sees as the price of a product.
import { formatAmount, netPrice, toNumber } from '../core/formats/amounts'
import type { CatalogueProduct, LaboratoriesResponse } from '../core/wire/laboratories'
import { priceVisibility } from '../core/wire/laboratoryMenus'

/**
 * - `notAllowed`: the user has no right to see prices
 * - `none`: the laboratory hides its prices
 * - `onRequest`: the user has to ask for the price
 * - otherwise: the price to pay as `current`. If this price includes the product's own discount, `beforeProductDiscount` is
 *   the price without it.
 */
export type DisplayedPrice = 'notAllowed' | 'none' | 'onRequest' | { current: string; beforeProductDiscount?: string }

/**
 * Returns what a dentist pays for a product: the discounted price, or the price with the dentist's special offer if that is
 * at least as good. With a special offer, the dentist only sees the reduced price.
 */
const priceToPay = ({ price, discount }: Pick<CatalogueProduct, 'price' | 'discount'>, offerPercentage: string) => {
  const discountedPrice = Number(netPrice(price, discount))
  const offerPrice = (toNumber(price) * (100 - Number(offerPercentage))) / 100
  const hasOffer = offerPercentage !== ''
  if (hasOffer && offerPrice <= discountedPrice) return { current: formatAmount(offerPrice) }
  const hasDiscount = discountedPrice !== toNumber(price)
  return hasDiscount
    ? { current: formatAmount(discountedPrice), beforeProductDiscount: formatAmount(price) }
    : { current: formatAmount(price) }
}

/**
 * Returns what a dentist sees as the price of a product in a laboratory's catalogue. If the laboratory has given this
 * dentist a privilege, the privilege replaces the public setting.
 */
export const displayedPrice = (
  product: Pick<CatalogueProduct, 'price' | 'discount'>,
  { mode: publicVisibility, privilege, offer }: Pick<LaboratoriesResponse, 'mode' | 'privilege' | 'offer'>,
  { canSeePrices }: { canSeePrices: boolean },
): DisplayedPrice => {
  if (!canSeePrices) return 'notAllowed'
  const visibility = privilege || publicVisibility
  if (visibility === priceVisibility.hidden) return 'none'
  if (visibility !== priceVisibility.shown) return 'onRequest'
  return priceToPay(product, offer)
}
