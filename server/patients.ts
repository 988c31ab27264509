// The patients whom practices invite, and the spaces that they open with the code of their invitation.
import type { WriteOutcome } from '../src/core/wire/codec'
import {
  alreadyInvitedCode,
  DENTISTEPATIENT_addnew,
  DENTISTEPATIENT_dell,
  DENTISTEPATIENT_listNotinstalle,
  DENTISTEPATIENT_listPatient,
  DENTISTEPATIENT_listRecherche,
} from '../src/core/wire/patients'
import { itemGoneCode } from '../src/core/wire/responseCodes'
import { patientRights } from '../src/core/wire/rights'
import { terminalCommands } from './commands'
import { dateDaysAgo, daysAgo, fullName, isCalled, newId } from './people'
import { type Context, denied, done, handle } from './platform'
import { portraitUrl } from './portraits'
import { isPracticeWith } from './rights'
import { newCode } from './startup'
import type { World } from './world'

interface Patient {
  /** The invitation's. */
  id: string
  practice: string
  /** The number that the practice knows the patient by, if any. */
  phone: string
  code: string
  added: string
  /** Who invited them. */
  by: string
  /** Who came by it; nobody as long as it waits. */
  user: string
  account: string
  name: string
  photo: string
  joined: string
}

const waiting = { user: '', account: '', name: '', photo: '', joined: '' }

const firstNames = ['Yasmine', 'Omar', 'Khadija', 'Mehdi', 'Imane', 'Rachid', 'Nadia', 'Hamza']
const names = ['Alaoui', 'Bennis', 'Chraibi', 'El Fassi', 'Idrissi']

const invited = (id: string, phone: string, code: string, ago: number): Patient => ({
  id,
  practice: '1',
  phone,
  code,
  added: dateDaysAgo(ago),
  by: 'Salma Benali',
  ...waiting,
})

export const samplePatients = () => [
  ...Array.from({ length: 40 }, (_, at): Patient => {
    const number = String(10 + at)
    return {
      ...invited(`8${number}`, `06700011${number}`, `${number}${99 - at}`, 90 - 2 * at),
      user: `patient ${number}`,
      account: `patient ${number}`,
      name: `${firstNames[at % 8]} ${names[at % 5]}`,
      // Women and men by turns; not everybody shows their face.
      photo: at % 3 ? portraitUrl(at % 2 ? 'M' : 'F', at, 'plain') : '',
      joined: daysAgo(89 - 2 * at).toISOString(),
    }
  }),
  invited('901', '0612000041', '2746', 6),
  invited('902', '0612345678', '4410', 4),
  invited('903', '0661203499', '8093', 1),
]

/** Whose patient has this space. A space that nobody was invited to belongs to the first practice. */
export const practiceOfPatient = ({ patients, accounts, links, users, appointments }: World, space: string) => {
  const id = patients.find(({ account }) => account === space)?.practice ?? '1'
  const practice = accounts.find(account => account.id === id)
  const link = links.find(({ account, role }) => account === id && role === 'admin')
  const dentist = users.find(({ id }) => id === link?.user)
  return (
    practice && {
      ...practice,
      dentist: dentist ? fullName(dentist) : practice.name,
      site: appointments.accounts.find(({ owner }) => owner === id)?.information.site,
    }
  )
}

const runs = isPracticeWith(patientRights.enter)

const patientsOf = ({ world, asker }: Context) => world.patients.filter(({ practice }) => practice === asker.account.id)

const pageSize = 15

handle(DENTISTEPATIENT_listPatient, runs, ({ offset, anchor }, context) => {
  const linked = patientsOf(context)
    .filter(({ account, joined }) => account && (anchor === '0' || joined <= anchor))
    .sort((a, b) => b.joined.localeCompare(a.joined))
  const from = Number(offset) || 0
  return { patients: linked.slice(from, from + pageSize).map(patient => ({ ...patient, time: patient.joined })) }
})

handle(DENTISTEPATIENT_listNotinstalle, runs, (_, context) => ({
  invitations: patientsOf(context)
    .filter(({ user }) => !user)
    .map(({ added, by, ...invitation }) => ({ ...invitation, date: added, name: by }))
    .reverse(),
}))

handle(DENTISTEPATIENT_addnew, runs, ({ phone, code }, context): { code?: string; outcome?: WriteOutcome } => {
  const { world, asker } = context
  if (patientsOf(context).some(patient => patient.phone === phone)) return { code: alreadyInvitedCode }
  if (!/^\d{6,15}$/.test(phone) || !/^\d{4}$/.test(code)) return denied
  const by = fullName(asker.user)
  const added = dateDaysAgo()
  world.patients.push({ id: newId(world), practice: asker.account.id, phone, code, added, by, ...waiting })
  return done
})

handle(DENTISTEPATIENT_dell, runs, ({ id }, context): { code?: string; outcome?: WriteOutcome } => {
  const invitation = patientsOf(context).find(patient => patient.id === id && !patient.user)
  if (!invitation) return { code: itemGoneCode }
  context.world.patients = context.world.patients.filter(patient => patient !== invitation)
  return done
})

const most = 30

handle(DENTISTEPATIENT_listRecherche, runs, ({ name }, context) => {
  const found = patientsOf(context).filter(
    patient => patient.user && isCalled(`${patient.name} ${patient.phone}`, name),
  )
  return { patients: found.slice(0, most).map(patient => ({ ...patient, date: patient.added })) }
})

terminalCommands.add(
  'patient',
  'tells the code by which a patient enters the space of the first practice',
  ({ world }) => {
    const known = world.patients.find(({ user, phone }) => !user && !phone)
    if (known) return `Code: ${known.code}`
    const added = dateDaysAgo()
    const code = newCode()
    world.patients.push({ id: newId(world), practice: '1', phone: '', code, added, by: 'Salma Benali', ...waiting })
    return `Code: ${code}`
  },
)
