// The screen on which practices see a laboratory's working hours.
import { html, nothing } from 'lit-html'
import './laboratory.css'
import { menuTab, sectionMenu } from '../core/account/sectionMenu'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { sendRequest } from '../core/request/sendRequest'
import { defineScreen } from '../core/screen'
import { type DayHours, fetchLaboratoryHoursRequest, noTime } from '../core/wire/laboratories'
import { canSeeLaboratoryDetails, viewedLaboratoryHeader, viewedLaboratoryId } from './viewedLaboratory'
import { type DisplayedTime, weekView } from './workingWeek'

let loadedWeek: DayHours[] | undefined

const timeText = ({ id, day, hours, edge }: DisplayedTime) => {
  const time = hours[edge]
  const isUnset = time === noTime
  const isToday = new Date().getDay() === day
  const timeClass = isToday ? 'cader2_divtxt_time_exixt_active' : 'cader2_divtxt_time_exixt'
  return html`<span id=${id}><span class=${isUnset ? 'unset' : timeClass}>${time}</span></span>`
}

export default defineScreen({
  window: 'framed',
  menu: () => sectionMenu(menuTab.laboratories),
  load: async () => {
    if (!canSeeLaboratoryDetails()) return
    const { week = [] } = await sendRequest(fetchLaboratoryHoursRequest, () => ({ laboratory: viewedLaboratoryId }))
    loadedWeek = week
  },
  view: () => [
    viewedLaboratoryHeader(Lang_txt[txt.workingHours]),
    canSeeLaboratoryDetails() ? weekView(loadedWeek, timeText) : nothing,
  ],
})
