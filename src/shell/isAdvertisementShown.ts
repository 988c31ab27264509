import { persistent } from '../core/storage/stores'

/** The header needs to know no more of advertisements than this. */
export const isAdvertisementShown = () => !['', 'n'].includes(persistent.isAdvertisementOpen)
