// The requests for setting up the app: they load the countries, languages and servers, and verify the phone number, the
// e-mail address and the phone itself.
import {
  oneOrZero,
  optional,
  rawText,
  separatedFields,
  separatedTexts,
  text,
  textOrVide,
  yesNo,
  yesUnlessNo,
} from './codec'
import { reads, sentAs } from './verb'

/** The account with which users can try the app as a guest. */
export const guestRecord = separatedFields('@_@', {
  offered: oneOrZero,
  automatic: yesNo,
  account: separatedFields(',', {
    // Stored as it is, because the app counts an installation without a country as missing.
    country: rawText,
    city: text,
    district: text,
    user: text,
    state: text,
    // As in `deviceUser`.
    pin: rawText,
  }),
})

/** During maintenance, phones can't be set up until `end`, in Unix seconds. */
export const maintenanceCodec = separatedFields('@_@', { isOngoing: yesUnlessNo, end: text })

/** `fixedLanguage` applies if users can't select a language. */
export const languageChoiceCodec = separatedFields(',', { canSelectLanguage: oneOrZero, fixedLanguage: text })
export const placeChoiceCodec = separatedFields(',', { canSelectCountry: oneOrZero, canSelectCity: oneOrZero })
export const defaultPlaceCodec = separatedTexts(',', 'country', 'city')

/** The app stores or compares some fields in their encoded form, so it decodes them where they are needed. */
export const fetchInstallDataRequest = reads(
  'RD',
  'InstallDivor_list',
  { device: text, platform: text, position: textOrVide },
  {
    maintenance: rawText,
    latestRelease: separatedFields('@_@', { installCode: rawText, version: rawText }),
    languageChoice: rawText,
    placeChoice: rawText,
    defaultPlace: rawText,
    /** For the default country: its dial code, the digits of a phone number, and an example. */
    defaultPhoneFormat: rawText,
    languages: rawText,
    countries: rawText,
    /** Any other word than "n" blocks the phone. Without a word, the response is incomplete. */
    isPhoneBlocked: optional(yesUnlessNo),
    requiresPosition: yesNo,
    /** Where the phone is, according to the servers. The app only logs it. */
    detectedPlace: rawText,
    logSettings: rawText,
    canHideUsers: yesNo,
    guest: guestRecord,
  },
  { hasCode: false, transport: { servers: 'install', tokens: 'installationStart' } },
)

/**
 * Which steps the installation has in a country, such as entering a phone number, and for which of them the user
 * needs a verification code. If `qrVersion` has changed, the step with the QR code is repeated.
 */
export const verificationSettingsCodec = separatedFields('<@@>', {
  requestsPhone: yesNo,
  verifiesPhone: yesNo,
  requestsMail: yesNo,
  verifiesMail: yesNo,
  requestsQr: yesNo,
  qrVersion: text,
  requestsPosition: yesNo,
})

export const fetchCountrySettingsRequest = reads(
  'RD',
  'InstallDivor_Reglement_Serverpays',
  { country: text, language: text },
  { servers: rawText, sockets: rawText, privacy: rawText, verificationSettings: rawText, currency: rawText },
  {
    plainFields: { installCode: sentAs('CIID', text) },
    hasCode: false,
    transport: { servers: 'install', tokens: 'installation' },
  },
)

/** `wait` is the number of seconds until the user can request another code. */
const sentCodeFields = { sentCodeOrBlockEnd: text, wait: text }
const contact = { contact: text, language: text, device: text }

export const phoneVerificationCodes = {
  // Codes for an accepted phone number:
  sent: '1121',
  /** Accepted without checking whether the phone number is blocked. */
  unchecked: '1125',
  /** The phone number was blocked before, but no longer is. */
  unblocked: '1128',
  /** No verification code is needed. */
  notSent: '1130',
  // Codes for a rejected phone number:
  blocked: '1120',
  blockedForNow: '1127',
} as const

export const sendSmsCodeRequest = reads('RD', 'InstallDivor_CodActivationCompte_telephonne', contact, sentCodeFields, {
  transport: { tokens: 'installation' },
})

/** Means that another code was sent, by SMS or by e-mail. */
export const codeResentCode = '1131'

export const resendSmsCodeRequest = reads(
  'RD',
  'InstallDivor_CodActivationCompte_telephonne_RenvoyerSMS',
  contact,
  { wait: text },
  { transport: { tokens: 'installation' } },
)

/** The meanings are the same as in `phoneVerificationCodes`. */
export const mailVerificationCodes = {
  sent: '1134',
  unchecked: '1126',
  unblocked: '1136',
  notSent: '1137',
  blocked: '1133',
  blockedForNow: '1135',
} as const

export const sendEmailCodeRequest = reads(
  'RD',
  'InstallDivor_CodActivationCompte_mail',
  contact,
  { ...sentCodeFields, action: text },
  { transport: { tokens: 'installation' } },
)
export const resendEmailCodeRequest = reads(
  'RD',
  'InstallDivor_CodActivationCompte_mail_RenvoyerEmail',
  { ...contact, sentCode: text },
  { wait: text },
  { transport: { tokens: 'none' } },
)

/** When the QR code was created, and after how many seconds the app has to request a new code. */
export const qrTimeCodec = separatedTexts('<@@>', 'made', 'refresh')

/** The states of the QR code. The installation continues when an advisor of the platform has activated the code. */
export const installQrCodes = { activated: '1141', created: '1140', renewed: '1142' } as const

export const fetchInstallQrCodeRequest = reads(
  'RD',
  'InstallDivor_CodActivationCompte_QR',
  { device: text, language: text },
  { id: text, key: text, time: rawText },
  { transport: { tokens: 'installation' } },
)
