// Places orders, lists them, and finds out whether an order was placed although the phone got no response.
//
// Before a product in the cart is ordered, the phone stores the ids of similar orders: those of the same user for the
// same product and option. If a later list contains a similar order with a new id, the sent order was placed. Its product
// is then removed from the cart.
import { currentUserRights } from '../core/account/rights'
import { openScreen, waitUntilScreenCloses } from '../core/navigation'
import type { RequestOptions } from '../core/request/requestOptions'
import { sendRequest } from '../core/request/sendRequest'
import { persistent } from '../core/storage/stores'
import { userStorage } from '../core/storage/userStorage'
import { outcomes, separatedTexts, type ValuesOf, type WriteOutcome } from '../core/wire/codec'
import { listOrdersRequest, placeOrderRequest, type StoreOrder } from '../core/wire/store'
import { isInCart, removeFromCart } from './cart'
import { storeScreens } from './navigation'
import { ordersScreenRights } from './storeAccess'

/** Decodes an order only when it's called, because most orders in a long list are never displayed. */
export type LazyOrder = () => StoreOrder

const sentOrderCodec = separatedTexts('<_>', 'earlierIds', 'product', 'option', 'optionLabel')

/** Orders contain the option's label, but not its id. */
const findSimilarIds = (orders: LazyOrder[], product: string, optionLabel: string) =>
  orders
    .map(readOrder => readOrder())
    .filter(order => order.user === persistent.userId && order.product === product && order.option === optionLabel)
    .map(({ id }) => id)

const forgetSentOrder = () => {
  userStorage.sentOrder = ''
}

// ---- Placing an order ----

type Order = ValuesOf<typeof placeOrderRequest.requestFields>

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

/**
 * Only needed for a product in the cart, because it's removed from there once it has been ordered. Returns false if an
 * earlier order has turned out to be placed, so that the user doesn't order the product twice.
 */
const storeSentOrder = async ({ id: product, option }: Order) => {
  const line = { product, option: option.id }
  if (!isInCart(line)) return true
  const orders = await fetchOrdersWithTimeout()
  if (!isInCart(line)) return false
  if (!orders) return true
  const earlierIds = findSimilarIds(orders, product, option.label).join()
  userStorage.sentOrder = sentOrderCodec.write({ earlierIds, product, option: option.id, optionLabel: option.label })
  return true
}

export const placeOrder = async (order: Order): Promise<WriteOutcome> => {
  // Only once, although `getValues` runs for each attempt.
  const storingSentOrder = storeSentOrder(order)
  const getValues = async () => {
    // This can take several seconds. If the user leaves the screen meanwhile, the order isn't sent, and the next screen says so.
    const isNewOrder = await storingSentOrder
    return isNewOrder ? order : 'alreadySaved'
  }
  const { outcome } = await sendRequest(placeOrderRequest, getValues, { screenToCheck: storeScreens.orders })
  const wasPlacedEarlier = !(await storingSentOrder)
  if (wasPlacedEarlier) {
    // The user may have ordered another quantity this time, so show the earlier order.
    openScreen(storeScreens.orders, { target: 'content' })
    return waitUntilScreenCloses()
  }
  // Without a clear response, `sendRequest` never resolves, so the order stays stored.
  forgetSentOrder()
  if (outcome === outcomes.done) removeFromCart({ product: order.id, option: order.option.id })
  return outcome
}

// ---- Listing the orders ----

const removePlacedOrderFromCart = (orders: LazyOrder[]) => {
  const { earlierIds, product, option, optionLabel } = sentOrderCodec.read(userStorage.sentOrder)
  const hasSentOrder = product !== ''
  if (!hasSentOrder) return
  const isPlaced = findSimilarIds(orders, product, optionLabel).some(id => !earlierIds.split(',').includes(id))
  if (!isPlaced) return
  removeFromCart({ product, option })
  forgetSentOrder()
}

/** Returns "admin", or a flag for each of `ordersScreenRights`, as in "y,n,n". */
const encodeRights = () => {
  const rights = currentUserRights()
  if (rights.SupervisorsPermissions_OP === 'admin') return 'admin'
  return ordersScreenRights.map(right => (rights[right] === 'y' ? 'y' : 'n')).join()
}

export const fetchOrdersAndUpdateCart = async (options?: RequestOptions): Promise<LazyOrder[]> => {
  const rights = encodeRights()
  const { orders } = await sendRequest(listOrdersRequest, () => ({ rights }), options)
  removePlacedOrderFromCart(orders)
  return orders
}
