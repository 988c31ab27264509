// Lists the free and the booked times of a practice's day.
import type { HoursOrClosed } from '../../src/core/wire/practiceProfile'
import { pickTranslation } from '../translations'
import type { World } from '../world'
import { type AppointmentAccount, type Booking, noOpeningHours } from './appointmentAccounts'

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

const morningLabels = { fr: 'Matin', ar: 'الصباح', en: 'Morning' }
const afternoonLabels = { fr: 'Après-midi', ar: 'بعد الزوال', en: 'Afternoon' }

const mergeTimes = (times: string[], otherTimes: string[]) => [...new Set([...times, ...otherTimes])].sort()

/** Returns the free and the booked times of a day. */
const agendaTimes = ({ information, minutes }: AppointmentAccount, weekday: number, bookingsOfDay: Booking[]) => {
  const { morning, afternoon } = information.hours[weekday] ?? noOpeningHours
  const morningSlots = slotTimes(morning, Number(minutes))
  const afternoonSlots = slotTimes(afternoon, Number(minutes))
  const regularTimes = [...morningSlots, ...afternoonSlots]
  // If the practice changes its hours or the length of appointments, existing bookings may not match a slot. List them, too.
  const irregularTimes = bookingsOfDay.map(({ time }) => time).filter(time => !regularTimes.includes(time))
  const isMorning = (time: string) => minutesAfterMidnight(time) < 13 * 60
  return {
    morningTimes: mergeTimes(morningSlots, irregularTimes.filter(isMorning)),
    afternoonTimes: mergeTimes(
      afternoonSlots,
      irregularTimes.filter(time => !isMorning(time)),
    ),
  }
}

const createSlot = (time: string, bookingsOfDay: Booking[]) => {
  const booking = bookingsOfDay.find(item => item.time === time)
  if (!booking) return { time }
  const { confirmed: isConfirmed } = booking
  const index = bookingsOfDay.filter(item => item.confirmed === isConfirmed).indexOf(booking)
  return { time, booking: { index, isConfirmed } }
}

export const createAgenda = (
  world: World,
  account: AppointmentAccount,
  { day, weekday, language }: { day: string; weekday: number; language: string },
) => {
  const bookings = world.appointments.bookings.filter(item => item.account === account.id && item.day === day)
  const confirmedBookings = bookings.filter(item => item.confirmed)
  const { morningTimes, afternoonTimes } = agendaTimes(account, weekday, bookings)
  return {
    confirmedCount: String(confirmedBookings.length),
    morningHeading: morningTimes.length ? pickTranslation(morningLabels, language) : undefined,
    morningSlots: morningTimes.map(time => createSlot(time, bookings)),
    afternoonHeading: afternoonTimes.length ? pickTranslation(afternoonLabels, language) : undefined,
    afternoonSlots: afternoonTimes.map(time => createSlot(time, bookings)),
    confirmedBookings,
    waitingBookings: bookings.filter(item => !item.confirmed),
  }
}
