// What a dentist sees in place of a price: the laboratory decides it for all, for some, or takes something off.
import { formatAmount, netPrice, toNumber } from '../core/formats/amounts'
import type { Catalogue, CatalogueProduct } from '../core/wire/laboratories'

type Terms = Pick<Catalogue, 'mode' | 'privilege' | 'offer'>

/** The price, with the full one when something is off; "hidden" for who may not see prices, "onDemand" when people ask for it. */
export const displayedPrice = (
  { price, discount }: Pick<CatalogueProduct, 'price' | 'discount'>,
  { mode, privilege, offer }: Terms,
  mayKnow: boolean,
): 'hidden' | 'none' | 'onDemand' | { now: string; full?: string } => {
  if (!mayKnow) return 'hidden'
  const shown = privilege || mode
  if (shown === '0') return 'none'
  if (shown !== '1') return 'onDemand'
  const net = Number(netPrice(price, discount))
  const offered = (toNumber(price) * (100 - Number(offer))) / 100
  // Whoever is favoured never pays more than everybody.
  if (offer && offered <= net) return { now: formatAmount(offered) }
  return net === toNumber(price) ? { now: formatAmount(price) } : { now: formatAmount(net), full: formatAmount(price) }
}
