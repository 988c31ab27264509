// Settings for patients: whether they can book appointments and see the practice's profile, and how long an appointment is.
// Each setting is saved when it is changed.
import { html } from 'lit-html'
import { Lang_txt, Lang_txt_G } from '../../core/langjs'
import * as txt from '../../core/langjs/txt'
import * as txtG from '../../core/langjs/txtG'
import { reloadScreen } from '../../core/navigation'
import { sendRequest } from '../../core/request/sendRequest'
import { redrawScreen } from '../../core/screen'
import {
  card,
  type IconName,
  iconForRequestState,
  loadingMessage,
  oneAtATime,
  row,
  type StateIconKind,
  select,
  switchWithStatus,
} from '../../core/ui'
import {
  changeAppointmentLengthRequest,
  featureNumbers,
  fetchAppointmentSettingsRequest,
  switchFeatureOnOrOffRequest,
} from '../../core/wire/appointments'
import { outcomes } from '../../core/wire/codec'
import { changedCode } from '../../core/wire/responseCodes'
import {
  appointmentsHeader,
  changeOptions,
  defineAppointmentsScreen,
  fetchFromAppointmentService,
  saveChange,
  serviceAccountId,
} from './appointmentsSection'

/** Displayed if the service has no settings for the practice yet. */
const defaultSettings = {
  appointments: false,
  profile: false,
  comments: '',
  likes: '',
  appointmentVisits: '',
  profileVisits: '',
  booked: '',
  minutes: '10',
}

type Settings = typeof defaultSettings
let settings: Settings | undefined

// ---- Switching appointments and the profile on and off ----

type Feature = keyof typeof featureNumbers

const toggleFeature = async (settings: Settings, feature: Feature) => {
  const value = !settings[feature]
  const getValues = () => ({ account: serviceAccountId, value, feature: featureNumbers[feature] })
  const { code, content: storedValue } = await sendRequest(switchFeatureOnOrOffRequest, getValues, changeOptions)
  if (code !== changedCode) return outcomes.refused
  settings[feature] = storedValue
  return outcomes.done
}

/** The switch doesn't move until the new state is saved. */
const featureSwitch = (settings: Settings, feature: Feature, label: string) =>
  switchWithStatus({
    label: html`<strong>${label}</strong>`,
    isOn: settings[feature],
    action: oneAtATime(() => toggleFeature(settings, feature)),
    onDone: outcome => {
      if (outcome === outcomes.refused) reloadScreen()
      else redrawScreen()
    },
  })

// ---- The length of an appointment ----

const lengthsInMinutes = ['10', '15', '20', '25', '30', '35', '40', '45', '60']

/** Displayed in place of the list from the user's choice until the screen reloads. */
let savingState: StateIconKind | undefined

const saveAppointmentLength = async (minutes: string): Promise<void> => {
  const save = oneAtATime(async () => {
    savingState = 'busy'
    redrawScreen()
    savingState = await saveChange(changeAppointmentLengthRequest, () => ({ account: serviceAccountId, minutes }))
    redrawScreen()
    // Until the screen reloads, the switches can't be tapped, because the reload would interrupt their requests.
    await new Promise(resolve => setTimeout(resolve, 500))
    return savingState
  })
  const outcome = await save()
  if (outcome) return reloadScreen()
  // Without an outcome, nothing was sent, because a switch is still being saved. The list shows the current length again.
  redrawScreen()
}

const lengthSelect = (currentLength: string) =>
  savingState
    ? iconForRequestState(savingState)
    : select({
        id: 'select_timeplus',
        label: Lang_txt[txt.appointmentInterval],
        // The current length may not be one of the options, so the placeholder shows it, and is always selected.
        value: '',
        placeholder: `${currentLength} ${Lang_txt_G[txtG.minutes]}`,
        options: lengthsInMinutes.map(value => ({ value, label: `${value} ${Lang_txt_G[txtG.minutes]}` })),
        onChange: saveAppointmentLength,
      })

// ---- Statistics ----

const statisticRow = (icon: IconName, label: string, value: string) =>
  row({ leading: icon, title: label, trailing: html`<strong class="counter">${value}</strong>` })

// ---- The screen ----

const settingsView = (settings: Settings) => [
  card([
    featureSwitch(settings, 'profile', Lang_txt[txt.profileSwitch]),
    featureSwitch(settings, 'appointments', Lang_txt[txt.appointmentSwitch]),
  ]),
  card(lengthSelect(settings.minutes)),
  card([
    statisticRow('message', Lang_txt[txt.commentCount], settings.comments),
    statisticRow('heart', Lang_txt[txt.likeCount], settings.likes),
    statisticRow('calendar', Lang_txt[txt.appointmentPageVisits], settings.appointmentVisits),
    statisticRow('eye', Lang_txt[txt.profileVisits], settings.profileVisits),
    statisticRow('check-circle', Lang_txt[txt.bookedAppointments], settings.booked),
  ]),
]

export default defineAppointmentsScreen({
  load: async () => {
    settings = (await fetchFromAppointmentService(fetchAppointmentSettingsRequest)).content ?? defaultSettings
  },
  view: () => [appointmentsHeader('settings'), settings ? settingsView(settings) : loadingMessage()],
})

// Exported under the names that the platform's documentation uses.
export { saveAppointmentLength as Functiontimeplus, toggleFeature as function_Edite }
