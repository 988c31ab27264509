// Asks the user to update the app, because the servers no longer accept this version.
import { html } from 'lit-html'
import { currentCountry } from '../core/account/currentAccount'
import { logSection } from '../core/console'
import { installCode } from '../core/constants'
import { exitApp } from '../core/device/app'
import { openAppStore } from '../core/device/links'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { openScreen, waitUntilScreenCloses } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { defineScreen } from '../core/screen'
import { persistent, session } from '../core/storage/stores'
import { button, notice } from '../core/ui'
import { fetchNewestReleaseRequest } from '../core/wire/update'
import { statusPage } from './statusPage'

let newestRelease = { installCode: '', version: '', mustRepeatInstallation: false, link: '', note: '', text: '' }

/** Keeps the next start of the app from opening this screen again. */
const prepareNextStart = () => {
  persistent.installScreen = ''
  if (!newestRelease.mustRepeatInstallation) return
  persistent.wipeOnStart = true
  persistent.installState = ''
  session.isInstallationChecked = false
}

const openStoreAndExit = () => {
  prepareNextStart()
  setTimeout(() => {
    void openAppStore(newestRelease.link)
    // The app store needs time to open.
    setTimeout(exitApp, 1300)
  }, 500)
}

export default defineScreen({
  window: 'whole',
  section: logSection.status,
  isHiddenUntilLoaded: true,
  load: async () => {
    newestRelease = await sendRequest(fetchNewestReleaseRequest, () => ({
      country: currentCountry().country,
      language: persistent.language,
    }))
    if (newestRelease.installCode !== installCode) return
    // The phone has already updated the app.
    persistent.latestInstallCode = installCode
    prepareNextStart()
    openScreen('index')
    return waitUntilScreenCloses()
  },
  view: () =>
    statusPage({
      title: Lang_txt_G[txtG.newVersion],
      picture: 'img/icon.svg',
      message: Lang_txt_G[txtG.newVersionAvailable],
      lines: [newestRelease.version, html`<strong>${Lang_txt_G[txtG.pressUpdate]}</strong>`],
      extraContent: [
        notice(newestRelease.text, 'teal', { title: newestRelease.note }),
        button(Lang_txt_G[txtG.update], openStoreAndExit, { icon: 'download' }),
      ],
    }),
})
