import { handedValues } from '../../core/handOver'

/** The practice's account at the appointment service, as the home hands it over. */
export const handedAccountId = () => handedValues()[0] ?? ''
