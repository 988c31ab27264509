// Loads the account's orders, and finds out whether an order was placed although the phone got no response.
//
// Before a product in the cart is ordered, the phone stores the ids of similar orders: those of the same user for the
// same product and option. If a later list contains a similar order with a new id, the sent order was placed. Its product
// is then removed from the cart.
import { sendRequest } from '../core/request/sendRequest'
import { currentUserRights } from '../core/rights'
import { persistent } from '../core/storage/stores'
import { userStorage } from '../core/storage/userStorage'
import { separatedTexts } from '../core/wire/codec'
import { storeRights } from '../core/wire/rights'
import { listOrdersRequest, type StoreOrder } from '../core/wire/store'
import { isInCart, removeFromCart } from './cart'

/** Decodes an order only when it's called, because most orders in a long list are never displayed. */
export type LazyOrder = () => StoreOrder

/** The user needs at least one of these rights to see any orders. */
export const ordersScreenRights = [storeRights.buy, storeRights.seeCurrentOrders, storeRights.seeAllOrders]

// ---- Finding a sent order in the list ----

/**
 * Encodes a sent order, with the ids of similar orders that existed before. If a later list contains a similar order with
 * a new id, this is the sent order.
 */
const sentOrderCodec = separatedTexts('<_>', 'earlierIds', 'product', 'option', 'optionLabel')

/** Returns the ids of the user's own orders for this product and option. Orders contain the option's label, but not its id. */
const findSimilarIds = (orders: LazyOrder[], product: string, optionLabel: string) =>
  orders
    .map(readOrder => readOrder())
    .filter(order => order.user === persistent.userId)
    .filter(order => order.product === product && order.option === optionLabel)
    .map(({ id }) => id)

export const forgetSentOrder = (): void => {
  userStorage.sentOrder = ''
}

/**
 * Removes a product from the cart if the list shows that it was ordered, although the phone got no response. In that case, the
 * list contains a new order for the same product and option.
 */
const removePlacedOrderFromCart = (orders: LazyOrder[]) => {
  const { earlierIds, product, option, optionLabel } = sentOrderCodec.read(userStorage.sentOrder)
  const hasSentOrder = product !== ''
  if (!hasSentOrder) return
  const isNewOrder = (id: string) => !earlierIds.split(',').includes(id)
  const isPlaced = findSimilarIds(orders, product, optionLabel).some(isNewOrder)
  if (!isPlaced) return
  removeFromCart({ product, option })
  forgetSentOrder()
}

// ---- Loading the orders ----

interface FetchOptions {
  /** Called before each attempt. Returning false cancels the request. */
  isStillWanted?: () => boolean
  /** Called after the last failed attempt, in place of the usual error handling. */
  onFailure?: () => void
}

/** Returns the user's rights in the format of the request: "admin", or a flag for each of `ordersScreenRights`, as in "y,n,n". */
const encodeRights = () => {
  // `currentUserRights()` also returns the user's role.
  const { SupervisorsPermissions_OP: role, ...rights } = currentUserRights()
  if (role === 'admin') return 'admin'
  return ordersScreenRights.map(right => (rights[right] === 'y' ? 'y' : 'n')).join()
}

/**
 * Loads the orders that the user may see. If an order from the cart was placed although the phone got no response, removes its
 * product from the cart.
 */
export const fetchOrders = async ({ isStillWanted, onFailure }: FetchOptions = {}): Promise<LazyOrder[]> => {
  const rights = encodeRights()
  const { orders } = await sendRequest(listOrdersRequest, () => ({ rights }), {
    isStillWanted,
    fallback: onFailure,
  })
  removePlacedOrderFromCart(orders)
  return orders
}

/** Loads the existing orders before a new one is sent. Returns undefined if this fails or takes longer than 15 seconds. */
const fetchOrdersWithTimeout = () =>
  new Promise<LazyOrder[] | undefined>(resolve => {
    let isWaiting = true
    const stopWaiting = () => {
      isWaiting = false
      resolve(undefined)
    }
    // The new order isn't sent until this promise resolves, so don't wait too long.
    setTimeout(stopWaiting, 15_000)
    // After the timeout, `isStillWanted` prevents further attempts.
    fetchOrders({ isStillWanted: () => isWaiting, onFailure: stopWaiting }).then(resolve)
  })

/**
 * Called before a product is ordered. If it's in the cart, stores the ids of similar earlier orders, so that the app can tell
 * later whether the new order was placed, even without a response.
 */
export const storeEarlierOrdersOfCartProduct = async (
  product: string,
  option: { id: string; label: string },
): Promise<void> => {
  // The earlier orders are only needed to remove the product from the cart later, so skip products that aren't in the cart.
  if (!isInCart({ product, option: option.id })) return
  const orders = await fetchOrdersWithTimeout()
  if (!orders) return
  // If a later list contains a similar order whose id isn't in `earlierIds`, the new order was placed.
  const earlierIds = findSimilarIds(orders, product, option.label).join()
  userStorage.sentOrder = sentOrderCodec.write({ earlierIds, product, option: option.id, optionLabel: option.label })
}
