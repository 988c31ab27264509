// The sample patients of the first practice: 40 who use the patient area, and three who haven't accepted their invitation.
import { createPatientInvitation } from '../answers/patients'
import { daysAgo, formatDate } from '../dates'
import { firstPracticeId } from '../people'
import { portraitUrl } from '../web/portraits'

/** Female and male names alternate. */
const firstNames = ['Yasmine', 'Omar', 'Khadija', 'Mehdi', 'Imane', 'Rachid', 'Nadia', 'Hamza']
const lastNames = ['Alaoui', 'Bennis', 'Chraibi', 'El Fassi', 'Idrissi']

const sampleInvitation = (id: string, phone: string, code: string, ageInDays: number) => ({
  ...createPatientInvitation({ id, practice: firstPracticeId, phone, code, by: 'Salma Benali' }),
  added: formatDate(daysAgo(ageInDays)),
})

const samplePatient = (_: unknown, index: number) => {
  const number = 10 + index
  const invitedDaysAgo = 90 - 2 * index
  return {
    ...sampleInvitation(`8${number}`, `06700011${number}`, `10${number}`, invitedDaysAgo),
    user: `patient ${number}`,
    account: `patient ${number}`,
    name: `${firstNames[index % firstNames.length]} ${lastNames[index % lastNames.length]}`,
    // Every third patient has no photo.
    photo: index % 3 === 0 ? '' : portraitUrl(index % 2 === 0 ? 'F' : 'M', index, 'plain'),
    // The patient accepted the invitation one day after it was sent.
    joined: daysAgo(invitedDaysAgo - 1).toISOString(),
  }
}

export const samplePatients = () => [
  ...Array.from({ length: 40 }, samplePatient),
  sampleInvitation('901', '0612000041', '2746', 6),
  sampleInvitation('902', '0612345678', '4410', 4),
  sampleInvitation('903', '0661203499', '8093', 1),
]
