import { persistent } from '../core/storage/stores'

/**
 * Whether an advertisement with a countdown is open, or was open when the app was closed and will be shown again. The function
 * has a file of its own, so that the header can import it without the code that displays advertisements.
 */
export const isAdvertisementShown = (): boolean => !['', 'n'].includes(persistent.isAdvertisementOpen)
