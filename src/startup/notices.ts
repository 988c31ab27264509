// The screens that say why the app can't run on this phone or at this time, and then close the app.
import { html } from 'lit-html'
import { logSection } from '../core/console'
import { exitApp } from '../core/device/app'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { defineScreen, type ScreenDefinition } from '../core/screen'
import { persistent } from '../core/storage/stores'
import type { ImageUrl } from '../core/ui'
import { maintenanceCodec } from '../core/wire/install'
import { statusPage } from './statusPage'

interface ClosingMessage {
  title?: () => string
  message: () => string
  lines: () => unknown[]
  picture?: ImageUrl
}

/** A progress bar that shrinks until the app closes. */
const countdownBar = html`<div class="status_end"></div>`

const closingScreen = ({
  title = () => Lang_txt_G[txtG.noticeTitle],
  message,
  lines,
  picture = 'img/webp/Maintenance.webp',
}: ClosingMessage): ScreenDefinition =>
  defineScreen({
    window: 'whole',
    section: logSection.status,
    view: () => statusPage({ title: title(), message: message(), lines: lines(), picture, extraContent: countdownBar }),
    onFirstRender: () => void setTimeout(exitApp, 10_000),
  })

export const blockedPhoneScreen = closingScreen({
  message: () => Lang_txt_G[txtG.authorisationError],
  lines: () => [Lang_txt_G[txtG.phoneBanned], Lang_txt_G[txtG.tryAnotherPhone]],
  picture: 'img/webp/BlackListIMIE-100x100.webp',
})

/** Returns an invalid date if the end is unknown. */
const readAndDeleteMaintenanceEnd = () => {
  const { end: endInSeconds } = maintenanceCodec.read(persistent.maintenance)
  // The servers send a new end if the maintenance continues.
  persistent.maintenance = ''
  return new Date(endInSeconds ? Number(endInSeconds) * 1000 : Number.NaN)
}

/** Kept for when the screen is rendered again, because the stored date is deleted by then. */
let maintenanceEnd: Date | undefined

const maintenanceLines = () => {
  maintenanceEnd ??= readAndDeleteMaintenanceEnd()
  if (Number.isNaN(maintenanceEnd.getTime())) return []
  return [html`${Lang_txt_G[txtG.maintenanceEnds]}<strong>${maintenanceEnd.toLocaleDateString('en-GB')}</strong>`]
}

export const maintenanceScreen = closingScreen({
  message: () => Lang_txt_G[txtG.underMaintenance],
  lines: maintenanceLines,
})

export const unsupportedPhoneScreen = closingScreen({
  message: () => Lang_txt_G[txtG.unsupportedDevice],
  lines: () => [Lang_txt_G[txtG.appWillClose]],
})

export const oldWebViewScreen = closingScreen({
  message: () => Lang_txt_G[txtG.installUpdates],
  lines: () => [Lang_txt_G[txtG.appWillClose]],
})

export const missingPermissionsScreen = closingScreen({
  title: () => Lang_txt_G[txtG.requiredSettings],
  message: () => Lang_txt_G[txtG.missingPermissions],
  lines: () => [html`<strong class="warning">${Lang_txt_G[txtG.reinstallApp]}</strong>`],
})
