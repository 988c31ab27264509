// Shows today's appointments, but can't add any: patients ask for them outside the app, and the practice confirms them in
// `waitingAppointments.ts`. Receptionists open this screen fifty times a day, often during a call. So it scrolls to the current
// time, and free and booked slots have different colours.
import { html, nothing } from 'lit-html'
import { keyed } from 'lit-html/directives/keyed.js'
import { currentAccountIdAndRole } from '../../core/account/currentAccount'
import { Lang_txt, localized, weekdayName } from '../../core/langjs'
import { messageForCode } from '../../core/langjs/codes'
import * as txt from '../../core/langjs/txt'
import { lazyCardList } from '../../core/lists/longList'
import { openScreen } from '../../core/navigation'
import { refreshRegularly } from '../../core/request/refresh'
import { sendRequest } from '../../core/request/sendRequest'
import { redrawScreen } from '../../core/screen'
import { joinScreenParams, readScreenParams } from '../../core/screenParams'
import { persistent } from '../../core/storage/stores'
import { button, emptyState, markNumbersAsLtr } from '../../core/ui'
import { type DayAgenda, fetchDayAgendaRequest, noAppointmentsCodes, type Slot } from '../../core/wire/appointments'
import { successCode } from '../../core/wire/responseCodes'
import type { ScreenName } from '../../core/wire/screenNames'
import { defineAppointmentsScreen, serviceAccountId } from './appointmentsSection'
import { formatDateWithWeekday, formatTime, hasBegun } from './time'

let lastResponse: (DayAgenda & { date: string }) | undefined

/** "dateday" for today. It could also be a day in the format of `formatDateWithWeekday`, but no screen passes one. */
const [, requestedDay = 'dateday'] = readScreenParams()
const currentDay = () => (requestedDay === 'dateday' ? formatDateWithWeekday() : requestedDay)

/** Undefined until the appointments are loaded. After midnight, those of the new day have to be loaded. */
const currentAgenda = () => (lastResponse?.date === currentDay() ? lastResponse : undefined)

/** If all attempts fail, `onFailure` replaces the usual error handling. */
const loadDay = async (onFailure?: () => void) => {
  let date = ''
  const getValues = () => {
    // Read the date before each attempt, so that a retry after midnight requests the new day.
    date = currentDay()
    return { account: serviceAccountId, day: date, language: persistent.language }
  }
  const response = await sendRequest(fetchDayAgendaRequest, getValues, {
    codes: [successCode, ...Object.values(noAppointmentsCodes)],
    fallback: onFailure,
  })
  const isFirstResponseForDay = date !== lastResponse?.date
  lastResponse = { ...response, date }
  redrawScreen()
  if (isFirstResponseForDay) document.querySelector('.day_now')?.scrollIntoView({ block: 'center' })
}

const loadDayAndKeepItCurrent = async (): Promise<void> => {
  await loadDay()
  // Redrawing updates the displayed time. After midnight, it also removes the appointments of the day that has ended.
  setInterval(() => {
    redrawScreen()
    const hasDayEnded = !currentAgenda()
    // Without a response, the next call tries again.
    if (hasDayEnded && !document.hidden) void loadDay(() => {})
  }, 15_000)
  // Other users may book slots while this screen is open.
  refreshRegularly(onFailure => {
    redrawScreen()
    void loadDay(onFailure)
  })
}

// ---- The free and booked slots, with the current time between the past and the next ones ----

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

const timeRow = (time: string) => html`<li class="day_now" aria-current="time">${time}</li>`

/** How many past slots are rendered at first. Earlier slots appear when the user scrolls up. */
const visiblePastSlots = 5

const daySlots = (agenda: DayAgenda) => {
  const { morningHeading, morningSlots, afternoonHeading, afternoonSlots } = agenda
  const slots = [...morningSlots, ...afternoonSlots]
  const nextSlot = slots.find(slot => !hasBegun(slot))
  const slotWithTimeAbove = (slot: Slot) => [slot === nextSlot ? timeRow(formatTime()) : nothing, slotRow(agenda, slot)]

  const halfDay = (heading: string | undefined, slotsOfHalfDay: Slot[]) => {
    // The practice is closed.
    if (heading === undefined) return nothing
    const pastSlotCount = slotsOfHalfDay.filter(slot => hasBegun(slot)).length
    return html`
      <section class="day_period">
        <h2>${heading}</h2>
        <ul>
          ${lazyCardList(slotsOfHalfDay, slotWithTimeAbove, {
            withoutWrappers: true,
            startIndex: Math.max(0, pastSlotCount - visiblePastSlots),
            rerenderOnChangeOf: slot => slot === nextSlot && formatTime(),
          })}
        </ul>
      </section>`
  }

  const isAfterLastSlot = !nextSlot && slots.length > 0
  return [
    halfDay(morningHeading, morningSlots),
    halfDay(afternoonHeading, afternoonSlots),
    isAfterLastSlot ? html`<section class="day_period"><ul>${timeRow(formatTime())}</ul></section>` : nothing,
  ]
}

// ---- The screen ----

/** Opens the opening hours or the appointment settings, depending on why there are no appointments. */
const settingsButton = (code: string) => {
  // Only administrators can change these settings.
  if (currentAccountIdAndRole().role !== 'admin') return nothing
  const open = (screen: ScreenName, profileSection = '') => {
    const params = joinScreenParams('RENDEZVOUS', serviceAccountId, profileSection)
    openScreen(screen, { target: 'content', params })
  }
  if (code === noAppointmentsCodes.noOpeningHours) {
    return button(Lang_txt[txt.openingHours], () => open('HomeAplication_p5-information', 'Heuresouverture'))
  }
  return button(Lang_txt[txt.appointmentSettings], () => open('HomeAplication_p5-settings'))
}

const content = (agenda: DayAgenda) => {
  const { code } = agenda
  if (code === successCode) return daySlots(agenda)
  if (code === noAppointmentsCodes.dayOff) return emptyState(Lang_txt[txt.dayOff], 'img/webp/HOLIDAY.png')
  return emptyState(messageForCode(code), undefined, settingsButton(code))
}

const dateLine = (date: string) => {
  const [day, weekday] = date.split('@')
  return html`<p class="day_date"><strong>${weekdayName(Number(weekday))}</strong> <span>${day}</span></p>`
}

export default defineAppointmentsScreen({
  name: 'appointmentlist',
  load: loadDayAndKeepItCurrent,
  getBadgeNumber: () => {
    const agenda = currentAgenda()
    return agenda?.code === successCode ? agenda.confirmedCount : undefined
  },
  view: () => {
    const agenda = currentAgenda()
    // `keyed` renders a new day from scratch, so that its list begins at the current time.
    return agenda && keyed(agenda.date, [dateLine(agenda.date), content(agenda)])
  },
})

// Exported under the name that the platform's documentation uses.
export { loadDayAndKeepItCurrent as function_AutoLoding }
