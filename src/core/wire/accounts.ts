// The requests to sign in to accounts, create them, and join them as a patient.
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
import { accountAccess, accountSummary } from './enteredAccount'
import { reads, sentAs, writesOnce } from './verb'

const userAccess = separatedFields('<_>', {
  link: text,
  account: text,
  role: text,
  /** False if an administrator has suspended the user. */
  hasAccess: onOff,
  accountToken: rawText,
  state: text,
  linkToken: rawText,
})
const summary = optional(accountSummary)

export type AccountRow = Decoded<typeof userAccess> & { summary: Decoded<typeof summary> }

// The summary comes after the seven fields of `userAccess`, and has several fields itself.
const accountRow: Codec<AccountRow> = {
  read: row => ({ ...userAccess.read(row), summary: summary.read(row.split('<_>').slice(7).join('<_>')) }),
  write: row => `${userAccess.write(row)}<_>${summary.write(row.summary)}`,
}

// ---- The settings for accounts, which each sign-in returns ----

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

/**
 * Whether the form groups the kinds of accounts by class, which kind of account new users get if there is no form, and how
 * many accounts a user can create.
 */
export const newAccountConfigCodec = separatedFields('<_>', {
  groupedByClass: yesNo,
  defaultKind: text,
  maxAccounts: count,
})

/** Each part of the configuration is stored as it is received, and decoded where it is needed. */
export const configurationParts = [
  'accountFormConfig',
  'realTimeSettings',
  'menuSwitches',
  'accountKinds',
  'accountClasses',
  'newAccountConfig',
] as const

type Configuration = Record<(typeof configurationParts)[number], string>

const configuration = optional(
  separatedFields('<@>', Object.fromEntries(configurationParts.map(part => [part, rawText]))) as Codec<Configuration>,
)

// ---- The verbs ----

export const signInCodes = {
  // The user is signed in, and enters their default account.
  entered: '1152',
  // The user is signed in, but has to select or create an account.
  noAccounts: '1147',
  /** The user has logged out of the default account. */
  leftAccount: '1153',
  /** The default account no longer exists, or the user no longer belongs to it. */
  lostAccount: '1154',
  /** The data of the default account has changed, so the user has to be signed in again before they open an account. */
  accountChanged: '1181',
  // The user isn't signed in.
  /** Nobody can sign in at the moment. */
  closed: '1146',
  /** The user has to enter their PIN on this phone first. */
  unknownDevice: '1150',
  suspended: '1151',
} as const

export const signInRequest = reads(
  'RD',
  'CompteUser_Login',
  // `hasLeftAccount` is true if the user has just left an account, so that the servers don't open this account again.
  { device: text, user: text, language: text, hasLeftAccount: onOff, guestMode: text },
  {
    /**
     * The same at each sign-in. The app signs the user in again to refresh the list of accounts, but may ignore the
     * response and keep the earlier token.
     */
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
    summary: rawText,
  },
  {
    plainFields: {
      /** The user's city. */
      city: sentAs('VD', optional(separatedTexts(',', 'key', 'label'))),
      configuration: sentAs('dataconfigration_listinfocomptegeneral', {
        read: text => configuration.read(text === 'VIDE' ? 'vide' : text),
        write: configuration.write,
      } as typeof configuration),
    },
    transport: { tokens: 'firstSignIn' },
  },
)

export const accountEnteredCode = '1161'

export const enterAccountRequest = reads(
  'RD',
  'CompteUser_SelectCOPMTEGENERAL',
  { device: text, user: text, account: text, role: text, link: text, language: text },
  {},
)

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
  // For a patient's account, `patient` is the value that `Patientdentiste_VerificationCOD` returned.
  { device: text, user: text, language: text, description: accountDescription, patient: textOrVide },
  // `token` is both the `accountToken` and the `linkToken` of the new account. They tell the app when the account, or
  // the user's access to it, has changed.
  { account: separatedFields('<_>', { id: text, state: text, token: rawText }) },
)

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

export const positionSavedCode = '1172'

export const saveUserPositionRequest = reads('RD1', 'CompteUser_sendAUTOLOGINGPRS', { position: text })
