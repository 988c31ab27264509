// The appointments of a day. Receptionists open this screen fifty times a day, often during a call. So it scrolls to
// the current time, and free and booked slots have different colours.
import { html, nothing } from 'lit-html'
import { keyed } from 'lit-html/directives/keyed.js'
import { currentAccountIdAndRole } from '../../core/account'
import { Lang_txt, localized, txt_Days_arry } from '../../core/langjs'
import { messageForCode } from '../../core/langjs/codes'
import * as txt from '../../core/langjs/txt'
import { lazyCardList } from '../../core/lists/longList'
import { openScreen } from '../../core/navigation'
import { refreshRegularly } from '../../core/request/refresh'
import { sendRequest } from '../../core/request/sendRequest'
import { redrawScreen } from '../../core/screen'
import { readScreenParams, setScreenParams } from '../../core/screenParams'
import { persistent } from '../../core/storage/stores'
import { button, emptyState, markNumbersAsLtr } from '../../core/ui'
import { type DayAgenda, fetchDayAgendaRequest, noAppointmentsCodes, type Slot } from '../../core/wire/appointments'
import { successCode } from '../../core/wire/responseCodes'
import type { ScreenName } from '../../core/wire/screenNames'
import { accountIdAtAppointmentService } from './screenParams'
import { defineAppointmentsScreen } from './sectionScreen'
import { formatDateWithWeekday, formatTime, nextAppointmentSlot } from './time'

/** The last response, with the day for which it was requested. */
let lastResponse: (DayAgenda & { date: string }) | undefined

/** The day that the user has opened: "dateday" for today, or a day in the format of `formatDateWithWeekday`. */
const [, requestedDay = 'dateday'] = readScreenParams()
const currentDay = () => (requestedDay === 'dateday' ? formatDateWithWeekday() : requestedDay)

/** Returns the day's appointments, or undefined until they are loaded. After midnight, a new day has to be loaded. */
const currentAgenda = () => (lastResponse?.date === currentDay() ? lastResponse : undefined)

/** Requests the day's appointments, and returns them with the requested date. */
const fetchDay = async (onFailure?: () => void) => {
  let requestedDate = ''
  const getValues = () => {
    // Read the date before each attempt, so that a retry after midnight requests the new day.
    requestedDate = currentDay()
    return { account: accountIdAtAppointmentService(), day: requestedDate, language: persistent.language }
  }
  const response = await sendRequest(fetchDayAgendaRequest, getValues, {
    codes: [
      successCode,
      noAppointmentsCodes.dayOff,
      noAppointmentsCodes.noOpeningHours,
      noAppointmentsCodes.unavailable,
    ],
    // If all attempts fail, `onFailure` replaces the usual error handling.
    fallback: onFailure,
  })
  return { ...response, date: requestedDate }
}

/** Loads and shows the day's appointments. When a day is shown for the first time, scrolls to the current time. */
const loadDay = async (onFailure?: () => void) => {
  const response = await fetchDay(onFailure)
  const isNewDay = response.date !== lastResponse?.date
  lastResponse = response
  redrawScreen()
  if (isNewDay) document.querySelector('.day_now')?.scrollIntoView({ block: 'center' })
}

/** Requests the day's appointments again. If there is no response, the displayed appointments stay. */
const refresh = (onFailure = () => {}) => {
  // After midnight, this removes the appointments of the day that has ended, even before the response arrives.
  redrawScreen()
  void loadDay(onFailure)
}

/** How often the displayed time is updated. It can be up to 15 seconds late. */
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
  await loadDay()
  setInterval(updateTime, timeUpdateIntervalMs)
  // Other users may book slots while this screen is open.
  refreshRegularly(refresh)
}

// ---- The slots ----

const free = { fr: 'Libre', ar: 'متاح', en: 'Free' }

/**
 * Returns who has booked a slot, and why. The slot itself only contains the index of these details in one of the day's
 * two lists of bookings.
 */
const findBookingDetails = (
  { Ly_list: confirmedBookings, Lw_list: waitingBookings }: DayAgenda,
  { index, isConfirmed }: NonNullable<Slot['booking']>,
) => (isConfirmed ? confirmedBookings : waitingBookings)[index]

