// A laboratory's working hours: a screen where practices see them, and a screen where the laboratory edits them.
import { html, nothing } from 'lit-html'
import './laboratory.css'
import { isGuest } from '../core/account'
import { goBack } from '../core/back'
import {
  buildWeekFromHalfDays,
  daysFromMonday,
  type Hours,
  halfDaysOfWeek,
  hoursWarning,
} from '../core/formats/openingHours'
import { Lang_txt, Lang_txt_G, weekdayName } from '../core/langjs'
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
  dayOff,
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

/** The id "S_min_days_1" stands for the start of Sunday morning. "min" and "ila" are the Arabic words for "from" and "to". */
const halfDays = [
  { half: 'morning', idLetter: 'S', label: () => Lang_txt[txt.morning] },
  { half: 'evening', idLetter: 'M', label: () => Lang_txt[txt.evening] },
] as const

const timeText = (id: string, time: string, isToday: boolean) => {
  const isUnset = time === noTime
  const timeClass = isToday ? 'cader2_divtxt_time_exixt_active' : 'cader2_divtxt_time_exixt'
  return html`<span id=${id}><span class=${isUnset ? 'unset' : timeClass} aria-hidden=${isUnset}>${time}</span></span>`
}

/** Keeps the stored time as its value, because a new value would clear a time that the user has only typed in part. */
const timeField = (id: string, label: string, storedTime: string, onInput: (time: string) => void) => {
  const handleInput = ({ target }: Event) => onInput((target as HTMLInputElement).value || noTime)
  return html`<input id=${id} type="time" aria-label=${label} .value=${storedTime} @input=${handleInput}>`
}

/** Shows fields for the entered hours or, without them, the stored hours as text. */
const halfDayView = (day: number, { half, idLetter, label }: (typeof halfDays)[number], enteredHours?: Hours) => {
  const storedHours = (storedWeek?.[day] ?? dayOff)[half]
  const { from, to } = enteredHours ?? storedHours
  const isClosed = from === noTime && to === noTime
  const warning = enteredHours && hoursWarning(enteredHours)

  const labelledTime = (edge: 'from' | 'to', idPart: string, edgeLabel: string) => {
    const id = `${idLetter}_${idPart}_days_${day + 1}`
    const storedTime = storedHours[edge]
    const fieldOrText = enteredHours
      ? timeField(id, `${weekdayName(day)}, ${label()}, ${edgeLabel}`, storedTime, enteredTime => {
          enteredHours[edge] = enteredTime
          redrawScreen()
        })
      : timeText(id, storedTime, new Date().getDay() === day)
    return html`<span><small aria-hidden="true">${edgeLabel}</small> ${fieldOrText}</span>`
  }

  return html`
    <div class="work_half">
      <span>${label()} ${isClosed ? html`<small>${Lang_txt[txt.closed]}</small>` : nothing}</span>
      <div class="work_times" dir="auto">
        ${[labelledTime('from', 'min', Lang_txt[txt.startTime]), labelledTime('to', 'ila', Lang_txt[txt.endTime])]}
      </div>
      ${warning && html`<p class="field_error">${liveText(warning)}</p>`}
    </div>`
}

const dayView = (day: number, enteredDay?: DayHours) => {
  const isWeekend = day === 0 || day === 6
  return html`
  <section class="work_day ${isWeekend ? 'cader1_div' : 'cader2_div'}">
    <h2>${weekdayName(day)}</h2>
    ${halfDays.map(halfDay => halfDayView(day, halfDay, enteredDay?.[halfDay.half]))}
  </section>`
}

const weekView = (enteredWeek?: DayHours[]) => {
  if (isLoading) return loadingMessage()
  return storedWeek
    ? daysFromMonday.map(day => dayView(day, enteredWeek?.[day]))
    : emptyState(Lang_txt[txt.noWorkingHours])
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
  view: () => [viewedLaboratoryHeader(Lang_txt[txt.workingHours]), canSeeLaboratoryDetails() ? weekView() : nothing],
  // Today's hours are highlighted, and another day may have begun when the user returns to the app.
  onFirstRender: () => document.addEventListener('visibilitychange', redrawScreen),
})

// ---- The laboratory's own screen ----

/** The hours in the fields. */
let enteredWeek: DayHours[] = []

/** Time fields need a leading zero, for example for "8:30". */
const toFieldTime = (time: string) => time.padStart(5, '0')
const toFieldHours = ({ from, to }: Hours) => ({ from: toFieldTime(from), to: toFieldTime(to) })

const fetchOwnWeek = async () => {
  for (let attempt = 0; attempt < 5; attempt++) {
    const { week } = await sendRequest(fetchOwnLaboratoryHoursRequest, () => ({}))
    if (week !== 'making')
      return week?.map(({ morning, evening }) => ({ morning: toFieldHours(morning), evening: toFieldHours(evening) }))
    // The servers are still preparing the working hours of a new laboratory, so ask again in half a second.
    await new Promise(resolve => setTimeout(resolve, 500))
  }
  // The screen then says that there are no working hours.
  return undefined
}

/** Saving this form only changes the half-days that the user has edited, because a colleague may have edited others. */
const hoursForm = createEditMerger({
  fetchStoredValues: async () => halfDaysOfWeek((await fetchOwnWeek()) ?? []),
  getFormValues: () => halfDaysOfWeek(enteredWeek),
})

const saveWorkingHours = () =>
  hoursForm.save(
    mergedHalfDays => ({ week: buildWeekFromHalfDays(enteredWeek, mergedHalfDays) }),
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
    enteredWeek = structuredClone(storedWeek ?? [])
    hoursForm.setBaseline(halfDaysOfWeek(enteredWeek))
    isLoading = false
  },
  view: () => [
    laboratoryEditorHeader('workingHours'),
    pageHeader(Lang_txt[txt.workingHours], { back: goBack }),
    canEditTab('workingHours') ? weekView(enteredWeek) : nothing,
    storedWeek && !isGuest() ? pageFooter(saveButton()) : nothing,
  ],
})

// Exported under the name that the platform's documentation uses.
export { saveWorkingHours as function_idSaveGo }
