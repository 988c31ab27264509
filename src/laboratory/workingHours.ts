// A laboratory's working hours, as practices see them. The laboratory edits the same view in `workingHoursEditor.ts`.
import { html, nothing } from 'lit-html'
import './laboratory.css'
import { daysFromMonday, type Hours } from '../core/formats/openingHours'
import { Lang_txt, weekdayName } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { menuTab, sectionMenu } from '../core/menus'
import { sendRequest } from '../core/request/sendRequest'
import { defineScreen, redrawScreen } from '../core/screen'
import { emptyState, liveText, loadingMessage } from '../core/ui'
import { type DayHours, dayOff, fetchLaboratoryHoursRequest, noTime } from '../core/wire/laboratories'
import { canSeeLaboratoryDetails, viewedLaboratoryHeader, viewedLaboratoryId } from './viewedLaboratory'

// ---- The week, which both screens show ----

/** The ids of times look like "S_min_days_1", which is the start of Sunday morning. */
const halfDays = [
  { half: 'morning', idLetter: 'S', halfName: () => Lang_txt[txt.morning] },
  { half: 'evening', idLetter: 'M', halfName: () => Lang_txt[txt.evening] },
] as const
const edges = [
  { edge: 'from', idPart: 'min', edgeName: () => Lang_txt[txt.startTime] },
  { edge: 'to', idPart: 'ila', edgeName: () => Lang_txt[txt.endTime] },
] as const

/** The start or the end of a half-day. */
export interface EdgeOfHours {
  id: string
  day: number
  half: keyof DayHours
  edge: keyof Hours
  label: string
}

interface WeekOptions {
  /** Returns a text or a field. */
  timeView: (hours: Hours, edge: EdgeOfHours) => unknown
  getWarning?: (hours: Hours) => string
}

const halfDayView = (
  hours: Hours,
  day: number,
  { half, idLetter, halfName }: (typeof halfDays)[number],
  { timeView, getWarning }: WeekOptions,
) => {
  const isClosed = hours.from === noTime && hours.to === noTime
  const warning = getWarning?.(hours)
  const times = edges.map(({ edge, idPart, edgeName }) => {
    const id = `${idLetter}_${idPart}_days_${day + 1}`
    const label = `${weekdayName(day)}, ${halfName()}, ${edgeName()}`
    return html`<span><small aria-hidden="true">${edgeName()}</small> ${timeView(hours, { id, day, half, edge, label })}</span>`
  })
  return html`
    <div class="work_half">
      <span>${halfName()} ${isClosed ? html`<small>${Lang_txt[txt.closed]}</small>` : nothing}</span>
      <div class="work_times" dir="auto">${times}</div>
      ${warning && html`<p class="field_error">${liveText(warning)}</p>`}
    </div>`
}

/** `week` is undefined while it is loading, and empty if the laboratory has set no working hours. */
export const weekView = (week: DayHours[] | undefined, options: WeekOptions) => {
  if (!week) return loadingMessage()
  if (week.length === 0) return emptyState(Lang_txt[txt.noWorkingHours])
  return daysFromMonday.map(day => {
    const isWeekend = day === 0 || day === 6
    const hours = week[day] ?? dayOff
    return html`
      <section class="work_day ${isWeekend ? 'cader1_div' : 'cader2_div'}">
        <h2>${weekdayName(day)}</h2>
        ${halfDays.map(halfDay => halfDayView(hours[halfDay.half], day, halfDay, options))}
      </section>`
  })
}

// ---- The screen for practices ----

let storedWeek: DayHours[] | undefined

const timeText = (hours: Hours, { id, day, edge }: EdgeOfHours) => {
  const time = hours[edge]
  const isUnset = time === noTime
  const isToday = new Date().getDay() === day
  const timeClass = isToday ? 'cader2_divtxt_time_exixt_active' : 'cader2_divtxt_time_exixt'
  return html`<span id=${id}><span class=${isUnset ? 'unset' : timeClass} aria-hidden=${isUnset}>${time}</span></span>`
}

export default defineScreen({
  window: 'framed',
  menu: () => sectionMenu(menuTab.laboratories),
  load: async () => {
    if (!canSeeLaboratoryDetails()) return
    const { week = [] } = await sendRequest(fetchLaboratoryHoursRequest, () => ({ laboratory: viewedLaboratoryId }))
    // "making" means that the servers are still preparing the working hours.
    storedWeek = week === 'making' ? [] : week
  },
  view: () => [
    viewedLaboratoryHeader(Lang_txt[txt.workingHours]),
    canSeeLaboratoryDetails() ? weekView(storedWeek, { timeView: timeText }) : nothing,
  ],
  // Today's hours are highlighted, and another day may have begun when the user returns to the app.
  onFirstRender: () => document.addEventListener('visibilitychange', redrawScreen),
})
