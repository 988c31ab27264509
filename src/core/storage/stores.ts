// The two stores of the phone: one that lasts, one that is empty again when the app starts anew.
import type { PersistentKey, SessionKey } from './keys'

export const mirvaleTOKEN = 'mirvaleTOKEN_'

/** Forgets the catalogue that was opened longest ago: it is there for times without a network only. */
const makeRoom = () => {
  const opened = persistent.openedCatalogues.split(',')
  const at = (key: string) => opened.indexOf(key.replace(/.*_/, ''))
  const [oldest] = Object.keys(localStorage)
    .filter(key => /_DataRETURNproduits_[^_]+$/.test(key))
    .sort((one, other) => at(one) - at(other))
  if (oldest) localStorage.removeItem(oldest)
  return oldest
}

const keep = (store: Storage, key: string, value: string) => {
  try {
    store.setItem(mirvaleTOKEN + key, value)
  } catch (reason) {
    if (store === localStorage && makeRoom()) return keep(store, key, value)
    // A full store must not stop a screen.
    console.warn(`The phone did not keep ${key}.`, reason)
  }
}

const open = <Key extends string>(store: () => Storage) =>
  new Proxy({} as Record<Key, string>, {
    get: (_, key: string) => store().getItem(mirvaleTOKEN + key) ?? '',
    set: (_, key: string, value: string) => {
      keep(store(), key, value)
      return true
    },
  })

/** `persistent.LS_PageGo = 'Home'`; a key that was never written reads ''. */
export const persistent = open<PersistentKey>(() => localStorage)
export const session = open<SessionKey>(() => sessionStorage)
