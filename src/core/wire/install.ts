// The requests of the installation: countries and languages, the country's servers, and the verification of the phone
// number, the e-mail address and the phone.
import {
  optionalText,
  rawText,
  separatedFields,
  separatedTexts,
  text,
  textOrVide,
  uriEncodedText,
  yesNo,
} from './codec'
import { reads, sendsCode } from './verb'

/** The account with which users can try the app as a guest. */
export const guestRecord = separatedFields('@_@', {
  offered: text,
  automatic: yesNo,
  account: separatedTexts(',', 'country', 'city', 'district', 'user', 'state', 'pin'),
})

/**
 * Fetches the data for the installation. Some fields are stored or compared in their encoded form, so they are decoded
 * where they are needed.
 */
export const InstallDivor_list = reads(
  'RD',
  'InstallDivor_list',
  { device: text, platform: text, position: textOrVide },
  {
    STOPINSTALL: rawText,
    CODINSTALLVERSIONID: separatedTexts('@_@', 'id', 'version'),
    GENERALLANGE: rawText,
    GENERALPAYVILLE: rawText,
    GENERALPAYVILLEDIFOO: rawText,
    GENERALPAYVILLEDIFOOTELE: rawText,
    LANGE: rawText,
    PAYS: rawText,
    BlackListIMIE: optionalText,
    CodActivationComptestateGPS: yesNo,
    GPS_countryXcityX: rawText,
    appsfonctionalert: text,
    appsGistionCCU4_HideAccount: text,
    guest: guestRecord,
  },
  { hasCode: false, servers: 'install', tokens: 'installationStart' },
)

/**
 * The verifications of a country: whether each one exists (`state_…`), and whether the user has to enter a code
 * (`verifi_…`).
 */
export const verificationSettingsCodec = separatedFields('<@@>', {
  state_TELE: yesNo,
  verifi_TELE: yesNo,
  state_MAIL: yesNo,
  verifi_MAIL: yesNo,
  state_QR: yesNo,
  NbrRefrcheQR_QR: text,
  state_GPS: yesNo,
})

export const InstallDivor_Reglement_Serverpays = reads(
  'RD',
  'InstallDivor_Reglement_Serverpays',
  { country: text, language: text },
  { servers: rawText, sockets: rawText, privacy: text, INFOCODEACTIVATION: rawText, currency: text },
  { plainFields: { infodata: uriEncodedText, CIID: text }, hasCode: false, servers: 'install', tokens: 'installation' },
)

/** If the phone number or e-mail address is temporarily blocked, `sentCode` is the time when the block ends. */
const sentCodeFields = { sentCode: text, wait: text }
const contact = { contact: text, language: text, device: text }

export const phoneVerificationCodes = {
  // The phone number is accepted.
  sent: '1121',
  /** The servers don’t check whether the phone number is blocked. */
  unchecked: '1125',
  /** The phone number was blocked until now. */
  unblocked: '1128',
  /** No verification code is needed. */
  notSent: '1130',
  // The phone number is rejected.
  blocked: '1120',
  blockedForNow: '1127',
} as const

export const InstallDivor_CodActivationCompte_telephonne = sendsCode(
  'RD',
  'InstallDivor_CodActivationCompte_telephonne',
  contact,
  sentCodeFields,
  { tokens: 'installation' },
)

/** The verification code was sent again, by SMS or e-mail. */
export const codeResentCode = '1131'

export const InstallDivor_CodActivationCompte_telephonne_RenvoyerSMS = sendsCode(
  'RD',
  'InstallDivor_CodActivationCompte_telephonne_RenvoyerSMS',
  contact,
  { wait: text },
  { tokens: 'installation' },
)

export const mailVerificationCodes = {
  // The e-mail address is accepted.
  sent: '1134',
  /** The servers don’t check whether the e-mail address is blocked. */
  unchecked: '1126',
  /** The e-mail address was blocked until now. */
  unblocked: '1136',
  /** No verification code is needed. */
  notSent: '1137',
  // The e-mail address is rejected.
  blocked: '1133',
  blockedForNow: '1135',
} as const

export const InstallDivor_CodActivationCompte_mail = sendsCode(
  'RD',
  'InstallDivor_CodActivationCompte_mail',
  contact,
  {
    ...sentCodeFields,
    action: text,
  },
  { tokens: 'installation' },
)
export const InstallDivor_CodActivationCompte_mail_RenvoyerEmail = sendsCode(
  'RD',
  'InstallDivor_CodActivationCompte_mail_RenvoyerEmail',
  { ...contact, sentCode: text },
  { wait: text },
  { tokens: 'none' },
)

/** When the QR code was created, and after how many seconds the app has to request a new code. */
export const qrTimeCodec = separatedTexts('<@@>', 'made', 'refresh')

/** The states of the QR code. The installation continues when an advisor of the platform has activated the code. */
export const installQrCodes = {
  activated: '1141',
  created: '1140',
  renewed: '1142',
} as const

export const InstallDivor_CodActivationCompte_QR = reads(
  'RD',
  'InstallDivor_CodActivationCompte_QR',
  { device: text, language: text },
  { id: text, key: text, time: rawText },
  { tokens: 'installation' },
)
