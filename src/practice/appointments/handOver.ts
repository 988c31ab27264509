import { session } from '../../core/storage/stores'

/** The practice's account at the appointment service, as the home hands it over. */
export const account = () => session.PAGE_TempValue.split('<@@>')[1] ?? ''
