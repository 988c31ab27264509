// The bookings of practices at the appointment service: the free and the booked times of a day, and the requests of patients.
import {
  acceptWaitingAppointmentRequest,
  deleteWaitingAppointmentRequest,
  fetchDayAgendaRequest,
  listWaitingAppointmentsRequest,
  noAppointmentsCodes,
  type Slot,
} from '../../src/core/wire/appointments'
import type { HoursOrClosed } from '../../src/core/wire/practiceProfile'
import { changedResponse, newId, notAllowedResponse, registerHandler, writeFailedResponse } from '../handlers'
import { sampleBookings } from '../samples/appointments'
import { terminalCommands } from '../terminal'
import { pickTranslation } from '../translations'
import type { World } from '../world'
import {
  type AppointmentAccount,
  type Booking,
  findOwnAccount,
  formatYearMonthDay,
  isStaff,
  noOpeningHours,
  rowsResponse,
} from './appointmentAccounts'

/** Creates new sample bookings once a day, so that the first practice always has appointments today. */
export const refreshSampleBookings = (world: World) => {
  const { appointments } = world
  const today = formatYearMonthDay(new Date())
  if (appointments.day === today) return
  // Keep what the practice has confirmed for today or later.
  const kept = appointments.bookings.filter(({ confirmed, day }) => confirmed && new Date(day) >= new Date(today))
  const isFree = ({ day, time }: Booking) => !kept.some(booking => booking.day === day && booking.time === time)
  const { bookings } = sampleBookings(appointments.accounts[0]?.id ?? '')
  // A practice may still see yesterday's list, whose buttons mustn't change today's bookings.
  const newBookings = bookings.filter(isFree).map(booking => ({ ...booking, id: newId(world) }))
  Object.assign(appointments, { day: today, bookings: [...kept, ...newBookings] })
}

// ---- The free and the booked times of a day ----

/** Converts a time such as "9:30". Mistyped times such as "99:00" become the end of the day. */
const minutesAfterMidnight = (time: string) => {
  const [hours = 0, minutes = 0] = time.split(':').map(Number)
  return Math.max(0, Math.min(hours * 60 + minutes, 24 * 60))
}

/** Formats minutes after midnight as a time, such as "09:30". */
const formatTime = (minutes: number) =>
  [Math.floor(minutes / 60), minutes % 60].map(part => String(part).padStart(2, '0')).join(':')

const slotTimes = (hours: HoursOrClosed, slotMinutes: number) => {
  if (!hours) return []
  const start = minutesAfterMidnight(hours.from)
  const count = Math.floor((minutesAfterMidnight(hours.to) - start) / slotMinutes)
  return Array.from({ length: count }, (_, index) => formatTime(start + index * slotMinutes))
}

const createSlots = (times: string[], bookings: Booking[]) =>
  [...new Set(times)].sort().map(time => ({ time, booking: bookings.find(item => item.time === time) }))

const createAgenda = (world: World, account: AppointmentAccount, day: string, weekday: number) => {
  const bookings = world.appointments.bookings.filter(item => item.account === account.id && item.day === day)
  const { morning, afternoon } = account.information.hours[weekday] ?? noOpeningHours
  const noon = minutesAfterMidnight(afternoon?.from ?? morning?.to ?? '12:00')
  const isInMorning = (time: string) => minutesAfterMidnight(time) < noon
  const slotMinutes = Number(account.minutes)
  // Include the times of all bookings, because the practice may have changed its hours since.
  const bookedTimes = bookings.map(({ time }) => time)
  const morningTimes = [...slotTimes(morning, slotMinutes), ...bookedTimes.filter(isInMorning)]
  const afternoonTimes = [...slotTimes(afternoon, slotMinutes), ...bookedTimes.filter(time => !isInMorning(time))]
  return {
    bookings,
    morningSlots: createSlots(morningTimes, bookings),
    afternoonSlots: createSlots(afternoonTimes, bookings),
  }
}

const morningLabels = { fr: 'Matin', ar: 'الصباح', en: 'Morning' }
const afternoonLabels = { fr: 'Après-midi', ar: 'بعد الزوال', en: 'Afternoon' }

