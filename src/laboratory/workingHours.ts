// A laboratory's working hours: a screen where practices see them, and one where the laboratory edits them.
import { html, nothing } from 'lit-html'
import './laboratory.css'
import { isGuest } from '../core/account/currentAccount'
import { hasAnyRight } from '../core/account/rights'
import { menuTab, sectionMenu } from '../core/account/sectionMenu'
import { goBack } from '../core/back'
import { daysFromMonday, Lang_txt, Lang_txt_G, weekdayName } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import * as txtG from '../core/langjs/txtG'
import { reloadScreen } from '../core/navigation'
import { mergeChanges } from '../core/request/mergeChanges'
import { sendRequest } from '../core/request/sendRequest'
import { defineScreen } from '../core/screen'
import { buttonWithStatus, emptyState, loadingMessage, pageFooter, pageHeader } from '../core/ui'
import { outcomes } from '../core/wire/codec'
import {
  changeLaboratoryHoursRequest,
  type DayHours,
  dayOff,
  fetchLaboratoryHoursRequest,
  fetchOwnLaboratoryHoursRequest,
  noTime,
} from '../core/wire/laboratories'
import { laboratoryRights } from '../core/wire/rights'
import { laboratoryTabs, parcelBoxTabs } from './navigation'
import { canSeeLaboratoryDetails, viewedLaboratoryHeader, viewedLaboratoryId } from './viewedLaboratory'

/** Seven days, beginning with Sunday. Undefined while the hours are loading, and empty if the laboratory has set none. */
let loadedWeek: DayHours[] | undefined

// ---- What both screens show ----

type HalfDay = keyof DayHours

/** `edge` is the beginning or the end of the half-day. For example, "S_min_days_1" is the beginning of Sunday morning. */
const timeId = (day: number, half: HalfDay, edge: 'from' | 'to') =>
  `${half === 'morning' ? 'S' : 'M'}_${edge === 'from' ? 'min' : 'ila'}_days_${day + 1}`

type TimeView = (time: string, options: { id: string; label: string; day: number }) => unknown

const weekView = (week: DayHours[] | undefined, timeView: TimeView) => {
  if (!week) return loadingMessage()
  if (week.length === 0) return emptyState(Lang_txt[txt.noWorkingHours])
  return daysFromMonday.map(day => {
    const hours = week[day] ?? dayOff
    const isWeekend = day === 0 || day === 6
    return html`
      <section class="work_day ${isWeekend ? 'cader1_div' : 'cader2_div'}">
        <h2>${weekdayName(day)}</h2>
        ${halfDayView(day, 'morning', hours.morning, timeView)}
        ${halfDayView(day, 'evening', hours.evening, timeView)}
      </section>`
  })
}

const halfDayView = (day: number, half: HalfDay, hours: DayHours[HalfDay], timeView: TimeView) => {
  const halfName = Lang_txt[half === 'morning' ? txt.morning : txt.evening]
  const labelledTime = (edge: 'from' | 'to', edgeName: string) => {
    const label = `${weekdayName(day)}, ${halfName}, ${edgeName}`
    const time = timeView(hours[edge], { id: timeId(day, half, edge), label, day })
    return html`<span><small aria-hidden="true">${edgeName}</small> ${time}</span>`
  }
  return html`
    <div class="work_half">
      <span>${halfName}</span>
      <div class="work_times" dir="auto">
        ${labelledTime('from', Lang_txt[txt.startTime])}
        ${labelledTime('to', Lang_txt[txt.endTime])}
      </div>
    </div>`
}

// ---- For practices ----

const timeText: TimeView = (time, { id, day }) => {
  const isToday = new Date().getDay() === day
  const timeClass = isToday ? 'cader2_divtxt_time_exixt_active' : 'cader2_divtxt_time_exixt'
  return html`<span id=${id}><span class=${time === noTime ? 'unset' : timeClass}>${time}</span></span>`
}

export const viewerScreen = defineScreen({
  window: 'framed',
  menu: () => sectionMenu(menuTab.laboratories),
  load: async () => {
    if (!canSeeLaboratoryDetails()) return
    const { week = [] } = await sendRequest(fetchLaboratoryHoursRequest, () => ({ laboratory: viewedLaboratoryId }))
    loadedWeek = week
  },
  view: () => [
    viewedLaboratoryHeader('workingHours'),
    canSeeLaboratoryDetails() ? weekView(loadedWeek, timeText) : nothing,
  ],
})

// ---- For the laboratory ----

const fetchOwnWeek = async () => {
  for (let attempt = 0; attempt < 5; attempt++) {
    const { week = [] } = await sendRequest(fetchOwnLaboratoryHoursRequest, () => ({}))
    if (week !== 'making') return week
    // The servers are still preparing the working hours of a new laboratory, so ask again in half a second.
    await new Promise(resolve => setTimeout(resolve, 500))
  }
  // The screen then says that there are no working hours.
  return []
}

const timeField: TimeView = (time, { id, label }) =>
  html`<input id=${id} type="time" aria-label=${label} .value=${time}>`

const typedHours = (day: number, half: HalfDay) => {
  const typedTime = (edge: 'from' | 'to') =>
    (document.getElementById(timeId(day, half, edge)) as HTMLInputElement).value || noTime
  return { from: typedTime('from'), to: typedTime('to') }
}

/** Only changes the days that the user has edited, because a colleague may have edited others. */
const saveWorkingHours = async (loaded: DayHours[]) => {
  const { outcome } = await sendRequest(changeLaboratoryHoursRequest, async () => {
    const edited = loaded.map((_, day) => ({
      morning: typedHours(day, 'morning'),
      evening: typedHours(day, 'evening'),
    }))
    return { week: mergeChanges({ stored: await fetchOwnWeek(), loaded, edited }) }
  })
  return outcome
}

const saveButton = (loaded: DayHours[]) =>
  buttonWithStatus(Lang_txt_G[txtG.saveChanges], () => saveWorkingHours(loaded), {
    id: 'idSaveGo',
    icon: 'check',
    afterOutcome: { [outcomes.done]: reloadScreen },
  })

const canEditHours = () => hasAnyRight(laboratoryRights.editWorkingHours)

export const editorScreen = defineScreen({
  window: 'framed',
  slidesIn: false,
  menu: () => sectionMenu(menuTab.laboratories),
  load: async () => {
    if (canEditHours()) loadedWeek = await fetchOwnWeek()
  },
  view: () => [
    parcelBoxTabs(),
    laboratoryTabs('workingHours'),
    pageHeader(Lang_txt[txt.workingHours], { back: goBack }),
    canEditHours() ? weekView(loadedWeek, timeField) : nothing,
    loadedWeek?.length && !isGuest() ? pageFooter(saveButton(loadedWeek)) : nothing,
  ],
})

// Exported under the name that the platform's documentation uses.
export { saveWorkingHours as function_idSaveGo }
