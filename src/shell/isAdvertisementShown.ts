import { persistent } from '../core/storage/stores'

/** Whether an advertisement is open. In a file of its own, because the header doesn't need the code that displays it. */
export const isAdvertisementShown = () => !['', 'n'].includes(persistent.isAdvertisementOpen)
