import { openScreen } from '../core/navigation'
import type { Guard } from '../core/screen'
import { persistent } from '../core/storage/stores'
import type { Decoded } from '../core/wire/codec'
import { verificationSettingsCodec } from '../core/wire/install'
import { Function_InfoCodeActivation as nextInstallScreen } from './installSteps'

/** Skips a verification that the user did in an earlier installation, unless one of these settings has changed since. */
export const skipIfVerified =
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
