// The screens that say why the app can't run on this phone or at this time, and then close the app.
import { html } from 'lit-html'
import { logSection } from '../core/console'
import { exitApp } from '../core/device/app'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { defineScreen, type ScreenDefinition } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { maintenanceCodec } from '../core/wire/install'
import { type StatusPage, statusPage } from './statusPage'

/** `getPage` is a function, because the texts aren't loaded yet. */
const closingScreen = (getPage: () => Pick<StatusPage, 'message' | 'lines'> & Partial<StatusPage>): ScreenDefinition =>
  defineScreen({
    window: 'whole',
    section: logSection.status,
    view: () => statusPage({ title: Lang_txt_G[txtG.noticeTitle], picture: 'img/webp/Maintenance.webp', ...getPage() }),
    onFirstRender: () => void setTimeout(exitApp, 10_000),
  })

export const blockedPhoneScreen = closingScreen(() => ({
  message: Lang_txt_G[txtG.authorisationError],
  lines: [Lang_txt_G[txtG.phoneBanned], Lang_txt_G[txtG.tryAnotherPhone]],
  picture: 'img/webp/BlackListIMIE-100x100.webp',
}))

/** Read at the start, because the screen then clears it. */
const maintenanceEnd = new Date(Number(maintenanceCodec.read(persistent.maintenance).end) * 1000)

export const maintenanceScreen: ScreenDefinition = {
  ...closingScreen(() => ({
    message: Lang_txt_G[txtG.underMaintenance],
    lines: [html`${Lang_txt_G[txtG.maintenanceEnds]}<strong>${maintenanceEnd.toLocaleDateString('en-US')}</strong>`],
  })),
  load: () => {
    persistent.maintenance = ''
  },
}

export const unsupportedPhoneScreen = closingScreen(() => ({
  message: Lang_txt_G[txtG.unsupportedDevice],
  lines: [Lang_txt_G[txtG.appWillClose]],
}))

export const oldWebViewScreen = closingScreen(() => ({
  message: Lang_txt_G[txtG.installUpdates],
  lines: [Lang_txt_G[txtG.appWillClose]],
}))

export const missingPermissionsScreen = closingScreen(() => ({
  title: Lang_txt_G[txtG.requiredSettings],
  message: Lang_txt_G[txtG.missingPermissions],
  lines: [html`<strong class="warning">${Lang_txt_G[txtG.reinstallApp]}</strong>`],
}))
