// Signs the user in. The response contains their accounts, and the settings for accounts.
import { deviceField, deviceInfo } from '../core/device/info'
import { isWebAddress } from '../core/formats/isWebAddress'
import type { RequestOptions } from '../core/request/requestOptions'
import { sendRequest } from '../core/request/sendRequest'
import { persistent, session } from '../core/storage/stores'
import { signInCodes, signInRequest } from '../core/wire/accounts'
import { unknownUserCode } from '../core/wire/responseCodes'
import type { ResponseOf } from '../core/wire/verb'

export type SignInResponse = ResponseOf<typeof signInRequest>

/** Identifies the user in requests that are sent before an account is open. */
export const userOnThisPhone = () => ({
  device: deviceInfo(deviceField.id),
  user: persistent.userId,
  language: persistent.language,
})

export const requestSignIn = (options: Pick<RequestOptions, 'fallback' | 'isStillWanted' | 'showBusy'>) =>
  sendRequest(
    signInRequest,
    () => ({
      ...userOnThisPhone(),
      loggedOut: persistent.hasLeftAccount || 'OFF',
      guestMode: persistent.guestMode,
    }),
    { codes: [...Object.values(signInCodes), unknownUserCode], ...options },
  )

export const storeSignInSettings = (response: SignInResponse): void => {
  // This sign-in has told the servers if the user had left their account. The next one may open it again.
  persistent.hasLeftAccount = 'OFF'
  const { configuration: settings, city, upload } = response
  persistent.accountFormConfig = settings?.accountFormConfig || 'vide'
  persistent.realTimeSettings = settings?.realTimeSettings || 'vide'
  persistent.menuSwitches = settings?.menuSwitches || 'vide'
  persistent.accountKinds = settings?.accountKinds || 'vide'
  persistent.accountClasses = settings?.accountClasses || 'vide'
  persistent.newAccountConfig = settings?.newAccountConfig || 'vide'
  if (settings && city) {
    persistent.city = city.key
    persistent.cityName = city.label
  }
  persistent.uploadServer = isWebAddress(upload.address) ? upload.address : ''
  persistent.canHaveStaff = response.canHaveStaff
  if (response.position === '1') {
    session.needsPosition = 'y'
    session.sentPosition = ''
  }
}
