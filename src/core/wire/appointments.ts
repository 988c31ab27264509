// What a practice asks the appointment service: its day, what patients ask and say, and what its public page shows.
// Lists and texts travel as a plain member beside the payload.
import { type Codec, type Decoded, list, optional, optionalText, rawText, record, text, yesNo } from './codec'
import { type ResponseOf, reads, writes, writesOnce } from './verb'

/** A text among others that "@" keeps apart. */
const item: Codec<string> = { read: optionalText.read, write: value => text.write(value).replaceAll('@', '’') }

/** Items of which there can be none: then nothing stands there. */
const items = <T>(separator: string, codec: Codec<T>): Codec<T[]> => ({
  read: joined => (optionalText.read(joined) === '' ? [] : joined.split(separator).map(codec.read)),
  write: values => values.map(codec.write).join(separator),
})

const plain = <T>(infodata: Codec<T>) => ({ plain: { infodata } })

/** Whose appointments, and the language of what is formatted for the screen. */
export const accountAndLanguage = { account: text, language: text }

// ---- The link between the practice and its account there ----

/** Whether the practice is linked to an account of the appointment service. */
export const appointmentAccountCodes = {
  linked: '1183',
  notLinked: '1182',
} as const

export const RENDEZVOUS = reads(
  'RDcom',
  'RENDEZVOUS',
  { ...accountAndLanguage, name: text },
  { counts: record('<_>', 'appointmentlist', 'appointmentswaiting', 'comments', 'connecteddevices'), account: text },
  plain(list('<__>', record('<_>', 'id', 'name', 'city', 'district'))),
)

export const linkAccountCodes = {
  linked: '1184',
  failed: '1185',
} as const

/** `chosen` is a candidate's id, with "vide" for all that follows, or "new" with what the account is made of. */
export const RENDEZVOUS_selectcompte = writesOnce(
  'RDcom',
  'RENDEZVOUS_selectcompte',
  {
    account: text,
    chosen: text,
    name: text,
    kind: text,
    city: text,
    /** Only a candidate has it. */
    more: optional(text),
  },
  {},
)

// ---- The day ----

export interface Slot {
  time: string
  /** Where the day's confirmed or waiting bookings name who comes. */
  booking?: { at: number; confirmed: boolean }
}

const slot: Codec<Slot> = {
  read: entry => {
    const [time = '', state = 'free'] = entry.split(',')
    const [at, flag] = state.split('@')
    return state === 'free' ? { time } : { time, booking: { at: Number(at), confirmed: flag === 'y' } }
  },
  write: ({ time, booking }) => `${time},${booking ? `${booking.at}@${booking.confirmed ? 'y' : 'w'}` : 'free'}`,
}

const period: Codec<string | undefined> = {
  read: heading => (heading === 'off' ? undefined : heading),
  write: heading => (heading === undefined ? 'off' : text.write(heading)),
}
const slots = list('<_>', slot)
const bookings = list('<_>', record('@', { id: item, name: item, phone: item, reason: item }))

/** Why a day has no appointments. */
export const noAppointmentsCodes = {
  dayOff: '1186',
  noOpeningHours: '1187',
  /** The practice has no account, or takes no appointments at the moment. */
  unavailable: '1188',
} as const

/** The day travels as year-month-day@weekday, without leading noughts, Sunday being 0. */
export const LIST_appointmentlist = reads(
  'RDcom',
  'LIST_appointmentlist',
  { account: text, day: text, language: text },
  {},
  {
    plain: {
      counttotal: text,
      s_period: period,
      s_list: slots,
      m_period: period,
      m_list: slots,
      Ly_list: bookings,
      Lw_list: bookings,
    },
  },
)
export type DayAgenda = ResponseOf<typeof LIST_appointmentlist>

// ---- What patients ask and say ----

