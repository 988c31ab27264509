// Clears stored data, for example when the user logs out. `persistentKeys.ts` and `sessionKeys.ts` list the values in each
// group. They are never removed, but set to an empty or default value.
import { guestMode, type PersistentKey, type SessionKey } from './keys'
import { persistentKeys } from './persistentKeys'
import { sessionKeys } from './sessionKeys'
import { persistent, persistentTexts, session, sessionTexts } from './stores'
import { currentUserAndAccount } from './userStorage'

/** All other keys are reset to ''. */
const defaultTexts: Partial<Record<PersistentKey, string>> = {
  phoneNumber: 'vide',
  isPhoneNumberVerified: 'OFF',
  email: 'vide',
  isEmailVerified: 'OFF',
  isAdvertisementOpen: 'n',
}

const clearPersistent = (...groups: (keyof typeof persistentKeys)[]) => {
  const keys = groups.flatMap(group => Object.keys(persistentKeys[group])) as PersistentKey[]
  for (const key of keys) persistentTexts[key] = defaultTexts[key] ?? ''
}

const clearSession = (...groups: (keyof typeof sessionKeys)[]) => {
  const keys = groups.flatMap(group => Object.keys(sessionKeys[group])) as SessionKey[]
  for (const key of keys) sessionTexts[key] = ''
}

const clearInstallationData = () => {
  // Guests who have asked for an account aren't offered guest access again.
  const hasGuestAskedForAccount = persistent.guestMode === guestMode.wantsAccount
  clearPersistent('installation', 'verifiedContact', 'installationAndAccount')
  if (hasGuestAskedForAccount) persistent.guestMode = guestMode.wantsAccount
  clearSession('installation', 'installationAndAccount')
}

const clearInstallSteps = () => clearPersistent('installTemporary')

/** Called when the installation begins again. Keeps the language and the theme. */
export const clearInstallation = (): void => {
  clearInstallationData()
  clearInstallSteps()
}

/** Called when the app starts before its installation. */
export const clearTheme = (): void => clearPersistent('theme')

/** Called when the user selects another country. */
export const clearVerifiedContact = (): void => clearPersistent('verifiedContact')

/** The groups of values that belong to the open account, in both stores. */
const accountGroups = ['account', 'installationAndAccount'] as const

/** Called when the user leaves their account or signs out. Also clears the notification that the next screen would show. */
export const clearAccountData = (): void => {
  clearPersistent(...accountGroups)
  clearSession(...accountGroups)
  persistent.dataOwner = ''
  session.pendingNotification = ''
}

/** Data without an owner belongs to the current user, who may have selected a laboratory before they could sign in. */
const belongsToOthers = (owner: string) => owner !== '' && owner !== currentUserAndAccount()

/** Called when the user opens an account, which then owns the stored data. Clears the data of another account or user. */
export const clearPreviousAccountData = (): void => {
  const hasSwitchedAccount = belongsToOthers(persistent.dataOwner)
  if (hasSwitchedAccount) clearPersistent(...accountGroups)
  // Each browser window has its own session store. If the user has switched accounts in another window, only this window's
  // data still belongs to the previous account.
  if (hasSwitchedAccount || belongsToOthers(session.dataOwner)) clearSession(...accountGroups)

  const newOwner = currentUserAndAccount()
  persistent.dataOwner = newOwner
  session.dataOwner = newOwner
}

/** Called when a guest creates an account, or has to repeat the installation. Keeps the language. */
export const clearAllGuestData = (): void => {
  clearInstallation()
  clearTheme()
  clearAccountData()
}

// Exported under the names that the platform's documentation uses.
export {
  clearAccountData as vide_Storage_Temp2,
  clearInstallationData as vide_localStorage_LS,
  clearInstallSteps as vide_localStorage_Temp,
  clearTheme as vide_localStorage_ConfigGeneral,
  clearVerifiedContact as divor_localStorage_Temp,
}
