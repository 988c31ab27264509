// A new version of the app is there, and this one no longer understands the servers.
import { html, nothing } from 'lit-html'
import { logSection } from '../core/console'
import { Divor_CodInstallID } from '../core/constants'
import { exitApp } from '../core/device/app'
import { openAppStore } from '../core/device/links'
import { Lang_txt_G, localized } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { openScreen, waitForNextScreen } from '../core/navigation'
import { ask } from '../core/request/ask'
import { draw, screen } from '../core/screen'
import { persistent, session } from '../core/storage/stores'
import { button, notice } from '../core/ui'
import { MiseAjour } from '../core/wire/update'
import { endUpdate, updateRequestValues } from './newVersion'
import { statusPage } from './statusPage'

const noStore = {
  fr: 'Rien ne s’est ouvert. Mettez l’application à jour dans le magasin d’applications de votre téléphone.',
  ar: 'لم يُفتح شيء. حدّث التطبيق من متجر التطبيقات في هاتفك.',
  en: 'Nothing opened. Update the app in your phone’s app store.',
}

let newVersion = { installId: '', version: '', wipe: false, link: '', note: '', text: '' }

/** The next start goes on with the new version, and anew where it can't use what the phone keeps. */
const leaveOldVersion = () => {
  if (newVersion.wipe) {
    persistent.wipeOnStart = 'y'
    persistent.installState = ''
    session.isInstallationChecked = ''
  }
  persistent.installScreen = ''
}

let notOpened = false

const update = () =>
  setTimeout(async () => {
    notOpened = !(await openAppStore(newVersion.link))
    draw()
    if (notOpened) return
    leaveOldVersion()
    setTimeout(exitApp, 1300)
  }, 500)

export default screen({
  window: 'whole',
  section: logSection.status,
  waits: true,
  load: async () => {
    newVersion = await ask(MiseAjour, updateRequestValues)
    if (newVersion.installId !== Divor_CodInstallID) return
    endUpdate(newVersion.wipe)
    openScreen('index')
    return waitForNextScreen()
  },
  view: () =>
    statusPage({
      title: Lang_txt_G[txtG.newVersion],
      picture: 'img/icon.svg',
      message: Lang_txt_G[txtG.newVersionAvailable],
      lines: [newVersion.version, html`<strong>${Lang_txt_G[txtG.pressUpdate]}</strong>`],
      more: [
        notice(newVersion.text, 'teal', { title: newVersion.note }),
        notOpened ? notice(localized(noStore), 'red') : nothing,
        button(Lang_txt_G[txtG.update], update, { icon: 'download' }),
      ],
    }),
})
