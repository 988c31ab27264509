// Stores values that belong to one user in one account. Their owner is stored as well, so that the next user doesn't
// see them.
import { storageKeyOfValueOwner, type UserStorageKey } from './keys'
import { persistent, session } from './stores'

/**
 * Returns a string that identifies the signed-in user and their current account. It is stored with personal data, so
 * that the app can check whose data it is.
 */
export const currentUserAndAccount = (): string => `${persistent.userId} ${persistent.accountAccess}`

/**
 * Whether the user is still in the account that they entered in this window. In another window, they may have left this
 * account or entered a different one.
 */
export const isUserSignedIn = (): boolean =>
  session.sessionToken !== '' && session.dataOwner !== '' && session.dataOwner === persistent.dataOwner

/**
 * Returns the user and the account whose data may be read. After a restart, users can read their data before they sign
 * in, because they can't sign in without a network.
 */
const currentOwner = () => persistent.dataOwner || currentUserAndAccount()

/**
 * Works like `persistent`, for example `userStorage.sentOrder = id`, but only the user who stored a value can read it,
 * in the same account. For everybody else, the value is ''.
 */
export const userStorage = new Proxy({} as Record<UserStorageKey, string>, {
  get: (_, key: UserStorageKey) => {
    const owner = persistent[storageKeyOfValueOwner(key)]
    // Older releases stored no owner.
    const isOwn = !owner || owner === currentOwner()
    return isOwn ? persistent[key] : ''
  },
  set: (_, key: UserStorageKey, value: string) => {
    // Clear the old value first, because it may belong to another user. Otherwise, the current user would see it if the
    // store is full and the new value can't be written.
    persistent[key] = ''
    persistent[storageKeyOfValueOwner(key)] = currentOwner()
    persistent[key] = value
    return true
  },
})
