// Decides what a dentist sees as the price of a product.
import { discountedPrice, formatAmount, toNumber } from '../core/formats/amounts'
import type { CatalogueProduct, LaboratoriesResponse } from '../core/wire/laboratories'
import { priceVisibility } from '../core/wire/laboratoryMenus'

/** `beforeProductDiscount` is displayed crossed out if the dentist pays the price with the product's own discount. */
export interface VisiblePrice {
  current: string
  beforeProductDiscount?: string
}

/**
 * - `notAllowed`: the user isn't allowed to see prices
 * - `none`: the laboratory hides its prices
 * - `onRequest`: the user has to ask for the price
 */
type DisplayedPrice = 'notAllowed' | 'none' | 'onRequest' | VisiblePrice

/** The product's discount and the dentist's special offer aren't combined: the one with the lower price applies. */
const applyBestDiscount = (
  { price, discount }: Pick<CatalogueProduct, 'price' | 'discount'>,
  offerPercentage: string,
): VisiblePrice => {
  const fullPrice = toNumber(price) || 0
  const priceAfterDiscount = Number(discountedPrice(price, discount))
  // The percentage is empty if the laboratory has made no special offer to this dentist.
  if (offerPercentage !== '') {
    const offerPrice = (fullPrice * (100 - Number(offerPercentage))) / 100
    if (offerPrice <= priceAfterDiscount) return { current: formatAmount(offerPrice) }
  }
  if (priceAfterDiscount === fullPrice) return { current: formatAmount(fullPrice) }
  return { current: formatAmount(priceAfterDiscount), beforeProductDiscount: formatAmount(fullPrice) }
}

export const displayedPrice = (
  product: Pick<CatalogueProduct, 'price' | 'discount'>,
  {
    priceVisibility: visibilityForAll,
    privilege: visibilityForDentist,
    offer,
  }: Pick<LaboratoriesResponse, 'priceVisibility' | 'privilege' | 'offer'>,
  { canSeePrices }: { canSeePrices: boolean },
): DisplayedPrice => {
  if (!canSeePrices) return 'notAllowed'
  // The laboratory's setting for this dentist overrides its setting for all dentists.
  const visibility = visibilityForDentist || visibilityForAll
  if (visibility === priceVisibility.hidden) return 'none'
  if (visibility !== priceVisibility.shown) return 'onRequest'
  return applyBestDiscount(product, offer)
}
