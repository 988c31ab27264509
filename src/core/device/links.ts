// Opens web pages, app stores and the dialler outside the app, and shares links.
import { Capacitor } from '@capacitor/core'
import { isWebAddress } from '../formats/isWebAddress'
import { removeZeroInParentheses, toLatinDigits } from '../formats/strings'

/**
 * Whether a phone would open the address inside the app, where the page would have all of the app's permissions. Phones
 * do this for the app's own host, on any port.
 */
const opensInApp = (address: string) =>
  Capacitor.isNativePlatform() && new URL(address, window.location.href).hostname === window.location.hostname

/** Returns false if the address is missing or not allowed. */
export const openExternalPage = (address: string): boolean => {
  if (!address || !isWebAddress(address) || opensInApp(address)) return false
  window.open(address, '_blank', 'noopener')
  return true
}

/**
 * Waits up to a second for another app to come to the foreground, and returns whether one did. Needed because phones
 * report no error if, for example, they have no app store.
 */
const isOtherAppOpening = async () => {
  for (let attempt = 0; attempt < 10 && document.hasFocus(); attempt++) {
    await new Promise(resolve => setTimeout(resolve, 100))
  }
  return !document.hasFocus()
}

/**
 * Opens the page of an app in the phone's app store, such as "market://details?id=com.example", or a web page. Returns
 * false if nothing has opened.
 */
export const openAppStore = async (address: string): Promise<boolean> => {
  const pathInStore = address.match(/^market:\/\/(details\?id=[\w.]+(&\S*)?)$/)?.[1]
  if (!pathInStore) return openExternalPage(address)
  // Browsers can't open "market://" addresses, so they open the app store's website.
  if (!Capacitor.isNativePlatform()) return openExternalPage(`https://play.google.com/store/apps/${pathInStore}`)
  window.open(address, '_system')
  return isOtherAppOpening()
}

/** Numbers copied from a chat can also contain invisible characters and unusual hyphens. */
const separators = /[\s().\p{Pd}\p{Cf}/]/gu

/** Opens the dialler. Returns false if this isn't a phone number. */
export const dialNumber = (number: string): boolean => {
  // First remove the "(0)" of a number like "+33 (0)6". Without its parentheses, the zero would be dialled.
  const dialledNumber = removeZeroInParentheses(toLatinDigits(number)).replace(separators, '')
  // Codes with "*" or "#" could change the phone's settings.
  const isPhoneNumber = /^\+?\d+$/.test(dialledNumber)
  if (isPhoneNumber) window.open(`tel:${dialledNumber}`, '_self')
  return isPhoneNumber
}

/** Lets the user share a link through another app, such as a messenger. */
export const shareLink = async (text: string, url: string): Promise<void> => {
  const { Share } = await import('@capacitor/share')
  // Fails if the user cancels.
  await Share.share({ text, url }).catch(() => {})
}
