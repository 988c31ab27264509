// Lists the orders, and finds out whether an order was placed although the phone got no response.
//
// Before a product in the cart is ordered, the phone stores the ids of similar orders: those of the same user for the
// same product and option. If a later list contains a similar order with a new id, the sent order was placed. Its product
// is then removed from the cart.
import { currentUserRights } from '../core/account/rights'
import { type RequestOptions, sendRequest } from '../core/request/sendRequest'
import { recordUnconfirmedChange } from '../core/request/unconfirmedChanges'
import { persistent } from '../core/storage/stores'
import { userStorage } from '../core/storage/userStorage'
import { list, separatedTexts } from '../core/wire/codec'
import { listOrdersRequest, type StoreOrder } from '../core/wire/store'
import { isInCart, isSameLine, type LineIds, removeFromCart } from './cart'
import { storeScreens } from './navigation'
import { ordersScreenRights } from './storeAccess'

/** Decodes an order only when it's called, because most orders in a long list are never displayed. */
export type LazyOrder = () => StoreOrder

type SentOrder = LineIds & { optionLabel: string }
const sentOrdersCodec = list('<__>', separatedTexts('<_>', 'earlierIds', 'product', 'option', 'optionLabel'), '')

/** Each line of the cart has its own, because the user may order another product before the first order is in the list. */
const storedSentOrders = () => sentOrdersCodec.read(userStorage.sentOrder)

// ---- Before and after an order ----

/** Returns false if an earlier order for the product was or may have been placed, so that the user doesn't order it twice. */
export const storeSentOrderUnlessPlaced = async (order: SentOrder): Promise<boolean> => {
  // The order only has to be recognised later if there is something to remove from the cart.
  if (!isInCart(order)) return true
  const orders = await fetchOrdersWithTimeout()
  // The list contained the earlier order, so the product was removed from the cart.
  if (!isInCart(order)) return false
  if (!orders) {
    const wasSentEarlier = storedSentOrders().some(sentOrder => isSameLine(sentOrder, order))
    // The list of orders, which opens next, then asks the user to check whether it contains the earlier order.
    if (wasSentEarlier) recordUnconfirmedChange(storeScreens.orders)
    return !wasSentEarlier
  }
  forgetSentOrder(order)
  const earlierIds = findSimilarIds(orders, order).join()
  userStorage.sentOrder = sentOrdersCodec.write([...storedSentOrders(), { ...order, earlierIds }])
  return true
}

const fetchOrdersWithTimeout = () =>
  new Promise<LazyOrder[] | undefined>(resolve => {
    let isWaiting = true
    const stopWaiting = () => {
      isWaiting = false
      resolve(undefined)
    }
    // The new order isn't sent until this promise resolves, so don't wait too long.
    setTimeout(stopWaiting, 15_000)
    fetchOrdersAndUpdateCart({ isStillWanted: () => isWaiting, fallback: stopWaiting }).then(resolve)
  })

export const forgetSentOrder = (line: LineIds): void => {
  userStorage.sentOrder = sentOrdersCodec.write(storedSentOrders().filter(order => !isSameLine(order, line)))
}

// ---- Listing the orders ----

export const fetchOrdersAndUpdateCart = async (options?: RequestOptions): Promise<LazyOrder[]> => {
  const rights = encodeRights()
  const { orders } = await sendRequest(listOrdersRequest, () => ({ rights }), options)
  removePlacedOrdersFromCart(orders)
  return orders
}

/** Returns "admin", or a flag for each of `ordersScreenRights`, as in "y,n,n". */
const encodeRights = () => {
  const rights = currentUserRights()
  if (rights.SupervisorsPermissions_OP === 'admin') return 'admin'
  return ordersScreenRights.map(right => (rights[right] === 'y' ? 'y' : 'n')).join()
}

const removePlacedOrdersFromCart = (orders: LazyOrder[]) => {
  for (const sentOrder of storedSentOrders()) {
    const earlierIds = sentOrder.earlierIds.split(',')
    const isPlaced = findSimilarIds(orders, sentOrder).some(id => !earlierIds.includes(id))
    if (isPlaced) removeFromCart(sentOrder)
    // The user may also have deleted the line.
    if (!isInCart(sentOrder)) forgetSentOrder(sentOrder)
  }
}

/** Orders contain the option's label, but not its id. */
const findSimilarIds = (orders: LazyOrder[], { product, optionLabel }: SentOrder) =>
  orders
    .map(readOrder => readOrder())
    .filter(order => order.user === persistent.userId && order.product === product && order.option === optionLabel)
    .map(({ id }) => id)
