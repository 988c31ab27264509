// Like `persistent`, for values that belong to one user in one account. The phone stores their owner, too, so that the
// next user doesn't see them.
import { type UserStorageKey, valueOwnerKey } from './keys'
import { persistent, session } from './stores'

/**
 * Returns a text that identifies the signed-in user and the account that they have entered. It is stored with personal
 * data, so that nobody else sees the data.
 */
export const currentUserAndAccount = (): string => `${persistent.userId} ${persistent.accountAccess}`

/**
 * True if the user has entered an account in this window, and hasn't left or changed the account in another window
 * since.
 */
export const isUserSignedIn = (): boolean =>
  session.sessionToken !== '' && session.dataOwner !== '' && session.dataOwner === persistent.dataOwner

/**
 * Returns the user and the account whose data may be read. This is the last owner until the next sign-in, because
 * `accountAccess` is cleared when the app starts. Without a network, users can't sign in, but still need their data.
 */
const currentOwner = () => persistent.dataOwner || currentUserAndAccount()

/**
 * Used like `persistent`: `userStorage.sentOrder = id`. Each value belongs to the user and the account that have
 * written it. For everybody else, the value is ''.
 */
export const userStorage = new Proxy({} as Record<UserStorageKey, string>, {
  get: (_, key: UserStorageKey) => {
    const owner = persistent[valueOwnerKey(key)]
    // Older releases stored no owner.
    const isOwn = !owner || owner === currentOwner()
    return isOwn ? persistent[key] : ''
  },
  set: (_, key: UserStorageKey, value: string) => {
    // Clear the old value first, because it may belong to another user. If the store is full, the new value isn't
    // written, and the current user would otherwise see the old one.
    persistent[key] = ''
    persistent[valueOwnerKey(key)] = currentOwner()
    persistent[key] = value
    return true
  },
})
