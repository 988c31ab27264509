// A laboratory's working hours: a screen where practices see them, and a screen where the laboratory edits them.
import { html, nothing } from 'lit-html'
import './laboratory.css'
import { isGuest } from '../core/account'
import { goBack } from '../core/back'
import { buildWeekFromHalfDays, type Hours, halfDaysOfWeek, hoursWarning } from '../core/formats/openingHours'
import { Lang_txt, Lang_txt_G, txt_Days_arry } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import * as txtG from '../core/langjs/txtG'
import { menuTab, sectionMenu } from '../core/menus'
import { reloadScreen } from '../core/navigation'
import { createEditMerger } from '../core/request/mergingForm'
import { sendRequest } from '../core/request/sendRequest'
import { defineScreen, redrawScreen } from '../core/screen'
import { buttonWithStatus, emptyState, liveText, loadingMessage, pageFooter, pageHeader } from '../core/ui'
import { outcomes } from '../core/wire/codec'
import {
  changeLaboratoryHoursRequest,
  type DayHours,
  fetchLaboratoryHoursRequest,
  fetchOwnLaboratoryHoursRequest,
  noTime,
} from '../core/wire/laboratories'
import { canEditTab, laboratoryEditorHeader } from './laboratoryEditorHeader'
import { canSeeLaboratoryDetails, viewedLaboratoryHeader, viewedLaboratoryId } from './viewedLaboratory'

/** The hours that the servers have stored, beginning with Sunday. Undefined if the laboratory has set none. */
let storedWeek: DayHours[] | undefined
let isLoading = true

// ---- What both screens show ----

/** The days in the order in which they are displayed: 1 is Monday, and 0 is Sunday. */
const displayedDays = [1, 2, 3, 4, 5, 6, 0]
const isWeekend = (day: number) => day === 0 || day === 6
const dayName = (day: number) => txt_Days_arry[day + 1]

const halfDays = [
  { half: 'morning', label: () => Lang_txt[txt.morning] },
  { half: 'evening', label: () => Lang_txt[txt.evening] },
] as const
type HalfDay = (typeof halfDays)[number]['half']

/** The ids contain "S" for the morning or "M" for the evening, and the number of the day, beginning with 1 for Sunday. */
const elementIds = (day: number, half: HalfDay) => {
  const letter = half === 'morning' ? 'S' : 'M'
  return { from: `${letter}_min_days_${day + 1}`, to: `${letter}_ila_days_${day + 1}` }
}

/** The start or the end of a half-day. */
interface LabelledTime {
  elementId: string
  day: number
  label: string
  screenReaderLabel: string
  storedTime: string
}

const timesOfHalfDay = (day: number, { half, label }: (typeof halfDays)[number]) => {
  const ids = elementIds(day, half)
  const storedHours = storedWeek?.[day]?.[half]
  const labelledTime = (edge: 'from' | 'to', timeLabel: string): LabelledTime => ({
    elementId: ids[edge],
    day,
    label: timeLabel,
    screenReaderLabel: `${dayName(day)}, ${label()}, ${timeLabel}`,
    storedTime: storedHours?.[edge] || noTime,
  })
  return { start: labelledTime('from', Lang_txt[txt.startTime]), end: labelledTime('to', Lang_txt[txt.endTime]) }
}

/** Adds the leading zero that a time field needs, for example to "8:30". */
const toFieldTime = (time: string) => time.padStart(5, '0')

/** Returns undefined if the time is displayed as text, not in a field. */
const enteredTime = (elementId: string) => {
  const field = document.querySelector<HTMLInputElement>(`input#${elementId}`)
  return field ? field.value || noTime : undefined
}

const enteredOrStoredTime = ({ elementId, storedTime }: LabelledTime) => enteredTime(elementId) ?? storedTime

const timeField = ({ elementId, screenReaderLabel, storedTime }: LabelledTime) =>
  html`<input id=${elementId} type="time" aria-label=${screenReaderLabel} .value=${toFieldTime(storedTime)} @input=${redrawScreen}>`

const timeText = ({ elementId, day, storedTime }: LabelledTime) => {
  const isToday = new Date().getDay() === day
  const isUnset = storedTime === noTime
  const timeClass = isToday ? 'cader2_divtxt_time_exixt_active' : 'cader2_divtxt_time_exixt'
  return html`<span id=${elementId}><span class=${isUnset ? 'unset' : timeClass} aria-hidden=${isUnset}>${storedTime}</span></span>`
}

