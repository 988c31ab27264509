// The requests to open and create accounts, in the order in which a user meets them.
import {
  type Codec,
  count,
  type Decoded,
  list,
  oneOrZero,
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
import { accountAccess, accountSummaryFields } from './enteredAccount'
import { reads, sentAs, writesOnce } from './verb'

// ---- Signing in, which opens the user's default account or lists all their accounts ----

export const signInCodes = {
  /** The user enters their default account. */
  entered: '1152',

  // The user is signed in, but has to select or create an account:
  noAccounts: '1147',
  /** The user has left the default account. */
  leftAccount: '1153',
  /** The default account no longer exists, or the user no longer belongs to it. */
  lostAccount: '1154',
  /** The default account has changed, so the user has to be signed in again before they open an account. */
  accountChanged: '1181',

  // The user isn't signed in:
  /** Nobody can sign in at the moment. */
  closed: '1146',
  /** The user has to enter their PIN on this phone first. */
  unknownDevice: '1150',
  suspended: '1151',
} as const

const accountRow = separatedFields('<_>', {
  /** The id of the user's access to the account. */
  link: text,
  account: text,
  role: text,
  /** False if an administrator has suspended the user. */
  hasAccess: onOff,
  accountToken: rawText,
  state: text,
  linkToken: rawText,
  ...accountSummaryFields,
})
export type AccountRow = Decoded<typeof accountRow>

/** The settings for accounts. The app stores each part as it is received, and decodes it where it is needed. */
const configuration = separatedFields('<@>', {
  accountFormConfig: rawText,
  realTimeSettings: rawText,
  menuSwitches: rawText,
  accountKinds: rawText,
  accountClasses: rawText,
  newAccountConfig: rawText,
})

export const signInRequest = reads(
  'RD',
  'CompteUser_Login',
  // `hasLeftAccount` is true if the user has just left an account, so that the servers don't open this account again.
  { device: text, user: text, language: text, hasLeftAccount: onOff, guestMode: text },
  {
    /** The same at each sign-in, because the app signs the user in again to refresh the list of accounts. */
    token: rawText,
    defaultAccount: accountAccess,
    accountToken: rawText,
    userToken: text,
    unused: rawText,
    accounts: list('<__>', accountRow),
    canHaveStaff: yesNo,
    needsPosition: oneOrZero,
    upload: separatedTexts(',', 'name', 'address', 'folder', 'state'),
    linkToken: rawText,
    /** Of the default account: see `accountSummary`. */
    summary: rawText,
  },
  {
    plainFields: {
      /** The user's city. */
      city: sentAs('VD', optional(separatedTexts(',', 'key', 'label'))),
      configuration: sentAs('dataconfigration_listinfocomptegeneral', configuration),
    },
    transport: { tokens: 'firstSignIn' },
  },
)

// ---- Entering an account of the list ----

export const accountEnteredCode = '1161'

export const enterAccountRequest = reads(
  'RD',
  'CompteUser_SelectCOPMTEGENERAL',
  { device: text, user: text, account: text, role: text, link: text, language: text },
  {},
)

// ---- Creating an account ----

const isAskedFor: Codec<boolean> = { read: code => code === '2', write: isAsked => (isAsked ? '2' : '1') }

/** Whether users fill in a form to create accounts, and which details the form asks for. */
export const accountFormConfigCodec = separatedFields('<_>', {
  enabled: yesNo,
  icon: isAskedFor,
  logo: isAskedFor,
  phone: isAskedFor,
  whatsapp: isAskedFor,
  paypal: isAskedFor,
  visa: isAskedFor,
  bank: isAskedFor,
  legalForm: isAskedFor,
  companyRegister: isAskedFor,
  taxId: isAskedFor,
})

/** The groups of account kinds. Users can only create accounts of groups that are offered. */
export const accountClassListCodec = list(
  '<@@>',
  separatedFields(',', { id: text, label: text, isOffered: yesUnlessNo }),
)

export const newAccountConfigCodec = separatedFields('<_>', {
  /** Whether the form groups the kinds of accounts by class. */
  groupedByClass: yesNo,
  /** Without a form, new users get an account of this kind. */
  defaultKind: text,
  maxAccounts: count,
})

/** Without the form, the app leaves out the optional details. The form has no icon, logo or means of payment either. */
const accountDescription = separatedFields('<@@>', {
  name: text,
  kind: text,
  icon: optional(text),
  logo: optional(text),
  phone: optional(text),
  whatsapp: optional(text),
  paypal: optional(text),
  visa: optional(text),
  bank: optional(text),
  legalForm: optional(text),
  companyRegister: optional(text),
  taxId: optional(text),
  city: text,
  district: text,
  position: text,
})

export const accountCreatedCode = '1160'

export const createAccountRequest = writesOnce(
  'RD',
  'CompteUser_NewCOPMTEGENERAL',
  // `patient` is only set for the patient area of a practice: see `checkPatientCodeRequest`.
  { device: text, user: text, language: text, description: accountDescription, patient: textOrVide },
  // `token` is both the `accountToken` and the `linkToken` of the new account.
  { account: separatedFields('<_>', { id: text, state: text, token: rawText }) },
)

// ---- Entering the code of a practice, which leads to an account for its patient ----

export const patientInvitationCodes = {
  accepted: '1155',
  wrong: '1156',
  /** Too many wrong codes were entered. */
  locked: '1157',
} as const

export const checkPatientCodeRequest = reads(
  'RD',
  'Patientdentiste_VerificationCOD',
  { language: text, device: text, phone: textOrVide, user: text, code: text },
  { patient: text },
)

// ---- Sending the phone's location before an account opens ----

export const positionSavedCode = '1172'

export const saveUserPositionRequest = reads('RD1', 'CompteUser_sendAUTOLOGINGPRS', { position: text })
