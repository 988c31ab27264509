// Five notices that end the app: the same page, told apart by a table.
import { html } from 'lit-html'
import { exitApp } from '../core/device/app'
import { Lang_txt_G } from '../core/langjs'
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
  title = () => Lang_txt_G[14],
  message,
  lines,
  picture = 'img/webp/Maintenance.webp',
}: Notice): Screen => {
  let shown: unknown[] | undefined
  return screen({
    window: 'whole',
    section: 3,
    view: () => {
      shown ??= lines()
      const more = html`<div class="status_end"></div>`
      return statusPage({ title: title(), message: message(), lines: shown, picture, more })
    },
    bind: () => void setTimeout(exitApp, 10_000),
  })
}

export const blockedPhoneScreen = notice({
  message: () => Lang_txt_G[121],
  lines: () => [Lang_txt_G[122], Lang_txt_G[123]],
  picture: 'img/webp/BlackListIMIE-100x100.webp',
})

const stop = record('@_@', 'state', 'end')

/** The day the maintenance ends. It is told once. */
const endOfMaintenance = () => {
  const end = new Date(Number(stop.read(persistent.LS_PageGo_datasave).end || Number.NaN) * 1000)
  persistent.LS_PageGo_datasave = ''
  return Number.isNaN(end.getTime()) ? [] : [html`${Lang_txt_G[16]}<strong>${end.toLocaleDateString('en-GB')}</strong>`]
}

export const maintenanceScreen = notice({ message: () => Lang_txt_G[15], lines: endOfMaintenance })

export const unsupportedPhoneScreen = notice({ message: () => Lang_txt_G[112], lines: () => [Lang_txt_G[111]] })

export const oldWebViewScreen = notice({ message: () => Lang_txt_G[110], lines: () => [Lang_txt_G[111]] })

export const missingPermissionsScreen = notice({
  title: () => Lang_txt_G[164],
  message: () => Lang_txt_G[165],
  lines: () => [html`<strong class="warning">${Lang_txt_G[166]}</strong>`],
})
