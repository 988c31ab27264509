// A laboratory's week: its own page, where it sets the times, and the one that practices read.
import { html, nothing } from 'lit-html'
import './laboratory.css'
import { isGuest } from '../core/account'
import { goBack } from '../core/back'
import { flattenWeek, type Hours, hoursWarning, unflattenWeek } from '../core/formats/openingHours'
import { Lang_txt, Lang_txt_G, txt_Days_arry } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import * as txtG from '../core/langjs/txtG'
import { function_MENU, menuTab } from '../core/menus'
import { reloadScreen } from '../core/navigation'
import { ask } from '../core/request/ask'
import { mergingForm } from '../core/request/mergingForm'
import { defineScreen, draw } from '../core/screen'
import { emptyState, liveText, loadingState, outcomeButton, pageFooter, pageHeader } from '../core/ui'
import { outcomes } from '../core/wire/codec'
import {
  type DayHours,
  IDLABO_list_LABO_worktime_edit,
  IDLABO_list_LABO_worktime_list,
  IDLABO_list_worktime,
  noTime,
} from '../core/wire/laboratories'
import { laboratoryHead, maySeeDetails, viewedLaboratory } from './aboutLaboratory'
import { mayEdit, sectionHead } from './sections'

/** Days as people read them, Monday first. The week itself begins with Sunday. */
const order = [1, 2, 3, 4, 5, 6, 0]

const halves = [
  { half: 'morning', text: () => Lang_txt[txt.morning], id: 'S' },
  { half: 'evening', text: () => Lang_txt[txt.evening], id: 'M' },
] as const

/** When half a day begins, or ends. */
interface Time {
  /** Of what shows it. */
  id: string
  label: string
  /** As the servers told it. */
  told: string
}

let week: DayHours[] | undefined
let loading = true

/** A half of the day without any time is how a laboratory says that it is closed. */
const times = (
  day: number,
  read: (time: Time) => string,
  content: (time: Time, half: string) => unknown,
  hint = (_: Hours) => '',
) => html`
  <section class="work_day ${day === 0 || day === 6 ? 'cader1_div' : 'cader2_div'}">
    <h2>${txt_Days_arry[day + 1]}</h2>
    ${halves.map(({ half, text, id }) => {
      const told = week?.[day]?.[half]
      const from = { id: `${id}_min_days_${day + 1}`, label: Lang_txt[txt.startTime], told: told?.from || noTime }
      const to = { id: `${id}_ila_days_${day + 1}`, label: Lang_txt[txt.endTime], told: told?.to || noTime }
      const hours = { from: read(from), to: read(to) }
      const closed = hours.from === noTime && hours.to === noTime
      return html`
        <div class="work_half">
          <span>${text()} ${closed ? html`<small>${Lang_txt[txt.closed]}</small>` : nothing}</span>
          <div class="work_times" dir="auto">
            ${[from, to].map(time => html`<span><small aria-hidden="true">${time.label}</small> ${content(time, text())}</span>`)}
          </div>
          ${hint(hours) && html`<p class="field_error">${liveText(hint(hours))}</p>`}
        </div>`
    })}
  </section>`

const show = (form: () => unknown) => {
  if (loading) return loadingState()
  return week ? form() : emptyState(Lang_txt[txt.noWorkingHours])
}

// ---- For practices ----

const readDay = (day: number) => {
  const set = `cader2_divtxt_time_exixt${new Date().getDay() === day ? '_active' : ''}`
  return times(
    day,
    ({ told }) => told,
    ({ id, told }) =>
      html`<span id=${id}><span class=${told === noTime ? 'unset' : set} aria-hidden=${told === noTime}>${told}</span></span>`,
  )
}

export const viewerScreen = defineScreen({
  window: 'framed',
  menu: () => function_MENU(menuTab.laboratories),
  load: async () => {
    if (!maySeeDetails()) return
    const reply = await ask(IDLABO_list_worktime, () => ({ laboratory: viewedLaboratory().id }))
    week = reply.week === 'making' ? undefined : reply.week
    loading = false
  },
  view: () => [laboratoryHead(Lang_txt[txt.workingHours]), maySeeDetails() ? show(() => order.map(readDay)) : nothing],
  // Whoever takes the phone up again finds the day marked that it is by then.
  onFirstRender: () => document.addEventListener('visibilitychange', draw),
})

// ---- The laboratory's own ----

/** The platform makes a week for a laboratory that has none yet, and wants to be asked again. */
const maxAttempts = 5

const fetchOwn = async () => {
  for (let attempt = 0; attempt < maxAttempts; attempt++) {
    const reply = await ask(IDLABO_list_LABO_worktime_list, () => ({}))
    if (reply.week !== 'making') return reply.week
    await new Promise(done => setTimeout(done, 500))
  }
}

/** A time field takes two digits for the hour. */
const clock = (time: string) => time.padStart(5, '0')

const padded = ({ from, to }: Hours) => ({ from: clock(from), to: clock(to) })
const changeable = (days: DayHours[] = []) =>
  flattenWeek(days.map(({ morning, evening }) => ({ morning: padded(morning), evening: padded(evening) })))
const edit = mergingForm({ read: async () => changeable(await fetchOwn()), mine: () => flattenWeek(typedWeek()) })

const loadOwn = async () => {
  if (!mayEdit('worktime')) return
  week = await fetchOwn()
  edit.setBaseline(changeable(week))
  loading = false
}

const typed = (id: string) => {
  const field = document.getElementById(id) as HTMLInputElement | null
  return field && (field.value || noTime)
}

const editDay = (day: number) =>
  times(
    day,
    ({ id, told }) => typed(id) ?? told,
    ({ id, label, told }, half) => {
      const name = `${txt_Days_arry[day + 1]}, ${half}, ${label}`
      return html`<input id=${id} type="time" aria-label=${name} .value=${clock(told)} @input=${draw}>`
    },
    hoursWarning,
  )

const typedWeek = (): DayHours[] => {
  const range = (day: number, id: string) => ({
    from: typed(`${id}_min_days_${day + 1}`) ?? noTime,
    to: typed(`${id}_ila_days_${day + 1}`) ?? noTime,
  })
  return Array.from({ length: 7 }, (_, day) => ({ morning: range(day, 'S'), evening: range(day, 'M') }))
}

const function_idSaveGo = () =>
  edit.save(
    next => ({ week: unflattenWeek(typedWeek(), next) }),
    values => ask(IDLABO_list_LABO_worktime_edit, values),
  )

export const editorScreen = defineScreen({
  window: 'framed',
  slidesIn: false,
  menu: () => function_MENU(menuTab.laboratories),
  load: loadOwn,
  view: () => [
    sectionHead('worktime'),
    pageHeader(Lang_txt[txt.workingHours], { back: goBack }),
    mayEdit('worktime') ? show(() => order.map(editDay)) : nothing,
    week && !isGuest()
      ? pageFooter(
          outcomeButton(Lang_txt_G[txtG.saveChanges], function_idSaveGo, {
            id: 'idSaveGo',
            icon: 'check',
            afterOutcome: { [outcomes.done]: reloadScreen },
          }),
        )
      : nothing,
  ],
})
