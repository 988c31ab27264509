// What the screens for appointments have in common: their requests to the appointment service, their header and menu, lists, and
// selects for values that the app may not know.
import { html, nothing, type TemplateResult } from 'lit-html'
import './appointments.css'
import { menuTab, sectionMenu } from '../../core/account/sectionMenu'
import { goBack, openShell } from '../../core/back'
import { Lang_txt } from '../../core/langjs'
import * as txt from '../../core/langjs/txt'
import { cardList } from '../../core/lists/cardList'
import { openScreen, redirectDelayMs, reloadScreen } from '../../core/navigation'
import { type RequestOptions, sendRequest } from '../../core/request/sendRequest'
import { defineScreen, type ScreenDefinition } from '../../core/screen'
import { readScreenParams, requireScreenParams } from '../../core/screenParams'
import { persistent } from '../../core/storage/stores'
import {
  type Action,
  type ButtonOptions,
  badge,
  buttonWithStatus,
  emptyState,
  iconOrImage,
  labelWithScreenReaderText,
  loadingMessage,
  pageHeader,
} from '../../core/ui'
import type { accountAndLanguage } from '../../core/wire/appointments'
import { type Codec, type Fields, outcomes } from '../../core/wire/codec'
import { changedCode, nothingFoundCode, successCode, writeFailedCode } from '../../core/wire/responseCodes'
import type { Verb, VerbResponse } from '../../core/wire/verb'

// ---- Requests to the appointment service ----
// Never log the responses, because they may contain patients' data.

/** The id of the practice's account at the appointment service. `home.ts` passes this id to the other screens. */
export const [serviceAccountId = ''] = readScreenParams()

export const fetchFromAppointmentService = <Response extends Fields, Unencrypted extends Fields>(
  verb: Verb<typeof accountAndLanguage, Response, Unencrypted>,
): Promise<VerbResponse<Response, Unencrypted>> =>
  sendRequest(verb, () => ({ account: serviceAccountId, language: persistent.language }), {
    codes: [successCode, nothingFoundCode],
  })

/** A button that accepts or deletes an entry of a list. Then the screen reloads with the current list. */
export const changeAndReloadButton = (
  label: string,
  entryName: string,
  change: Action,
  options?: ButtonOptions,
): TemplateResult =>
  buttonWithStatus(labelWithScreenReaderText(label, entryName), change, {
    ...options,
    afterOutcome: { [outcomes.done]: reloadScreen, [outcomes.refused]: reloadScreen },
  })

/** Returns whether the service has saved the change or refused it. If all attempts fail, the shell opens again instead. */
export const saveChange = async <V extends Verb>(verb: V, getValues: Parameters<typeof sendRequest<V>>[1]) => {
  const { code } = await sendRequest(verb, getValues, changeOptions)
  return code === changedCode ? outcomes.done : outcomes.refused
}

export const changeOptions: RequestOptions = {
  // After most other codes, the app sends the change again. But with `writeFailedCode`, this service also reports that a
  // booking, for example, no longer exists, so a refusal is final.
  codes: [changedCode, writeFailedCode],
  // The shell reopens the current screen, which shows the saved data.
  fallback: openShell,
}

// ---- The screens ----

/** The keys are the suffixes of the screens' names, such as `comments` for the screen `HomeAplication_p5-comments`. */
export const appointmentScreenTitles = () => ({
  appointmentlist: Lang_txt[txt.appointmentList],
  appointmentswaiting: Lang_txt[txt.waitingAppointments],
  comments: Lang_txt[txt.comments],
  connecteddevices: Lang_txt[txt.connectedDevices],
  settings: Lang_txt[txt.appointmentSettings],
  information: Lang_txt[txt.generalInformation],
  websitelink: Lang_txt[txt.websiteLink],
  qrlogin: Lang_txt[txt.qrLogin],
})
export type AppointmentsScreen = keyof ReturnType<typeof appointmentScreenTitles>

interface AppointmentsScreenOptions {
  name: AppointmentsScreen
  load: () => Promise<unknown>
  /** The number on the icon in the header, if any. */
  getBadgeNumber?: () => number | string | undefined
  /** While this returns undefined, a loading message is displayed. */
  view: () => unknown
}

/** Opens the section's start screen instead if the user comes from outside the section. */
const requireAppointmentsSection = requireScreenParams(['RENDEZVOUS'], () =>
  openScreen('HomeAplication_p5', { target: 'content', delayMs: redirectDelayMs }),
)

export const defineAppointmentsScreen = ({
  name,
  load,
  getBadgeNumber = () => undefined,
  view,
}: AppointmentsScreenOptions): ScreenDefinition =>
  defineScreen({
    window: 'framed',
    menu: () => sectionMenu(menuTab.more),
    guards: [requireAppointmentsSection],
    load,
    view: () => {
      const badgeNumber = getBadgeNumber()
      const leading = html`
        <span class="part_emblem">
          ${iconOrImage(`photo/rendezvous/${name}.png`, 44)}
          ${badgeNumber === undefined ? nothing : html`<span id="countTotal_${name}">${badge(badgeNumber, 'red')}</span>`}
        </span>`
      return html`
        ${pageHeader(appointmentScreenTitles()[name], { back: goBack, leading })}
        ${view() ?? loadingMessage()}`
    },
  })

interface ListScreenOptions<Row> {
  name: AppointmentsScreen
  listRequest: Verb<typeof accountAndLanguage, Fields, { content: Codec<Row[]> }>
  emptyText: () => string
  /** By default, the badge in the header counts all rows. */
  isCountedInBadge?: (row: Row) => boolean
  renderCard: (row: Row) => TemplateResult
}

/** A screen that lists data of the appointment service. */
export const listScreen = <Row>({
  name,
  listRequest,
  emptyText,
  isCountedInBadge = () => true,
  renderCard,
}: ListScreenOptions<Row>): ScreenDefinition => {
  let rows: Row[] | undefined
  return defineAppointmentsScreen({
    name,
    load: async () => {
      const { code, content } = await fetchFromAppointmentService(listRequest)
      rows = code === nothingFoundCode ? [] : content
    },
    getBadgeNumber: () => (rows?.length ? rows.filter(isCountedInBadge).length : undefined),
    view: () => (rows?.length === 0 ? emptyState(emptyText()) : rows && cardList(rows, renderCard)),
  })
}

/** A select can only display its options, so the stored value is added if it isn't one of them. */
export const optionsWithStored = (storedValue: string, values: readonly string[], toLabel = (value: string) => value) =>
  (values.includes(storedValue) ? values : [storedValue, ...values]).map(value => ({ value, label: toLabel(value) }))
