// The appointments of a day. Receptionists open this screen fifty times a day, often during a call. So it scrolls to
// the current time, and free and booked slots have different colours.
import { html, nothing } from 'lit-html'
import { keyed } from 'lit-html/directives/keyed.js'
import { currentAccountIdAndRole } from '../../core/account/currentAccount'
import { Lang_txt, weekdayName } from '../../core/langjs'
import { messageForCode } from '../../core/langjs/codes'
import * as txt from '../../core/langjs/txt'
import { openScreen } from '../../core/navigation'
import { refreshRegularly } from '../../core/request/refresh'
import { sendRequest } from '../../core/request/sendRequest'
import { redrawScreen } from '../../core/screen'
import { readScreenParams, setScreenParams } from '../../core/screenParams'
import { persistent } from '../../core/storage/stores'
import { button, emptyState } from '../../core/ui'
import { type DayAgenda, fetchDayAgendaRequest, noAppointmentsCodes } from '../../core/wire/appointments'
import { successCode } from '../../core/wire/responseCodes'
import type { ScreenName } from '../../core/wire/screenNames'
import { daySlots } from './daySlots'
import { accountIdAtAppointmentService } from './screenParams'
import { defineAppointmentsScreen } from './sectionScreen'
import { formatDateWithWeekday } from './time'

let lastResponse: (DayAgenda & { date: string }) | undefined

/** "dateday" for today, or a day in the format of `formatDateWithWeekday`. */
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
    return { account: accountIdAtAppointmentService, day: date, language: persistent.language }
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

// ---- The view ----

/** Opens the opening hours or the appointment settings, depending on why there are no appointments. */
const settingsButton = (code: string) => {
  // Only administrators can change these settings.
  if (currentAccountIdAndRole().role !== 'admin') return nothing
  const open = (screen: ScreenName, profileSection = '') => {
    setScreenParams('RENDEZVOUS', accountIdAtAppointmentService, profileSection)
    openScreen(screen, { target: 'content' })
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
