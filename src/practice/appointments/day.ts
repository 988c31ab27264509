// The appointments of a day. The reception opens this screen fifty times a day, often during a call. So it scrolls to the
// current time, and free and booked slots have different colours.
import { html, nothing } from 'lit-html'
import { keyed } from 'lit-html/directives/keyed.js'
import { currentAccountIdAndRole } from '../../core/account'
import { Lang_txt, localized, txt_Days_arry } from '../../core/langjs'
import { Function_Lang_CODEERROR as messageForCode } from '../../core/langjs/codes'
import * as txt from '../../core/langjs/txt'
import { lazyCardList } from '../../core/lists/longList'
import { openScreen } from '../../core/navigation'
import { refreshRegularly } from '../../core/request/refresh'
import { sendRequest } from '../../core/request/sendRequest'
import { redrawScreen } from '../../core/screen'
import { readScreenParams, setScreenParams } from '../../core/screenParams'
import { persistent } from '../../core/storage/stores'
import { button, emptyState, withLtrNumbers } from '../../core/ui'
import { type DayAgenda, LIST_appointmentlist, noAppointmentsCodes, type Slot } from '../../core/wire/appointments'
import { successCode } from '../../core/wire/responseCodes'

import { appointmentServiceAccountId } from './screenParams'
import { defineAppointmentsScreen } from './sectionScreen'
import { formatDateWithWeekday, formatTime, nextAppointmentSlot } from './time'

/** The last response, with the day for which it was requested. */
let lastResponse: (DayAgenda & { date: string }) | undefined

/** The day that the user has opened: "dateday" for today, or a day in the format of `formatDateWithWeekday`. */
const [, requestedDay = 'dateday'] = readScreenParams()
const currentDay = () => (requestedDay === 'dateday' ? formatDateWithWeekday() : requestedDay)

/** Returns the day's appointments, or undefined until they are loaded. After midnight, a new day has to be loaded. */
const currentAgenda = () => (lastResponse?.date === currentDay() ? lastResponse : undefined)

/**
 * Requests and shows the day's appointments. When a day is shown for the first time, scrolls to the current time. If there
 * is no response, calls `fallback` in place of the usual error handling.
 */
const fetchDay = async (fallback?: () => void) => {
  let requestedDate = ''
  // Called before each attempt, so that a retry after midnight requests the new day. `requestedDate` then tells to which
  // day the response belongs.
  const getValues = () => {
    requestedDate = currentDay()
    return { account: appointmentServiceAccountId(), day: requestedDate, language: persistent.language }
  }
  const response = await sendRequest(LIST_appointmentlist, getValues, {
    codes: [
      successCode,
      noAppointmentsCodes.dayOff,
      noAppointmentsCodes.noOpeningHours,
      noAppointmentsCodes.unavailable,
    ],
    fallback,
  })
  const isNewDay = requestedDate !== lastResponse?.date
  lastResponse = { ...response, date: requestedDate }
  redrawScreen()
  if (isNewDay) document.querySelector('.day_now')?.scrollIntoView({ block: 'center' })
}

/** Requests the day's appointments again. If there is no response, the displayed appointments stay. */
const refresh = (fallback = () => {}) => {
  // After midnight, this removes the appointments of the day that has ended, even before the response arrives.
  redrawScreen()
  void fetchDay(fallback)
}

/** How often the displayed time is updated. It shows minutes, so it's never more than 15 seconds late. */
const timeUpdateIntervalMs = 15_000

/** Updates the displayed time. After midnight, requests the appointments of the new day. */
const updateTime = () => {
  const isNewDayMissing = !currentAgenda()
  // While the app is in the background, nothing is requested.
  if (isNewDayMissing && !document.hidden) refresh()
  else redrawScreen()
}

/** Loads the day's appointments, and keeps them and the displayed time up to date. */
const loadDayAndKeepItCurrent = async (): Promise<void> => {
  await fetchDay()
  setInterval(updateTime, timeUpdateIntervalMs)
  // Other users may book slots while this screen is open.
  refreshRegularly(refresh)
}

// ---- The slots ----

const free = { fr: 'Libre', ar: 'متاح', en: 'Free' }

/** Renders a free slot, or a booked slot with the patient's name and phone number. */
const slotRow = ({ Ly_list: confirmedBookings, Lw_list: waitingBookings }: DayAgenda, { time, booking }: Slot) => {
  if (!booking) return html`<li class="day_slot free"><b>${time}</b> <bdi>${localized(free)}</bdi></li>`
  const { at: indexInList, confirmed } = booking
  const bookings = confirmed ? confirmedBookings : waitingBookings
  const { name, phone, reason = '' } = bookings[indexInList] ?? {}
  const state = Lang_txt[confirmed ? txt.appointmentConfirmed : txt.awaitingConfirmation]
  return html`
    <li class="day_slot ${confirmed ? 'confirmed' : 'waiting'}">
      <div class="slot_time"><strong>${time}</strong> <small>${withLtrNumbers(reason)}</small></div>
      <div class="slot_patient"><strong>${name}</strong> <em>${phone}</em> <span>${state}</span></div>
    </li>`
}

