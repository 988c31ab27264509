// Products as they stand on a shelf: picture, brand, name and price.
import { html } from 'lit-html'
import { currency, isGuest } from '../core/account'
import { isZero } from '../core/formats/amounts'
import { Lang_txt } from '../core/langjs'
import { persistent } from '../core/storage/stores'
import { badge, goods, pressed, price } from '../core/ui'
import { concealed } from '../core/ui/concealed'
import { loyaltyOptions } from '../core/wire/shell'
import type { StoreItem } from '../core/wire/store'
import { type Origin, openProduct } from './handOver'

/** A price as everybody may see it: guests don't, and some things have none. */
export const shownPrice = ({ price: full, discount }: Pick<StoreItem, 'price' | 'discount'>) => {
  if (isGuest()) return html`<span class="price"><strong>${concealed(`** ${currency()}`)}</strong></span>`
  return Number(full) === Number(discount) ? price(0, currency()) : price(full, currency(), discount)
}

const givesPoints = () => {
  const { Afiche, STORS } = loyaltyOptions.read(persistent.POINTSFIDELIO_OP)
  return Afiche === 'y' && STORS === 'y'
}

const longestName = 42
const shortName = (name: string) => (name.length > longestName ? `${name.slice(0, longestName)}...` : name)

export const onShelf = (item: StoreItem & { points: string }, origin: Origin) => {
  const { id, name, photo, brand, points, stock } = item
  const soldOut = isZero(stock)
  const content = goods({
    picture: photo,
    name: shortName(name),
    note: givesPoints() && !isZero(points) ? badge(`${Lang_txt[109]} : ${points}`, 'violet') : brand,
    price: soldOut ? badge(Lang_txt[139], 'red') : shownPrice(item),
  })
  const open = pressed(() => openProduct(item, origin), 'fifth3_hover')
  return soldOut
    ? html`<div class="sold_out" id="afichePromotion_${id}">${content}</div>`
    : html`<button type="button" id="afichePromotion_${id}" @click=${open}>${content}</button>`
}
