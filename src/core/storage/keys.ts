// Finds the stored name and the codec of each key that `persistentKeys.ts` and `sessionKeys.ts` declare, and derives the types
// of the stores from them.
import { type Codec, rawText } from '../wire/codec'
import { persistentKeys } from './persistentKeys'
import { sessionKeys } from './sessionKeys'

const persistentDeclarations = {
  ...persistentKeys.installation,
  ...persistentKeys.verifiedContact,
  ...persistentKeys.installationAndAccount,
  ...persistentKeys.account,
  ...persistentKeys.installTemporary,
  ...persistentKeys.theme,
  ...persistentKeys.kept,
}
const sessionDeclarations = {
  ...sessionKeys.installation,
  ...sessionKeys.installationAndAccount,
  ...sessionKeys.account,
  ...sessionKeys.kept,
}

type NameAndCodec = readonly [storedName: string, codec: Codec<unknown>]
const declarations: Record<string, string | NameAndCodec> = { ...persistentDeclarations, ...sessionDeclarations }

/** Keys that end with an id aren't declared. They are stored under their own name. */
const nameAndCodecOf = (key: string): NameAndCodec => {
  const declaration = declarations[key] ?? key
  return typeof declaration === 'string' ? [declaration, rawText] : declaration
}

/** Returns `LS_GUEST_MODE` for `guestMode`, for example. */
export const keyNameInStorage = (key: string): string => nameAndCodecOf(key)[0]

export const codecOf = (key: string): Codec<unknown> => nameAndCodecOf(key)[1]

// ---- Keys that end with an id ----

export const offlineProductClassesKey = (laboratoryId: string) =>
  `BacUp_listOfline_DataRETURNclass_${laboratoryId}` as const
export const offlineProductsKey = (laboratoryId: string) =>
  `BacUp_listOfline_DataRETURNproduits_${laboratoryId}` as const
export const contactDetailsKey = (laboratoryId: string) => `BacUp_listOfline_LaboMenu_${laboratoryId}` as const
export const storageKeyOfLogSection = (section: number) => `console_log${section}` as const

// ---- The values of `installState` and `guestMode` ----

export const installState = { begun: 'Star', finished: 'Fin', outdated: 'ToknV' } as const

/** When a guest wants an account, the installation starts again, but doesn't offer the guest mode this time. */
export const guestMode = { off: '1', on: '2', wantsAccount: '3' } as const

// ---- Types ----

type ValuesOf<Declarations> = {
  [Key in keyof Declarations]: Declarations[Key] extends readonly [string, Codec<infer Value>] ? Value : string
}

export type OfflineCatalogueKey = ReturnType<typeof offlineProductClassesKey | typeof offlineProductsKey>
type SessionKeyWithId = ReturnType<typeof contactDetailsKey | typeof storageKeyOfLogSection>

/** `userStorage.ts` stores the owner of a value under a key that ends with "_of". */
type OwnerKey = `${string}_of`

export type PersistentValues = ValuesOf<typeof persistentDeclarations> & Record<OfflineCatalogueKey | OwnerKey, string>
export type SessionValues = ValuesOf<typeof sessionDeclarations> & Record<SessionKeyWithId, string>
export type PersistentKey = keyof PersistentValues
export type SessionKey = keyof SessionValues

/** Says whether the account has a section of the app. */
export type SectionKey = Extract<keyof typeof persistentKeys.account, `has${string}`> | 'hasPatients'