const currentTimeRow = () => html`<li class="day_now" aria-current="time">${formatTime()}</li>`

/** How many past slots are rendered at first. Earlier slots appear when the user scrolls up. */
const visiblePastSlots = 5

interface Period {
  /** Undefined if the practice is closed. */
  heading: string | undefined
  slots: Slot[]
  /** How many of the slots have begun. */
  pastSlots: number
}

/**
 * Renders the slots of the morning or the afternoon, with the current time above the next slot of the day. Most of the past
 * slots are only rendered when the user scrolls up, so that the list begins near the current time.
 */
const periodSection = (agenda: DayAgenda, { heading, slots, pastSlots }: Period, next: Slot | undefined) => {
  // The morning or afternoon has no heading if the practice is closed then.
  const isClosed = heading === undefined
  if (isClosed) return nothing
  const renderSlot = (slot: Slot) => [slot === next ? currentTimeRow() : nothing, slotRow(agenda, slot)]
  return html`
      <section class="day_period">
        <h2>${heading}</h2>
        <ul>
          ${lazyCardList(slots, renderSlot, {
            flat: true,
            startIndex: Math.max(0, pastSlots - visiblePastSlots),
            // When the time changes, only the next slot has to be rendered again, because the time is displayed above it.
            dependsOn: slot => slot === next && formatTime(),
          })}
        </ul>
      </section>`
}

/**
 * Returns a button that opens the settings which make appointments impossible: the opening hours, or the appointment
 * settings. Only the administrator can change them, so other users get no button.
 */
const settingsButton = (code: string) => {
  if (currentAccountIdAndRole().role !== 'admin') return nothing
  /** Opens the settings or the public profile. `profileSection` is the section of the profile to open. */
  const openSettings = (screen: 'information' | 'settings', profileSection = '') => {
    setScreenParams('RENDEZVOUS', appointmentServiceAccountId(), profileSection)
    openScreen(`HomeAplication_p5-${screen}`, { target: 'content' })
  }
  // The opening hours are a section of the public profile.
  if (code === noAppointmentsCodes.noOpeningHours)
    return button(Lang_txt[txt.openingHours], () => openSettings('information', 'Heuresouverture'))
  return button(Lang_txt[txt.appointmentSettings], () => openSettings('settings'))
}

/** Renders the slots of the day, or the reason why there are none. */
const content = (agenda: DayAgenda) => {
  const { code, s_list: morningSlots, m_list: afternoonSlots } = agenda
  if (code === noAppointmentsCodes.dayOff) return emptyState(Lang_txt[txt.dayOff], 'img/webp/HOLIDAY.png')
  if (code !== successCode) return emptyState(messageForCode(code), undefined, settingsButton(code))
  const slots = [...morningSlots, ...afternoonSlots]
  const next = nextAppointmentSlot(slots)
  // All slots before the next one are past. They are in the morning first, and the rest are in the afternoon.
  const pastSlots = next ? slots.indexOf(next) : slots.length
  const pastMorningSlots = Math.min(pastSlots, morningSlots.length)
  const pastAfternoonSlots = pastSlots - pastMorningSlots
  const morning = { heading: agenda.s_period, slots: morningSlots, pastSlots: pastMorningSlots }
  const afternoon = { heading: agenda.m_period, slots: afternoonSlots, pastSlots: pastAfternoonSlots }
  // If all slots have begun, the current time is below the last one.
  const isAfterLastSlot = !next && slots.length > 0
  return [
    periodSection(agenda, morning, next),
    periodSection(agenda, afternoon, next),
    isAfterLastSlot ? html`<section class="day_period"><ul>${currentTimeRow()}</ul></section>` : nothing,
  ]
}

const dateLine = (date: string) => {
  // `weekday` is 0 for Sunday, but the list of names begins with an empty name, so Sunday has the index 1.
  const [day, weekday] = date.split('@')
  return html`<p class="day_date"><strong>${txt_Days_arry[Number(weekday) + 1]}</strong> <span>${day}</span></p>`
}

export default defineAppointmentsScreen({
  name: 'appointmentlist',
  load: loadDayAndKeepItCurrent,
  count: () => {
    const agenda = currentAgenda()
    return agenda?.code === successCode ? agenda.counttotal : undefined
  },
  view: () => {
    const agenda = currentAgenda()
    // `keyed` renders a new day from scratch, so that its list begins at the current time.
    return agenda && keyed(agenda.date, [dateLine(agenda.date), content(agenda)])
  },
})

// The names in the platform's documents.
export { loadDayAndKeepItCurrent as function_AutoLoding }
