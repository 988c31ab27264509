// Passes an order to the screen on which the user confirms its delivery. Unlike all others, this key is stored without a
// prefix.
const storageKey = 'PAGE_TempValue'
const valueKind = 'VENTACHATLIVRAISON'

export const setDeliveryOrderId = (orderId: string) => sessionStorage.setItem(storageKey, `${valueKind}<@@>${orderId}`)

/** Returns the order's id, or undefined when the stored value is of another kind. */
export const deliveryOrderId = () => {
  const [kind, orderId = ''] = (sessionStorage.getItem(storageKey) ?? '').split('<@@>')
  return kind === valueKind ? orderId : undefined
}
