// The practice's invitations to its patient area that patients haven't accepted yet.
import { openShell } from '../../core/back'
import { toNationalNumber } from '../../core/formats/phoneNumbers'
import type { GetRequestValues, RequestOptions } from '../../core/request/requestOptions'
import { sendRequest } from '../../core/request/sendRequest'
import { errorOutcome, type Outcome } from '../../core/ui'
import { type Codec, type Fields, outcomes, type WriteOutcome } from '../../core/wire/codec'
import {
  alreadyInvitedCode,
  createPatientInvitationRequest,
  deletePatientInvitationRequest,
  type Invitation,
  listPatientInvitationsRequest,
} from '../../core/wire/patients'
import { itemGoneCode, successCode } from '../../core/wire/responseCodes'
import type { Verb } from '../../core/wire/verb'

/** Undefined until they are loaded. */
export let pendingInvitations: Invitation[] | undefined

export const loadInvitations = async (): Promise<void> => {
  const response = await sendRequest(listPatientInvitationsRequest, () => ({}), {
    unexpectedCodeAction: 'leaveAccount',
  })
  pendingInvitations = response.invitations
}

export const isInvited = (phone: string): boolean =>
  pendingInvitations?.some(invitation => toNationalNumber(invitation.phone) === toNationalNumber(phone)) ?? false

/**
 * If a colleague has already made the same change, the servers respond with `alreadyDoneCode`. The tapped button then shows an
 * error (`errorOutcome`), because this user's change wasn't made.
 */
const sendChange = async <V extends Fields>(
  verb: Verb<V, { outcome: Codec<WriteOutcome> }>,
  getValues: GetRequestValues<V>,
  alreadyDoneCode: string,
  options?: RequestOptions,
): Promise<Outcome> => {
  const { code, outcome } = await sendRequest(verb, getValues, {
    codes: [successCode, alreadyDoneCode],
    // If the servers keep responding with an unexpected code or state, the shell opens this screen again.
    unexpectedCodeFallback: openShell,
    unexpectedStateFallback: openShell,
    ...options,
  })
  // In this case, `done` means that an earlier attempt to send this request has probably made the change.
  if (code === alreadyDoneCode && outcome !== outcomes.done) return errorOutcome
  return outcome
}

export const invitePatient = (getValues: () => { phone: string; code: string }): Promise<Outcome> =>
  sendChange(createPatientInvitationRequest, getValues, alreadyInvitedCode)

export const deleteInvitation = (id: string): Promise<Outcome> =>
  // A deletion saves none of the fields, so the app keeps what the user has typed for a new invitation.
  sendChange(deletePatientInvitationRequest, () => ({ id }), itemGoneCode, { savedFields: [] })

// Exported under the names that the platform's documentation uses.
export { deleteInvitation as function_dell, invitePatient as function_addnew }
