import { openScreen } from '../core/navigation'
import type { Guard } from '../core/screen'
import { persistent } from '../core/storage/stores'
import type { Decoded } from '../core/wire/codec'
import { verificationSettingsCodec } from '../core/wire/install'
import { nextInstallScreen } from './installSteps'

type SettingName = keyof Decoded<typeof verificationSettingsCodec>

/** Whether these verification settings are the same as in the last installation on this phone. */
const areSettingsUnchanged = (names: SettingName[]) => {
  const { lastVerificationSettings, verificationSettings } = persistent
  const hasEarlierInstallation = lastVerificationSettings !== ''
  if (!hasEarlierInstallation) return false
  const lastSettings = verificationSettingsCodec.read(lastVerificationSettings)
  const settings = verificationSettingsCodec.read(verificationSettings)
  return names.every(name => lastSettings[name] === settings[name])
}

/** Returns a guard that skips a verification screen if the user has already completed this verification. */
export const skipCompletedVerification =
  (...settingNames: SettingName[]): Guard =>
  () => {
    // Returning true lets the screen open.
    if (!areSettingsUnchanged(settingNames)) return true
    // The user completed this verification during the last installation, with the same settings.
    openScreen(nextInstallScreen(), { delayMs: 100 })
    return false
  }
