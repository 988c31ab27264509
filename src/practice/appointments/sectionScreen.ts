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

/**
 * Returns the titles of the screens for appointments. Each key is the suffix of a screen's name, such as `comments` for
 * the screen `HomeAplication_p5-comments`.
 */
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

/** Requests data from the appointment service, such as a list of comments, for the practice's account. */
export const fetchFromAppointmentService = <ResponseFields extends Fields, PlainFields extends Fields>(
  verb: Verb<typeof accountAndLanguage, ResponseFields, PlainFields>,
  onFailure?: () => void,
): Promise<VerbResponse<ResponseFields, PlainFields>> =>
  sendRequest(verb, () => ({ account: accountIdAtAppointmentService(), language: persistent.language }), {
    codes: [successCode, nothingFoundCode],
    // Called if all attempts have failed, in place of the usual error handling. `sendRequest` then never resolves.
    fallback: onFailure,
  })

/**
 * Reloads the shell, which then opens the current screen again. If there was no response to a change, the user then
 * sees whether it was saved, and can try again.
 */
export const reloadShellAndScreen = openShell

interface ChangeOutcome {
  outcome: typeof outcomes.done | typeof outcomes.refused
}

/**
 * Sends a change to the appointment service, and returns the response with the outcome. Without a usable response, the app's
 * shell and this screen reload, so the promise never resolves.
 */
export const sendToAppointmentService = async <ChangeVerb extends Verb>(
  verb: ChangeVerb,
  getValues: GetRequestValues<ChangeVerb['requestFields']>,
): Promise<ResponseOf<ChangeVerb> & ChangeOutcome> => {
  const response = await sendRequest(verb, getValues, {
    codes: [changedCode, writeFailedCode],
    fallback: reloadShellAndScreen,
  })
  return { ...response, outcome: response.code === changedCode ? outcomes.done : outcomes.refused }
}

// ---- The frame ----

/** Returns the header of a screen, with its icon. `badgeNumber` is displayed on the icon, unless it's undefined. */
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
  /** Returns the number to display on the icon in the header, or undefined to display none. */
  getBadgeNumber?: () => number | string | undefined
  /** Returns the panel that is open on the screen, such as a form, or undefined if there is none. */
  getOpenPanel?: () => { title: string; close: () => void } | undefined
  /** Returns the screen's content, or undefined while the screen is loading. */
  view: () => unknown
}

/** Lets a screen open only if the user comes from the appointments section. Otherwise, opens the section's start screen. */
const requireAppointmentsSection = requireScreenParams(['RENDEZVOUS'], () =>
  openScreen('HomeAplication_p5', { target: 'content', delayMs: redirectDelayMs }),
)

/**
 * Defines a screen of the appointments section, with its header and menu. While `view` returns undefined, a loading
 * message is displayed.
 */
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
      // While a panel is open, the header shows the panel's title.
      const title = getOpenPanel()?.title ?? appointmentScreenTitles()[name]
      return html`
        ${screenHeader(name, title, getBadgeNumber())}
        ${view() ?? loadingMessage()}`
    },
  })
