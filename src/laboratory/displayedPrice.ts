// Decides what a dentist sees as the price of a product.
import { discountedPrice, formatAmount, isZeroOrMissing } from '../core/formats/amounts'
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

const applyDiscount = (
  { price, discount }: Pick<CatalogueProduct, 'price' | 'discount'>,
  offerPercentage: string,
): VisiblePrice => {
  // A special offer replaces the product's own discount, even if the offer is 0 %.
  if (offerPercentage !== '') return { current: formatAmount((Number(price) * (100 - Number(offerPercentage))) / 100) }
  if (isZeroOrMissing(discount)) return { current: price }
  return { current: discountedPrice(price, discount), beforeProductDiscount: price }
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
  return applyDiscount(product, offer)
}
