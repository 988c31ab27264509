// The verifications that a country asks for, one after the other, and the time that an installation may take.
import { currentCountry } from '../core/account'
import { ownWords } from '../core/langjs'
import { leaveFor } from '../core/navigation'
import { Function_console } from '../core/request/console'
import { vide_localStorage_LS, vide_localStorage_Temp } from '../core/storage/resets'
import { persistent } from '../core/storage/stores'
import { showMessage } from '../core/ui'
import { optional } from '../core/wire/forms'
import { verificationSettings } from '../core/wire/install'
import type { ScreenName } from '../core/wire/screenNames'

const steps = [
  { offered: 'state_TELE', screen: 'Install_Telephonne' },
  { offered: 'state_MAIL', screen: 'Install_Mail' },
  { offered: 'state_QR', screen: 'Install_QR' },
  { offered: 'state_GPS', screen: 'Install_GPS' },
] as const

const finish = (): ScreenName => {
  persistent.LS_install_StarFin = 'Fin'
  persistent.LS_PageGoINSTALL = ''
  persistent.LS_PageGo = 'Compte_User'
  return 'Compte_User'
}

const next = (): ScreenName => {
  const stored = optional.read(persistent.LS_InfoCodeActivation)
  if (!stored) {
    persistent.LS_InfoCodeActivation = ''
    return finish()
  }
  if (!['', '1', '3'].includes(persistent.LS_GUEST_MODE)) return finish()
  const settings = verificationSettings.read(stored)
  const { country } = currentCountry()
  const first = Number(persistent.LS_InfoCodeActivation_ETPcount || 1)
  for (const [index, { offered, screen }] of steps.entries()) {
    const number = index + 1
    if (!(number >= first) || !settings[offered]) continue
    persistent.LS_InfoCodeActivation_ETPcount = String(number + 1)
    if (screen === 'Install_Telephonne' && country === 'TousPays') continue
    if (screen === 'Install_GPS' && persistent.LS_ActivationGPS_position) continue
    persistent.LS_PageGoINSTALL = screen
    return screen
  }
  return finish()
}

/** The screen that follows in the installation. It is recorded, so that a restart comes back to it. */
export const Function_InfoCodeActivation = () => {
  const screen = next()
  Function_console(1, `Function_InfoCodeActivation : ${screen}`)
  return screen
}

const tooLate = {
  fr: 'Vous avez dépassé le temps autorisé pour l’installation',
  ar: 'تجاوزت الوقت المسموح به للتثبيت',
  en: 'You have exceeded the allowed time during the installation process',
}

/** Starts the app again as a new installation. Until then the screen stays as it is. */
export const vide_LS_Temp = (after = 500) => {
  vide_localStorage_LS()
  vide_localStorage_Temp()
  leaveFor('index', after)
}

/** An installation left alone for too long starts anew. Leaving the screen ends the count. */
export const fonction_ProtictionPageTime = (action: string, ticks: number) => {
  let left = ticks
  const timer = setInterval(() => {
    left--
    if (left > 0) return
    clearInterval(timer)
    if (action !== 'a') return
    showMessage('tmp1', ownWords(tooLate))
    vide_LS_Temp(3500)
  }, 1000)
}
