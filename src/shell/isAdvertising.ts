import { persistent } from '../core/storage/stores'

/** The header needs to know no more of advertisements than this. */
export const advertisementIsShown = () => !['', 'n'].includes(persistent.PUBPOPUP_isrun)
