import { persistent } from '../core/storage/stores'

/**
 * Whether an advertisement with a countdown is open, or about to reopen after a restart of the app. This function has a file
 * of its own, so that the header can import it without the code that displays advertisements.
 */
export const hasUndismissedAdvertisement = (): boolean => !['', 'n'].includes(persistent.isAdvertisementOpen)
