// State is released by writing a value over a key; a key is never removed.
import type { PersistentKey, SessionKey } from './keys'
import * as keys from './keys'
import { persistent, session } from './stores'
import { signedInAs } from './userStorage'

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
      ...keys.routingKeys,
      ...keys.installDataKeys,
      ...keys.countryDataKeys,
      ...keys.verifiedContactKeys,
      ...keys.positionKeys,
      ...keys.acceptedSettingsKeys,
      ...keys.deviceUserKeys,
      ...keys.accountKeys,
      ...keys.notificationAndAdvertisementKeys,
      ...keys.notificationSettingsKeys,
      ...keys.staffInvitationKeys,
      ...keys.cartKeys,
      ...keys.unsettledKeys,
      'news',
    ],
    [...keys.installationSessionKeys, ...keys.signInSessionKeys, ...keys.advertisementSessionKeys],
  )

/** What the install screens keep between two steps. */
export const vide_localStorage_Temp = () => reset(keys.installTemporaryKeys)

/** The phone number and the e-mail address, back to none. */
export const divor_localStorage_Temp = () => reset(keys.verifiedContactKeys)

/** What this window knows of the account. Each window of a browser has to forget that for itself. */
const forgetAccountHere = () => reset([], [...keys.shellSessionKeys, ...keys.advertisementSessionKeys])

/** What the phone keeps for one person in one account. */
const forgetAccount = () => {
  reset([
    ...keys.homeConfigurationKeys,
    'LSL_GISTION__CompteGeneralinfoprincipe',
    ...keys.notificationAndAdvertisementKeys,
    ...keys.cartKeys,
    ...keys.laboratoryWorkKeys,
    ...keys.parcelWizardKeys,
  ])
  forgetAccountHere()
}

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
  // Another window has entered it before. A laboratory that was chosen offline, before anybody could sign in, stays.
  else if (!['', signedInAs()].includes(session.keptFor)) forgetAccountHere()
  persistent.keptFor = signedInAs()
  session.keptFor = persistent.keptFor
  return isOther
}

/** The theme. */
export const vide_localStorage_ConfigGeneral = () => reset(keys.themeKeys)

/** Everything that belongs to a guest, before the phone starts as a new one. */
export const resetGuestPhone = () => {
  vide_localStorage_LS()
  vide_localStorage_ConfigGeneral()
  vide_localStorage_Temp()
  divor_localStorage_Temp()
  vide_Storage_Temp2()
}
