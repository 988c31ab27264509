// Clears stored data, for example when the user logs out. Keys are never removed, but set to an empty or default value.
import { type PersistentKey, persistentKeys, type SessionKey, sessionKeys } from './keys'
import { persistent, session } from './stores'
import { currentUserAndAccount } from './userStorage'

/** The values that these keys are reset to. All other keys are reset to ''. */
const defaultValues: Partial<Record<PersistentKey, string>> = {
  phoneNumber: 'vide',
  phoneNumberState: 'OFF',
  email: 'vide',
  emailState: 'OFF',
  isAdvertisementOpen: 'n',
}

/** Keys that no screen reads any more. */
const unusedKeys = [
  'HOSTLAB_info_BonneCommande_SavePgae',
  'HOSTLAB_info_BonneCommande',
  'HOSTLAB_info_LaboAbonnement',
  'HOSTLAB_info_BonneCommande_1',
  'HOSTLAB_info_BonneCommande_2',
  'HOSTLAB_info_BonneCommande_3',
  'HOSTLAB_info_BonneCommande_4',
  'HOSTLAB_ColisBonComandLivraison_etap',
  'HOSTLAB_ColisBonComandLivraison_idpacklistDentiste',
  'HOSTLAB_ColisBonComandLivraison_idColisBonComandLivraison',
  'HOSTLAB_ColisBonComandLivraison_QR',
] as const

/** Clears all persistent keys of these groups. */
const clearPersistent = (...groups: (keyof typeof persistentKeys)[]) => {
  const keys = groups.flatMap(group => Object.keys(persistentKeys[group])) as PersistentKey[]
  for (const key of keys) persistent[key] = defaultValues[key] ?? ''
}

/** Clears all session keys of these groups. */
const clearSession = (...groups: (keyof typeof sessionKeys)[]) => {
  const keys = groups.flatMap(group => Object.keys(sessionKeys[group])) as SessionKey[]
  for (const key of keys) session[key] = ''
}

// ---- The installation ----

/**
 * Clears what the installation has stored, such as the country and its servers, the data of the phone's users, and the
 * message for the next screen. Keeps the language and the theme.
 */
export const clearInstallation = (): void => {
  clearPersistent(
    'routing',
    'installData',
    'countryData',
    'verifiedContact',
    'position',
    'acceptedSettings',
    'deviceUser',
    'account',
    'notificationAndAdvertisement',
    'notificationSettings',
    'staffInvitation',
    'cart',
    'unconfirmedRequests',
  )
  persistent.flashMessage = ''
  clearSession('installation', 'signIn', 'advertisement')
}

/** Clears what the installation's screens have stored for the next step. */
export const clearInstallSteps = (): void => clearPersistent('installTemporary')

export const clearVerifiedContact = (): void => clearPersistent('verifiedContact')

export const clearTheme = (): void => clearPersistent('theme')

// ---- The account ----

/**
 * Clears the account's data in this window's session store. Each browser window has its own session store, which other
 * windows can't clear.
 */
const clearAccountInWindow = () => clearSession('shell', 'advertisement')

/** Clears what the phone has stored about the current account, such as its cart. The user stays signed in. */
const clearAccountOnPhone = () => {
  clearPersistent('homeConfiguration', 'notificationAndAdvertisement', 'cart', 'laboratoryWork')
  for (const key of unusedKeys) persistent[key] = ''
  persistent.accountFormConfig = ''
}

/** Clears the data of the account, and the message or notification that the next screen would show. */
export const clearAccountData = (): void => {
  clearAccountOnPhone()
  clearAccountInWindow()
  persistent.dataOwner = ''
  persistent.flashMessage = ''
  session.pendingNotification = ''
}

/**
 * Whether stored data belongs to another user or account. Returns false for data without an owner, such as a laboratory
 * that the user selected offline, before they could sign in.
 */
const belongsToOthers = (owner: string) => owner !== '' && owner !== currentUserAndAccount()

/**
 * Called when the user opens an account. Clears the stored data of any other account or user. Returns true if the phone
 * had such data.
 */
export const clearPreviousAccountData = (): boolean => {
  const hasSwitchedAccount = belongsToOthers(persistent.dataOwner)
  if (hasSwitchedAccount) clearAccountOnPhone()
  // Each browser window also stores data. If the user has switched accounts in another window, only this window's data
  // still belongs to the previous account.
  if (hasSwitchedAccount || belongsToOthers(session.dataOwner)) clearAccountInWindow()

  const newOwner = currentUserAndAccount()
  persistent.dataOwner = newOwner
  session.dataOwner = newOwner
  return hasSwitchedAccount
}

// ---- Guests ----

/**
 * Clears the installation and the guest's data, so that the guest can create an account in a new installation. Keeps
 * the language.
 */
export const clearAllGuestData = (): void => {
  clearInstallation()
  clearTheme()
  clearInstallSteps()
  clearVerifiedContact()
  clearAccountData()
}

// Exported under the names that the platform's documentation uses.
export {
  clearAccountData as vide_Storage_Temp2,
  clearInstallation as vide_localStorage_LS,
  clearInstallSteps as vide_localStorage_Temp,
  clearTheme as vide_localStorage_ConfigGeneral,
  clearVerifiedContact as divor_localStorage_Temp,
}
