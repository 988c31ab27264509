// The requests of the appointment service (`RDcom`): a practice's appointments, patients' comments and the settings. The
// servers send lists and texts unencrypted, usually as `content`.
import { type Codec, list, optional, rawText, separatedFields, separatedTexts, text, yesNo, yesUnlessNo } from './codec'
import { type ResponseOf, reads, sentAs, writes, writesOnce } from './verb'

/** A string in an "@"-separated list. Any "@" in the string itself is replaced. */
export const itemText: Codec<string> = {
  read: text.read,
  write: value => text.write(value).replaceAll('@', '’'),
}

const plain = <T>(content: Codec<T>) => ({ plainFields: { content: sentAs('infodata', content) } })

/**
 * `account` is the practice's account at the appointment service. Its account in the app is called `practiceId`. The
 * servers format dates and texts in `language`.
 */
export const accountAndLanguage = { account: text, language: text }

export const readsAccountData = <T>(name: string, content: Codec<T>) =>
  reads('RDcom', name, accountAndLanguage, {}, plain(content))

// ---- Linking the practice to an account of the appointment service ----

export const appointmentAccountCodes = { linked: '1183', notLinked: '1182' } as const

export const fetchAppointmentAccountRequest = reads(
  'RDcom',
  'RENDEZVOUS',
  { practiceId: text, language: text, name: text },
  {
    /** The numbers of appointments, booking requests, comments and connected devices. */
    counts: separatedTexts('<_>', 'appointmentlist', 'appointmentswaiting', 'comments', 'connecteddevices'),
    /** The id of the linked account. */
    account: text,
  },
  // If no account is linked, `content` lists the accounts that may belong to the practice.
  plain(list('<__>', separatedTexts('<_>', 'id', 'name', 'city', 'district'))),
)

export const linkAccountCodes = { linked: '1184', failed: '1185' } as const

/** An existing account already has a name, a kind and a city, so all fields are empty. */
export const detailsOfExistingAccount = { name: 'vide', kind: 'vide', city: 'vide', more: 'vide' }

export const linkAppointmentAccountRequest = writesOnce(
  'RDcom',
  'RENDEZVOUS_selectcompte',
  {
    practiceId: text,
    /** The id of the existing account, or "new". */
    serviceAccountId: text,
    // The name, kind and city of a new account, or `detailsOfExistingAccount`.
    name: text,
    kind: text,
    city: text,
    more: optional(text),
  },
  {},
)

// ---- The day ----

export interface Slot {
  time: string
  /** `index` is the booking's position in the day's list of confirmed bookings, or in the list of unconfirmed ones. */
  booking?: { index: number; isConfirmed: boolean }
}

const slot: Codec<Slot> = {
  read: entry => {
    const [time = '', state = 'free'] = entry.split(',')
    if (state === 'free') return { time }
    const [index, flag] = state.split('@')
    return { time, booking: { index: Number(index), isConfirmed: flag === 'y' } }
  },
  write: ({ time, booking }) => `${time},${booking ? `${booking.index}@${booking.isConfirmed ? 'y' : 'w'}` : 'free'}`,
}

/** Undefined if this half of the day has no slots. */
const halfDayHeading: Codec<string | undefined> = {
  read: heading => (heading === 'off' ? undefined : heading),
  write: heading => (heading === undefined ? 'off' : text.write(heading)),
}
const slots = list('<_>', slot)
const bookings = list('<_>', separatedFields('@', { id: itemText, name: itemText, phone: itemText, reason: itemText }))

/** The response codes for a day without appointments, by reason. */
export const noAppointmentsCodes = {
  dayOff: '1186',
  noOpeningHours: '1187',
  /** The practice has no account, or takes no appointments at the moment. */
  unavailable: '1188',
} as const

/** `day` has the format year-month-day@weekday, without leading zeros. Sunday is 0. */
export const fetchDayAgendaRequest = reads(
  'RDcom',
  'LIST_appointmentlist',
  { account: text, day: text, language: text },
  {},
  {
    plainFields: {
      confirmedCount: sentAs('counttotal', text),
      morningHeading: sentAs('s_period', halfDayHeading),
      morningSlots: sentAs('s_list', slots),
      afternoonHeading: sentAs('m_period', halfDayHeading),
      afternoonSlots: sentAs('m_list', slots),
      confirmedBookings: sentAs('Ly_list', bookings),
      waitingBookings: sentAs('Lw_list', bookings),
    },
  },
)
export type DayAgenda = ResponseOf<typeof fetchDayAgendaRequest>

// ---- Booking requests and comments by patients ----

const bookingRequest = separatedFields('<_>', {
  id: text,
  highlighted: yesNo,
  confirmable: yesNo,
  deletable: yesNo,
  name: text,
  phone: text,
  reason: text,
  day: text,
  time: text,
})

export const listWaitingAppointmentsRequest = readsAccountData('LIST_appointmentswaiting', list('<__>', bookingRequest))
export const acceptWaitingAppointmentRequest = writes('RDcom', 'LIST_appointmentswaiting_active', {
  id: text,
  user: text,
})
export const deleteWaitingAppointmentRequest = writes('RDcom', 'LIST_appointmentswaiting_dell', { id: text })

const comment = separatedFields('<_>', { id: text, date: text, approved: yesNo, author: text, words: text })

export const listCommentsRequest = readsAccountData('LIST_comments', list('<__>', comment))
export const approveCommentRequest = writes('RDcom', 'LIST_comments_active', { id: text, account: text })
export const deleteCommentRequest = writes('RDcom', 'LIST_comments_dell', { id: text, account: text })

// ---- Settings ----

const settings = separatedFields('<_>', {
  appointments: yesUnlessNo,
  profile: yesUnlessNo,
  comments: text,
  likes: text,
  appointmentVisits: text,
  profileVisits: text,
  booked: text,
  minutes: text,
})

export const fetchAppointmentSettingsRequest = readsAccountData('LIST_settings', optional(settings))

/** The features that a practice can switch off. */
export const featureNumbers = { appointments: '1', profile: '2' } as const

/** `feature` is one of `featureNumbers`. The response contains the stored value. */
export const switchFeatureOnOrOffRequest = writes(
  'RDcom',
  'LIST_settings_Edite',
  { account: text, value: yesNo, feature: text },
  {},
  plain(yesUnlessNo),
)
export const changeAppointmentLengthRequest = writes('RDcom', 'LIST_settings_Edite2', { account: text, minutes: text })

// ---- Using the service in a browser ----

export const browserLoginCodes = { loggedIn: '1169', unknownCode: '1168' } as const

/** `code` is the QR code that the browser displays on the service's web site. */
export const signInBrowserRequest = writes('RDcom', 'login_QR', {
  user: text,
  language: text,
  practiceId: text,
  account: text,
  name: text,
  code: rawText,
})

export const listSignedInBrowsersRequest = readsAccountData(
  'LIST_connecteddevices',
  list('<__>', separatedTexts('<_>', 'id', 'date', 'user', 'ip')),
)

/** The response contains the address without "https://". */
export const fetchPublicPageAddressRequest = readsAccountData('LIST_websitelink', text)