/** Renders a free slot, or a booked slot with the patient's name and phone number if the response contains them. */
const slotRow = (agenda: DayAgenda, { time, booking }: Slot) => {
  if (!booking) return html`<li class="day_slot free"><b>${time}</b> <bdi>${localized(free)}</bdi></li>`
  const { name, phone, reason = '' } = findBookingDetails(agenda, booking) ?? {}
  const { isConfirmed } = booking
  const state = Lang_txt[isConfirmed ? txt.appointmentConfirmed : txt.awaitingConfirmation]
  return html`
    <li class="day_slot ${isConfirmed ? 'confirmed' : 'waiting'}">
      <div class="slot_time"><strong>${time}</strong> <small>${markNumbersAsLtr(reason)}</small></div>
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
  /** All slots of the day that have begun. */
  pastSlots: Slot[]
  /** The first slot of the day that hasn't begun yet. */
  nextSlot: Slot | undefined
}

/** Renders the slots of the morning or the afternoon, or nothing if the practice is closed. */
const periodSection = (agenda: DayAgenda, { heading, slots, pastSlots, nextSlot }: Period) => {
  const isClosed = heading === undefined
  if (isClosed) return nothing
  const pastSlotCount = slots.filter(slot => pastSlots.includes(slot)).length
  // Earlier slots are only rendered when the user scrolls up.
  const startIndex = Math.max(0, pastSlotCount - visiblePastSlots)
  // The current time is displayed above the next slot.
  const timeAboveSlot = (slot: Slot) => (slot === nextSlot ? formatTime() : undefined)
  const renderSlot = (slot: Slot) => [timeAboveSlot(slot) ? currentTimeRow() : nothing, slotRow(agenda, slot)]
  return html`
      <section class="day_period">
        <h2>${heading}</h2>
        <ul>
          ${lazyCardList(slots, renderSlot, {
            withoutWrappers: true,
            startIndex,
            // The list only renders a slot again if the slot or the time above it has changed.
            rerenderOnChangeOf: timeAboveSlot,
          })}
        </ul>
      </section>`
}

/**
 * Opens another screen for the practice's account at the appointment service. `profileSection` is the section of the public
 * profile to open, if any.
 */
const openForSameAccount = (screen: ScreenName, profileSection = '') => {
  setScreenParams('RENDEZVOUS', accountIdAtAppointmentService(), profileSection)
  openScreen(screen, { target: 'content' })
}

const openAppointmentSettings = () => openForSameAccount('HomeAplication_p5-settings')
/** Opens the section of the practice's public profile that contains the opening hours. */
const openOpeningHours = () => openForSameAccount('HomeAplication_p5-information', 'Heuresouverture')

/** Returns a button that opens the opening hours or the appointment settings, depending on why there are no appointments. */
const settingsButton = (code: string) => {
  // Only administrators can change these settings.
  if (currentAccountIdAndRole().role !== 'admin') return nothing
  if (code === noAppointmentsCodes.noOpeningHours) return button(Lang_txt[txt.openingHours], openOpeningHours)
  return button(Lang_txt[txt.appointmentSettings], openAppointmentSettings)
}

/** Returns the morning of a day (`s_` in the response) and the afternoon (`m_`), each with its heading and its slots. */
const dayPeriods = ({ s_period, s_list, m_period, m_list }: DayAgenda) => ({
  morning: { heading: s_period, slots: s_list },
  afternoon: { heading: m_period, slots: m_list },
})

/** Returns the slots of the day that have begun: those before the next slot, or all slots if there is no next one. */
const findPastSlots = (slots: Slot[], nextSlot: Slot | undefined) =>
  nextSlot ? slots.slice(0, slots.indexOf(nextSlot)) : slots

/**
 * Renders the slots of the morning and the afternoon. The current time is displayed above the next slot or, if all slots
 * have begun, below the last one.
 */
const slotList = (agenda: DayAgenda) => {
  const { morning, afternoon } = dayPeriods(agenda)
  const slots = [...morning.slots, ...afternoon.slots]
  const nextSlot = nextAppointmentSlot(slots)
  const pastSlots = findPastSlots(slots, nextSlot)
  const isAfterLastSlot = !nextSlot && slots.length > 0
  return [
    periodSection(agenda, { ...morning, pastSlots, nextSlot }),
    periodSection(agenda, { ...afternoon, pastSlots, nextSlot }),
    isAfterLastSlot ? html`<section class="day_period"><ul>${currentTimeRow()}</ul></section>` : nothing,
  ]
}

/** Renders the slots of the day, or the reason why there are none. */
const content = (agenda: DayAgenda) => {
  const { code } = agenda
  if (code === successCode) return slotList(agenda)
  if (code === noAppointmentsCodes.dayOff) return emptyState(Lang_txt[txt.dayOff], 'img/webp/HOLIDAY.png')
  return emptyState(messageForCode(code), undefined, settingsButton(code))
}

const dateLine = (date: string) => {
  // `weekday` is 0 for Sunday, but the list of names begins with an empty name, so Sunday has the index 1.
  const [day, weekday] = date.split('@')
  return html`<p class="day_date"><strong>${txt_Days_arry[Number(weekday) + 1]}</strong> <span>${day}</span></p>`
}

export default defineAppointmentsScreen({
  name: 'appointmentlist',
  load: loadDayAndKeepItCurrent,
  getBadgeNumber: () => {
    const agenda = currentAgenda()
    return agenda?.code === successCode ? agenda.counttotal : undefined
  },
  view: () => {
    const agenda = currentAgenda()
    // `keyed` renders a new day from scratch, so that its list begins at the current time.
    return agenda && keyed(agenda.date, [dateLine(agenda.date), content(agenda)])
  },
})

// Exported under the name that the platform's documentation uses.
export { loadDayAndKeepItCurrent as function_AutoLoding }
