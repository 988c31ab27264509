import { openScreen } from '../core/navigation'
import type { Guard } from '../core/screen'
import { persistent } from '../core/storage/stores'
import type { Decoded } from '../core/wire/codec'
import { verificationSettingsCodec } from '../core/wire/install'
import { Function_InfoCodeActivation } from './installSteps'

/** Lets a step pass when the phone went through it under the same settings before. */
export const skipIfVerified =
  (...settings: (keyof Decoded<typeof verificationSettingsCodec>)[]): Guard =>
  () => {
    const committed = persistent.lastVerificationSettings
    const before = verificationSettingsCodec.read(committed)
    const now = verificationSettingsCodec.read(persistent.verificationSettings)
    if (!committed || settings.some(name => before[name] !== now[name])) return true
    openScreen(Function_InfoCodeActivation(), { delayMs: 100 })
    return false
  }
