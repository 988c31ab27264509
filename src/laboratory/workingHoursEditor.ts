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

/** The hours that were loaded. Undefined until then, and empty if the laboratory has none. */
let storedWeek: DayHours[] | undefined
/** The hours in the fields. */
let enteredWeek: DayHours[] | undefined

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
const saveWorkingHours = async () => {
  const toDays = (week: DayHours[] = []) => Object.fromEntries(week.entries())
  const { outcome } = await sendRequest(changeLaboratoryHoursRequest, async () => {
    const stored = toDays(await fetchWeek())
    return { week: Object.values(mergeChanges({ stored, loaded: toDays(storedWeek), edited: toDays(enteredWeek) })) }
  })
  return outcome
}

const timeField = ({ id, label, day, half, hours: enteredHours, edge }: DisplayedTime) => {
  // Keep the stored time as the field's value, because a new value would clear a time that the user has only typed in part.
  const storedTime = storedWeek?.[day]?.[half][edge]
  const handleInput = ({ target }: Event) => {
    enteredHours[edge] = (target as HTMLInputElement).value || noTime
  }
  return html`<input id=${id} type="time" aria-label=${label} .value=${storedTime} @input=${handleInput}>`
}

const saveButton = () =>
  buttonWithStatus(Lang_txt_G[txtG.saveChanges], saveWorkingHours, {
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
    storedWeek = await fetchWeek()
    enteredWeek = storedWeek.map(({ morning, evening }) => ({ morning: { ...morning }, evening: { ...evening } }))
  },
  view: () => [
    laboratoryEditorHeader('workingHours'),
    pageHeader(Lang_txt[txt.workingHours], { back: goBack }),
    canEditTab('workingHours') ? weekView(enteredWeek, timeField) : nothing,
    enteredWeek?.length && !isGuest() ? pageFooter(saveButton()) : nothing,
  ],
})

// Exported under the name that the platform's documentation uses.
export { saveWorkingHours as function_idSaveGo }
