// What follows when the app has sent a phone number or an e-mail address (the `contact`) to the servers.
import { deviceField, deviceInfo } from '../core/device/info'
import { messageForCode } from '../core/langjs/codes'
import { markInputAsSaved } from '../core/request/unsavedInput'
import type { persistentKeys } from '../core/storage/persistentKeys'
import { persistent } from '../core/storage/stores'
import type { IconName } from '../core/ui'
import { type phoneVerificationCodes, type sendSmsCodeRequest, verificationSettingsCodec } from '../core/wire/install'
import type { ScreenName } from '../core/wire/screenNames'
import type { ResponseOf } from '../core/wire/verb'
import { openAndStoreInstallScreen, openNextInstallScreen } from './installSteps'

type StorageKey = keyof typeof persistentKeys.installTemporary | keyof typeof persistentKeys.verifiedContact

export interface ContactKind {
  icon: IconName
  /** `state` is "ON" if the contact is verified. After `wait` seconds, the user can request another code. */
  keys: Record<'contact' | 'state' | 'code' | 'wait', StorageKey>
  /** The country's setting that says whether the user has to enter the code. */
  verificationSetting: 'verifiesPhone' | 'verifiesMail'
  entryScreen: ScreenName
  codeScreen: ScreenName
  toStoredCode: (code: string) => string
  responseCodes: Record<keyof typeof phoneVerificationCodes, string>
}

export const contactRequestValues = (contact: string) => ({
  contact,
  language: persistent.language,
  device: deviceInfo(deviceField.id),
})

export type SentCode = ResponseOf<typeof sendSmsCodeRequest>

/** Opens the next screen, or returns why the contact can't be used, and until when if it is only blocked for a while. */
export const processSentCode = (
  { keys, verificationSetting, codeScreen, toStoredCode, responseCodes }: ContactKind,
  contact: string,
  { code, sentCodeOrBlockEnd, wait }: SentCode,
): { reason: string; blockedUntil?: string } | undefined => {
  const { sent, unchecked, unblocked, notSent, blockedForNow } = responseCodes
  // The servers use the same field for the code and for the time when the contact can be used again.
  if (code === blockedForNow) return { reason: messageForCode(code), blockedUntil: sentCodeOrBlockEnd }
  // With any other of these codes, the contact can be used. Only the country's settings say whether it has to be verified.
  if (![sent, unchecked, unblocked, notSent].includes(code)) return { reason: messageForCode(code) }

  persistent[keys.contact] = contact
  persistent[keys.state] = 'OFF'
  markInputAsSaved()
  if (verificationSettingsCodec.read(persistent.verificationSettings)[verificationSetting]) {
    persistent[keys.wait] = wait
    persistent[keys.code] = toStoredCode(sentCodeOrBlockEnd)
    openAndStoreInstallScreen(codeScreen)
  } else {
    persistent[keys.code] = ''
    openNextInstallScreen()
  }
  return undefined
}
