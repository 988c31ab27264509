// Five notices that end the app: the same page, told apart by a table.
import { html } from 'lit-html'
import { logSection } from '../core/console'
import { exitApp } from '../core/device/app'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { type Screen, screen } from '../core/screen'
import { persistent } from '../core/storage/stores'
import type { ImageUrl } from '../core/ui'
import { record } from '../core/wire/codec'
import { statusPage } from './statusPage'

interface Notice {
  title?: () => string
  message: () => string
  lines: () => unknown[]
  picture?: ImageUrl
}

const notice = ({
  title = () => Lang_txt_G[txtG.noticeTitle],
  message,
  lines,
  picture = 'img/webp/Maintenance.webp',
}: Notice): Screen => {
  let shown: unknown[] | undefined
  return screen({
    window: 'whole',
    section: logSection.status,
    view: () => {
      shown ??= lines()
      const more = html`<div class="status_end"></div>`
      return statusPage({ title: title(), message: message(), lines: shown, picture, more })
    },
    bind: () => void setTimeout(exitApp, 10_000),
  })
}

export const blockedPhoneScreen = notice({
  message: () => Lang_txt_G[txtG.authorisationError],
  lines: () => [Lang_txt_G[txtG.phoneBanned], Lang_txt_G[txtG.tryAnotherPhone]],
  picture: 'img/webp/BlackListIMIE-100x100.webp',
})

const stop = record('@_@', 'state', 'end')

/** The day the maintenance ends. It is told once. */
const endOfMaintenance = () => {
  const end = new Date(Number(stop.read(persistent.maintenance).end || Number.NaN) * 1000)
  persistent.maintenance = ''
  return Number.isNaN(end.getTime())
    ? []
    : [html`${Lang_txt_G[txtG.maintenanceEnds]}<strong>${end.toLocaleDateString('en-GB')}</strong>`]
}

export const maintenanceScreen = notice({ message: () => Lang_txt_G[txtG.underMaintenance], lines: endOfMaintenance })

export const unsupportedPhoneScreen = notice({
  message: () => Lang_txt_G[txtG.unsupportedDevice],
  lines: () => [Lang_txt_G[txtG.appWillClose]],
})

export const oldWebViewScreen = notice({
  message: () => Lang_txt_G[txtG.installUpdates],
  lines: () => [Lang_txt_G[txtG.appWillClose]],
})

export const missingPermissionsScreen = notice({
  title: () => Lang_txt_G[txtG.requiredSettings],
  message: () => Lang_txt_G[txtG.missingPermissions],
  lines: () => [html`<strong class="warning">${Lang_txt_G[txtG.reinstallApp]}</strong>`],
})
