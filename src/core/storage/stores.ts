// The two stores of the phone: one that lasts, one that is empty again when the app starts anew.
import type { PersistentKey, SessionKey } from './keys'

export const mirvaleTOKEN = 'mirvaleTOKEN_'

const open = <Key extends string>(store: () => Storage) =>
  new Proxy({} as Record<Key, string>, {
    get: (_, key: string) => store().getItem(mirvaleTOKEN + key) ?? '',
    set: (_, key: string, value: string) => {
      try {
        store().setItem(mirvaleTOKEN + key, value)
      } catch (reason) {
        // A full store must not stop a screen.
        console.warn(`The phone did not keep ${key}.`, reason)
      }
      return true
    },
  })

/** `persistent.LS_PageGo = 'Home'`; a key that was never written reads ''. */
export const persistent = open<PersistentKey>(() => localStorage)
export const session = open<SessionKey>(() => sessionStorage)
