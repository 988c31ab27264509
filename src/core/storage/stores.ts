// The two stores of the phone. `persistent` stays when the app is closed; `session` is empty when the app starts anew.
import { type PersistentKey, type SessionKey, storedName } from './keys'

export const mirvaleTOKEN = 'mirvaleTOKEN_'

/** Removes the catalogue that was opened longest ago: catalogues are stored only for times without a network. */
const removeOldestCatalogue = () => {
  const openedLaboratories = persistent.openedCatalogues.split(',')
  const lastOpened = (item: string) => openedLaboratories.indexOf(item.replace(/.*_/, ''))
  const [oldest] = Object.keys(localStorage)
    .filter(item => /_DataRETURNproduits_[^_]+$/.test(item))
    .sort((a, b) => lastOpened(a) - lastOpened(b))
  if (oldest) localStorage.removeItem(oldest)
  return oldest !== undefined
}

const write = (store: Storage, key: string, value: string) => {
  try {
    store.setItem(mirvaleTOKEN + storedName(key), value)
  } catch (reason) {
    if (store === localStorage && removeOldestCatalogue()) write(store, key, value)
    // A full store must not stop a screen.
    else console.warn(`The phone did not store ${key}.`, reason)
  }
}

const createStore = <Key extends string>(store: () => Storage) =>
  new Proxy({} as Record<Key, string>, {
    get: (_, key: string) => store().getItem(mirvaleTOKEN + storedName(key)) ?? '',
    set: (_, key: string, value: string) => {
      write(store(), key, value)
      return true
    },
  })

/** `persistent.startScreen = 'Home'`; a key that was never written reads ''. */
export const persistent = createStore<PersistentKey>(() => localStorage)
export const session = createStore<SessionKey>(() => sessionStorage)
