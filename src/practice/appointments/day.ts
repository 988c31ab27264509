// Shows today's appointments, but can't add any: patients ask for them outside the app, and the practice accepts them in `lists.ts`.
import { html, nothing } from 'lit-html'
import { Lang_txt, localized, weekdayName } from '../../core/langjs'
import { messageForCode } from '../../core/langjs/codes'
import * as txt from '../../core/langjs/txt'
import { sendRequest } from '../../core/request/sendRequest'
import { readScreenParams } from '../../core/screenParams'
import { persistent } from '../../core/storage/stores'
import { emptyState, loadingMessage, markNumbersAsLtr } from '../../core/ui'
import { type DayAgenda, fetchDayAgendaRequest, noAppointmentsCodes, type Slot } from '../../core/wire/appointments'
import { successCode } from '../../core/wire/responseCodes'
import { appointmentsHeader, defineAppointmentsScreen, serviceAccountId } from './appointmentsSection'

/** Returns a date as year-month-day@weekday, without leading zeros. Sunday is 0. */
export const formatDay = (date: Date): string =>
  `${[date.getFullYear(), date.getMonth() + 1, date.getDate()].join('-')}@${date.getDay()}`

/** "dateday" for today, or another day in the format of `formatDay`. */
const [, requestedDay = 'dateday'] = readScreenParams()
const day = requestedDay === 'dateday' ? formatDay(new Date()) : requestedDay

let agenda: DayAgenda | undefined

const loadAgenda = async (): Promise<void> => {
  agenda = await sendRequest(
    fetchDayAgendaRequest,
    () => ({ account: serviceAccountId, day, language: persistent.language }),
    { codes: [successCode, ...Object.values(noAppointmentsCodes)] },
  )
}

// ---- The free and booked slots ----

const free = { fr: 'Libre', ar: 'متاح', en: 'Free' }

const slotRow = ({ confirmedBookings, waitingBookings }: DayAgenda, { time, booking }: Slot) => {
  if (!booking) return html`<li class="day_slot free"><b>${time}</b> <bdi>${localized(free)}</bdi></li>`
  const { index, isConfirmed } = booking
  // The slot only contains the index of the patient's details in the list of confirmed or of waiting bookings.
  const bookings = isConfirmed ? confirmedBookings : waitingBookings
  const { name, phone, reason = '' } = bookings[index] ?? {}
  const state = Lang_txt[isConfirmed ? txt.appointmentConfirmed : txt.awaitingConfirmation]
  return html`
    <li class="day_slot ${isConfirmed ? 'confirmed' : 'waiting'}">
      <div class="slot_time"><strong>${time}</strong> <small>${markNumbersAsLtr(reason)}</small></div>
      <div class="slot_patient"><strong>${name}</strong> <em>${phone}</em> <span>${state}</span></div>
    </li>`
}

const halfDay = (agenda: DayAgenda, heading: string | undefined, slots: Slot[]) =>
  // Without a heading, the practice is closed.
  heading === undefined
    ? nothing
    : html`
      <section class="day_period">
        <h2>${heading}</h2>
        <ul>${slots.map(slot => slotRow(agenda, slot))}</ul>
      </section>`

// ---- The screen ----

const content = (agenda: DayAgenda) => {
  const { code, morningHeading, morningSlots, afternoonHeading, afternoonSlots } = agenda
  if (code === noAppointmentsCodes.dayOff) return emptyState(Lang_txt[txt.dayOff], 'img/webp/HOLIDAY.png')
  if (code !== successCode) return emptyState(messageForCode(code))
  return [halfDay(agenda, morningHeading, morningSlots), halfDay(agenda, afternoonHeading, afternoonSlots)]
}

const dateLine = () => {
  const [date, weekday] = day.split('@')
  return html`<p class="day_date"><strong>${weekdayName(Number(weekday))}</strong> <span>${date}</span></p>`
}

export default defineAppointmentsScreen({
  load: loadAgenda,
  view: () => [
    appointmentsHeader('appointmentlist', agenda?.code === successCode ? agenda.confirmedCount : undefined),
    agenda ? [dateLine(), content(agenda)] : loadingMessage(),
  ],
})

// Exported under the name that the platform's documentation uses.
export { loadAgenda as function_AutoLoding }
