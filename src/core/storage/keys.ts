// Stored names, fixed values that several files know, and the types of the stores' keys. The keys themselves are listed in
// `persistentKeys.ts` and `sessionKeys.ts`.
import { persistentKeys } from './persistentKeys'
import { sessionKeys } from './sessionKeys'

const storedNames: Record<string, string> = Object.assign(
  {},
  ...Object.values(persistentKeys),
  ...Object.values(sessionKeys),
)

/** Returns `LS_GUEST_MODE` for `guestMode`, for example. Keys that end with an id are stored under their own name. */
export const keyNameInStorage = (key: string): string => storedNames[key] ?? key

// ---- Keys that end with an id ----

export const offlineProductClassesKey = (laboratoryId: string) =>
  `BacUp_listOfline_DataRETURNclass_${laboratoryId}` as const
export const offlineProductsKey = (laboratoryId: string) =>
  `BacUp_listOfline_DataRETURNproduits_${laboratoryId}` as const
export const contactDetailsKey = (laboratoryId: string) => `BacUp_listOfline_LaboMenu_${laboratoryId}` as const
export const storageKeyOfLogSection = (section: number) => `console_log${section}` as const

// ---- Values that several files know ----

export const installState = { begun: 'Star', finished: 'Fin', outdated: 'ToknV' } as const

/** When a guest wants an account, the installation starts again, but doesn't offer the guest mode this time. */
export const guestMode = { off: '1', on: '2', wantsAccount: '3' } as const

/** The value of `appChangeToken` after data for all users has changed, until the installation has been repeated. */
export const outdatedToken = 'isvide'

export const noPlan = 'offabonnment'

// ---- Types ----

/** The keys in all groups: `'installScreen' | 'installState' | …` */
type KeyOf<Groups> = { [Group in keyof Groups]: keyof Groups[Group] }[keyof Groups]
/** The stored names in all groups: `'LS_PageGoINSTALL' | 'LS_install_StarFin' | …` */
type StoredNameOf<Groups> = { [Group in keyof Groups]: Groups[Group][keyof Groups[Group]] }[keyof Groups]

type OfflineCatalogueKey = ReturnType<typeof offlineProductClassesKey | typeof offlineProductsKey>
type SessionKeyWithId = ReturnType<typeof contactDetailsKey | typeof storageKeyOfLogSection>

/** Values that belong to one user in one account. */
export type UserStorageKey =
  | 'staffInvitation'
  | 'sentOrder'
  | 'pendingPhoto'
  | 'practiceLogo'
  | 'offlineLaboratories'
  | 'offlineDefaultLaboratory'
  | OfflineCatalogueKey

/** `userStorage.ts` stores the owner of a value under a key that ends with "_of". */
type OwnerKey = `${string}_of`

export type PersistentKey = KeyOf<typeof persistentKeys> | OfflineCatalogueKey | OwnerKey
export type SessionKey = KeyOf<typeof sessionKeys> | SessionKeyWithId

/** Only tests use the stored names, because they access the stores directly. */
export type StoredPersistentName = StoredNameOf<typeof persistentKeys> | OfflineCatalogueKey | OwnerKey
export type StoredSessionName = StoredNameOf<typeof sessionKeys> | SessionKeyWithId
