// What the screens for appointments have in common: their header, who may open them, and their requests to the appointment service.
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
import { type Fields, outcomes } from '../../core/wire/codec'
import { changedCode, nothingFoundCode, successCode, writeFailedCode } from '../../core/wire/responseCodes'
import type { Verb, VerbResponse } from '../../core/wire/verb'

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

export const appointmentsHeader = (name: AppointmentsScreen, badgeNumber?: number | string): TemplateResult => {
  const leading = html`
    <span class="part_emblem">
      ${iconOrImage(`photo/rendezvous/${name}.png`, 44)}
      ${badgeNumber ? html`<span id="countTotal_${name}">${badge(badgeNumber, 'red')}</span>` : nothing}
    </span>`
  return pageHeader(appointmentScreenTitles()[name], { back: goBack, leading })
}

export const defineAppointmentsScreen = (definition: Pick<ScreenDefinition, 'load' | 'view'>): ScreenDefinition =>
  defineScreen({
    ...definition,
    window: 'framed',
    menu: () => sectionMenu(menuTab.more),
    // If the user comes from outside the section, its start screen opens instead.
    guards: [
      requireScreenParams(['RENDEZVOUS'], () =>
        openScreen('HomeAplication_p5', { target: 'content', delayMs: redirectDelayMs }),
      ),
    ],
  })

// ---- Lists of bookings, comments and browsers ----

/** `entries` is undefined until the list is loaded. */
export const entryList = <Entry>(
  entries: Entry[] | undefined,
  entryCard: (entry: Entry) => TemplateResult,
  emptyText: string,
) => {
  if (!entries) return loadingMessage()
  return entries.length ? cardList(entries, entryCard) : emptyState(emptyText)
}

/** A button that accepts or deletes an entry of a list. Then the screen reloads with the current list. */
export const changeAndReloadButton = (label: string, entryName: string, change: Action, options?: ButtonOptions) =>
  buttonWithStatus(labelWithScreenReaderText(label, entryName), change, {
    ...options,
    afterOutcome: { [outcomes.done]: reloadScreen, [outcomes.refused]: reloadScreen },
  })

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

export const changeOptions: RequestOptions = {
  // After most other codes, the app sends the change again. But with `writeFailedCode`, this service also reports that a
  // booking, for example, no longer exists, so a refusal is final.
  codes: [changedCode, writeFailedCode],
  // If all attempts fail, the shell reopens the current screen, which shows the saved data.
  fallback: openShell,
}

/** Returns whether the service has saved the change or refused it. */
export const saveChange = async <V extends Verb>(verb: V, getValues: Parameters<typeof sendRequest<V>>[1]) => {
  const { code } = await sendRequest(verb, getValues, changeOptions)
  return code === changedCode ? outcomes.done : outcomes.refused
}
