import { readScreenParams } from '../../core/screenParams'

/**
 * The id of the practice's account at the appointment service. `home.ts` passes this id to the other screens. Read only once,
 * because a tapped notification may select an item while this screen is still saving a change.
 */
export const [accountIdAtAppointmentService = ''] = readScreenParams()
