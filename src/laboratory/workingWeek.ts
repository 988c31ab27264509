// The view of a laboratory's working hours. Practices see each time as a text, and the laboratory as a field.
import { html, nothing } from 'lit-html'
import { daysFromMonday, type Hours } from '../core/formats/openingHours'
import { Lang_txt, weekdayName } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { emptyState, liveText, loadingMessage } from '../core/ui'
import { type DayHours, dayOff, noTime } from '../core/wire/laboratories'

/** The time at which a half-day begins (`hours.from`) or ends (`hours.to`). */
export interface DisplayedTime {
  id: string
  label: string
  day: number
  half: keyof DayHours
  hours: Hours
  edge: keyof Hours
}

interface WeekOptions {
  timeView: (time: DisplayedTime) => unknown
  getWarning?: (hours: Hours) => string
}

const halfDayView = (day: number, half: keyof DayHours, hours: Hours, { timeView, getWarning }: WeekOptions) => {
  const halfName = Lang_txt[half === 'morning' ? txt.morning : txt.evening]
  const isClosed = hours.from === noTime && hours.to === noTime
  const warning = getWarning?.(hours)

  const labelledTime = (edge: keyof Hours, edgeName: string) => {
    // For example, "S_min_days_1" for the start of Sunday morning.
    const id = `${half === 'morning' ? 'S' : 'M'}_${edge === 'from' ? 'min' : 'ila'}_days_${day + 1}`
    const label = `${weekdayName(day)}, ${halfName}, ${edgeName}`
    return html`<span><small aria-hidden="true">${edgeName}</small> ${timeView({ id, label, day, half, hours, edge })}</span>`
  }

  return html`
    <div class="work_half">
      <span>${halfName} ${isClosed ? html`<small>${Lang_txt[txt.closed]}</small>` : nothing}</span>
      <div class="work_times" dir="auto">
        ${labelledTime('from', Lang_txt[txt.startTime])}
        ${labelledTime('to', Lang_txt[txt.endTime])}
      </div>
      ${warning && html`<p class="field_error">${liveText(warning)}</p>`}
    </div>`
}

/** `week` is undefined while it is loading, and empty if the laboratory has set no working hours. */
export const weekView = (week: DayHours[] | undefined, options: WeekOptions) => {
  if (!week) return loadingMessage()
  if (week.length === 0) return emptyState(Lang_txt[txt.noWorkingHours])
  return daysFromMonday.map(day => {
    const isWeekend = day === 0 || day === 6
    const { morning, evening } = week[day] ?? dayOff
    return html`
      <section class="work_day ${isWeekend ? 'cader1_div' : 'cader2_div'}">
        <h2>${weekdayName(day)}</h2>
        ${halfDayView(day, 'morning', morning, options)}
        ${halfDayView(day, 'evening', evening, options)}
      </section>`
  })
}
