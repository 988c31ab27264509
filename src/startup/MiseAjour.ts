// A new version of the app is there, and this one no longer understands the servers.
import { currentCountry } from '../core/account'
import { Divor_CodInstallID } from '../core/constants'
import { exitApp } from '../core/device/app'
import { openStore } from '../core/device/links'
import { Lang_txt_G } from '../core/langjs'
import { openScreen, untilNextScreen } from '../core/navigation'
import { ask } from '../core/request/ask'
import { screen } from '../core/screen'
import { persistent, session } from '../core/storage/stores'
import { button, notice } from '../core/ui'
import { MiseAjour } from '../core/wire/update'
import { statusPage } from './statusPage'

let release = { installId: '', version: '', wipe: false, link: '', note: '', text: '' }

/** The next start goes on with the new version, and anew where it can't use what the phone keeps. */
const leaveOldVersion = () => {
  if (release.wipe) {
    persistent.LS_CODINSTALLEFFACERDONNEES = 'y'
    persistent.LS_install_StarFin = ''
    session.LS_Chek_TestlNFO = ''
  }
  persistent.LS_PageGoINSTALL = ''
}

const update = () => {
  leaveOldVersion()
  setTimeout(() => openStore(release.link), 500)
  setTimeout(exitApp, 1800)
}

export default screen({
  window: 'whole',
  section: 3,
  waits: true,
  load: async () => {
    const values = () => ({
      country: currentCountry().country,
      language: persistent.LSL_CG_lang,
    })
    release = await ask(MiseAjour, values)
    if (release.installId !== Divor_CodInstallID) return
    // The phone has brought the new version by itself meanwhile.
    leaveOldVersion()
    persistent.LS_CodInstallID = Divor_CodInstallID
    openScreen('index')
    return untilNextScreen()
  },
  view: () =>
    statusPage({
      title: Lang_txt_G[1],
      picture: 'img/icon.svg',
      message: Lang_txt_G[2],
      lines: [release.version, Lang_txt_G[3]],
      more: [
        notice(release.text, 'teal', { title: release.note }),
        button(Lang_txt_G[4], update, { icon: 'download' }),
      ],
    }),
})
