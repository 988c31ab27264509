// Passes the id of an order to the screen on which the user confirms its delivery.

// This key lacks the prefix that `session` adds to all its keys, so `session` can't read the value.
const storageKey = 'PAGE_TempValue'
const valueKind = 'VENTACHATLIVRAISON'

export const passOrderIdToDeliveryScan = (orderId: string): void =>
  sessionStorage.setItem(storageKey, `${valueKind}<@@>${orderId}`)

export const orderIdPassedToDeliveryScan = (): string | undefined => {
  const [kind, orderId = ''] = (sessionStorage.getItem(storageKey) ?? '').split('<@@>')
  return kind === valueKind ? orderId : undefined
}
