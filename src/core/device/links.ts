// What leads out of the app: pages, app stores, the dialler.
import { Capacitor } from '@capacitor/core'
import { removeTrunkZero, toLatinDigits } from '../formats/digits'
import { isWebAddress } from '../navigation'

const storePage = /^market:\/\/(details\?id=[\w.]+(&\S*)?)$/

/** A phone opens the app's own address, whatever its port, in place of the app: a page there could do what the app may. */
const isOwn = (address: string) =>
  Capacitor.isNativePlatform() && new URL(address, window.location.href).hostname === window.location.hostname

/** Opens a page outside the app; false for an address that isn't one. */
export const openExternalPage = (address: string) => {
  if (!address || !isWebAddress(address) || isOwn(address)) return false
  window.open(address, '_blank', 'noopener')
  return true
}

/** True as soon as another app stands in front of this one. A phone without a store opens nothing, and doesn't say so. */
const isCovered = async () => {
  for (let turn = 0; turn < 10 && document.hasFocus(); turn++) await new Promise(resolve => setTimeout(resolve, 100))
  return !document.hasFocus()
}

/** Opens an app's page in the app store, or the web page that a release names for it; false when nothing has opened. */
export const openAppStore = async (address: string) => {
  const page = address.match(storePage)?.[1]
  if (!page) return openExternalPage(address)
  if (!Capacitor.isNativePlatform()) return openExternalPage(`https://play.google.com/store/apps/${page}`)
  window.open(address, '_system')
  return isCovered()
}

/**
 * Opens the dialler with a number. One that was copied from a chat has marks around it that nobody sees, and hyphens that no
 * keyboard has. One with "*" or "#" could change the phone's settings and isn't dialled.
 */
export const dial = (number: string) => {
  const dialled = removeTrunkZero(toLatinDigits(number)).replace(/[\s().\p{Pd}\p{Cf}/]/gu, '')
  if (!/^\+?\d+$/.test(dialled)) return false
  window.open(`tel:${dialled}`, '_self')
  return true
}
