// The patients of a practice. The practice invites them with a code that lets them create a patient account in the app.
import type { WriteOutcome } from '../src/core/wire/codec'
import {
  alreadyInvitedCode,
  createPatientInvitationRequest,
  deletePatientInvitationRequest,
  listPatientInvitationsRequest,
  listPatientsRequest,
  searchPatientsRequest,
} from '../src/core/wire/patients'
import { itemGoneCode } from '../src/core/wire/responseCodes'
import { patientRights } from '../src/core/wire/rights'
import { terminalCommands } from './commands'
import { daysAgo, formatDate } from './dates'
import { type Context, doneResponse, refusedResponse, registerHandler } from './handlers'
import { newId } from './ids'
import { createVerificationCode } from './install'
import { selectPage } from './items'
import { findAdmin, firstPracticeId, fullName, matchesName } from './people'
import { portraitUrl } from './portraits'
import { isPracticeWith } from './rights'
import type { World } from './world'

/** An invitation, and the patient who has accepted it. */
interface PatientInvitation {
  id: string
  practice: string
  /** The patient's phone number, or '' if the practice hasn't entered any. */
  phone: string
  code: string
  added: string
  /** The name of the staff member who invited the patient. */
  by: string
  /** The id of the user who has accepted the invitation, or ''. The sample patients' ids aren't in `world.users`. */
  user: string
  /** The id of the patient's account, or '' until the patient creates it. */
  account: string
  name: string
  photo: string
  joined: string
}

/** The fields of an invitation that stay empty until a patient accepts it. */
const notAccepted = { user: '', account: '', name: '', photo: '', joined: '' }

/** Female and male names alternate, like the sexes of the sample patients. */
const firstNames = ['Yasmine', 'Omar', 'Khadija', 'Mehdi', 'Imane', 'Rachid', 'Nadia', 'Hamza']
const lastNames = ['Alaoui', 'Bennis', 'Chraibi', 'El Fassi', 'Idrissi']

const sampleInvitation = (
  { id, phone, code }: Pick<PatientInvitation, 'id' | 'phone' | 'code'>,
  addedDaysAgo: number,
): PatientInvitation => ({
  id,
  practice: firstPracticeId,
  phone,
  code,
  added: formatDate(daysAgo(addedDaysAgo)),
  by: 'Salma Benali',
  ...notAccepted,
})

/** The patient accepted the invitation one day after it was sent. */
const samplePatient = (index: number): PatientInvitation => {
  const twoDigits = String(10 + index)
  const sex = index % 2 === 0 ? 'F' : 'M'
  const hasPhoto = index % 3 !== 0
  const invitedDaysAgo = 90 - 2 * index
  return {
    ...sampleInvitation(
      { id: `8${twoDigits}`, phone: `06700011${twoDigits}`, code: `${twoDigits}${99 - index}` },
      invitedDaysAgo,
    ),
    user: `patient ${twoDigits}`,
    account: `patient ${twoDigits}`,
    name: `${firstNames[index % firstNames.length]} ${lastNames[index % lastNames.length]}`,
    photo: hasPhoto ? portraitUrl(sex, index, 'plain') : '',
    joined: daysAgo(invitedDaysAgo - 1).toISOString(),
  }
}

export const samplePatients = () => [
  ...Array.from({ length: 40 }, (_, index) => samplePatient(index)),
  sampleInvitation({ id: '901', phone: '0612000041', code: '2746' }, 6),
  sampleInvitation({ id: '902', phone: '0612345678', code: '4410' }, 4),
  sampleInvitation({ id: '903', phone: '0661203499', code: '8093' }, 1),
]

export const practiceOfPatient = (world: World, patientAccountId: string) => {
  const { patients, accounts, appointments } = world
  const invitation = patients.find(({ account }) => account === patientAccountId)
  // Patients without an invitation, such as the first sample user, belong to the first practice.
  const practiceId = invitation?.practice ?? firstPracticeId
  const practice = accounts.find(({ id }) => id === practiceId)
  if (!practice) return undefined
  const admin = findAdmin(world, practiceId)
  return {
    ...practice,
    // The administrator is the dentist.
    dentist: admin ? fullName(admin) : practice.name,
    site: appointments.accounts.find(({ owner }) => owner === practiceId)?.information.site,
  }
}

const canManagePatients = isPracticeWith(patientRights.enter)

const patientsOf = ({ world, requester }: Context) =>
  world.patients.filter(({ practice }) => practice === requester.account.id)

const pageSize = 15

registerHandler(listPatientsRequest, canManagePatients, (paging, context) => {
  const joinedPatients = patientsOf(context).filter(({ account }) => account)
  const page = selectPage(joinedPatients, ({ joined }) => joined, paging, pageSize)
  return { patients: page.map(patient => ({ ...patient, time: patient.joined })) }
})

registerHandler(listPatientInvitationsRequest, canManagePatients, (_, context) => ({
  invitations: patientsOf(context)
    .filter(({ user }) => !user)
    .map(({ added, by, ...invitation }) => ({ ...invitation, date: added, name: by }))
    .reverse(),
}))

type WriteResponse = { code?: string; outcome?: WriteOutcome }

// The practice chooses the code of four digits.
registerHandler(createPatientInvitationRequest, canManagePatients, ({ phone, code }, context): WriteResponse => {
  const { world, requester } = context
  if (patientsOf(context).some(patient => patient.phone === phone)) return { code: alreadyInvitedCode }
  if (!/^\d{6,15}$/.test(phone) || !/^\d{4}$/.test(code)) return refusedResponse
  world.patients.push({
    id: newId(world),
    practice: requester.account.id,
    phone,
    code,
    added: formatDate(new Date()),
    by: fullName(requester.user),
    ...notAccepted,
  })
  return doneResponse
})

registerHandler(deletePatientInvitationRequest, canManagePatients, ({ id }, context): WriteResponse => {
  const invitation = patientsOf(context).find(patient => patient.id === id && !patient.user)
  if (!invitation) return { code: itemGoneCode }
  context.world.patients = context.world.patients.filter(patient => patient !== invitation)
  return doneResponse
})

registerHandler(searchPatientsRequest, canManagePatients, ({ name }, context) => {
  const matches = patientsOf(context).filter(
    patient => patient.user && matchesName(`${patient.name} ${patient.phone}`, name),
  )
  return { patients: matches.slice(0, 30).map(patient => ({ ...patient, date: patient.added })) }
})

terminalCommands.add(
  'patient',
  'shows a code with which a patient opens a space of the first practice',
  ({ world }) => {
    const pending = world.patients.find(({ user, phone }) => !user && !phone)
    if (pending) return `Code: ${pending.code}`
    const invitation = sampleInvitation({ id: newId(world), phone: '', code: createVerificationCode() }, 0)
    world.patients.push(invitation)
    return `Code: ${invitation.code}`
  },
)
