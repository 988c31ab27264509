// What the screens of the appointments share: how they ask and change, and the frame that they stand in.
import { html, nothing } from 'lit-html'
import './appointments.css'
import { goBack, onBackKeyDown3 } from '../../core/back'
import { Lang_txt } from '../../core/langjs'
import * as txt from '../../core/langjs/txt'
import { function_MENU, menuTab } from '../../core/menus'
import { openScreen } from '../../core/navigation'
import { ask, type GetRequestValues } from '../../core/request/ask'
import { defineScreen, type ScreenDefinition } from '../../core/screen'
import { requireScreenParams } from '../../core/screenParams'
import { persistent } from '../../core/storage/stores'
import { badge, iconOrImage, loadingState, pageHeader } from '../../core/ui'
import type { accountAndLanguage } from '../../core/wire/appointments'
import { type Fields, outcomes } from '../../core/wire/codec'
import { changedCode, nothingFoundCode, successCode, writeFailedCode } from '../../core/wire/responseCodes'
import type { Verb } from '../../core/wire/verb'
import { handedAccountId } from './screenParams'

/** The parts of the appointments, each with its name. */
export const appointmentsParts = () => ({
  appointmentlist: Lang_txt[txt.appointmentList],
  appointmentswaiting: Lang_txt[txt.waitingAppointments],
  comments: Lang_txt[txt.comments],
  connecteddevices: Lang_txt[txt.connectedDevices],
  settings: Lang_txt[txt.appointmentSettings],
  information: Lang_txt[txt.generalInformation],
  websitelink: Lang_txt[txt.websiteLink],
  qrlogin: Lang_txt[txt.qrLogin],
})
export type AppointmentsPart = keyof ReturnType<typeof appointmentsParts>

/** What a screen shows. It's about patients, so none of it is logged. */
export const fetchAppointments = <R extends Fields, P extends Fields>(
  verb: Verb<typeof accountAndLanguage, R, P>,
  fallback?: () => void,
) =>
  ask(verb, () => ({ account: handedAccountId(), language: persistent.language }), {
    codes: [successCode, nothingFoundCode],
    fallback,
  })

/** Whatever comes of a change, the screen that asked for it is loaded anew and shows what the service holds. */
export const changeAppointments = async <V extends Fields, R extends Fields, P extends Fields>(
  verb: Verb<V, R, P>,
  values: GetRequestValues<V>,
) => {
  const reply = await ask(verb, values, {
    codes: [changedCode, writeFailedCode],
    fallback: onBackKeyDown3,
  })
  return { ...reply, outcome: reply.code === changedCode ? outcomes.done : outcomes.refused }
}

interface PartScreen extends Pick<ScreenDefinition, 'reopenForm'> {
  part: AppointmentsPart
  load: () => Promise<unknown>
  /** How many there are; undefined shows no count. */
  count?: () => number | string | undefined
  /** What is open inside the screen, and how it closes. */
  inside?: () => { title: string; close: () => void } | undefined
  /** Undefined as long as there is nothing to show yet. */
  view: () => unknown
}

export const appointmentsScreen = ({ part, load, reopenForm: resume, count, inside, view }: PartScreen) =>
  defineScreen({
    window: 'framed',
    menu: () => function_MENU(menuTab.more),
    guards: [
      requireScreenParams(['RENDEZVOUS'], () => openScreen('HomeAplication_p5', { target: 'content', delayMs: 100 })),
    ],
    load,
    getCloseAction: () => inside?.()?.close,
    reopenForm: resume,
    view: () => {
      const counted = count?.()
      return html`
        ${pageHeader(inside?.()?.title ?? appointmentsParts()[part], {
          back: goBack,
          leading: html`
            <span class="part_emblem">
              ${iconOrImage(`photo/rendezvous/${part}.png`, 44)}
              ${counted === undefined ? nothing : html`<span id="countTotal_${part}">${badge(counted, 'red')}</span>`}
            </span>`,
        })}
        ${view() ?? loadingState()}`
    },
  })
