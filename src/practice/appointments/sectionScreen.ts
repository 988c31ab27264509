// What the screens for appointments have in common: their requests, header and menu. Never log the responses, because
// they may contain patients' data.
import { html, nothing } from 'lit-html'
import './appointments.css'
import { goBack, openShell } from '../../core/back'
import { Lang_txt } from '../../core/langjs'
import * as txt from '../../core/langjs/txt'
import { menuTab, sectionMenu } from '../../core/menus'
import { openScreen, redirectDelayMs } from '../../core/navigation'
import type { GetRequestValues } from '../../core/request/requestOptions'
import { sendRequest } from '../../core/request/sendRequest'
import { defineScreen, type ScreenDefinition } from '../../core/screen'
import { requireScreenParams } from '../../core/screenParams'
import { persistent } from '../../core/storage/stores'
import { badge, iconOrImage, loadingMessage, pageHeader } from '../../core/ui'
import type { accountAndLanguage } from '../../core/wire/appointments'
import { type Fields, outcomes } from '../../core/wire/codec'
import { changedCode, nothingFoundCode, successCode, writeFailedCode } from '../../core/wire/responseCodes'
import type { ResponseOf, Verb, VerbResponse } from '../../core/wire/verb'
import { accountIdAtAppointmentService } from './screenParams'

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

// ---- Requests ----

export const fetchFromAppointmentService = <ResponseFields extends Fields, PlainFields extends Fields>(
  verb: Verb<typeof accountAndLanguage, ResponseFields, PlainFields>,
  onFailure?: () => void,
): Promise<VerbResponse<ResponseFields, PlainFields>> =>
  sendRequest(verb, () => ({ account: accountIdAtAppointmentService, language: persistent.language }), {
    codes: [successCode, nothingFoundCode],
    // Called if all attempts have failed, in place of the usual error handling. `sendRequest` then never resolves.
    fallback: onFailure,
  })

/**
 * The shell opens the current screen again. If there was no response to a change, the user then sees whether it was
 * saved, and can try again.
 */
export const reloadShellAndScreen = openShell

/** Without a usable response, the app's shell and this screen reload, so the promise never resolves. */
export const sendToAppointmentService = async <ChangeVerb extends Verb>(
  verb: ChangeVerb,
  getValues: GetRequestValues<ChangeVerb['requestFields']>,
): Promise<ResponseOf<ChangeVerb> & { outcome: typeof outcomes.done | typeof outcomes.refused }> => {
  const response = await sendRequest(verb, getValues, {
    codes: [changedCode, writeFailedCode],
    fallback: reloadShellAndScreen,
  })
  return { ...response, outcome: response.code === changedCode ? outcomes.done : outcomes.refused }
}

// ---- The frame ----

const screenHeader = (name: AppointmentsScreen, title: string, badgeNumber: number | string | undefined) =>
  pageHeader(title, {
    back: goBack,
    leading: html`
      <span class="part_emblem">
        ${iconOrImage(`photo/rendezvous/${name}.png`, 44)}
        ${badgeNumber === undefined ? nothing : html`<span id="countTotal_${name}">${badge(badgeNumber, 'red')}</span>`}
      </span>`,
  })

interface AppointmentsScreenOptions extends Pick<ScreenDefinition, 'reopenForm'> {
  name: AppointmentsScreen
  load: () => Promise<unknown>
  /** The number on the icon in the header, if any. */
  getBadgeNumber?: () => number | string | undefined
  /** The panel that is open on the screen, such as a form, if any. */
  getOpenPanel?: () => { title: string; close: () => void } | undefined
  /** While this returns undefined, a loading message is displayed. */
  view: () => unknown
}

/** Opens the section's start screen instead if the user comes from outside the section. */
const requireAppointmentsSection = requireScreenParams(['RENDEZVOUS'], () =>
  openScreen('HomeAplication_p5', { target: 'content', delayMs: redirectDelayMs }),
)

export const defineAppointmentsScreen = ({
  name,
  getBadgeNumber = () => undefined,
  getOpenPanel = () => undefined,
  view,
  ...otherOptions
}: AppointmentsScreenOptions): ScreenDefinition =>
  defineScreen({
    ...otherOptions,
    window: 'framed',
    menu: () => sectionMenu(menuTab.more),
    guards: [requireAppointmentsSection],
    // While a panel is open, going back closes the panel.
    getCloseAction: () => getOpenPanel()?.close,
    view: () => {
      const title = getOpenPanel()?.title ?? appointmentScreenTitles()[name]
      return html`
        ${screenHeader(name, title, getBadgeNumber())}
        ${view() ?? loadingMessage()}`
    },
  })
