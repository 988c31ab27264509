// Asks the user to update the app, because the servers no longer accept this version.
import { html, nothing } from 'lit-html'
import { logSection } from '../core/console'
import { Divor_CodInstallID as installCode } from '../core/constants'
import { exitApp } from '../core/device/app'
import { openAppStore } from '../core/device/links'
import { Lang_txt_G, localized } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { openScreen, waitUntilScreenCloses } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { defineScreen, redrawScreen } from '../core/screen'
import { persistent, session } from '../core/storage/stores'
import { button, notice } from '../core/ui'
import { MiseAjour } from '../core/wire/update'
import { currentCountryAndLanguage, finishUpdate } from './newVersion'
import { statusPage } from './statusPage'

const appStoreFailed = {
  fr: 'Rien ne s’est ouvert. Mettez l’application à jour dans le magasin d’applications de votre téléphone.',
  ar: 'لم يُفتح شيء. حدّث التطبيق من متجر التطبيقات في هاتفك.',
  en: 'Nothing opened. Update the app in your phone’s app store.',
}

let latestVersion = { installCode: '', version: '', wipe: false, link: '', note: '', text: '' }
let hasAppStoreFailed = false

/**
 * Called when the user is about to install the new version. The next start of the app then doesn't open this update screen
 * again. If the new version can't read the stored data, the next start deletes the data, and begins a new installation.
 */
const prepareForNewVersion = () => {
  if (latestVersion.wipe) {
    persistent.wipeOnStart = 'y'
    persistent.installState = ''
    session.isInstallationChecked = ''
  }
  // Until now, `installScreen` may name this update screen.
  persistent.installScreen = ''
}

/** Pauses between the tap, the app store and the end of the app, so that the user can follow what happens. */
const openStoreDelayMs = 500
const exitDelayMs = 1300

/** Opens the app store, and closes the app, so that its next start uses the new version. */
const update = () =>
  setTimeout(async () => {
    hasAppStoreFailed = !(await openAppStore(latestVersion.link))
    redrawScreen()
    if (hasAppStoreFailed) return
    prepareForNewVersion()
    setTimeout(exitApp, exitDelayMs)
  }, openStoreDelayMs)

export default defineScreen({
  window: 'whole',
  section: logSection.status,
  isHiddenUntilLoaded: true,
  load: async () => {
    latestVersion = await sendRequest(MiseAjour, currentCountryAndLanguage)
    const isCurrentVersion = latestVersion.installCode === installCode
    if (!isCurrentVersion) return
    // The phone has already updated the app by itself.
    finishUpdate(latestVersion.wipe)
    openScreen('index')
    return waitUntilScreenCloses()
  },
  view: () =>
    statusPage({
      title: Lang_txt_G[txtG.newVersion],
      picture: 'img/icon.svg',
      message: Lang_txt_G[txtG.newVersionAvailable],
      lines: [latestVersion.version, html`<strong>${Lang_txt_G[txtG.pressUpdate]}</strong>`],
      more: [
        notice(latestVersion.text, 'teal', { title: latestVersion.note }),
        hasAppStoreFailed ? notice(localized(appStoreFailed), 'red') : nothing,
        button(Lang_txt_G[txtG.update], update, { icon: 'download' }),
      ],
    }),
})
