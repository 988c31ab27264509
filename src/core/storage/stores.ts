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

const read = (store: Storage, key: string) => store.getItem(storedNamePrefix + keyNameInStorage(key)) ?? ''

/** The phone only needs the laboratories' products while it has no network. Returns false if there are none. */
const removeOfflineProducts = (store: Storage) => {
  const names = Object.keys(store).filter(name => /_DataRETURNproduits_[^_]+$/.test(name))
  for (const name of names) store.removeItem(name)
  return names.length > 0
}

const write = (store: Storage, key: string, value: string) => {
  try {
    store.setItem(storedNamePrefix + keyNameInStorage(key), value)
  } catch (reason) {
    // Screens have to work even if the store is full.
    if (removeOfflineProducts(store)) write(store, key, value)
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
