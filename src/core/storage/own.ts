// Some of what the phone keeps is for one person in one account alone. Beside it stands whose it is, so that whoever uses
// the phone next finds nothing there.
import type { OwnKey } from './keys'
import { persistent } from './stores'

const owner = () => `${persistent.LS_CompteUser_ID} ${persistent.LS_CompteUser_IDCompteGeneral}`

/** Like `persistent`. What stands there without a name is taken as this person's own. */
export const own = new Proxy({} as Record<OwnKey, string>, {
  get: (_, key: OwnKey) => {
    const whose = persistent[`${key}_of`]
    return !whose || whose === owner() ? persistent[key] : ''
  },
  set: (_, key: OwnKey, value: string) => {
    // A store that has become full would keep the value of the person before.
    persistent[key] = ''
    persistent[`${key}_of`] = owner()
    persistent[key] = value
    return true
  },
})
