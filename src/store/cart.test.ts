// @vitest-environment happy-dom
import { beforeEach, expect, test } from 'vitest'
import { persistent } from '../core/storage/stores'
import { addToCart, emptyCart, removeFromCart } from './cart'

const kept = () => [persistent.cart, persistent.cartCount]
const line = (product: string, quantity: string, option = '') => ({ product, quantity, option })

beforeEach(() => localStorage.clear())

test('a product is in the cart once for each of its options', () => {
  expect(addToCart(line('7', '2'))).toBe(true)
  expect(kept()).toEqual(['7,2,vide', '1'])
  expect(addToCart(line('7', '5'))).toBe(false)
  expect(addToCart(line('7', '1', '71'))).toBe(true)
  expect(addToCart(line('8', '1'))).toBe(true)
  expect(kept()).toEqual(['7,2,vide<@@>7,1,71<@@>8,1,vide', '3'])

  removeFromCart(line('7', '9', '71'))
  expect(kept()).toEqual(['7,2,vide<@@>8,1,vide', '2'])
  removeFromCart(line('6', '1'))
  expect(kept()).toEqual(['7,2,vide<@@>8,1,vide', '2'])
  emptyCart()
  expect(kept()).toEqual(['', '0'])
})

test('lines behind a count of none are left from before', () => {
  persistent.cart = '1,1,vide<@@>2,1,vide'
  persistent.cartCount = '0'
  addToCart(line('7', '2'))
  expect(kept()).toEqual(['7,2,vide', '1'])
})
