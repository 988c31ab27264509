// The two stores. `persistent` stays on the phone when the app is closed, `session` is empty when the app starts.
import { keyNameInStorage, type PersistentKey, type SessionKey } from './keys'

/** `persistent` and `session` store each value under a name that begins with this prefix. */
const storedNamePrefix = 'mirvaleTOKEN_'

/**
 * Makes room in a full store by removing the catalogue that was opened longest ago. Catalogues are only stored for
 * times without a network. Returns false if no catalogue is stored.
 */
const removeOldestCatalogue = () => {
  // The ids of the laboratories whose catalogues the user has opened. The last opened one is at the end.
  const openedLaboratories = persistent.openedCatalogues.split(',')
  // The stored name of a catalogue ends with "_" and the laboratory's id. Catalogues that aren't in the list have the
  // position -1, so they are removed first.
  const positionOf = (storedCatalogue: string) => openedLaboratories.indexOf(storedCatalogue.replace(/.*_/, ''))
  const [oldest] = Object.keys(localStorage)
    .filter(storedName => /_DataRETURNproduits_[^_]+$/.test(storedName))
    .sort((a, b) => positionOf(a) - positionOf(b))
  if (oldest) localStorage.removeItem(oldest)
  return oldest !== undefined
}

/** Reads a value. Returns '' if it was never written. */
const read = (store: Storage, key: string) => store.getItem(storedNamePrefix + keyNameInStorage(key)) ?? ''

/**
 * Writes a value. If the store is full, removes old catalogues until the value fits, or else gives up with a warning.
 */
const write = (store: Storage, key: string, value: string) => {
  try {
    store.setItem(storedNamePrefix + keyNameInStorage(key), value)
  } catch (reason) {
    // Catalogues are only in `localStorage`.
    const hasNewSpace = store === localStorage && removeOldestCatalogue()
    if (hasNewSpace) write(store, key, value)
    // Don't throw an error, because screens have to work even if the store is full.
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
