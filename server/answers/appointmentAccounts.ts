// What the appointment service stores about practices, and who may see it.
import { type PracticeProfile, practiceProfileCodec } from '../../src/core/wire/practiceProfile'
import { nothingFoundCode } from '../../src/core/wire/responseCodes'
import { appointmentRights } from '../../src/core/wire/rights'
import type { Context } from '../handlers'
import { isPracticeWith } from '../requesters'

/** A practice's account at the appointment service. Its id differs from that of the practice's account in the app. */
export interface AppointmentAccount {
  id: string
  name: string
  kind: string
  city: string
  district: string
  /** The id of the practice's account in the app, or '' if none is linked yet. */
  owner: string
  acceptsAppointments: boolean
  /** Whether the practice has published its public page. */
  isProfilePublished: boolean
  /** The length of an appointment in minutes. */
  minutes: string
  likes: number
  appointmentVisits: number
  profileVisits: number
  /** How many appointments the practice has confirmed so far. */
  booked: number
  information: PracticeProfile
}

export interface Booking {
  id: string
  account: string
  /** The date in the format of `formatYearMonthDay`. */
  day: string
  time: string
  name: string
  phone: string
  reason: string
  confirmed: boolean
}

export interface AppointmentComment {
  id: string
  account: string
  date: string
  approved: boolean
  author: string
  words: string
}

/** A browser that is logged in to the account. */
export interface LoggedInBrowser {
  /** The code with which the browser has logged in. */
  id: string
  account: string
  date: string
  user: string
  ip: string
}

export const noOpeningHours = { morning: undefined, afternoon: undefined }

export const createAppointmentAccount = (
  values: Partial<AppointmentAccount> & Pick<AppointmentAccount, 'id' | 'name'>,
): AppointmentAccount => ({
  kind: 'dentiste',
  city: '1',
  district: 'Maârif',
  owner: '',
  acceptsAppointments: true,
  isProfilePublished: true,
  minutes: '30',
  likes: 0,
  appointmentVisits: 0,
  profileVisits: 0,
  booked: 0,
  information: { ...practiceProfileCodec.read(''), hours: Array.from({ length: 7 }, () => noOpeningHours) },
  ...values,
})

/** Formats a date as year-month-day, without leading zeros. */
export const formatYearMonthDay = (date: Date): string =>
  [date.getFullYear(), date.getMonth() + 1, date.getDate()].join('-')

// ---- Access ----

export const isStaff = isPracticeWith(appointmentRights.enter)

export const findOwnAccount = ({ world, requester }: Context, id: string) =>
  world.appointments.accounts.find(account => account.id === id && account.owner === requester.account.id)

export const rowsResponse = <Row>(content: Row[]) => (content.length ? { content } : { code: nothingFoundCode })
