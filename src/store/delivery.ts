// The order whose delivery is being confirmed. Its key has no prefix, unlike all others.
const key = 'PAGE_TempValue'
const kind = 'VENTACHATLIVRAISON'

export const handOverOrderId = (order: string) => sessionStorage.setItem(key, `${kind}<@@>${order}`)

/** None when something else was handed over. */
export const handedOrderId = () => {
  const [word, order = ''] = (sessionStorage.getItem(key) ?? '').split('<@@>')
  return word === kind ? order : undefined
}
