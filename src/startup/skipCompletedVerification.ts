import { openScreen } from '../core/navigation'
import type { Guard } from '../core/screen'
import { persistent } from '../core/storage/stores'
import type { Decoded } from '../core/wire/codec'
import { verificationSettingsCodec } from '../core/wire/install'
import { Function_InfoCodeActivation as nextInstallScreen } from './installSteps'

/**
 * Returns a guard that skips a verification if the user has done it in an earlier installation. If one of these
 * settings of the country has changed since, the user has to do the verification again.
 */
export const skipCompletedVerification =
  (...settings: (keyof Decoded<typeof verificationSettingsCodec>)[]): Guard =>
  () => {
    const isFirstInstallation = !persistent.lastVerificationSettings
    const lastSettings = verificationSettingsCodec.read(persistent.lastVerificationSettings)
    const currentSettings = verificationSettingsCodec.read(persistent.verificationSettings)
    const hasChanged = settings.some(name => lastSettings[name] !== currentSettings[name])
    if (isFirstInstallation || hasChanged) return true
    openScreen(nextInstallScreen(), { delayMs: 100 })
    return false
  }
