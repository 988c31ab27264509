import { html } from 'lit-html'
import { isZeroOrMissing } from '../core/formats/amounts'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { persistent } from '../core/storage/stores'
import { badge, productTile, tapHandlerWithPressEffect } from '../core/ui'
import { loyaltyConfigCodec } from '../core/wire/configuration'
import type { ProductSummary } from '../core/wire/store'
import { type OriginScreen, openProduct } from './navigation'
import { productPriceWithDiscount } from './prices'

/** The servers can turn loyalty points off everywhere, or only in the store. */
const hasLoyaltyPoints = () => {
  const { enabled, store } = loyaltyConfigCodec.read(persistent.loyaltyConfig)
  return enabled && store
}

const maxNameLength = 42
const shortenName = (name: string) => (name.length > maxNameLength ? `${name.slice(0, maxNameLength)}...` : name)

export const storeProductTile = (product: ProductSummary & { points: string }, currentScreen: OriginScreen) => {
  const { id, name, photo, brand, points, stock } = product
  const earnsPoints = hasLoyaltyPoints() && !isZeroOrMissing(points)
  const isSoldOut = isZeroOrMissing(stock)
  const content = productTile({
    picture: photo,
    name: shortenName(name),
    note: earnsPoints ? badge(`${Lang_txt[txt.loyaltyPoints]} : ${points}`, 'violet') : brand,
    price: isSoldOut ? badge(Lang_txt[txt.outOfStock], 'red') : productPriceWithDiscount(product),
  })
  if (isSoldOut) return html`<div class="sold_out" id="afichePromotion_${id}">${content}</div>`
  const open = tapHandlerWithPressEffect(() => openProduct(product, currentScreen))
  return html`<button type="button" id="afichePromotion_${id}" @click=${open}>${content}</button>`
}
