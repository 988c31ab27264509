// The screen on which a laboratory edits its working hours.
import { html, nothing } from 'lit-html'
import './laboratory.css'
import { isGuest } from '../core/account/currentAccount'
import { menuTab, sectionMenu } from '../core/account/sectionMenu'
import { goBack } from '../core/back'
import { Lang_txt, Lang_txt_G } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import * as txtG from '../core/langjs/txtG'
import { reloadScreen } from '../core/navigation'
import { mergeChanges } from '../core/request/mergeChanges'
import { sendRequest } from '../core/request/sendRequest'
import { defineScreen } from '../core/screen'
import { buttonWithStatus, pageFooter, pageHeader } from '../core/ui'
import { outcomes } from '../core/wire/codec'
import {
  changeLaboratoryHoursRequest,
  type DayHours,
  fetchOwnLaboratoryHoursRequest,
  noTime,
} from '../core/wire/laboratories'
import { canEditTab, laboratoryEditorHeader } from './laboratoryEditorHeader'
import { type DisplayedTime, weekView } from './workingWeek'

interface WeekForm {
  loaded: DayHours[]
  edited: DayHours[]
}

/** Undefined until the hours have loaded. Both weeks are empty if the laboratory has none. */
let form: WeekForm | undefined

const fetchWeek = async () => {
  for (let attempt = 0; attempt < 5; attempt++) {
    const { week = [] } = await sendRequest(fetchOwnLaboratoryHoursRequest, () => ({}))
    if (week !== 'making') return week
    // The servers are still preparing the working hours of a new laboratory, so ask again in half a second.
    await new Promise(resolve => setTimeout(resolve, 500))
  }
  // The screen then says that there are no working hours.
  return []
}

/** Only changes the days that the user has edited, because a colleague may have edited others. */
const saveWorkingHours = async ({ loaded, edited }: WeekForm) => {
  const { outcome } = await sendRequest(changeLaboratoryHoursRequest, async () => ({
    week: mergeChanges({ stored: await fetchWeek(), loaded, edited }),
  }))
  return outcome
}

const timeField = ({ id, label, day, half, hours: editedHours, edge }: DisplayedTime) => {
  // Keep the loaded time as the field's value, because a new value would clear a time that the user has only typed in part.
  const loadedTime = form?.loaded[day]?.[half][edge]
  const handleInput = ({ target }: Event) => {
    editedHours[edge] = (target as HTMLInputElement).value || noTime
  }
  return html`<input id=${id} type="time" aria-label=${label} .value=${loadedTime} @input=${handleInput}>`
}

const saveButton = (week: WeekForm) =>
  buttonWithStatus(Lang_txt_G[txtG.saveChanges], () => saveWorkingHours(week), {
    id: 'idSaveGo',
    icon: 'check',
    afterOutcome: { [outcomes.done]: reloadScreen },
  })

export default defineScreen({
  window: 'framed',
  slidesIn: false,
  menu: () => sectionMenu(menuTab.laboratories),
  load: async () => {
    if (!canEditTab('workingHours')) return
    const loaded = await fetchWeek()
    const edited = loaded.map(({ morning, evening }) => ({ morning: { ...morning }, evening: { ...evening } }))
    form = { loaded, edited }
  },
  view: () => [
    laboratoryEditorHeader('workingHours'),
    pageHeader(Lang_txt[txt.workingHours], { back: goBack }),
    canEditTab('workingHours') ? weekView(form?.edited, timeField) : nothing,
    form?.edited.length && !isGuest() ? pageFooter(saveButton(form)) : nothing,
  ],
})

// Exported under the name that the platform's documentation uses.
export { saveWorkingHours as function_idSaveGo }
