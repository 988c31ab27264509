// The cart, which is stored on the phone. It has one line for each product and option.
import { persistent } from '../core/storage/stores'
import { type CartLine, storedCart } from '../core/wire/store'

type LineIds = Pick<CartLine, 'product' | 'option'>

const isSameLine = (a: LineIds, b: LineIds) => a.product === b.product && a.option === b.option

/** If the stored count is 0, the cart is empty, even if lines are still stored. */
const cartLines = () => (Number(persistent.cartCount) ? storedCart.read(persistent.cart) : [])

const saveCart = (lines: CartLine[]) => {
  persistent.cart = storedCart.write(lines)
  persistent.cartCount = String(lines.length)
}

/** The servers return the cart without the products that the store no longer sells. */
export const replaceCart = (cart: string, count: string): void => {
  persistent.cart = cart
  persistent.cartCount = count
}

/** Returns false if the cart already has the product with this option. */
export const addToCart = (line: CartLine): boolean => {
  const lines = cartLines()
  if (lines.some(otherLine => isSameLine(otherLine, line))) return false
  saveCart([...lines, line])
  return true
}

export const removeFromCart = (ids: LineIds): void => saveCart(cartLines().filter(line => !isSameLine(line, ids)))

export const clearCart = (): void => saveCart([])

/** The number of lines. The cart button has room for only one digit. */
export const cartBadgeText = () => {
  const count = Number(persistent.cartCount)
  return count > 9 ? '+9' : count
}
