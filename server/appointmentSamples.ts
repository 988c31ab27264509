// The practices that a newcomer finds at the appointment service, with a day of work ahead of them.
import { type OpeningHours, type PracticeProfile, practiceProfileCodec } from '../src/core/wire/appointments'
import { dateDaysAgo, daysAgo } from './people'

export interface AppointmentAccount {
  id: string
  name: string
  kind: string
  city: string
  district: string
  /** The practice's account in the app, once it is linked. */
  owner: string
  appointments: boolean
  /** Whether the public page shows. */
  profile: boolean
  /** How long an appointment lasts. */
  minutes: string
  likes: number
  appointmentVisits: number
  profileVisits: number
  booked: number
  information: PracticeProfile
}

interface Booking {
  id: string
  account: string
  /** Year-month-day, without leading noughts. */
  day: string
  time: string
  name: string
  phone: string
  reason: string
  confirmed: boolean
}

interface Comment {
  id: string
  account: string
  date: string
  approved: boolean
  author: string
  words: string
}

interface Browser {
  id: string
  account: string
  date: string
  user: string
  ip: string
}

const worked = { morning: { from: '9:00', to: '12:00' }, afternoon: { from: '14:00', to: '18:00' } }
export const noOpeningHours = { morning: undefined, afternoon: undefined }
/** Sundays are short, but no day is free: whoever starts the platform finds one at work. */
const week: OpeningHours = [{ ...worked, afternoon: undefined }, ...Array.from({ length: 6 }, () => worked)]

/** An account at the service, with its public page still empty. */
export const createPractice = (
  of: Partial<AppointmentAccount> & Pick<AppointmentAccount, 'id' | 'name'>,
): AppointmentAccount => ({
  kind: 'dentiste',
  city: '1',
  district: 'Maârif',
  owner: '',
  appointments: true,
  profile: true,
  minutes: '30',
  likes: 0,
  appointmentVisits: 0,
  profileVisits: 0,
  booked: 0,
  information: { ...practiceProfileCodec.read(''), hours: Array.from({ length: 7 }, () => noOpeningHours) },
  ...of,
})

const atlas: PracticeProfile = {
  address: '24, rue Ibn Batouta, Maârif, Casablanca',
  hours: week,
  option: '',
  year: '2009',
  care: ['Détartrage', 'Couronnes', 'Blanchiment', 'Prothèses', 'Soins des enfants'],
  diplomas: ['Diplôme en soins dentaires, Casablanca', 'Certificat de prothèse dentaire, Montpellier'],
  presentation:
    'Un cabinet calme au cœur du Maârif. Nous prenons le temps d’expliquer chaque soin, et nous recevons les urgences le jour même.',
  phone: '0522000001',
  whatsapp: '0661000001',
  site: 'example.com',
  mail: 'cabinet.atlas@example.com',
  languages: ['ar', 'fr', 'amz'],
  twitter: '',
  facebook: 'Cabinet Atlas Casablanca',
  instagram: 'cabinet.atlas',
  indeed: '',
}

export const formatDateTime = (date: Date) => date.toLocaleString('fr', { dateStyle: 'short', timeStyle: 'short' })
export const formatDay = (date: Date) => [date.getFullYear(), date.getMonth() + 1, date.getDate()].join('-')

/** `ahead` counts the days from today. */
const patients: [ahead: number, time: string, name: string, reason: string, confirmed: boolean][] = [
  [0, '09:00', 'Yasmine Alaoui', 'Contrôle annuel', true],
  [0, '09:30', 'Omar Bennis', 'Détartrage', true],
  [0, '10:30', 'Khadija El Fassi', 'Pose d’une couronne', true],
  [0, '11:00', 'Mehdi Chraibi', 'Douleur à une molaire', false],
  [0, '11:30', 'Imane Idrissi', 'Blanchiment', true],
  [0, '14:00', 'عبد الله المنصوري', 'تنظيف الأسنان', true],
  [0, '14:30', 'Nadia Tazi', 'Carie', true],
  [0, '15:30', 'Hamza Berrada', 'Empreinte pour un bridge', true],
  [0, '16:00', 'Salma Kettani', 'Gencives qui saignent', false],
  [0, '17:00', 'Rachid Lahlou', 'Extraction d’une dent de sagesse', true],
  [1, '09:30', 'Zineb Ouazzani', 'Premier rendez-vous', false],
  [2, '15:00', 'يوسف العلمي', 'كشف للأطفال', false],
]

export const sampleBookings = (practice: string) => {
  const bookings = patients.flatMap(([ahead, time, name, reason, confirmed], at): Booking[] => {
    const date = daysAgo(-ahead)
    // On a Sunday afternoon nobody comes.
    if (date.getDay() === 0 && time >= '12:00') return []
    const phone = `06612034${10 + at}`
    return [{ id: `${at + 1}`, account: practice, day: formatDay(date), time, name, phone, reason, confirmed }]
  })
  return { day: formatDay(new Date()), bookings }
}

const comments: [ago: number, approved: boolean, author: string, words: string][] = [
  [1, false, 'Nadia Tazi', 'Accueil chaleureux et rendez-vous à l’heure. Merci à toute l’équipe !'],
  [3, false, 'Hamza Berrada', 'Très bon cabinet, mais difficile de trouver une place pour la voiture.'],
  [12, true, 'فاطمة الزهراء', 'عيادة ممتازة، شرحوا لي كل شيء قبل العلاج.'],
  [26, true, 'Omar Bennis', 'Je n’ai rien senti. Je recommande.'],
]

export const sampleAppointments = () => ({
  accounts: [
    createPractice({
      // The service knows nobody by the id that they have in the app.
      id: '71',
      name: 'Cabinet Atlas',
      owner: '1',
      likes: 128,
      appointmentVisits: 946,
      profileVisits: 2315,
      booked: 312,
      information: structuredClone(atlas),
    }),
    // The second practice still has to find itself among these.
    createPractice({
      id: '72',
      name: 'Clinique du Parc',
      kind: 'chirurgien_dentiste',
      information: {
        ...structuredClone(atlas),
        diplomas: ['Doctorat en médecine dentaire, Casablanca'],
        presentation: '',
        site: '',
      },
    }),
    createPractice({ id: '73', name: 'Clinique du Parc', kind: 'chirurgien_dentiste', city: '2', district: 'Agdal' }),
  ],
  ...sampleBookings('71'),
  comments: comments.map(
    ([ago, approved, author, words], at): Comment => ({
      id: `${at + 1}`,
      account: '71',
      date: dateDaysAgo(ago),
      approved,
      author,
      words,
    }),
  ),
  browsers: [
    { id: '1', account: '71', date: formatDateTime(daysAgo(2)), user: 'Salma Benali', ip: '105.66.12.40' },
  ] as Browser[],
  /** What browsers show to be let in, and where they are. */
  codes: {} as Record<string, string>,
})
