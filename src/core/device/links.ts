// Opens web pages, app stores and the dialler outside the app.
import { Capacitor } from '@capacitor/core'
import { removeZeroInParentheses, toLatinDigits } from '../formats/digits'
import { isWebAddress } from '../navigation'

/**
 * Whether a phone would open the address inside the app, where the page would have all of the app's permissions. Phones
 * do this for the app's own host, on any port.
 */
const opensInApp = (address: string) =>
  Capacitor.isNativePlatform() && new URL(address, window.location.href).hostname === window.location.hostname

/** Opens a web page outside the app. Returns false if the address is missing or not allowed. */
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
 * Matches the address of an app in the phone's app store, such as "market://details?id=com.example". Captures the part
 * after "market://", because the addresses of the store's website end with it, too.
 */
const appStoreAddress = /^market:\/\/(details\?id=[\w.]+(&\S*)?)$/

/** The app store's website, for browsers. They can't open addresses that begin with "market://". */
const appStoreWebsite = 'https://play.google.com/store/apps/'

/** Opens the page where the user can update an app. Returns false if nothing has opened. */
export const openAppStore = async (address: string): Promise<boolean> => {
  const pathInStore = address.match(appStoreAddress)?.[1]
  // Addresses that don't begin with "market://" open as web pages.
  if (!pathInStore) return openExternalPage(address)
  // Browsers can't open "market://" addresses, so they open the app store's website.
  if (!Capacitor.isNativePlatform()) return openExternalPage(appStoreWebsite + pathInStore)
  window.open(address, '_system')
  // Phones without an app store report no error, so check whether the store has appeared.
  return isOtherAppOpening()
}

/**
 * Matches the characters between the digits of a phone number. Numbers copied from a chat can also contain invisible
 * characters and unusual hyphens. Before using this pattern, remove the "(0)" of numbers such as "+33 (0)6", or the
 * zero would be dialled.
 */
const separators = /[\s().\p{Pd}\p{Cf}/]/gu

/**
 * Opens the dialler with a number. Returns false if it isn't a phone number. Doesn't allow codes with "*" or "#",
 * because they could change the phone's settings.
 */
export const dialNumber = (number: string): boolean => {
  const numberWithSeparators = removeZeroInParentheses(toLatinDigits(number))
  const dialledNumber = numberWithSeparators.replace(separators, '')
  const isPhoneNumber = /^\+?\d+$/.test(dialledNumber)
  if (isPhoneNumber) window.open(`tel:${dialledNumber}`, '_self')
  return isPhoneNumber
}
