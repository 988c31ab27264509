// The cart lives on the phone. It holds a product once for each of its options.
import { persistent } from '../core/storage/stores'
import { type CartLine, storedCart } from '../core/wire/store'

const isSame = (line: CartLine, { product, option }: Omit<CartLine, 'quantity'>) =>
  line.product === product && line.option === option

/** A count that says "empty" counts for more than what is left behind it. */
export const cartLines = () => (Number(persistent.cartCount) ? storedCart.read(persistent.cart) : [])

const keep = (lines: CartLine[]) => {
  persistent.cart = storedCart.write(lines)
  persistent.cartCount = String(lines.length)
}

export const isInCart = (one: Omit<CartLine, 'quantity'>) => cartLines().some(line => isSame(line, one))

/** False when it is there already; that line stays as it is. */
export const addToCart = (line: CartLine) => {
  if (isInCart(line)) return false
  keep([...cartLines(), line])
  return true
}

export const removeFromCart = (gone: Omit<CartLine, 'quantity'>) =>
  keep(cartLines().filter(line => !isSame(line, gone)))

export const emptyCart = () => keep([])
