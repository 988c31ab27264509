import { openScreen } from '../core/navigation'
import type { Check } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { verificationSettings } from '../core/wire/install'
import type { Value } from '../core/wire/notation'
import { Function_InfoCodeActivation } from './installSteps'

/** Lets a step pass when the phone went through it under the same settings before. */
export const asked =
  (...settings: (keyof Value<typeof verificationSettings>)[]): Check =>
  () => {
    const committed = persistent.DATALS__AcceptedReglement_InfoCodeActivation_txt
    const before = verificationSettings.read(committed)
    const now = verificationSettings.read(persistent.LS_InfoCodeActivation)
    if (!committed || settings.some(name => before[name] !== now[name])) return true
    openScreen(Function_InfoCodeActivation(), { after: 100 })
    return false
  }
