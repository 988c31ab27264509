// The verifications that a country asks for, one after the other.
import { currentCountry } from '../core/account'
import { Function_console, logSection } from '../core/console'
import { guestMode, installState } from '../core/storage/keys'
import { persistent } from '../core/storage/stores'
import { textOrVide } from '../core/wire/codec'
import { verificationSettingsCodec } from '../core/wire/install'
import type { ScreenName } from '../core/wire/screenNames'

const steps = [
  { offered: 'state_TELE', screen: 'Install_Telephonne' },
  { offered: 'state_MAIL', screen: 'Install_Mail' },
  { offered: 'state_QR', screen: 'Install_QR' },
  { offered: 'state_GPS', screen: 'Install_GPS' },
] as const

const finish = (): ScreenName => {
  persistent.installState = installState.finished
  persistent.installScreen = ''
  persistent.startScreen = 'Compte_User'
  return 'Compte_User'
}

const next = (): ScreenName => {
  const stored = textOrVide.read(persistent.verificationSettings)
  if (!stored) {
    persistent.verificationSettings = ''
    return finish()
  }
  if (!['', guestMode.off, guestMode.wantsAccount].includes(persistent.guestMode)) return finish()
  const settings = verificationSettingsCodec.read(stored)
  const { country } = currentCountry()
  const first = Number(persistent.nextVerification || 1)
  for (const [index, { offered, screen }] of steps.entries()) {
    const number = index + 1
    if (!(number >= first) || !settings[offered]) continue
    persistent.nextVerification = String(number + 1)
    if (screen === 'Install_Telephonne' && country === 'TousPays') continue
    if (screen === 'Install_GPS' && persistent.position) continue
    persistent.installScreen = screen
    return screen
  }
  return finish()
}

/** The screen that follows in the installation. It is recorded, so that a restart comes back to it. */
export const Function_InfoCodeActivation = () => {
  const screen = next()
  Function_console(logSection.installation, `Function_InfoCodeActivation : ${screen}`)
  return screen
}
