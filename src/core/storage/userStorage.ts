// Some of what the phone keeps is for one person in one account alone. Beside it stands whose it is, so that whoever uses
// the phone next finds nothing there.
import type { UserStorageKey } from './keys'
import { persistent, session } from './stores'

/** Who is signed in, and where. */
export const signedInAs = () => `${persistent.LS_CompteUser_ID} ${persistent.LS_CompteUser_IDCompteGeneral}`

/** Whether this window of the browser has entered the account, and no other one has left it since. */
export const isSignedInHere = () =>
  session.LS_CompteUser_TokenData !== '' && session.keptFor !== '' && session.keptFor === persistent.keptFor

/** Each start empties the account until the person has signed in, which they can't without a network. */
const owner = () => persistent.keptFor || signedInAs()

/** Like `persistent`. What stands there without a name is taken as this person's own. */
export const userStorage = new Proxy({} as Record<UserStorageKey, string>, {
  get: (_, key: UserStorageKey) => {
    const whose = persistent[`${key}_of`]
    return !whose || whose === owner() ? persistent[key] : ''
  },
  set: (_, key: UserStorageKey, value: string) => {
    // A store that has become full would keep the value of the person before.
    persistent[key] = ''
    persistent[`${key}_of`] = owner()
    persistent[key] = value
    return true
  },
})
