// The two stores. `persistent` stays on the phone when the app is closed, `session` is empty when the app starts.
import { type PersistentKey, type SessionKey, storedName } from './keys'

export const mirvaleTOKEN = 'mirvaleTOKEN_'

/**
 * Makes room in a full store by removing the catalogue that was opened longest ago. Catalogues are only stored for times
 * without a network. Returns false if there is none.
 */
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
    const hasNewSpace = store === localStorage && removeOldestCatalogue()
    if (hasNewSpace) write(store, key, value)
    // Screens have to work even if the store is full.
    else console.warn(`The phone did not store ${key}.`, reason)
  }
}

const createStore = <Key extends string>(getStorage: () => Storage) =>
  new Proxy({} as Record<Key, string>, {
    get: (_, key: string) => getStorage().getItem(mirvaleTOKEN + storedName(key)) ?? '',
    set: (_, key: string, value: string) => {
      write(getStorage(), key, value)
      return true
    },
  })

/** Used like an object: `persistent.startScreen = 'Home'`. Keys that were never written are ''. */
export const persistent = createStore<PersistentKey>(() => localStorage)
export const session = createStore<SessionKey>(() => sessionStorage)
