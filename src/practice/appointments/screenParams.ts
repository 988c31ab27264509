import { readScreenParams } from '../../core/screenParams'

/** The practice's account at the appointment service, which `home.ts` passes to the other screens. */
export const appointmentAccountId = () => readScreenParams()[0] ?? ''
