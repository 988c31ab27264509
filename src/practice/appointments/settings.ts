// What patients can do: book, and see the practice's profile. Each setting is saved the moment it is changed.
import { html } from 'lit-html'
import { Lang_txt, Lang_txt_G, localized } from '../../core/langjs'
import * as txt from '../../core/langjs/txt'
import * as txtG from '../../core/langjs/txtG'
import { reloadScreen } from '../../core/navigation'
import { reloadWithMessage } from '../../core/reloadWithMessage'
import { draw } from '../../core/screen'
import {
  card,
  type IconName,
  noStateIcon,
  outcomeSwitch,
  row,
  type StateIconKind,
  select,
  stateIcon,
} from '../../core/ui'
import { LIST_settings, LIST_settings_Edite, LIST_settings_Edite2 } from '../../core/wire/appointments'
import { outcomes } from '../../core/wire/codec'
import { successCode } from '../../core/wire/responseCodes'
import { appointmentsScreen, changeAppointments, fetchAppointments } from './part'
import { handedAccountId } from './screenParams'

/** What shows when the service has none yet. */
const none = {
  appointments: false,
  profile: false,
  comments: '',
  likes: '',
  appointmentVisits: '',
  profileVisits: '',
  booked: '',
  minutes: '10',
}
let settings: typeof none | undefined

/** One save at a time. */
let saving = false

const features = { appointments: '1', profile: '2' } as const

const function_Edite = async (name: keyof typeof features) => {
  if (saving || !settings) return outcomes.nothingToDo
  saving = true
  const value = !settings[name]
  const { outcome, infodata } = await changeAppointments(LIST_settings_Edite, () => ({
    account: handedAccountId(),
    value,
    feature: features[name],
  }))
  if (outcome === outcomes.done) {
    settings[name] = infodata
    saving = false
  }
  return outcome
}

const feature = (of: typeof none, name: keyof typeof features, label: string) =>
  outcomeSwitch({
    label: html`<strong>${label}</strong>`,
    isOn: of[name],
    action: () => function_Edite(name),
    onDone: outcome => (outcome === outcomes.refused ? reloadWithMessage() : draw()),
  })

// ---- How long an appointment lasts ----

const lengths = ['10', '15', '20', '25', '30', '35', '40', '45', '60']
let lengthState: StateIconKind = noStateIcon

/** Arabic counts up to ten in the plural, and more in the singular. */
const few = { fr: 'minutes', ar: 'دقائق', en: 'minutes' }
const inMinutes = (count: string) => `${count} ${Number(count) > 10 ? Lang_txt_G[txtG.minutes] : localized(few)}`

const Functiontimeplus = async (minutes: string) => {
  if (saving) return
  saving = true
  lengthState = 'ajax2'
  draw()
  const { outcome } = await changeAppointments(LIST_settings_Edite2, () => ({ account: handedAccountId(), minutes }))
  lengthState = outcome
  draw()
  if (outcome === outcomes.refused) reloadWithMessage(500)
  else reloadScreen(500)
}

const slotLength = (current: string) => {
  if (lengthState !== noStateIcon)
    return html`<div class="slot_length outcome" aria-busy="true">${stateIcon(lengthState)}</div>`
  const offered = lengths.includes(current) ? lengths : [current, ...lengths]
  return html`
    <div class="slot_length outcome">
      ${select({
        id: 'select_timeplus',
        label: Lang_txt[txt.appointmentInterval],
        value: current,
        options: offered.map(value => ({ value, label: inMinutes(value) })),
        onChange: Functiontimeplus,
      })}
    </div>`
}

// ---- What came of it ----

const counter = (lead: IconName, label: string, value: string) =>
  row({ leading: lead, title: label, trailing: html`<strong class="counter">${value}</strong>` })

export default appointmentsScreen({
  part: 'settings',
  load: async () => {
    const { code, infodata } = await fetchAppointments(LIST_settings)
    settings = (code === successCode && infodata) || none
  },
  view: () =>
    settings && [
      card([
        feature(settings, 'profile', Lang_txt[txt.profileSwitch]),
        feature(settings, 'appointments', Lang_txt[txt.appointmentSwitch]),
        slotLength(settings.minutes),
      ]),
      card([
        counter('message', Lang_txt[txt.commentCount], settings.comments),
        counter('heart', Lang_txt[txt.likeCount], settings.likes),
        counter('calendar', Lang_txt[txt.appointmentPageVisits], settings.appointmentVisits),
        counter('eye', Lang_txt[txt.profileVisits], settings.profileVisits),
        counter('check-circle', Lang_txt[txt.bookedAppointments], settings.booked),
      ]),
    ],
})
