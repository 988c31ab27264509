import { readScreenParams } from '../../core/screenParams'

/** The practice's account at the appointment service, as the home hands it over. */
export const handedAccountId = () => readScreenParams()[0] ?? ''
