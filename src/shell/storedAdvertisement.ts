// Stores an advertisement with a countdown until the user closes it, so that the next start of the app can show it again.
// Otherwise, they could skip it by restarting the app.
import { persistent } from '../core/storage/stores'

/** Also true while the advertisement is about to reopen after a restart of the app. */
export const hasUndismissedAdvertisement = (): boolean => persistent.isAdvertisementOpen

/** The app never reads the stored `action`, but the platform's documentation requires it. */
export const storeAdvertisement = (encodedAdvertisement: string, action: string): void => {
  persistent.isAdvertisementOpen = true
  persistent.advertisement = encodedAdvertisement
  persistent.advertisementAction = action
}

export const clearStoredAdvertisement = (): void => {
  persistent.isAdvertisementOpen = false
  persistent.advertisement = ''
  persistent.advertisementAction = ''
}
