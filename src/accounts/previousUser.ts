// What happens before the list of users opens: the previous user is signed out, and their verifications are remembered.
import { clearNotifications } from '../core/device/notifications'
import type { Guard } from '../core/guards'
import { openScreen, openScreenIfExists } from '../core/navigation'
import { logOutUser } from '../core/request/logouts'
import { persistent, session } from '../core/storage/stores'
import { md5Hex } from '../core/wire/envelope'
import { toScreenName } from '../core/wire/knownScreens'

/** The previous user may have left without logging out. */
export const clearPreviousUser = (): void => {
  // Without a previous user, this message is about a refused registration.
  const hasRegistrationFailed = persistent.flashMessage === 'failed' && !persistent.dataOwner
  logOutUser({ opensNextScreen: false })
  if (hasRegistrationFailed) persistent.flashMessage = 'failed'
  // Let the next user's default account open automatically.
  persistent.hasLeftAccount = 'OFF'
  session.needsPosition = ''
  clearNotifications()
}

/** Lets the next installation skip the verifications that haven't changed, such as that of the phone number. */
export const rememberVerifications = (): void => {
  // "vide" if nothing had to be verified. An empty string would mean that no installation was finished.
  const settings = persistent.verificationSettings || 'vide'
  // The next installation first compares this hash. If it's unchanged, all completed verifications are skipped.
  persistent.lastVerificationHash = md5Hex(settings)
  // Otherwise, these settings show which verifications have changed and must be repeated.
  persistent.lastVerificationSettings = settings
}

export const requireSignedOut: Guard = () => {
  if (!persistent.userId) return true
  rememberVerifications()
  // This token is usually accepted when the list of users arrives, but the list isn't requested here.
  persistent.appChangeToken = persistent.appChangeTokenPending
  openScreen('Compte_UserLogin', { delayMs: 100 })
  return false
}

export const requireStartScreen: Guard = name => {
  if (toScreenName(persistent.startScreen) === name) return true
  if (!openScreenIfExists(persistent.startScreen)) openScreen('index', { delayMs: 100 })
  return false
}
