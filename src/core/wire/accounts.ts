// The requests with which a user signs in, and opens, creates or joins an account.
import {
  count,
  type Decoded,
  flag,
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

// ---- Signing in ----

export const signInCodes = {
  // The user is signed in, and
  entered: '1152', // enters their default account
  noAccounts: '1147', // has no account yet
  leftAccount: '1153', // has left their default account
  lostAccount: '1154', // can no longer enter their default account
  accountChanged: '1181', // has to sign in again before they select an account, because the default one has changed
  // The user isn't signed in, because
  closed: '1146', // nobody can sign in at the moment
  unknownDevice: '1150', // they have to enter their PIN on this phone first
  suspended: '1151', // the platform has suspended them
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

const isAskedFor = flag('2', '1')

/** Whether users create accounts with a form, and which details the form asks for. */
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

/** The app stores each part as it is received, and decodes it where it is needed. */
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

/** Without a form, the app leaves out the optional details. No form asks for an icon, a logo or means of payment. */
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
  locked: '1157', // because too many wrong codes were entered
} as const

export const checkPatientCodeRequest = reads(
  'RD',
  'Patientdentiste_VerificationCOD',
  { language: text, device: text, phone: textOrVide, user: text, code: text },
  { patient: text },
)

// ---- Joining the staff of an account ----

export const joinAccountCodes = { joined: '1169', unknownInvitation: '1168' } as const

export const joinAccountRequest = writesOnce(
  'RD',
  'Gistion_CompteGeneral_VirificationQR',
  { user: text, language: text, invitation: text },
  {},
)

// ---- Sending the phone's location before an account opens ----

export const positionSavedCode = '1172'

export const saveUserPositionRequest = reads('RD1', 'CompteUser_sendAUTOLOGINGPRS', { position: text })
