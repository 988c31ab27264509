// Creates an account, with the user as its administrator. The settings from the servers say which accounts a user can create.
import { accountKindLabel } from '../core/account'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { setPageVisible } from '../core/loadingOverlay'
import { reloadScreen, waitUntilScreenCloses } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { persistent } from '../core/storage/stores'
import {
  type AccountRow,
  accountClassListCodec,
  accountCreatedCode,
  accountFormConfigCodec,
  createAccountRequest,
  newAccountConfigCodec,
} from '../core/wire/accounts'
import { type Decoded, escapeSeparators } from '../core/wire/codec'
import { accountKindListCodec, activation } from '../core/wire/enteredAccount'
import { userOnThisPhone } from './accountSignIn'
import { openCurrentAccountHome, refuseAccount, storeCurrentAccount } from './enterAccount'

/** The details of an account that is created without the form. "vide" stands for a missing value. */
export const defaultDetails = {
  phone: 'vide',
  whatsapp: 'vide',
  legalForm: 'vide',
  companyRegister: 'vide',
  taxId: 'vide',
  icon: 'vide',
  logo: 'vide',
  paypal: 'vide',
  visa: 'vide',
  bank: 'vide',
  district: persistent.district,
  position: persistent.position,
}

export interface NewAccount {
  name: string
  kind: string
  details?: typeof defaultDetails
  /** Only for the patient area of a practice. */
  patientId?: string
}

/** Hides the page, creates an account and opens it. If the account isn't active, returns a message that says why. */
export const createAccount = async (newAccount: NewAccount) => {
  setPageVisible(false)
  const { name, kind, details = defaultDetails, patientId = '' } = newAccount
  const { account } = await sendRequest(
    createAccountRequest,
    () => ({
      ...userOnThisPhone(),
      description: { name, kind, ...details, city: persistent.city },
      patient: patientId,
    }),
    { codes: [accountCreatedCode] },
  )
  const { id, state, token } = account
  if (state === activation.pending)
    return refuseAccount(id, Lang_txt_G[txtG.awaitingActivation], { heading: Lang_txt_G[txtG.pleaseWait] })
  if (state !== activation.active) return refuseAccount(id, Lang_txt_G[txtG.accountClosed])
  if (patientId) {
    // Only a sign-in returns the name of a patient's account, so reload the screen to sign in again.
    reloadScreen()
    return waitUntilScreenCloses()
  }
  // The summary begins with an id that only the next sign-in returns. Until then, "nullNew" takes its place.
  const summary = ['nullNew', escapeSeparators(name), kind].join('<_>')
  storeCurrentAccount({ account: id, role: 'admin', accountToken: token, linkToken: token, summary })
  return openCurrentAccountHome()
}

// ---- What users can create ----

export const isAccountFormEnabled = (): boolean =>
  accountFormConfigCodec.read(persistent.accountFormConfig).state === 'y'

export const ownsMaximumOfAccounts = (accounts: AccountRow[]): boolean => {
  const ownAccounts = accounts.filter(({ role }) => role === 'admin').length
  const { maxAccounts } = newAccountConfigCodec.read(persistent.newAccountConfig)
  // Without a valid maximum, users can have one account.
  const maximum = Number(maxAccounts) || 1
  return ownAccounts > 0 && ownAccounts >= maximum
}

/**
 * Returns the account that the app creates for new users, named after its kind. Returns undefined if users create accounts
 * with a form, or if the servers don't list this kind.
 */
export const automaticAccount = (): NewAccount | undefined => {
  if (isAccountFormEnabled()) return undefined
  const { defaultKind: kind } = newAccountConfigCodec.read(persistent.newAccountConfig)
  const name = kind && accountKindLabel(kind)
  return name ? { name, kind } : undefined
}

export type Kind = Decoded<typeof accountKindListCodec>[number]

export interface KindGroup {
  label: string
  kinds: Kind[]
}

const isOffered = ({ shown }: { shown: string }) => shown !== 'n'

const groupByClass = (kinds: Kind[]): KindGroup[] => {
  const classes = accountClassListCodec.read(persistent.accountClasses).filter(isOffered)
  return classes.map(({ id, label }) => ({ label, kinds: kinds.filter(kind => kind.class === id) }))
}

export const readKindGroups = (): KindGroup[] => {
  const kinds = accountKindListCodec.read(persistent.accountKinds).filter(isOffered)
  const isGroupedByClass = newAccountConfigCodec.read(persistent.newAccountConfig).groupedByClass === 'y'
  const groups = isGroupedByClass ? groupByClass(kinds) : [{ label: '', kinds }]
  const hasKinds = groups.some(group => group.kinds.length > 0)
  return hasKinds ? groups : []
}

// Exported under the names that the platform's documentation uses.
export { createAccount as function_new_COPMTEGENERAL, readKindGroups as function_chowconfig1 }
