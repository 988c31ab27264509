// Decides what users can do besides opening an account of their own: create one, or join another user's account.
import { accountKindLabel, isGuest } from '../core/account/currentAccount'
import { persistent } from '../core/storage/stores'
import {
  type AccountRow,
  accountClassListCodec,
  accountFormConfigCodec,
  newAccountConfigCodec,
  signInCodes,
} from '../core/wire/accounts'
import type { Decoded } from '../core/wire/codec'
import { accountKindListCodec } from '../core/wire/enteredAccount'
import type { SignInResponse } from './accountSignIn'
import type { NewAccount } from './newAccount'

const isAccountFormEnabled = () => accountFormConfigCodec.read(persistent.accountFormConfig).state === 'y'

const newAccountConfig = () => newAccountConfigCodec.read(persistent.newAccountConfig)

/**
 * Returns the account that the app creates for new users, named after its kind. Returns undefined if users create accounts
 * with a form, or if the servers don't list this kind.
 */
export const automaticAccount = (): NewAccount | undefined => {
  if (isAccountFormEnabled()) return undefined
  const kind = newAccountConfig().defaultKind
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

/** Returns an empty list if there are no kinds. */
export const readKindGroups = (): KindGroup[] => {
  const kinds = accountKindListCodec.read(persistent.accountKinds).filter(isOffered)
  const isGroupedByClass = newAccountConfig().groupedByClass === 'y'
  const groups = isGroupedByClass ? groupByClass(kinds) : [{ label: '', kinds }]
  const hasKinds = groups.some(group => group.kinds.length > 0)
  return hasKinds ? groups : []
}

const ownsMaximumOfAccounts = (accounts: AccountRow[]) => {
  const ownAccounts = accounts.filter(({ role }) => role === 'admin').length
  // Users can always have one account, even without a valid maximum.
  const maximum = Math.max(1, Number(newAccountConfig().maxAccounts) || 0)
  return ownAccounts >= maximum
}

export interface AccountChoices {
  accounts: AccountRow[]
  /** Whether the user's default account has changed. */
  isOutdated: boolean
  canCreate: boolean
  canJoinAsStaff: boolean
}

export const readAccountChoices = (response: SignInResponse): AccountChoices => {
  const accounts = response.code === signInCodes.noAccounts ? [] : response.accounts
  const ownsMaximum = ownsMaximumOfAccounts(accounts)
  const canCreate = !ownsMaximum && isAccountFormEnabled() && readKindGroups().length > 0
  // Only users who can own accounts themselves can join others, even if they have reached the maximum.
  const canJoinAsStaff = (canCreate || ownsMaximum) && response.canHaveStaff === 'y' && !isGuest()
  return { accounts, isOutdated: response.code === signInCodes.accountChanged, canCreate, canJoinAsStaff }
}

// Exported under the name that the platform's documentation uses.
export { readKindGroups as function_chowconfig1 }
