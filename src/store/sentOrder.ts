// An order may have been placed although no answer said so, and the phone may have ended the app meanwhile. Once the
// store's own list shows it, its line leaves the cart, as after any other order.
import { own } from '../core/storage/own'
import { persistent } from '../core/storage/stores'
import { record } from '../core/wire/notation'
import type { StoreOrder } from '../core/wire/store'
import { removeFromCart } from './cart'

const sent = record('<_>', 'product', 'option', 'label', 'quantity')

export const orderLeaves = (order: Parameters<typeof sent.write>[0]) => {
  own.orderSent = sent.write(order)
}

/** One that was placed will stand in the list, too, and isn't to be taken for the next one like it. */
export const orderIsAnswered = (placed = false) => {
  if (placed) own.lastOrder += `\n${own.orderSent}`
  own.orderSent = ''
}

/** Those that stood in the list the last time were placed before. The newest ones come first. */
export const settleSentOrder = (orders: (() => StoreOrder)[]) => {
  const [known, ...placed] = own.lastOrder.split('\n')
  own.lastOrder = orders[0]?.().id ?? ''
  if (!own.orderSent) return
  let answered = placed.filter(order => order === own.orderSent).length
  const { product, option, label, quantity } = sent.read(own.orderSent)
  for (const read of orders) {
    const order = read()
    if (order.id === known) return
    const isIt =
      order.user === persistent.LS_CompteUser_ID &&
      order.state === '0' &&
      order.product === product &&
      order.option === label &&
      order.quantity === quantity
    if (!isIt || answered-- > 0) continue
    removeFromCart({ product, option })
    return orderIsAnswered()
  }
}
