// Reads and writes stored values. `persistent` values stay when the app is closed, and `session` values are deleted.
import { keyNameInStorage, type PersistentKey, type SessionKey } from './keys'

/** The prefix of all names under which `persistent` and `session` store values. */
export const storedNamePrefix = 'mirvaleTOKEN_'

/**
 * Returns the position of a catalogue in the list of opened catalogues, which ends with the latest one. Other
 * catalogues get -1, so they are the first to be deleted when the store is full.
 */
const orderOfLastOpening = (storedCatalogue: string) => {
  const laboratoryId = storedCatalogue.replace(/.*_/, '')
  return persistent.openedCatalogues.split(',').indexOf(laboratoryId)
}

/** Matches the end of the names under which catalogues are stored. The last part is the laboratory's id. */
const catalogueNameEnding = /_DataRETURNproduits_[^_]+$/

/**
 * Makes room in `localStorage` by removing the catalogue that the user hasn't opened for the longest time. Returns
 * false if no catalogue is stored.
 */
const removeOldestCatalogue = () => {
  const [oldest] = Object.keys(localStorage)
    .filter(storedName => catalogueNameEnding.test(storedName))
    // The catalogue that was opened longest ago comes first.
    .sort((a, b) => orderOfLastOpening(a) - orderOfLastOpening(b))
  // Catalogues are only stored for use without a network, so the app can do without them.
  if (oldest) localStorage.removeItem(oldest)
  return oldest !== undefined
}

/** Reads a value. Returns '' if it was never written. */
const read = (store: Storage, key: string) => store.getItem(storedNamePrefix + keyNameInStorage(key)) ?? ''

/**
 * Writes a value. If the store is full, removes old catalogues until the value fits. If that isn't enough, only logs a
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
 * Returns an object that reads and writes one of the browser's stores, with a property for each key. `getStorage` is a
 * function, so that this file can also be imported outside a browser.
 */
const createStore = <Key extends string>(getStorage: () => Storage) =>
  new Proxy({} as Record<Key, string>, {
    get: (_, key: string) => read(getStorage(), key),
    set: (_, key: string, value: string) => {
      write(getStorage(), key, value)
      return true
    },
  })

/** Values that stay on the phone when the app is closed, such as `persistent.startScreen`. Missing values are ''. */
export const persistent = createStore<PersistentKey>(() => localStorage)
export const session = createStore<SessionKey>(() => sessionStorage)

// Exported under the name that the platform's documentation uses.
export { storedNamePrefix as mirvaleTOKEN }
