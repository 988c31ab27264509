// The view of a laboratory's working hours. Practices see each time as a text, and the laboratory as a field.
import { html } from 'lit-html'
import { daysFromMonday, Lang_txt, weekdayName } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { emptyState, loadingMessage } from '../core/ui'
import { type DayHours, dayOff } from '../core/wire/laboratories'

type Hours = DayHours['morning']

/** The time at which a half-day begins (`hours.from`) or ends (`hours.to`). */
export interface DisplayedTime {
  id: string
  label: string
  day: number
  half: keyof DayHours
  hours: Hours
  edge: keyof Hours
}

type TimeView = (time: DisplayedTime) => unknown

const halfDayView = (day: number, half: keyof DayHours, hours: Hours, timeView: TimeView) => {
  const halfName = Lang_txt[half === 'morning' ? txt.morning : txt.evening]

  const labelledTime = (edge: keyof Hours, edgeName: string) => {
    // For example, "S_min_days_1" for the start of Sunday morning.
    const id = `${half === 'morning' ? 'S' : 'M'}_${edge === 'from' ? 'min' : 'ila'}_days_${day + 1}`
    const label = `${weekdayName(day)}, ${halfName}, ${edgeName}`
    return html`<span><small aria-hidden="true">${edgeName}</small> ${timeView({ id, label, day, half, hours, edge })}</span>`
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

/** `week` is undefined while it is loading, and empty if the laboratory has set no working hours. */
export const weekView = (week: DayHours[] | undefined, timeView: TimeView) => {
  if (!week) return loadingMessage()
  if (week.length === 0) return emptyState(Lang_txt[txt.noWorkingHours])
  return daysFromMonday.map(day => {
    const isWeekend = day === 0 || day === 6
    const { morning, evening } = week[day] ?? dayOff
    return html`
      <section class="work_day ${isWeekend ? 'cader1_div' : 'cader2_div'}">
        <h2>${weekdayName(day)}</h2>
        ${halfDayView(day, 'morning', morning, timeView)}
        ${halfDayView(day, 'evening', evening, timeView)}
      </section>`
  })
}
