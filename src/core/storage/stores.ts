// Reads and writes stored values. `persistent` values stay when the app is closed, and `session` values are deleted.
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
const createTextStore = <Key extends string>(getStorage: () => Storage) =>
  new Proxy({} as Record<Key, string>, {
    get: (_, key: string) => read(getStorage(), key),
    set: (_, key: string, value: string) => {
      write(getStorage(), key, value)
      return true
    },
  })

/** Texts that stand for booleans, for example, are read as such. */
const withCodecs = <Values extends object>(texts: Record<keyof Values, string>) =>
  new Proxy({} as Values, {
    get: (_, key: string) => codecOf(key).read(texts[key as keyof Values]),
    set: (_, key: string, value: unknown) => {
      texts[key as keyof Values] = codecOf(key).write(value)
      return true
    },
  })

/** The values as they are stored. Missing ones are ''. */
export const persistentTexts = createTextStore<PersistentKey>(() => localStorage)
export const sessionTexts = createTextStore<SessionKey>(() => sessionStorage)

export const persistent = withCodecs<PersistentValues>(persistentTexts)
export const session = withCodecs<SessionValues>(sessionTexts)

// Exported under the name that the platform's documentation uses.
export { storedNamePrefix as mirvaleTOKEN }
