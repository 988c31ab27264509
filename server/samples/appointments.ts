// Sample data of the appointment service: three accounts, one of them with bookings for today, and patients' comments.
import type { OpeningHours, PracticeProfile } from '../../src/core/wire/practiceProfile'
import {
  type AppointmentComment,
  type Booking,
  createAppointmentAccount,
  formatYearMonthDay,
  type LoggedInBrowser,
} from '../answers/appointmentAccounts'
import { daysAgo, formatDate, formatDateTime } from '../dates'
import { firstPracticeId } from '../people'

const workingDay = { morning: { from: '9:00', to: '12:00' }, afternoon: { from: '14:00', to: '18:00' } }
/** The opening hours from Sunday to Saturday. The practice opens every day, so that there are always appointments for today. */
const week: OpeningHours = [{ ...workingDay, afternoon: undefined }, ...Array.from({ length: 6 }, () => workingDay)]

const sampleProfile: PracticeProfile = {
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

const appointments: [daysFromToday: number, time: string, patient: string, reason: string, confirmed: boolean][] = [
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

export const sampleBookings = (accountId: string) => {
  const bookings = appointments.flatMap(([daysFromToday, time, name, reason, confirmed], index): Booking[] => {
    const date = daysAgo(-daysFromToday)
    // The practice is closed on Sunday afternoons.
    if (date.getDay() === 0 && time >= '12:00') return []
    const phone = `06612034${10 + index}`
    return [
      { id: `${index + 1}`, account: accountId, day: formatYearMonthDay(date), time, name, phone, reason, confirmed },
    ]
  })
  // `day` is today's date. Once it has passed, the platform creates new bookings.
  return { day: formatYearMonthDay(new Date()), bookings }
}

const comments: [ageInDays: number, approved: boolean, author: string, words: string][] = [
  [1, false, 'Nadia Tazi', 'Accueil chaleureux et rendez-vous à l’heure. Merci à toute l’équipe !'],
  [3, false, 'Hamza Berrada', 'Très bon cabinet, mais difficile de trouver une place pour la voiture.'],
  [12, true, 'فاطمة الزهراء', 'عيادة ممتازة، شرحوا لي كل شيء قبل العلاج.'],
  [26, true, 'Omar Bennis', 'Je n’ai rien senti. Je recommande.'],
]

/** The account of the first practice, which has all sample bookings and comments. */
const linkedAccountId = '71'

export const sampleAppointments = () => ({
  accounts: [
    createAppointmentAccount({
      id: linkedAccountId,
      name: 'Cabinet Atlas',
      owner: firstPracticeId,
      likes: 128,
      appointmentVisits: 946,
      profileVisits: 2315,
      booked: 312,
      information: structuredClone(sampleProfile),
    }),
    // Two accounts that aren't linked yet. The app offers them to the second practice, which has the same name.
    createAppointmentAccount({
      id: '72',
      name: 'Clinique du Parc',
      kind: 'chirurgien_dentiste',
      information: {
        ...structuredClone(sampleProfile),
        diplomas: ['Doctorat en médecine dentaire, Casablanca'],
        presentation: '',
        site: '',
      },
    }),
    createAppointmentAccount({
      id: '73',
      name: 'Clinique du Parc',
      kind: 'chirurgien_dentiste',
      city: '2',
      district: 'Agdal',
    }),
  ],
  ...sampleBookings(linkedAccountId),
  comments: comments.map(
    ([ageInDays, approved, author, words], index): AppointmentComment => ({
      id: `${index + 1}`,
      account: linkedAccountId,
      date: formatDate(daysAgo(ageInDays)),
      approved,
      author,
      words,
    }),
  ),
  browsers: [
    {
      id: 'sample',
      account: linkedAccountId,
      date: formatDateTime(daysAgo(2)),
      user: 'Salma Benali',
      ip: '105.66.12.40',
    },
  ] as LoggedInBrowser[],
  /** The IP address of each browser that waits for its login, by the code that it displays. */
  codes: {} as Record<string, string>,
})
