// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { persistent } from '../core/storage/stores'
import type { StoreOrder } from '../core/wire/store'
import { addToCart, cartLines } from './cart'
import { orderIsAnswered, orderLeaves, settleSentOrder } from './sentOrder'

test('only an order that has come into the list since takes its line out of the cart', () => {
  persistent.LS_CompteUser_ID = '1'
  const wax = { product: '186', option: '', label: '', quantity: '1' }
  const listed = (...ids: string[]) =>
    ids.map(id => () => ({ ...wax, id, user: '1', state: '0' }) as object as StoreOrder)
  settleSentOrder(listed('1'))
  orderLeaves(wax)
  orderIsAnswered(true)

  // The answer to the next one gets lost before anybody has looked at the list.
  addToCart(wax)
  orderLeaves(wax)
  settleSentOrder(listed('2', '1'))
  expect(cartLines()).toHaveLength(1)
  settleSentOrder(listed('3', '2', '1'))
  expect(cartLines()).toHaveLength(0)
})