registerHandler(fetchDayAgendaRequest, isStaff, ({ account: id, day: dayAndWeekday, language }, context) => {
  refreshSampleBookings(context.world)
  const account = findOwnAccount(context, id)
  if (!account) return notAllowedResponse
  if (!account.acceptsAppointments) return { code: noAppointmentsCodes.unavailable }
  const hasOpeningHours = account.information.hours.some(({ morning, afternoon }) => morning || afternoon)
  if (!hasOpeningHours) return { code: noAppointmentsCodes.noOpeningHours }

  // A date and its weekday, such as "2026-3-2@1" for Monday, 2 March 2026.
  const [day = '', weekday] = dayAndWeekday.split('@')
  const { bookings, morningSlots, afternoonSlots } = createAgenda(context.world, account, day, Number(weekday))
  if (!morningSlots.length && !afternoonSlots.length) return { code: noAppointmentsCodes.dayOff }
  const confirmedBookings = bookings.filter(({ confirmed }) => confirmed)
  const waitingBookings = bookings.filter(({ confirmed }) => !confirmed)
  // In the response, a slot contains the position of its booking in one of these two lists.
  const toSentSlot = ({ time, booking }: { time: string; booking?: Booking }): Slot => {
    if (!booking) return { time }
    const list = booking.confirmed ? confirmedBookings : waitingBookings
    return { time, booking: { index: list.indexOf(booking), isConfirmed: booking.confirmed } }
  }
  return {
    confirmedCount: String(confirmedBookings.length),
    morningHeading: morningSlots.length ? pickTranslation(morningLabels, language) : undefined,
    morningSlots: morningSlots.map(toSentSlot),
    afternoonHeading: afternoonSlots.length ? pickTranslation(afternoonLabels, language) : undefined,
    afternoonSlots: afternoonSlots.map(toSentSlot),
    confirmedBookings,
    waitingBookings,
  }
})

// ---- Bookings that wait for the practice ----

/** Formats a date such as "2026-3-2" as "lundi 2 mars". */
const formatLongDate = (yearMonthDay: string, language: string) => {
  const [year = 0, month = 1, day = 1] = yearMonthDay.split('-').map(Number)
  const format = { weekday: 'long', day: 'numeric', month: 'long' } as const
  return new Date(year, month - 1, day).toLocaleDateString(language === 'ar' ? 'ar-u-nu-latn' : language, format)
}

registerHandler(listWaitingAppointmentsRequest, isStaff, ({ account: id, language }, context) => {
  refreshSampleBookings(context.world)
  if (!findOwnAccount(context, id)) return notAllowedResponse
  const { bookings, day: today } = context.world.appointments
  const waiting = bookings.filter(booking => booking.account === id && !booking.confirmed)
  return rowsResponse(
    waiting.map(booking => ({
      ...booking,
      // Requests for today are urgent.
      highlighted: booking.day === today,
      confirmable: true,
      deletable: true,
      day: formatLongDate(booking.day, language),
    })),
  )
})

registerHandler(acceptWaitingAppointmentRequest, isStaff, ({ id }, context) => {
  const booking = context.world.appointments.bookings.find(item => item.id === id)
  const account = booking && findOwnAccount(context, booking.account)
  if (!account) return writeFailedResponse
  if (!booking.confirmed) account.booked++
  booking.confirmed = true
  return changedResponse
})

registerHandler(deleteWaitingAppointmentRequest, isStaff, ({ id }, context) => {
  const { appointments } = context.world
  const booking = appointments.bookings.find(item => item.id === id)
  // It may already be deleted, because the app repeats the request if the response was lost.
  if (!booking) return changedResponse
  if (booking.confirmed || !findOwnAccount(context, booking.account)) return writeFailedResponse
  appointments.bookings = appointments.bookings.filter(item => item !== booking)
  return changedResponse
})

terminalCommands.add(
  'appointment [name]',
  'a patient asks the first practice for an appointment today',
  ({ world }, words) => {
    refreshSampleBookings(world)
    const { accounts, bookings, day } = world.appointments
    const account = accounts[0]
    if (!account) return 'There is no practice.'
    const weekday = new Date().getDay()
    const { morningSlots, afternoonSlots } = createAgenda(world, account, day, weekday)
    const freeSlot = [...morningSlots, ...afternoonSlots].find(({ booking }) => !booking)
    if (!freeSlot) return 'The day is full.'
    const name = words.join(' ') || 'Karim Sebti'
    bookings.push({
      id: newId(world),
      account: account.id,
      day,
      time: freeSlot.time,
      name,
      phone: '0661777888',
      reason: 'Contrôle',
      confirmed: false,
    })
    return `${name} would like to come at ${freeSlot.time}.`
  },
)
