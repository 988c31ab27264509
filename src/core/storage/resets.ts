// State is released by writing a value over a key; a key is never removed.
import { type PersistentKey, persistentKeys, type SessionKey, sessionKeys } from './keys'
import { persistent, session } from './stores'
import { currentUserAndAccount } from './userStorage'

const valueAtRest: Partial<Record<PersistentKey, string>> = {
  phoneNumber: 'vide',
  phoneNumberState: 'OFF',
  email: 'vide',
  emailState: 'OFF',
  isAdvertisementOpen: 'n',
}

/** Not read by any screen. */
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

const resetPersistent = (...groups: (keyof typeof persistentKeys)[]) => {
  for (const key of groups.flatMap(group => Object.keys(persistentKeys[group])) as PersistentKey[])
    persistent[key] = valueAtRest[key] ?? ''
}

const resetSession = (...groups: (keyof typeof sessionKeys)[]) => {
  for (const key of groups.flatMap(group => Object.keys(sessionKeys[group])) as SessionKey[]) session[key] = ''
}

/** The installation, with everybody who signed in on it. */
export const vide_localStorage_LS = () => {
  resetPersistent(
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
    'unsettled',
  )
  persistent.flashMessage = ''
  resetSession('installation', 'signIn', 'advertisement')
}

/** What the install screens keep between two steps. */
export const vide_localStorage_Temp = () => resetPersistent('installTemporary')

/** The phone number and the e-mail address, back to none. */
export const divor_localStorage_Temp = () => resetPersistent('verifiedContact')

/** What this window knows of the account. Each window of a browser has to forget that for itself. */
const forgetAccountHere = () => resetSession('shell', 'advertisement')

/** What the phone keeps for one person in one account. */
const forgetAccount = () => {
  resetPersistent('homeConfiguration', 'notificationAndAdvertisement', 'cart', 'laboratoryWork')
  for (const key of unusedKeys) persistent[key] = ''
  persistent.accountFormConfig = ''
  forgetAccountHere()
}

/** The same, with all that waits for the shell. */
export const vide_Storage_Temp2 = () => {
  forgetAccount()
  persistent.dataOwner = ''
  persistent.flashMessage = ''
  session.pendingNotification = ''
}

/**
 * Whoever enters an account finds what they left there, and nothing of another one, however that one was left: by
 * themselves, at the next start, or because their access had ended.
 */
export const prepareStorageForAccount = () => {
  const isOther = !['', currentUserAndAccount()].includes(persistent.dataOwner)
  if (isOther) forgetAccount()
  // Another window has entered it before. A laboratory that was chosen offline, before anybody could sign in, stays.
  else if (!['', currentUserAndAccount()].includes(session.dataOwner)) forgetAccountHere()
  persistent.dataOwner = currentUserAndAccount()
  session.dataOwner = persistent.dataOwner
  return isOther
}

/** The theme. */
export const vide_localStorage_ConfigGeneral = () => resetPersistent('theme')

/** Everything that belongs to a guest, before the phone starts as a new one. */
export const resetGuestPhone = () => {
  vide_localStorage_LS()
  vide_localStorage_ConfigGeneral()
  vide_localStorage_Temp()
  divor_localStorage_Temp()
  vide_Storage_Temp2()
}
