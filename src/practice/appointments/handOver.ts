import { handed } from '../../core/handOver'

/** The practice's account at the appointment service, as the home hands it over. */
export const account = () => handed()[0] ?? ''
