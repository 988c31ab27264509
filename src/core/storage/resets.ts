// Clears stored data, for example when the user logs out. Keys are never removed: they get an empty or a default value.
import { type PersistentKey, persistentKeys, type SessionKey, sessionKeys } from './keys'
import { persistent, session } from './stores'
import { currentUserAndAccount } from './userStorage'

/** The values that these keys get when they are cleared. All other keys get ''. */
const defaultValues: Partial<Record<PersistentKey, string>> = {
  phoneNumber: 'vide',
  phoneNumberState: 'OFF',
  email: 'vide',
  emailState: 'OFF',
  isAdvertisementOpen: 'n',
}

/** Keys that no screen reads. */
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

/** Sets all persistent keys of these groups to '' or to their default value. */
const clearPersistent = (...groups: (keyof typeof persistentKeys)[]) => {
  const keys = groups.flatMap(group => Object.keys(persistentKeys[group])) as PersistentKey[]
  for (const key of keys) persistent[key] = defaultValues[key] ?? ''
}

/** Sets all session keys of these groups to ''. */
const clearSession = (...groups: (keyof typeof sessionKeys)[]) => {
  const keys = groups.flatMap(group => Object.keys(sessionKeys[group])) as SessionKey[]
  for (const key of keys) session[key] = ''
}

// ---- The installation ----

/**
 * Clears what the installation has stored, such as the country and its servers, the data of the phone's users, and the
 * message for the next screen. The language and the theme stay.
 */
const clearInstallation = (): void => {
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

/** Clears what the installation's screens store for the next step. */
const clearInstallSteps = (): void => clearPersistent('installTemporary')

/** Clears the phone number and the e-mail address. */
const clearVerifiedContact = (): void => clearPersistent('verifiedContact')

/** Clears the theme. */
const clearTheme = (): void => clearPersistent('theme')

// ---- The account ----

/**
 * Clears what this window has stored about the account. In a browser, each window has a session store of its own, which
 * stays when another window clears the phone's data.
 */
const clearAccountInWindow = () => clearSession('shell', 'advertisement')

/** Clears what the phone has stored about the current account, such as its cart, but not who has signed in. */
const clearAccountOnPhone = () => {
  clearPersistent('homeConfiguration', 'notificationAndAdvertisement', 'cart', 'laboratoryWork')
  for (const key of unusedKeys) persistent[key] = ''
  persistent.accountFormConfig = ''
}

/** Clears the data of the account, and the message or notification that the next screen would show. */
const clearAccountData = (): void => {
  clearAccountOnPhone()
  clearAccountInWindow()
  persistent.dataOwner = ''
  persistent.flashMessage = ''
  session.pendingNotification = ''
}

/**
 * Whether stored data belongs to another user or account. Data without an owner doesn't, such as a laboratory that the
 * user selected offline, before they could sign in.
 */
const belongsToOthers = (owner: string) => owner !== '' && owner !== currentUserAndAccount()

/**
 * Called when the user enters an account. Clears the data of the previous account or user, unless the user enters the
 * same account again. Some data belongs to the whole phone, and some only to this window of a browser, where it can be
 * older. Returns whether the phone had data of another account or user.
 */
export const clearPreviousAccountData = (): boolean => {
  const newOwner = currentUserAndAccount()
  const isPhoneDataOld = belongsToOthers(persistent.dataOwner)
  const isWindowDataOld = isPhoneDataOld || belongsToOthers(session.dataOwner)
  if (isPhoneDataOld) clearAccountOnPhone()
  if (isWindowDataOld) clearAccountInWindow()

  persistent.dataOwner = newOwner
  session.dataOwner = newOwner
  return isPhoneDataOld
}

// ---- Guests ----

/**
 * Clears the installation and the guest's data, so that a guest can create an account in a new installation. None of
 * these functions clears the language.
 */
export const clearAllGuestData = (): void => {
  clearInstallation()
  clearTheme()
  clearInstallSteps()
  clearVerifiedContact()
  clearAccountData()
}

// The platform's documents call these functions by the names after `as`.
export {
  clearAccountData as vide_Storage_Temp2,
  clearInstallation as vide_localStorage_LS,
  clearInstallSteps as vide_localStorage_Temp,
  clearTheme as vide_localStorage_ConfigGeneral,
  clearVerifiedContact as divor_localStorage_Temp,
}
