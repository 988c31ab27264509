// Asks the user to update the app, because the servers no longer accept this version.
import { html, nothing } from 'lit-html'
import { logSection } from '../core/console'
import { installCode } from '../core/constants'
import { exitApp } from '../core/device/app'
import { openAppStore } from '../core/device/links'
import { Lang_txt_G, localized } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { openScreen, waitUntilScreenCloses } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { defineScreen, redrawScreen } from '../core/screen'
import { persistent, session } from '../core/storage/stores'
import { button, notice } from '../core/ui'
import { fetchNewestReleaseRequest } from '../core/wire/update'
import { currentCountryAndLanguage, finishUpdate } from './newVersion'
import { statusPage } from './statusPage'

const appStoreFailed = {
  fr: 'Rien ne s’est ouvert. Mettez l’application à jour dans le magasin d’applications de votre téléphone.',
  ar: 'لم يُفتح شيء. حدّث التطبيق من متجر التطبيقات في هاتفك.',
  en: 'Nothing opened. Update the app in your phone’s app store.',
}

let latestVersion = { installCode: '', version: '', mustRepeatInstallation: false, link: '', note: '', text: '' }
let hasAppStoreFailed = false

const deleteDataOnNextStart = () => {
  persistent.wipeOnStart = true
  // The app now counts as not installed, so its next start doesn't ask the servers whether it can use the old data.
  persistent.installState = ''
  // Make `index` treat the next start as a fresh start, even if closing the app doesn't delete this value.
  session.isInstallationChecked = false
}

/** Closes the app, so that the next start uses the new version. */
const openStoreAndExit = async () => {
  hasAppStoreFailed = !(await openAppStore(latestVersion.link))
  redrawScreen()
  if (hasAppStoreFailed) return
  if (latestVersion.mustRepeatInstallation) deleteDataOnNextStart()
  // Prevent the next start of the app from opening this screen again.
  persistent.installScreen = ''
  // The app store needs time to open.
  setTimeout(exitApp, 1300)
}

/** The delay lets the user follow what happens. */
const update = () => setTimeout(openStoreAndExit, 500)

export default defineScreen({
  window: 'whole',
  section: logSection.status,
  isHiddenUntilLoaded: true,
  load: async () => {
    latestVersion = await sendRequest(fetchNewestReleaseRequest, currentCountryAndLanguage)
    if (latestVersion.installCode !== installCode) return
    // The app has already been updated.
    finishUpdate(latestVersion)
    openScreen('index')
    return waitUntilScreenCloses()
  },
  view: () =>
    statusPage({
      title: Lang_txt_G[txtG.newVersion],
      picture: 'img/icon.svg',
      message: Lang_txt_G[txtG.newVersionAvailable],
      lines: [latestVersion.version, html`<strong>${Lang_txt_G[txtG.pressUpdate]}</strong>`],
      extraContent: [
        notice(latestVersion.text, 'teal', { title: latestVersion.note }),
        hasAppStoreFailed ? notice(localized(appStoreFailed), 'red') : nothing,
        button(Lang_txt_G[txtG.update], update, { icon: 'download' }),
      ],
    }),
})
