// What the screens for appointments have in common: their header and menu, how going back closes an open panel, and selects for
// values that the app may not know.
import { html, nothing } from 'lit-html'
import './appointments.css'
import { menuTab, sectionMenu } from '../../core/account/sectionMenu'
import { goBack } from '../../core/back'
import { Lang_txt } from '../../core/langjs'
import * as txt from '../../core/langjs/txt'
import { openScreen, redirectDelayMs } from '../../core/navigation'
import { defineScreen, type ScreenDefinition } from '../../core/screen'
import { requireScreenParams } from '../../core/screenParams'
import { badge, iconOrImage, loadingMessage, pageHeader } from '../../core/ui'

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

const screenHeader = (name: AppointmentsScreen, title: string, badgeNumber: number | string | undefined) =>
  pageHeader(title, {
    back: goBack,
    leading: html`
      <span class="part_emblem">
        ${iconOrImage(`photo/rendezvous/${name}.png`, 44)}
        ${badgeNumber === undefined ? nothing : html`<span id="countTotal_${name}">${badge(badgeNumber, 'red')}</span>`}
      </span>`,
  })

interface AppointmentsScreenOptions extends Pick<ScreenDefinition, 'beforeRestoringInput'> {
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

/** A select can only display its options, so the stored value is added if it isn't one of them. */
export const optionsWithStored = (storedValue: string, values: readonly string[], toLabel = (value: string) => value) =>
  (values.includes(storedValue) ? values : [storedValue, ...values]).map(value => ({ value, label: toLabel(value) }))
