// Decides what a dentist sees as the price of a product.
import { discountedPrice, formatAmount, toNumber } from '../core/formats/amounts'
import type { CatalogueProduct, LaboratoriesResponse } from '../core/wire/laboratories'
import { priceVisibility } from '../core/wire/laboratoryMenus'

/**
 * What a dentist sees as the price of a product:
 * - `notAllowed`: the user isn't allowed to see prices
 * - `none`: the laboratory hides its prices
 * - `onRequest`: the user has to ask for the price
 * - otherwise: the price to pay as `current`. If this price includes the product's own discount, `beforeProductDiscount` is
 *   the price without it.
 */
export type DisplayedPrice = 'notAllowed' | 'none' | 'onRequest' | { current: string; beforeProductDiscount?: string }

/**
 * Returns what a dentist pays for a product: the price with the product's discount or with the dentist's special offer,
 * whichever is lower.
 */
const priceToPay = ({ price, discount }: Pick<CatalogueProduct, 'price' | 'discount'>, offerPercentage: string) => {
  const fullPrice = toNumber(price)
  const priceAfterDiscount = Number(discountedPrice(price, discount))
  // The percentage is empty if the laboratory has made no special offer to this dentist.
  if (offerPercentage !== '') {
    const offerPrice = (fullPrice * (100 - Number(offerPercentage))) / 100
    if (offerPrice <= priceAfterDiscount) return { current: formatAmount(offerPrice) }
  }
  if (priceAfterDiscount === fullPrice) return { current: formatAmount(price) }
  // The original price is displayed too, crossed out.
  return { current: formatAmount(priceAfterDiscount), beforeProductDiscount: formatAmount(price) }
}

export const displayedPrice = (
  product: Pick<CatalogueProduct, 'price' | 'discount'>,
  {
    mode: visibilityForAll,
    privilege: visibilityForDentist,
    offer,
  }: Pick<LaboratoriesResponse, 'mode' | 'privilege' | 'offer'>,
  { canSeePrices }: { canSeePrices: boolean },
): DisplayedPrice => {
  if (!canSeePrices) return 'notAllowed'
  // The laboratory's setting for this dentist overrides its setting for all dentists.
  const visibility = visibilityForDentist || visibilityForAll
  if (visibility === priceVisibility.hidden) return 'none'
  if (visibility !== priceVisibility.shown) return 'onRequest'
  return priceToPay(product, offer)
}
