// The sample data of the store: its products, and each account's orders, favourites and payment methods.
import { orderStates } from '../../src/core/wire/store'
import { type Order, preparingState } from '../answers/orderProgress'
import type { Payments } from '../answers/payments'
import { priceOf } from '../answers/store'
import { firstUserId } from '../people'
import { type ProductClass, type StoreProduct, sampleProducts } from './products'

/** Each of the first sample user's practices and laboratories has placed these orders, the latest first. */
const orders: Pick<Order, 'state' | 'product' | 'quantity' | 'mode' | 'date'>[] = [
  { state: orderStates.sent, product: '102', quantity: 1, mode: 'Especes', date: '28/09/2026 10:15' },
  { state: preparingState, product: '114', quantity: 2, mode: 'Credit', date: '25/09/2026 11:15' },
  { state: orderStates.inDelivery, product: '126', quantity: 3, mode: 'Especes', date: '22/09/2026 12:15' },
  { state: orderStates.problem, product: '139', quantity: 1, mode: 'Credit', date: '19/09/2026 13:15' },
  { state: orderStates.delivered, product: '151', quantity: 2, mode: 'Especes', date: '16/09/2026 14:15' },
  { state: orderStates.delivered, product: '164', quantity: 3, mode: 'Credit', date: '13/09/2026 15:15' },
]

const createOrders = (account: string, latestId: number, products: StoreProduct[]) =>
  orders.map((order, index): Order => {
    const product = products.find(({ id }) => id === order.product)!
    const option = product.options[0]?.label ?? ''
    return { ...order, id: `${latestId - index}`, account, user: firstUserId, option, unitPrice: priceOf(product) }
  })

interface StoreData {
  classes: ProductClass[]
  products: StoreProduct[]
  orders: Order[]
  favourites: { id: string; user: string; product: string }[]
  /** The payment methods of each account, by account id. Accounts without an entry have none. */
  payments: Record<string, Payments>
}

export const sampleStore = (): StoreData => {
  const { classes, products } = sampleProducts()
  return {
    classes,
    products,
    orders: [
      ...createOrders('1', 810, products),
      ...createOrders('2', 820, products),
      ...createOrders('3', 830, products),
      ...createOrders('4', 840, products),
    ],
    favourites: [
      { id: '1', user: firstUserId, product: '101' },
      { id: '2', user: firstUserId, product: '112' },
      { id: '3', user: firstUserId, product: '144' },
    ],
    payments: {
      '1': { cash: true, credit: { limit: 20_000, used: 7000 } },
      '2': { suspended: true, cash: true },
      '4': { cash: true, credit: { used: 0 }, cards: true },
    },
  }
}
