// The people who use one phone: who they are, the PIN that lets one of them in, and a new one.
import { type Decoded, list, optionalText, record, text, textOrVide, yesNo } from './codec'
import { reads, writesOnce } from './verb'

/** A phone number or an address, and whether its owner proved it: "ON" or "OFF". */
const contact = record('<@@>', { contact: textOrVide, state: text })

const phone = { device: text, phone: contact, mail: contact }
const placedPhone = { ...phone, position: textOrVide, language: text }

/** The server tells that there is a PIN, never which. */
export const deviceUser = record('<_>', {
  id: text,
  created: text,
  name: text,
  ActiveCompte: text,
  pin: text,
  avatar: text,
  token: text,
  Login_hide: yesNo,
})
export type DeviceUser = Decoded<typeof deviceUser>

const people = list('<__>', deviceUser)

/** Whether users were found for the phone alone, or also for a verified phone number or e-mail address. */
export const userListCodes = {
  noneOnPhone: '1143',
  foundOnPhone: '1144',
  noneForContact: '1158',
  foundForContact: '1159',
} as const

export const CompteUser_list = reads(
  'RD',
  'CompteUser_list',
  { ...phone, language: text },
  {
    ListCompte_IMIE: people,
    ListCompte_Telephonne: people,
    ListCompte_Mail: people,
    BlackListIMIE: optionalText,
    /** What a new person is asked for: "2" for what must be filled in. */
    COMPTEUSERINFOPRINCIPE: record('<_>', 'perinom', 'name', 'datenaissance', 'sex'),
  },
  { tokens: 'installationEnd' },
)

export const pinCodes = {
  correct: '1155',
  wrong: '1156',
  /** Too many wrong PINs were entered. */
  locked: '1157',
} as const

/**
 * Of a PIN that is locked, `wait` says for how many hours. Whoever looks for their hidden account has their PIN tried on all
 * hidden ones of the phone, which must not lock the others.
 */
export const CompteUser_VerificationPIN = reads(
  'RD',
  'CompteUser_VerificationPIN',
  { ...placedPhone, user: text, pin: text },
  { wait: text },
  { tokens: 'afterInstallation' },
)

export const userRegisteredCode = '1145'

export const CompteUser_NewInscription = writesOnce(
  'RD',
  'CompteUser_NewInscription',
  {
    ...placedPhone,
    perinom: text,
    name: text,
    datenaissance: record('<@@>', 'day', 'month', 'year'),
    pin: text,
    platform: text,
    sex: text,
    city: text,
    district: text,
  },
  { user: record('<_>', 'id', 'ActiveCompte') },
  { tokens: 'afterInstallation' },
)
