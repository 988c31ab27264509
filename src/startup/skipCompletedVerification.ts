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
    // These settings are only stored when an installation is finished, so the user has done what they require.
    const isFirstInstallation = !persistent.lastVerificationSettings
    const lastSettings = verificationSettingsCodec.read(persistent.lastVerificationSettings)
    const currentSettings = verificationSettingsCodec.read(persistent.verificationSettings)
    const hasChanged = settingsToCompare.some(name => lastSettings[name] !== currentSettings[name])
    const mustVerify = isFirstInstallation || hasChanged
    if (!mustVerify) openScreen(nextInstallScreen(), { delayMs: 100 })
    return mustVerify
  }
