// Some of what the phone keeps is for one person in one account alone. Beside it stands whose it is, so that whoever uses
// the phone next finds nothing there.
import { ownerKey, type UserStorageKey } from './keys'
import { persistent, session } from './stores'

/** Who is signed in, and where. */
export const currentUserAndAccount = () => `${persistent.userId} ${persistent.accountAccess}`

/** Whether this window of the browser has entered the account, and no other one has left it since. */
export const isWindowSignedIn = () =>
  session.sessionToken !== '' && session.dataOwner !== '' && session.dataOwner === persistent.dataOwner

/** Each start empties the account until the person has signed in, which they can't without a network. */
const owner = () => persistent.dataOwner || currentUserAndAccount()

/** Like `persistent`. What stands there without a name is taken as this person's own. */
export const userStorage = new Proxy({} as Record<UserStorageKey, string>, {
  get: (_, key: UserStorageKey) => {
    const whose = persistent[ownerKey(key)]
    return !whose || whose === owner() ? persistent[key] : ''
  },
  set: (_, key: UserStorageKey, value: string) => {
    // A store that has become full would keep the value of the person before.
    persistent[key] = ''
    persistent[ownerKey(key)] = owner()
    persistent[key] = value
    return true
  },
})