const halfDayView = (day: number, halfDay: (typeof halfDays)[number], isEditable: boolean) => {
  const { start, end } = timesOfHalfDay(day, halfDay)
  const currentHours = { from: enteredOrStoredTime(start), to: enteredOrStoredTime(end) }
  const isClosed = currentHours.from === noTime && currentHours.to === noTime
  const warning = isEditable ? hoursWarning(currentHours) : ''
  const renderTime = isEditable ? timeField : timeText
  const timeWithLabel = (time: LabelledTime) =>
    html`<span><small aria-hidden="true">${time.label}</small> ${renderTime(time)}</span>`
  return html`
    <div class="work_half">
      <span>${halfDay.label()} ${isClosed ? html`<small>${Lang_txt[txt.closed]}</small>` : nothing}</span>
      <div class="work_times" dir="auto">
        ${[start, end].map(timeWithLabel)}
      </div>
      ${warning && html`<p class="field_error">${liveText(warning)}</p>`}
    </div>`
}

const dayView = (day: number, isEditable: boolean) => html`
  <section class="work_day ${isWeekend(day) ? 'cader1_div' : 'cader2_div'}">
    <h2>${dayName(day)}</h2>
    ${halfDays.map(halfDay => halfDayView(day, halfDay, isEditable))}
  </section>`

const weekView = ({ isEditable }: { isEditable: boolean }) => {
  if (isLoading) return loadingMessage()
  if (!storedWeek) return emptyState(Lang_txt[txt.noWorkingHours])
  return displayedDays.map(day => dayView(day, isEditable))
}

// ---- The screen for practices ----

export const viewerScreen = defineScreen({
  window: 'framed',
  menu: () => sectionMenu(menuTab.laboratories),
  load: async () => {
    if (!canSeeLaboratoryDetails()) return
    const { week } = await sendRequest(fetchLaboratoryHoursRequest, () => ({ laboratory: viewedLaboratoryId }))
    // "making" means that the servers are still preparing the working hours.
    storedWeek = week === 'making' ? undefined : week
    isLoading = false
  },
  view: () => [
    viewedLaboratoryHeader(Lang_txt[txt.workingHours]),
    canSeeLaboratoryDetails() ? weekView({ isEditable: false }) : nothing,
  ],
  // Today's hours are highlighted, and another day may have begun when the user returns to the app.
  onFirstRender: () => document.addEventListener('visibilitychange', redrawScreen),
})

// ---- The laboratory's own screen ----

const fetchOwnWeek = async () => {
  for (let attempt = 0; attempt < 5; attempt++) {
    const { week } = await sendRequest(fetchOwnLaboratoryHoursRequest, () => ({}))
    if (week !== 'making') return week
    // The servers are still preparing the working hours of a new laboratory, so ask again in half a second.
    await new Promise(resolve => setTimeout(resolve, 500))
  }
  return undefined
}

const enteredWeek = (): DayHours[] => {
  const enteredHours = (day: number, half: HalfDay) => {
    const ids = elementIds(day, half)
    return { from: enteredTime(ids.from) ?? noTime, to: enteredTime(ids.to) ?? noTime }
  }
  return Array.from({ length: 7 }, (_, day) => ({
    morning: enteredHours(day, 'morning'),
    evening: enteredHours(day, 'evening'),
  }))
}

/** Uses the format of the time fields, so that `hoursForm` can find out what the user has changed. */
const toFormValues = (week: DayHours[] = []) => {
  const toFieldHours = ({ from, to }: Hours) => ({ from: toFieldTime(from), to: toFieldTime(to) })
  return halfDaysOfWeek(
    week.map(({ morning, evening }) => ({ morning: toFieldHours(morning), evening: toFieldHours(evening) })),
  )
}

/** Saving this form only changes the half-days that the user has edited, because a colleague may have edited others. */
const hoursForm = createEditMerger({
  fetchStoredValues: async () => toFormValues(await fetchOwnWeek()),
  getFormValues: () => halfDaysOfWeek(enteredWeek()),
})

const saveWorkingHours = () =>
  hoursForm.save(
    mergedHalfDays => ({ week: buildWeekFromHalfDays(enteredWeek(), mergedHalfDays) }),
    getValues => sendRequest(changeLaboratoryHoursRequest, getValues),
  )

const saveButton = () =>
  buttonWithStatus(Lang_txt_G[txtG.saveChanges], saveWorkingHours, {
    id: 'idSaveGo',
    icon: 'check',
    afterOutcome: { [outcomes.done]: reloadScreen },
  })

export const editorScreen = defineScreen({
  window: 'framed',
  slidesIn: false,
  menu: () => sectionMenu(menuTab.laboratories),
  load: async () => {
    if (!canEditTab('workingHours')) return
    storedWeek = await fetchOwnWeek()
    hoursForm.setBaseline(toFormValues(storedWeek))
    isLoading = false
  },
  view: () => [
    laboratoryEditorHeader('workingHours'),
    pageHeader(Lang_txt[txt.workingHours], { back: goBack }),
    canEditTab('workingHours') ? weekView({ isEditable: true }) : nothing,
    storedWeek && !isGuest() ? pageFooter(saveButton()) : nothing,
  ],
})

// Exported under the name that the platform's documentation uses.
export { saveWorkingHours as function_idSaveGo }
