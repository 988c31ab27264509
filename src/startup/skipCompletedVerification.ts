import { openScreen } from '../core/navigation'
import type { Guard } from '../core/screen'
import { persistent } from '../core/storage/stores'
import type { Decoded } from '../core/wire/codec'
import { verificationSettingsCodec } from '../core/wire/install'
import { Function_InfoCodeActivation as nextInstallScreen } from './installSteps'

type SettingName = keyof Decoded<typeof verificationSettingsCodec>

/** Whether the verification settings with these names are the same as when the last installation on this phone was finished. */
const areSettingsUnchanged = (names: SettingName[]) => {
  const { lastVerificationSettings, verificationSettings } = persistent
  const hasEarlierInstallation = lastVerificationSettings !== ''
  if (!hasEarlierInstallation) return false
  const lastSettings = verificationSettingsCodec.read(lastVerificationSettings)
  const settings = verificationSettingsCodec.read(verificationSettings)
  return names.every(name => lastSettings[name] === settings[name])
}

/**
 * Returns a guard for the screen of a verification. If the last installation had the same settings, the user has already
 * done this verification, so the next screen opens.
 */
export const skipCompletedVerification =
  (...settingNames: SettingName[]): Guard =>
  () => {
    if (!areSettingsUnchanged(settingNames)) return true
    openScreen(nextInstallScreen(), { delayMs: 100 })
    return false
  }
