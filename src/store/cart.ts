// The cart, which is stored on the phone. It has one line for each product and option.
import { persistent } from '../core/storage/stores'
import { type CartLine, storedCart } from '../core/wire/store'

/** The ids of a product and its option, which identify a line of the cart. */
type LineIds = Pick<CartLine, 'product' | 'option'>

const isSameLine = (a: LineIds, b: LineIds) => a.product === b.product && a.option === b.option

/** Returns the lines of the cart. If the stored count is 0, the cart is empty, even if lines are still stored. */
export const cartLines = () => {
  const isEmpty = !Number(persistent.cartCount)
  return isEmpty ? [] : storedCart.read(persistent.cart)
}

const saveCart = (lines: CartLine[]) => {
  persistent.cart = storedCart.write(lines)
  persistent.cartCount = String(lines.length)
}

export const isInCart = (ids: LineIds): boolean => cartLines().some(line => isSameLine(line, ids))

/** Adds a line and returns true. If the cart already has the product with this option, changes nothing and returns false. */
export const addToCart = (line: CartLine): boolean => {
  if (isInCart(line)) return false
  saveCart([...cartLines(), line])
  return true
}

export const removeFromCart = (ids: LineIds): void => saveCart(cartLines().filter(line => !isSameLine(line, ids)))

export const clearCart = (): void => saveCart([])

/** Returns the number for a cart button, which has room for only one digit. Above 9, returns "+9". */
export const cartBadgeText = (count: number) => (count > 9 ? '+9' : count)
