// What leads out of the app: pages, app stores, the dialler.
import { Capacitor } from '@capacitor/core'
import { isWebAddress } from '../navigation'

const storePage = /^market:\/\/details\?id=([\w.]+)$/

/** Opens a page outside the app; false for an address that isn't one. */
export const openOutside = (address: string) => {
  if (!address || !isWebAddress(address)) return false
  window.open(address, '_blank', 'noopener')
  return true
}

/** Opens an app's page in the app store, or the web page that a release names for it. */
export const openStore = (address: string) => {
  const app = address.match(storePage)?.[1]
  if (!app) return openOutside(address)
  if (!Capacitor.isNativePlatform()) return openOutside(`https://play.google.com/store/apps/details?id=${app}`)
  window.open(address, '_system')
  return true
}

/** Opens the dialler with a number. One with "*" or "#" could change the phone's settings and isn't dialled. */
export const dial = (number: string) => {
  const dialled = number.replace(/[\s().\-/]/g, '')
  if (!/^\+?\d+$/.test(dialled)) return false
  window.open(`tel:${dialled}`, '_self')
  return true
}