const bookingRequest = record('<_>', {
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

export const LIST_appointmentswaiting = reads(
  'RDcom',
  'LIST_appointmentswaiting',
  accountAndLanguage,
  {},
  plain(list('<__>', bookingRequest)),
)
export const LIST_appointmentswaiting_active = writes('RDcom', 'LIST_appointmentswaiting_active', {
  id: text,
  user: text,
})
export const LIST_appointmentswaiting_dell = writes('RDcom', 'LIST_appointmentswaiting_dell', { id: text })

const comment = record('<_>', { id: text, date: text, approved: yesNo, author: text, words: text })

export const LIST_comments = reads('RDcom', 'LIST_comments', accountAndLanguage, {}, plain(list('<__>', comment)))
export const LIST_comments_active = writes('RDcom', 'LIST_comments_active', { id: text, account: text })
export const LIST_comments_dell = writes('RDcom', 'LIST_comments_dell', { id: text, account: text })

// ---- Settings ----

/** "n" is off, whatever else on. */
const on: Codec<boolean> = { read: value => value !== 'n', write: yesNo.write }

export const LIST_settings = reads(
  'RDcom',
  'LIST_settings',
  accountAndLanguage,
  {},
  plain(
    optional(
      record('<_>', {
        appointments: on,
        profile: on,
        comments: text,
        likes: text,
        appointmentVisits: text,
        profileVisits: text,
        booked: text,
        minutes: text,
      }),
    ),
  ),
)

/** The feature is "1" for appointments, "2" for the profile. The reply tells what is stored now. */
export const LIST_settings_Edite = writes(
  'RDcom',
  'LIST_settings_Edite',
  { account: text, value: yesNo, feature: text },
  {},
  plain(on),
)
export const LIST_settings_Edite2 = writes('RDcom', 'LIST_settings_Edite2', { account: text, minutes: text })

// ---- The public profile ----

/** Half a day: from when to when, or no work. Times go back as they came. */
export type Half = { from: string; to: string } | undefined

const half: Codec<Half> = {
  read: hours => {
    const [from = '', to = ''] = hours.split('-')
    return hours === 'off' || !to ? undefined : { from, to }
  },
  write: hours => (hours ? `${hours.from}-${hours.to}` : 'off'),
}

/** Sunday first. */
const openingHours = items('@', record(',', { morning: half, afternoon: half }))
export type OpeningHours = Decoded<typeof openingHours>

const presentation = { year: optionalText, presentation: optionalText }
const contact = { phone: optionalText, whatsapp: optionalText, site: optionalText, mail: optionalText }
const social = { twitter: optionalText, facebook: optionalText, instagram: optionalText, indeed: optionalText }
const care = items('@', item)

/** Those that a practice can name, in the order in which they are written. */
export const practiceLanguageCodes = ['ar', 'en', 'fr', 'sp', 'amz'] as const

/** Whoever wrote them may have put blanks between them, or a comma behind the last. */
const languages: Codec<string[]> = {
  read: joined => practiceLanguageCodes.filter(code => joined.includes(code)),
  write: codes => practiceLanguageCodes.filter(code => codes.includes(code)).join(','),
}

export const practiceProfileCodec = record('<_>', {
  address: optionalText,
  hours: openingHours,
  /** Comes with the record; nobody here reads or changes it. */
  option: rawText,
  year: text,
  care,
  diplomas: care,
  presentation: text,
  ...contact,
  languages,
  ...social,
})
export type PracticeProfile = Decoded<typeof practiceProfileCodec>

export const LIST_information = reads('RDcom', 'LIST_information', accountAndLanguage, {}, plain(practiceProfileCodec))

/** Each section is saved by itself, and changes nothing of the others. */
export const profileVerbs = {
  Presentation: writes('RDcom', 'LIST_information_Presentation_Edite', { account: text, ...presentation }),
  Contactinformation: writes('RDcom', 'LIST_information_Contactinformation_Edite', {
    account: text,
    ...contact,
    address: text,
  }),
  Spokenlanguages: writes('RDcom', 'LIST_information_Spokenlanguages_Edite', {
    account: text,
    languages,
  }),
  Follow: writes('RDcom', 'LIST_information_Follow_Edite', { account: text, ...social }),
  Soinsactions: writes('RDcom', 'LIST_information_Soinsactions_Edite', { account: text, care }),
  Diplomeformation: writes('RDcom', 'LIST_information_Diplomeformation_Edite', { account: text, diplomas: care }),
  Heuresouverture: writes('RDcom', 'LIST_information_Heuresouverture_Edite', { account: text, hours: openingHours }),
}

// ---- Outside the app ----

export const browserLoginCodes = {
  loggedIn: '1169',
  unknownCode: '1168',
} as const

/** Lets the browser in that shows this code. */
export const login_QR = writes('RDcom', 'login_QR', {
  user: text,
  language: text,
  account: text,
  appointments: text,
  name: text,
  code: rawText,
})

export const LIST_connecteddevices = reads(
  'RDcom',
  'LIST_connecteddevices',
  accountAndLanguage,
  {},
  plain(list('<__>', record('<_>', 'id', 'date', 'user', 'ip'))),
)

/** The address has no scheme. */
export const LIST_websitelink = reads('RDcom', 'LIST_websitelink', accountAndLanguage, {}, plain(optionalText))
