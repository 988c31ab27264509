// The screens that say why the app can't run on this phone or at this time, and then close the app.
import { html } from 'lit-html'
import { logSection } from '../core/console'
import { exitApp } from '../core/device/app'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { defineScreen, type ScreenDefinition } from '../core/screen'
import { persistent } from '../core/storage/stores'
import type { ImageUrl } from '../core/ui'
import { separatedTexts } from '../core/wire/codec'
import { statusPage } from './statusPage'

interface ClosingMessage {
  title?: () => string
  message: () => string
  /** Returns the lines below the message. */
  lines: () => unknown[]
  picture?: ImageUrl
}

/** A progress bar that shrinks for ten seconds, until the app closes. */
const countdownBar = html`<div class="status_end"></div>`

/** Builds a screen that shows a message and closes the app after ten seconds. */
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

const maintenanceCodec = separatedTexts('@_@', 'state', 'end')

/**
 * Returns the date on which the maintenance ends, or an invalid date if it is unknown. Deletes the stored date, because the
 * servers send a new one if the maintenance continues.
 */
const readAndDeleteMaintenanceEnd = () => {
  const { end: endInSeconds } = maintenanceCodec.read(persistent.maintenance)
  persistent.maintenance = ''
  return new Date(endInSeconds ? Number(endInSeconds) * 1000 : Number.NaN)
}

/** The end of the maintenance. Kept when the screen is rendered again, because the stored date is deleted by then. */
let maintenanceEnd: Date | undefined

/** Returns a list with one line, which says when the maintenance ends, or an empty list if the end is unknown. */
const maintenanceLines = () => {
  maintenanceEnd ??= readAndDeleteMaintenanceEnd()
  const isUnknown = Number.isNaN(maintenanceEnd.getTime())
  if (isUnknown) return []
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
