// Stores values together with their owner, a user in one account, so that the next user doesn't see them.
import { keyNameInStorage, type OfflineCatalogueKey } from './keys'
import { persistent, session } from './stores'

/** Values that belong to one user in one account. */
type UserStorageKey =
  'staffInvitation' | 'practiceLogo' | 'offlineLaboratories' | 'offlineDefaultLaboratory' | OfflineCatalogueKey

/** Stored with personal data, so that the app can check whose data it is. */
export const currentUserAndAccount = (): string => `${persistent.userId} ${persistent.accountAccess}`

/** In another window, the user may have left the account of this window, or entered a different one. */
export const isUserSignedIn = (): boolean =>
  session.sessionToken !== '' && session.dataOwner !== '' && session.dataOwner === persistent.dataOwner

/** After a restart, users can read their data before they sign in, because they can't sign in without a network. */
const currentOwner = () => persistent.dataOwner || currentUserAndAccount()

const ownerKey = (valueKey: UserStorageKey) => `${keyNameInStorage(valueKey)}_of` as const

/** Works like `persistent`, but only the user who stored a value can read it, in the same account. For others, it is ''. */
export const userStorage = new Proxy({} as Record<UserStorageKey, string>, {
  get: (_, key: UserStorageKey) => {
    const owner = persistent[ownerKey(key)]
    // A value without an owner is for everybody.
    return !owner || owner === currentOwner() ? persistent[key] : ''
  },
  set: (_, key: UserStorageKey, value: string) => {
    // Clear the old value first, because it may belong to another user. Otherwise, the current user would see it if the
    // store is full and the new value can't be written.
    persistent[key] = ''
    persistent[ownerKey(key)] = currentOwner()
    persistent[key] = value
    return true
  },
})
