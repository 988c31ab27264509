import type { Guard } from '../core/screen'
import { persistent } from '../core/storage/stores'
import type { Decoded } from '../core/wire/codec'
import { verificationSettingsCodec } from '../core/wire/install'
import { openNextInstallScreen } from './installSteps'

type SettingName = keyof Decoded<typeof verificationSettingsCodec>

/** Compares the settings with those of the last installation on this phone. */
const areSettingsUnchanged = (names: SettingName[]) => {
  const { lastVerificationSettings, verificationSettings } = persistent
  if (lastVerificationSettings === '') return false
  const lastSettings = verificationSettingsCodec.read(lastVerificationSettings)
  const settings = verificationSettingsCodec.read(verificationSettings)
  return names.every(name => lastSettings[name] === settings[name])
}

/** Skips a verification that the user has completed during the last installation, with the same settings. */
export const skipCompletedVerification =
  (...settingNames: SettingName[]): Guard =>
  () => {
    const isCompleted = areSettingsUnchanged(settingNames)
    if (isCompleted) openNextInstallScreen()
    return !isCompleted
  }
