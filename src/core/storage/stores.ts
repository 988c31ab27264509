// The two stores. `persistent` stays on the phone when the app is closed, `session` is empty when the app starts.
import { keyNameInStorage, type PersistentKey, type SessionKey } from './keys'

/** `persistent` and `session` store each value under a name that begins with this prefix. */
const storedNamePrefix = 'mirvaleTOKEN_'

/**
 * Returns the position of a catalogue among those that the user has opened: the last opened one is at the end. A
 * catalogue that isn't among them gets the position -1, so it's removed first.
 */
const positionInOpenedCatalogues = (storedCatalogue: string) => {
  const laboratoryId = storedCatalogue.replace(/.*_/, '')
  return persistent.openedCatalogues.split(',').indexOf(laboratoryId)
}

/** The ending of the names under which catalogues are stored. The laboratory's id is the last part. */
const catalogueNameEnding = /_DataRETURNproduits_[^_]+$/

/**
 * Makes room in `localStorage` when it is full, by removing the catalogue that the user opened longest ago. Catalogues
 * are only stored for times without a network. Returns false if no catalogue is stored.
 */
const removeOldestCatalogue = () => {
  const [oldest] = Object.keys(localStorage)
    .filter(storedName => catalogueNameEnding.test(storedName))
    .sort((a, b) => positionInOpenedCatalogues(a) - positionInOpenedCatalogues(b))
  if (oldest) localStorage.removeItem(oldest)
  return oldest !== undefined
}

/** Reads a value. Returns '' if it was never written. */
const read = (store: Storage, key: string) => store.getItem(storedNamePrefix + keyNameInStorage(key)) ?? ''

/**
 * Writes a value. If the store is full, removes old catalogues until the value fits. If there are none, only logs a
 * warning, because screens have to work even with a full store.
 */
const write = (store: Storage, key: string, value: string) => {
  try {
    store.setItem(storedNamePrefix + keyNameInStorage(key), value)
  } catch (reason) {
    const canContainCatalogues = store === localStorage
    const hasRemovedCatalogue = canContainCatalogues && removeOldestCatalogue()
    if (hasRemovedCatalogue) write(store, key, value)
    else console.warn(`The phone did not store ${key}.`, reason)
  }
}

/**
 * Returns an object that reads and writes one of the browser's stores: each property is the value of one key.
 * `getStorage` is a function, so that this file can also be imported where there is no browser.
 */
const createStore = <Key extends string>(getStorage: () => Storage) =>
  new Proxy({} as Record<Key, string>, {
    get: (_, key: string) => read(getStorage(), key),
    set: (_, key: string, value: string) => {
      write(getStorage(), key, value)
      return true
    },
  })

/** Used like an object: `persistent.startScreen = 'Home'`. A value that was never written is ''. */
export const persistent = createStore<PersistentKey>(() => localStorage)
export const session = createStore<SessionKey>(() => sessionStorage)

// The name in the platform's documents.
export { storedNamePrefix as mirvaleTOKEN }
