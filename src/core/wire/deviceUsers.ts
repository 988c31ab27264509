// The requests that list the users of a phone, check their PINs, and register new users.
import {
  type Decoded,
  list,
  onOff,
  optional,
  rawText,
  separatedFields,
  separatedTexts,
  text,
  textOrVide,
  yesNo,
  yesUnlessNo,
} from './codec'
import { profileRequirements } from './configuration'
import { reads, writesOnce } from './verb'

/** A phone number or e-mail address. */
const contact = separatedFields('<@@>', { contact: textOrVide, isVerified: onOff })

const phone = { device: text, phone: contact, mail: contact }
const phoneWithPosition = { ...phone, position: textOrVide, language: text }

/** `pin` is '' if the user has no PIN. Any other word, even "vide", means that they have one. It is never the PIN itself. */
export const deviceUser = separatedFields('<_>', {
  id: text,
  created: text,
  name: text,
  state: text,
  pin: rawText,
  avatar: text,
  token: text,
  /** Whether the user has hidden themselves from the phone's list of users. */
  hidden: yesNo,
})
export type DeviceUser = Decoded<typeof deviceUser>

const users = list('<__>', deviceUser)

export const userListCodes = {
  // Codes for a search that only covers the users of this phone:
  noneOnPhone: '1143',
  foundOnPhone: '1144',
  // Codes for a search that also covers users with the same verified phone number or e-mail address:
  noneForContact: '1158',
  foundForContact: '1159',
} as const

export const listPhoneUsersRequest = reads(
  'RD',
  'CompteUser_list',
  { ...phone, language: text },
  {
    usersOnPhone: users,
    usersWithNumber: users,
    usersWithMail: users,
    /** Any other word than "n" blocks the phone. Error responses contain none. */
    isPhoneBlocked: optional(yesUnlessNo),
    requirements: profileRequirements,
  },
  { transport: { tokens: 'installation' } },
)

export const pinCodes = {
  correct: '1155',
  wrong: '1156',
  /** Too many wrong PINs were entered. */
  locked: '1157',
} as const

export const checkPinRequest = reads(
  'RD',
  'CompteUser_VerificationPIN',
  // To find hidden users by their PIN, the app tries the entered PIN for each of them. The servers must not lock the
  // users who have a different PIN.
  { ...phoneWithPosition, user: text, pin: text },
  // If the PIN is locked, `wait` is the number of hours until it is unlocked.
  { wait: text },
  { transport: { tokens: 'afterInstallation' } },
)

export const userRegisteredCode = '1145'

export const registerUserRequest = writesOnce(
  'RD',
  'CompteUser_NewInscription',
  {
    ...phoneWithPosition,
    firstName: text,
    name: text,
    birthDate: separatedTexts('<@@>', 'day', 'month', 'year'),
    pin: text,
    platform: text,
    sex: text,
    city: text,
    district: text,
  },
  { user: separatedTexts('<_>', 'id', 'state') },
  { transport: { tokens: 'afterInstallation' } },
)
