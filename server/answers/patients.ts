// The patients of a practice. It invites them with a code, which they enter in the app to create a patient account.
import { checkPatientCodeRequest, patientInvitationCodes } from '../../src/core/wire/accounts'
import type { WriteOutcome } from '../../src/core/wire/codec'
import {
  alreadyInvitedCode,
  createPatientInvitationRequest,
  deletePatientInvitationRequest,
  listPatientInvitationsRequest,
  listPatientsRequest,
  searchPatientsRequest,
} from '../../src/core/wire/patients'
import { itemGoneCode, unknownUserCode } from '../../src/core/wire/responseCodes'
import { patientRights } from '../../src/core/wire/rights'
import { formatDate } from '../dates'
import {
  type Context,
  doneResponse,
  newId,
  nothingToDoResponse,
  publicAccess,
  refusedResponse,
  registerHandler,
  selectPage,
} from '../handlers'
import { findAdmin, firstPracticeId, fullName, guestId, matchesName } from '../people'
import { isPracticeWith } from '../requesters'
import { terminalCommands } from '../terminal'
import type { World } from '../world'
import { hasTooManyWrongCodes, recordWrongCode } from '../wrongCodes'
import { createVerificationCode } from './install'
import { sessionOnDevice, setRequester } from './signIn'

interface NewInvitation {
  id: string
  practice: string
  /** The patient's phone number, or '' if the practice hasn't entered any. */
  phone: string
  code: string
  /** The name of the staff member who invited the patient. */
  by: string
}

/** An invitation, and the patient who has accepted it. */
export const createPatientInvitation = (invitation: NewInvitation) => ({
  added: formatDate(new Date()),
  /** The id of the user who has accepted the invitation, or ''. The sample patients' ids aren't in `world.users`. */
  user: '',
  /** The id of the patient's account, or '' until the patient creates it. */
  account: '',
  name: '',
  photo: '',
  joined: '',
  ...invitation,
})
type PatientInvitation = ReturnType<typeof createPatientInvitation>

const isAccepted = ({ user }: PatientInvitation) => user !== ''

const canManagePatients = isPracticeWith(patientRights.enter)

const patientsOf = ({ world, requester }: Context) =>
  world.patients.filter(({ practice }) => practice === requester.account.id)

const pageSize = 15

registerHandler(listPatientsRequest, canManagePatients, (paging, context) => {
  const joinedPatients = patientsOf(context).filter(({ account }) => account !== '')
  const page = selectPage(joinedPatients, ({ joined }) => joined, paging, pageSize)
  return { rows: page.map(patient => ({ ...patient, time: patient.joined })) }
})

registerHandler(listPatientInvitationsRequest, canManagePatients, (_, context) => ({
  invitations: patientsOf(context)
    .filter(invitation => !isAccepted(invitation))
    .map(({ added, by, ...invitation }) => ({ ...invitation, date: added, name: by }))
    .reverse(),
}))

type WriteResponse = { code?: string; outcome?: WriteOutcome }

// The practice chooses the code of four digits.
registerHandler(createPatientInvitationRequest, canManagePatients, ({ phone, code }, context): WriteResponse => {
  const { world, requester } = context
  if (patientsOf(context).some(patient => patient.phone === phone)) return { code: alreadyInvitedCode }
  if (!/^\d{6,15}$/.test(phone) || !/^\d{4}$/.test(code)) return refusedResponse
  const practice = requester.account.id
  world.patients.push(
    createPatientInvitation({ id: newId(world), practice, phone, code, by: fullName(requester.user) }),
  )
  return doneResponse
})

registerHandler(deletePatientInvitationRequest, canManagePatients, ({ id }, context): WriteResponse => {
  const invitation = patientsOf(context).find(patient => patient.id === id && !isAccepted(patient))
  if (!invitation) return { code: itemGoneCode, ...nothingToDoResponse }
  context.world.patients = context.world.patients.filter(patient => patient !== invitation)
  return doneResponse
})

const findPendingInvitation = ({ patients }: World, phone: string, code: string) => {
  const pending = patients.filter(invitation => invitation.code === code && !invitation.user)
  const withSamePhone = pending.filter(invitation => phone && invitation.phone === phone)
  // If the patient's or the invitation's phone number is missing, only the codes can be compared.
  const withMissingPhone = pending.filter(invitation => !phone || !invitation.phone)
  const candidates = withSamePhone.length > 0 ? withSamePhone : withMissingPhone
  // Practices can choose the same code. If several invitations fit, it's unclear which one is meant.
  return candidates.length === 1 ? candidates[0] : undefined
}

// With the right code, the patient accepts the invitation. The app then creates their account: see `createAccountRequest`.
registerHandler(checkPatientCodeRequest, publicAccess, ({ device, user: id, phone, code }, context) => {
  const { world } = context
  const user = setRequester(context, id)
  if (!user || !sessionOnDevice(user, device) || id === guestId) return { code: unknownUserCode }

  const wrongCodesKey = `patient’s code by ${id}`
  if (hasTooManyWrongCodes(world, wrongCodesKey)) return { code: patientInvitationCodes.locked }
  // The app repeats the request if the response was lost, so the user may have accepted the invitation already.
  const accepted = world.patients.find(item => item.user === id && item.account === '' && item.code === code)
  const invitation = accepted ?? findPendingInvitation(world, phone, code)
  if (!invitation) {
    recordWrongCode(world, wrongCodesKey, code)
    return { code: patientInvitationCodes.wrong }
  }
  Object.assign(invitation, { user: id, name: fullName(user), joined: new Date().toISOString() })
  return { code: patientInvitationCodes.accepted, patient: invitation.id }
})

registerHandler(searchPatientsRequest, canManagePatients, ({ name }, context) => {
  const matches = patientsOf(context).filter(patient => isAccepted(patient) && matchesName(patient.name, name))
  return { patients: matches.slice(0, 30).map(patient => ({ ...patient, date: patient.added })) }
})

terminalCommands.add(
  'patient',
  'shows a code with which a patient opens the patient area of the first practice',
  ({ world }) => {
    const pending = world.patients.find(invitation => !isAccepted(invitation) && invitation.phone === '')
    if (pending) return `Code: ${pending.code}`
    const by = fullName(findAdmin(world, firstPracticeId))
    const code = createVerificationCode()
    world.patients.push(createPatientInvitation({ id: newId(world), practice: firstPracticeId, phone: '', code, by }))
    return `Code: ${code}`
  },
)
