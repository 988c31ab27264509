// Reads and writes stored values. `persistent` values stay when the app is closed, and `session` values are deleted.
import { rawText } from '../wire/codec'
import {
  codecOf,
  keyNameInStorage,
  type PersistentKey,
  type PersistentValues,
  type SessionKey,
  type SessionValues,
} from './keys'

export const storedNamePrefix = 'mirvaleTOKEN_'

/** `openedCatalogues` ends with the latest one. Catalogues that it lacks get -1, so they are the first to be deleted. */
const orderOfLastOpening = (storedCatalogue: string) => {
  const laboratoryId = storedCatalogue.replace(/.*_/, '')
  return persistent.openedCatalogues.split(',').indexOf(laboratoryId)
}

/** The last part of these names is the laboratory's id. */
const catalogueNameEnding = /_DataRETURNproduits_[^_]+$/

/** Removes the catalogue that the user hasn't opened for the longest time. Returns false if no catalogue is stored. */
const removeOldestCatalogue = () => {
  const [oldest] = Object.keys(localStorage)
    .filter(storedName => catalogueNameEnding.test(storedName))
    .sort((a, b) => orderOfLastOpening(a) - orderOfLastOpening(b))
  // Catalogues are only stored for use without a network, so the app can do without them.
  if (oldest) localStorage.removeItem(oldest)
  return oldest !== undefined
}

const read = (store: Storage, key: string) => store.getItem(storedNamePrefix + keyNameInStorage(key)) ?? ''

/**
 * If the store is full, removes old catalogues until the value fits. If that isn't enough, only logs a warning, because
 * screens have to work even with a full store.
 */
const write = (store: Storage, key: string, value: string) => {
  try {
    store.setItem(storedNamePrefix + keyNameInStorage(key), value)
  } catch (reason) {
    // Only `localStorage` contains catalogues.
    if (store === localStorage && removeOldestCatalogue()) write(store, key, value)
    else console.warn(`The phone did not store ${key}.`, reason)
  }
}

/** `getStorage` is a function, so that this file can also be imported outside a browser. */
const createStore = <Values extends object>(getStorage: () => Storage, codecFor = codecOf) =>
  new Proxy({} as Values, {
    get: (_, key: string) => codecFor(key).read(read(getStorage(), key)),
    set: (_, key: string, value: unknown) => {
      write(getStorage(), key, codecFor(key).write(value))
      return true
    },
  })

export const persistent = createStore<PersistentValues>(() => localStorage)
export const session = createStore<SessionValues>(() => sessionStorage)

const unchanged = () => rawText

/** The values as they are stored. Missing ones are ''. */
export const persistentTexts = createStore<Record<PersistentKey, string>>(() => localStorage, unchanged)
export const sessionTexts = createStore<Record<SessionKey, string>>(() => sessionStorage, unchanged)

// Exported under the name that the platform's documentation uses.
export { storedNamePrefix as mirvaleTOKEN }
