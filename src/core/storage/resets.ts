// State is released by writing a value over a key; a key is never removed.
import type { PersistentKey, SessionKey } from './keys'
import * as keys from './keys'
import { persistent, session } from './stores'
import { signedInAs } from './userScoped'

const valueAtRest: Partial<Record<PersistentKey, string>> = {
  LS_ActivationTelephonne_NumeroPhonne: 'vide',
  LS_ActivationTelephonne_StatePhonne: 'OFF',
  LS_ActivationMail_Mail: 'vide',
  LS_ActivationMail_StateMail: 'OFF',
  PUBPOPUP_isrun: 'n',
}

const reset = (lasting: readonly PersistentKey[], passing: readonly SessionKey[] = []) => {
  for (const key of lasting) persistent[key] = valueAtRest[key] ?? ''
  for (const key of passing) session[key] = ''
}

/** The installation, with everybody who signed in on it. */
export const vide_localStorage_LS = () =>
  reset(
    [
      ...keys.routing,
      ...keys.installData,
      ...keys.countryData,
      ...keys.verifiedContacts,
      ...keys.position,
      ...keys.committedSettings,
      ...keys.deviceUser,
      ...keys.generalAccount,
      ...keys.announcements,
      ...keys.notificationSettings,
      ...keys.staffInvitation,
      ...keys.cart,
      ...keys.unsettled,
      'news',
    ],
    [...keys.installSession, ...keys.signInSession, ...keys.announcementSession],
  )

/** What the install screens keep between two steps. */
export const vide_localStorage_Temp = () => reset(keys.installTemporaries)

/** The phone number and the e-mail address, back to none. */
export const divor_localStorage_Temp = () => reset(keys.verifiedContacts)

/** What the phone keeps for one person in one account. */
const forgetAccount = () =>
  reset(
    [
      ...keys.homeConfiguration,
      'LSL_GISTION__CompteGeneralinfoprincipe',
      ...keys.announcements,
      ...keys.cart,
      ...keys.laboratoryWork,
      ...keys.parcelWizard,
    ],
    [...keys.shellSession, ...keys.announcementSession],
  )

/** The same, with all that waits for the shell. */
export const vide_Storage_Temp2 = () => {
  forgetAccount()
  reset(['keptFor', 'news'], ['indexNOTIFICATION'])
}

/**
 * Whoever enters an account finds what they left there, and nothing of another one, however that one was left: by
 * themselves, at the next start, or because their access had ended.
 */
export const enterAccount = () => {
  const isOther = !['', signedInAs()].includes(persistent.keptFor)
  if (isOther) forgetAccount()
  persistent.keptFor = signedInAs()
  return isOther
}

/** The theme. */
export const vide_localStorage_ConfigGeneral = () => reset(keys.theme)

/** Everything that belongs to a guest, before the phone starts as a new one. */
export const resetGuest = () => {
  vide_localStorage_LS()
  vide_localStorage_ConfigGeneral()
  vide_localStorage_Temp()
  divor_localStorage_Temp()
  vide_Storage_Temp2()
}
