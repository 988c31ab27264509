import { persistent } from '../core/storage/stores'

/**
 * Whether an advertisement is open, or will open again because the app was closed in the meantime. The function has a
 * file of its own, so that the header can import it without the code that displays advertisements.
 */
export const isAdvertisementShown = (): boolean => !['', 'n'].includes(persistent.isAdvertisementOpen)
