// Decides what a dentist sees as the price of a product.
import { formatAmount, netPrice, toNumber } from '../core/formats/amounts'
import type { Catalogue, CatalogueProduct } from '../core/wire/laboratories'
import { priceVisibility } from '../core/wire/laboratoryMenus'

/**
 * - `notAllowed`: the user has no right to see prices
 * - `none`: the laboratory hides its prices
 * - `onRequest`: the user has to ask for the price
 * - otherwise: the price to pay as `current`, and if the public discount applies, also the price `withoutDiscount`
 */
export type DisplayedPrice = 'notAllowed' | 'none' | 'onRequest' | { current: string; withoutDiscount?: string }

/**
 * Returns what one dentist sees as the price of a product: the public price, or the price with the privilege or special
 * offer that the laboratory has granted to this dentist.
 */
export const displayedPrice = (
  { price, discount }: Pick<CatalogueProduct, 'price' | 'discount'>,
  { mode, privilege, offer }: Pick<Catalogue, 'mode' | 'privilege' | 'offer'>,
  { canSeePrices }: { canSeePrices: boolean },
): DisplayedPrice => {
  if (!canSeePrices) return 'notAllowed'
  // A privilege is a price visibility setting that applies to this dentist instead of the public one.
  const dentistMode = privilege || mode
  if (dentistMode === priceVisibility.hidden) return 'none'
  if (dentistMode !== priceVisibility.shown) return 'onRequest'

  const publicPrice = Number(netPrice(price, discount))
  // A special offer is a discount in percent for this dentist. It replaces the public discount, unless that one is higher.
  const offerPrice = (toNumber(price) * (100 - Number(offer))) / 100
  const isOfferBest = offer && offerPrice <= publicPrice
  if (isOfferBest) return { current: formatAmount(offerPrice) }
  const hasDiscount = publicPrice !== toNumber(price)
  return hasDiscount
    ? { current: formatAmount(publicPrice), withoutDiscount: formatAmount(price) }
    : { current: formatAmount(price) }
}
