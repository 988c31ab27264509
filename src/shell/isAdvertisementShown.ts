import { persistent } from '../core/storage/stores'

/** In a file of its own, so that the header needn't load the code for displaying advertisements. */
export const isAdvertisementShown = () => !['', 'n'].includes(persistent.isAdvertisementOpen)
