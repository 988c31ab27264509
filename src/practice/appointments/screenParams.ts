import { readScreenParams } from '../../core/screenParams'

/** Returns the id of the practice's account at the appointment service. `home.ts` passes this id to the other screens. */
export const accountIdAtAppointmentService = (): string => readScreenParams()[0] ?? ''
