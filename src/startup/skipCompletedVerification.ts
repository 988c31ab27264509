import { openScreen } from '../core/navigation'
import type { Guard } from '../core/screen'
import { persistent } from '../core/storage/stores'
import type { Decoded } from '../core/wire/codec'
import { verificationSettingsCodec } from '../core/wire/install'
import { Function_InfoCodeActivation as nextInstallScreen } from './installSteps'

/**
 * Returns a guard for the screen of a verification. It opens the next screen instead if the user has done the verification
 * in an earlier installation, and none of these settings of the country has changed since.
 */
export const skipCompletedVerification =
  (...settingsToCompare: (keyof Decoded<typeof verificationSettingsCodec>)[]): Guard =>
  () => {
    // An installation only stores these settings when it is finished.
    const hasFinishedInstallation = persistent.lastVerificationSettings !== ''
    const lastSettings = verificationSettingsCodec.read(persistent.lastVerificationSettings)
    const currentSettings = verificationSettingsCodec.read(persistent.verificationSettings)
    const hasSameSettings = settingsToCompare.every(name => lastSettings[name] === currentSettings[name])
    const isAlreadyVerified = hasFinishedInstallation && hasSameSettings
    if (isAlreadyVerified) openScreen(nextInstallScreen(), { delayMs: 100 })
    return !isAlreadyVerified
  }
