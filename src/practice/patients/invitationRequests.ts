// The requests for the practice's invitations to its patient area.
import { openShell } from '../../core/back'
import type { RequestOptions } from '../../core/request/requestOptions'
import { sendRequest } from '../../core/request/sendRequest'
import { errorOutcome, type Outcome } from '../../core/ui'
import { outcomes } from '../../core/wire/codec'
import {
  alreadyInvitedCode,
  createPatientInvitationRequest,
  deletePatientInvitationRequest,
  type Invitation,
  listPatientInvitationsRequest,
} from '../../core/wire/patients'
import { itemGoneCode, successCode } from '../../core/wire/responseCodes'

export const fetchInvitations = async (): Promise<Invitation[]> => {
  const response = await sendRequest(listPatientInvitationsRequest, () => ({}), {
    unexpectedCodeAction: 'leaveAccount',
  })
  return response.invitations
}

/** Somebody else has already invited the patient, or deleted the invitation. Buttons show this as an error. */
export const alreadyDone = errorOutcome

const outcomeOf = ({ code, outcome }: { code: string; outcome: Outcome }) => {
  // With another code, `done` means that an earlier attempt to send this request has made the change.
  const isOwnChange = code === successCode || outcome === outcomes.done
  return isOwnChange ? outcome : alreadyDone
}

/** If the servers keep responding with an unexpected code or state, the shell opens this screen again. */
const reopenScreenAfterFailure = {
  unexpectedCodeFallback: openShell,
  unexpectedStateFallback: openShell,
} satisfies RequestOptions

/** Calls `getValues` before each attempt. */
export const invitePatient = async (getValues: () => { phone: string; code: string }): Promise<Outcome> =>
  outcomeOf(
    await sendRequest(createPatientInvitationRequest, getValues, {
      codes: [successCode, alreadyInvitedCode],
      ...reopenScreenAfterFailure,
    }),
  )

export const deleteInvitation = async (id: string): Promise<Outcome> =>
  outcomeOf(
    await sendRequest(deletePatientInvitationRequest, () => ({ id }), {
      codes: [successCode, itemGoneCode],
      ...reopenScreenAfterFailure,
      // Keep what the user has typed for a new invitation.
      savedFields: [],
    }),
  )

// Exported under the names that the platform's documentation uses.
export { deleteInvitation as function_dell, invitePatient as function_addnew }
