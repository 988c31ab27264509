// The requests of the appointment service: a practice's appointments, patients' comments, and the practice's public
// profile. The servers send lists and texts unencrypted, usually as `content`.
import {
  type Codec,
  type Decoded,
  type Fields,
  list,
  optional,
  optionalText,
  rawText,
  separatedFields,
  separatedTexts,
  text,
  yesNo,
} from './codec'
import { type ResponseOf, reads, sentAs, writes, writesOnce } from './verb'

/** A string in an "@"-separated list. Any "@" in the string itself is replaced. */
const itemText: Codec<string> = { read: optionalText.read, write: value => text.write(value).replaceAll('@', '’') }

const plain = <T>(content: Codec<T>) => ({ plainFields: { content: sentAs('infodata', content) } })

/**
 * `account` is the practice's account at the appointment service. Its account in the app is called `practiceId`. The
 * servers format dates and texts in `language`.
 */
export const accountAndLanguage = { account: text, language: text }

const readsAccountData = <T>(name: string, content: Codec<T>) =>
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

export const linkAppointmentAccountRequest = writesOnce(
  'RDcom',
  'RENDEZVOUS_selectcompte',
  {
    practiceId: text,
    /** The id of the existing account, or "new". */
    serviceAccountId: text,
    // The name, kind and city of a new account. For an existing account, they are "vide".
    name: text,
    kind: text,
    city: text,
    /** Always "vide", and only sent for an existing account. */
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
  phone: optionalText,
  reason: optionalText,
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

/** Any value except "n" means on. */
const isOn: Codec<boolean> = { read: value => value !== 'n', write: yesNo.write }

const settings = separatedFields('<_>', {
  appointments: isOn,
  profile: isOn,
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
  plain(isOn),
)
export const changeAppointmentLengthRequest = writes('RDcom', 'LIST_settings_Edite2', { account: text, minutes: text })

// ---- The public profile ----

/** Undefined if the practice is closed. */
export type HoursOrClosed = { from: string; to: string } | undefined

const halfDayHours: Codec<HoursOrClosed> = {
  read: hours => {
    const [from = '', to = ''] = hours.split('-')
    return to ? { from, to } : undefined
  },
  write: hours => (hours ? `${hours.from}-${hours.to}` : 'off'),
}

/** The opening hours of seven days, beginning with Sunday. */
const openingHours = list('@', separatedFields(',', { morning: halfDayHours, afternoon: halfDayHours }), '')
export type OpeningHours = Decoded<typeof openingHours>

const contact = { phone: optionalText, whatsapp: optionalText, site: optionalText, mail: optionalText }
const social = { twitter: optionalText, facebook: optionalText, instagram: optionalText, indeed: optionalText }
const itemTexts = list('@', itemText, '')

/** In the order in which they are sent. */
export const practiceLanguageCodes = ['ar', 'en', 'fr', 'sp', 'amz'] as const

/** Stored lists may contain spaces or a trailing comma, so this looks for each code instead of splitting the list. */
const languages: Codec<string[]> = {
  read: joined => practiceLanguageCodes.filter(code => joined.includes(code)),
  write: codes => practiceLanguageCodes.filter(code => codes.includes(code)).join(','),
}

export const practiceProfileCodec = separatedFields('<_>', {
  address: optionalText,
  hours: openingHours,
  /** Not used by the app. */
  option: rawText,
  year: text,
  care: itemTexts,
  diplomas: itemTexts,
  presentation: text,
  ...contact,
  languages,
  ...social,
})
export type PracticeProfile = Decoded<typeof practiceProfileCodec>

export const fetchPracticeProfileRequest = readsAccountData('LIST_information', practiceProfileCodec)

const savesSection = <V extends Fields>(name: string, fields: V) => writes('RDcom', name, { account: text, ...fields })

/** Each section of the profile is saved separately. */
export const practiceProfileRequests = {
  Presentation: savesSection('LIST_information_Presentation_Edite', { year: optionalText, presentation: optionalText }),
  Contactinformation: savesSection('LIST_information_Contactinformation_Edite', { ...contact, address: text }),
  Spokenlanguages: savesSection('LIST_information_Spokenlanguages_Edite', { languages }),
  Follow: savesSection('LIST_information_Follow_Edite', social),
  Soinsactions: savesSection('LIST_information_Soinsactions_Edite', { care: itemTexts }),
  Diplomeformation: savesSection('LIST_information_Diplomeformation_Edite', { diplomas: itemTexts }),
  Heuresouverture: savesSection('LIST_information_Heuresouverture_Edite', { hours: openingHours }),
}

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
export const fetchPublicPageAddressRequest = readsAccountData('LIST_websitelink', optionalText)
