// @vitest-environment happy-dom
import { beforeEach, expect, test } from 'vitest'
import { persistent } from '../core/storage/stores'
import { addToCart, clearCart, removeFromCart } from './cart'

const storedValues = () => [persistent.cart, persistent.cartCount]
const line = (product: string, quantity: string, option = '') => ({ product, quantity, option })

beforeEach(() => localStorage.clear())

test('keeps one line in the cart for each combination of product and option', () => {
  expect(addToCart(line('7', '2'))).toBe(true)
  expect(storedValues()).toEqual(['7,2,vide', '1'])
  expect(addToCart(line('7', '5'))).toBe(false)
  expect(addToCart(line('7', '1', '71'))).toBe(true)
  expect(addToCart(line('8', '1'))).toBe(true)
  expect(storedValues()).toEqual(['7,2,vide<@@>7,1,71<@@>8,1,vide', '3'])

  removeFromCart(line('7', '9', '71'))
  expect(storedValues()).toEqual(['7,2,vide<@@>8,1,vide', '2'])
  removeFromCart(line('6', '1'))
  expect(storedValues()).toEqual(['7,2,vide<@@>8,1,vide', '2'])
  clearCart()
  expect(storedValues()).toEqual(['', '0'])
})

test('treats the cart as empty if the stored number of products is 0', () => {
  persistent.cart = '1,1,vide<@@>2,1,vide'
  persistent.cartCount = '0'
  addToCart(line('7', '2'))
  expect(storedValues()).toEqual(['7,2,vide', '1'])
})
