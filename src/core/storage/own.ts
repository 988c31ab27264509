// Some of what the phone keeps is for one person in one account alone. Beside it stands whose it is, so that whoever uses
// the phone next finds nothing there.
import type { OwnKey } from './keys'
import { persistent } from './stores'

const owner = () => `${persistent.LS_CompteUser_ID} ${persistent.LS_CompteUser_IDCompteGeneral}`

/** Each start empties the account until somebody has signed in: without a network the person alone has to do. */
const ofPerson = (key: OwnKey) => key.startsWith('BacUp_')
const isOwn = (key: OwnKey, whose = '') =>
  !whose || (ofPerson(key) ? whose.split(' ')[0] === persistent.LS_CompteUser_ID : whose === owner())

/** Like `persistent`. What stands there without a name is taken as this person's own. */
export const own = new Proxy({} as Record<OwnKey, string>, {
  get: (_, key: OwnKey) => (isOwn(key, persistent[`${key}_of`]) ? persistent[key] : ''),
  set: (_, key: OwnKey, value: string) => {
    // A store that has become full would keep the value of the person before.
    persistent[key] = ''
    persistent[`${key}_of`] = owner()
    persistent[key] = value
    return true
  },
})
