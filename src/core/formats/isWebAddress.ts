/**
 * Whether an address, relative or absolute, leads to a web page. Servers could also send a `javascript:` address, so
 * let the browser determine the protocol.
 */
export const isWebAddress = (address: string): boolean => {
  const link = document.createElement('a')
  link.href = address
  return /^https?:$/.test(link.protocol)
}
