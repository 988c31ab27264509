// Products as they stand on a shelf: picture, brand, name and price.
import { html } from 'lit-html'
import { isZero } from '../core/formats/amounts'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { persistent } from '../core/storage/stores'
import { badge, productTile, withPressEffect } from '../core/ui'
import { loyaltyConfigCodec } from '../core/wire/configuration'
import type { ProductSummary } from '../core/wire/store'
import { type OriginScreen, openProduct } from './handOver'
import { shownPrice } from './prices'

const givesPoints = () => {
  const { Afiche, STORS } = loyaltyConfigCodec.read(persistent.loyaltyConfig)
  return Afiche === 'y' && STORS === 'y'
}

const longestName = 42
const shortName = (name: string) => (name.length > longestName ? `${name.slice(0, longestName)}...` : name)

export const storeProductTile = (item: ProductSummary & { points: string }, origin: OriginScreen) => {
  const { id, name, photo, brand, points, stock } = item
  const soldOut = isZero(stock)
  const content = productTile({
    picture: photo,
    name: shortName(name),
    note: givesPoints() && !isZero(points) ? badge(`${Lang_txt[txt.loyaltyPoints]} : ${points}`, 'violet') : brand,
    price: soldOut ? badge(Lang_txt[txt.outOfStock], 'red') : shownPrice(item),
  })
  const open = withPressEffect(() => openProduct(item, origin))
  return soldOut
    ? html`<div class="sold_out" id="afichePromotion_${id}">${content}</div>`
    : html`<button type="button" id="afichePromotion_${id}" @click=${open}>${content}</button>`
}
