// The appointments of a practice, on two screens: today's, and those for which patients have asked. Patients do so outside the app,
// and the practice accepts or deletes their bookings here.
import { html, nothing } from 'lit-html'
import { Lang_txt, Lang_txt_G, localized } from '../../core/langjs'
import { messageForCode } from '../../core/langjs/codes'
import * as txt from '../../core/langjs/txt'
import * as txtG from '../../core/langjs/txtG'
import { sendRequest } from '../../core/request/sendRequest'
import { redrawScreen } from '../../core/screen'
import { readScreenParams } from '../../core/screenParams'
import { persistent } from '../../core/storage/stores'
import { avatar, card, emptyState, iconButton, loadingMessage, markNumbersAsLtr, row } from '../../core/ui'
import {
  acceptWaitingAppointmentRequest,
  type DayAgenda,
  deleteWaitingAppointmentRequest,
  fetchDayAgendaRequest,
  listWaitingAppointmentsRequest,
  noAppointmentsCodes,
  type Slot,
} from '../../core/wire/appointments'
import { successCode } from '../../core/wire/responseCodes'
import type { ResponseOf } from '../../core/wire/verb'
import {
  appointmentsHeader,
  changeAndReloadButton,
  defineAppointmentsScreen,
  entryList,
  fetchFromAppointmentService,
  saveChange,
  serviceAccountId,
} from './appointmentsSection'

// ---- Bookings that wait for the practice: it accepts them with one tap, or deletes them with two ----

type Booking = ResponseOf<typeof listWaitingAppointmentsRequest>['content'][number]

/** Bookings with a timer have a button that confirms the deletion, in place of the one that accepts the booking. */
const confirmationTimers = new Map<string, ReturnType<typeof setTimeout>>()

const bookingCard = ({ id, name, phone, reason, day, time, highlighted, confirmable, deletable }: Booking) => {
  const mustConfirmDeletion = confirmationTimers.has(id)
  // Only hide the button that isn't needed, because it may still be busy.
  const acceptButton = changeAndReloadButton(Lang_txt[txt.confirmAppointment], name, () => acceptBooking(id), {
    hidden: mustConfirmDeletion,
  })
  const deleteButton = changeAndReloadButton(Lang_txt[txt.confirmAppointmentDeletion], name, () => deleteBooking(id), {
    id: `dell_${id}`,
    kind: 'danger',
    hidden: !mustConfirmDeletion,
  })
  return card(
    html`
      ${row({ leading: avatar(), title: name, text: html`<strong>${phone}</strong>` })}
      ${row({ leading: 'calendar', title: html`${day} - ${time}`, text: reason })}
      <div class="part_actions">
        ${deletable ? iconButton('x', `${Lang_txt_G[txtG.remove]} : ${name}`, () => askToConfirmDeletion(id)) : nothing}
        ${confirmable ? acceptButton : nothing}
        ${deleteButton}
      </div>`,
    { id: `afichePro_${id}`, class: highlighted ? 'part_entry marked_entry' : 'part_entry' },
  )
}

const acceptBooking = (id: string) =>
  saveChange(acceptWaitingAppointmentRequest, () => ({ id, user: persistent.userName }))

const askToConfirmDeletion = (id: string): void => {
  if (confirmationTimers.has(id)) return
  const endConfirmation = () => {
    confirmationTimers.delete(id)
    redrawScreen()
  }
  confirmationTimers.set(id, setTimeout(endConfirmation, 3000))
  redrawScreen()
  // Screen readers then read the new button.
  document.getElementById(`dell_${id}`)?.focus()
}

const deleteBooking = (id: string) => {
  // Otherwise, the user could accept the booking while it is being deleted.
  clearTimeout(confirmationTimers.get(id))
  return saveChange(deleteWaitingAppointmentRequest, () => ({ id }))
}

let bookings: Booking[] | undefined

export const waitingAppointments = defineAppointmentsScreen({
  load: async () => {
    bookings = (await fetchFromAppointmentService(listWaitingAppointmentsRequest)).content
  },
  view: () => [
    appointmentsHeader('appointmentswaiting', bookings?.length),
    entryList(bookings, bookingCard, Lang_txt[txt.noWaitingAppointments]),
  ],
})

// ---- Today's appointments ----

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

const freeLabel = { fr: 'Libre', ar: 'متاح', en: 'Free' }

const slotRow = ({ confirmedBookings, waitingBookings }: DayAgenda, { time, booking }: Slot) => {
  if (!booking) return html`<li class="free_slot"><b>${time}</b> <bdi>${localized(freeLabel)}</bdi></li>`
  const { index, isConfirmed } = booking
  // The slot only contains the index of the patient's details in the list of confirmed or of waiting bookings.
  const { name, phone, reason = '' } = (isConfirmed ? confirmedBookings : waitingBookings)[index] ?? {}
  const state = Lang_txt[isConfirmed ? txt.appointmentConfirmed : txt.awaitingConfirmation]
  return html`
    <li class="day_slot tone_${isConfirmed ? 'green' : 'orange'}">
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

const dayView = (agenda: DayAgenda) => {
  const { code, morningHeading, morningSlots, afternoonHeading, afternoonSlots } = agenda
  if (code === noAppointmentsCodes.dayOff) return emptyState(Lang_txt[txt.dayOff], 'img/webp/HOLIDAY.png')
  if (code !== successCode) return emptyState(messageForCode(code))
  return [halfDay(agenda, morningHeading, morningSlots), halfDay(agenda, afternoonHeading, afternoonSlots)]
}

export const todaysAppointments = defineAppointmentsScreen({
  load: loadAgenda,
  view: () => [
    appointmentsHeader('appointmentlist', agenda?.code === successCode ? agenda.confirmedCount : undefined),
    agenda ? [html`<p class="day_date">${day.split('@')[0]}</p>`, dayView(agenda)] : loadingMessage(),
  ],
})

// Exported under the names that the platform's documentation uses.
export {
  acceptBooking as function_active,
  askToConfirmDeletion as function_dellaske,
  deleteBooking as function_dell,
  loadAgenda as function_AutoLoding,
}
