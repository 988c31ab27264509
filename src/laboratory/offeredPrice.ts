// What a dentist sees in place of a price: the laboratory decides it for all, for some, or takes something off.
import { amount } from '../core/amounts'
import type { Catalogue, CatalogueProduct } from '../core/wire/laboratories'

type Terms = Pick<Catalogue, 'mode' | 'privilege' | 'offer'>

/** The price, with the full one when something is off; "hidden" for who may not see prices, "asked" when it is told on demand. */
export const offeredPrice = (
  { price, discount }: Pick<CatalogueProduct, 'price' | 'discount'>,
  { mode, privilege, offer }: Terms,
  mayKnow: boolean,
): 'hidden' | 'none' | 'asked' | { now: string; full?: string } => {
  if (!mayKnow) return 'hidden'
  const shown = privilege || mode
  if (shown === '0') return 'none'
  if (shown !== '1') return 'asked'
  // An offer takes the place of the discount, also one that takes nothing off.
  if (offer) return { now: Number(offer) ? amount(Number(price) * (1 - Number(offer) / 100)) : amount(price) }
  if (!Number(discount)) return { now: amount(price) }
  return { now: amount(Number(price) - Number(discount)), full: amount(price) }
}
