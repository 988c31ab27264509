// The orders, as the store lists them. One may have been placed although no answer said so, and the phone may have ended
// the app meanwhile: its line leaves the cart once the list shows an order like it that wasn't there before.
import { type AskOptions, ask } from '../core/request/ask'
import { permissions } from '../core/rights'
import { persistent } from '../core/storage/stores'
import { userStorage } from '../core/storage/userStorage'
import { record } from '../core/wire/codec'
import { Mirvale_list_Stors_Produit_ListcommandProduit, type StoreOrder } from '../core/wire/store'
import { isInCart, removeFromCart } from './cart'

/** One of them is needed to see any orders. */
export const ordersScreenRights = [
  'spopvazuzozoduv_panier',
  'spopvazuzozoduv_history_commandEncour',
  'spopvazuzozoduv_history_commandLast',
] as const

const sent = record('<_>', 'before', 'product', 'option', 'label')

/** The person's own orders of the same thing, by their ids. */
const like = (orders: (() => StoreOrder)[], product: string, label: string) =>
  orders
    .map(order => order())
    .filter(one => one.user === persistent.userId && one.product === product && one.option === label)
    .map(({ id }) => id)

export const fetchOrders = async (options?: Pick<AskOptions, 'before' | 'fallback'>) => {
  const flags = permissions()
  const rights =
    flags.SupervisorsPermissions_OP === 'admin'
      ? 'admin'
      : ordersScreenRights.map(flag => (flags[flag] === 'y' ? 'y' : 'n')).join()
  const { orders } = await ask(Mirvale_list_Stors_Produit_ListcommandProduit, () => ({ rights }), options)
  const { before, product, option, label } = sent.read(userStorage.sentOrder)
  if (product && like(orders, product, label).some(id => !before.split(',').includes(id))) {
    removeFromCart({ product, option })
    userStorage.sentOrder = ''
  }
  return orders
}

/** Nobody waits long for them, since an order can leave without them. */
const listedNow = () =>
  new Promise<(() => StoreOrder)[] | undefined>(resolve => {
    let waits = true
    const giveUp = () => {
      waits = false
      resolve(undefined)
    }
    setTimeout(giveUp, 15_000)
    fetchOrders({ before: () => waits, fallback: giveUp }).then(resolve)
  })

export const noteSentOrder = async (product: string, { id, label }: { id: string; label: string }) => {
  // The list may be long, and only what is in the cart can leave it.
  if (!isInCart({ product, option: id })) return
  const orders = await listedNow()
  if (!orders) return
  const before = like(orders, product, label).join()
  userStorage.sentOrder = sent.write({ before, product, option: id, label })
}
