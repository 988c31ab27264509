// What the screens of the appointments' section have in common: their requests and their frame.
import { html, nothing } from 'lit-html'
import './appointments.css'
import { goBack, onBackKeyDown3 as openShell } from '../../core/back'
import { Lang_txt } from '../../core/langjs'
import * as txt from '../../core/langjs/txt'
import { menuTab, function_MENU as sectionMenu } from '../../core/menus'
import { openScreen, redirectDelayMs } from '../../core/navigation'
import type { GetRequestValues } from '../../core/request/attempts'
import { sendRequest } from '../../core/request/sendRequest'
import { defineScreen, type ScreenDefinition } from '../../core/screen'
import { requireScreenParams } from '../../core/screenParams'
import { persistent } from '../../core/storage/stores'
import { badge, iconOrImage, loadingMessage, pageHeader } from '../../core/ui'
import type { accountAndLanguage } from '../../core/wire/appointments'
import { type Fields, outcomes } from '../../core/wire/codec'
import { changedCode, nothingFoundCode, successCode, writeFailedCode } from '../../core/wire/responseCodes'
import type { Verb } from '../../core/wire/verb'
import { appointmentServiceAccountId } from './screenParams'

/**
 * Returns the titles of the screens for appointments. Each key is the end of a screen's name: `comments` is the key for the
 * screen `HomeAplication_p5-comments`.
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

/**
 * Requests the data of a screen for the practice's account. If there is no response, calls `fallback` in place of the usual
 * error handling. Don't log the response, because it contains patients' data.
 */
export const fetchFromAppointmentService = <ResponseFields extends Fields, PlainFields extends Fields>(
  verb: Verb<typeof accountAndLanguage, ResponseFields, PlainFields>,
  fallback?: () => void,
) =>
  sendRequest(verb, () => ({ account: appointmentServiceAccountId(), language: persistent.language }), {
    codes: [successCode, nothingFoundCode],
    fallback,
  })

/** Sends a change, and returns the response with the outcome. Without a response, the shell opens again. */
export const sendToAppointmentService = async <
  RequestFields extends Fields,
  ResponseFields extends Fields,
  PlainFields extends Fields,
>(
  verb: Verb<RequestFields, ResponseFields, PlainFields>,
  getValues: GetRequestValues<RequestFields>,
) => {
  const response = await sendRequest(verb, getValues, {
    codes: [changedCode, writeFailedCode],
    fallback: openShell,
  })
  return { ...response, outcome: response.code === changedCode ? outcomes.done : outcomes.refused }
}

// ---- The frame ----

interface AppointmentsScreenOptions extends Pick<ScreenDefinition, 'reopenForm'> {
  name: AppointmentsScreen
  load: () => Promise<unknown>
  /** Returns the number to display on the icon in the title, or undefined to display none. */
  count?: () => number | string | undefined
  /** Returns the open panel of the screen, if any. */
  openPanel?: () => { title: string; close: () => void } | undefined
  /** Returns undefined while the screen is loading. */
  view: () => unknown
}

/** Builds a screen of the section, with its title, icon and menu. Users can only open it from the section's start screen. */
export const defineAppointmentsScreen = ({
  name,
  load,
  reopenForm,
  count,
  openPanel,
  view,
}: AppointmentsScreenOptions): ScreenDefinition =>
  defineScreen({
    window: 'framed',
    menu: () => sectionMenu(menuTab.more),
    guards: [
      requireScreenParams(['RENDEZVOUS'], () =>
        openScreen('HomeAplication_p5', { target: 'content', delayMs: redirectDelayMs }),
      ),
    ],
    load,
    getCloseAction: () => openPanel?.()?.close,
    reopenForm,
    view: () => {
      const number = count?.()
      const title = openPanel?.()?.title ?? appointmentScreenTitles()[name]
      return html`
        ${pageHeader(title, {
          back: goBack,
          leading: html`
            <span class="part_emblem">
              ${iconOrImage(`photo/rendezvous/${name}.png`, 44)}
              ${number === undefined ? nothing : html`<span id="countTotal_${name}">${badge(number, 'red')}</span>`}
            </span>`,
        })}
        ${view() ?? loadingMessage()}`
    },
  })
