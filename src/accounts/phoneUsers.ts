// Finds out which users the sign-in screen lists: those whom the servers know on this phone, or only the guest.
import { isGuest } from '../core/account/currentAccount'
import { restartInstallation } from '../core/installSteps'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { openScreen, waitUntilScreenCloses } from '../core/navigation'
import { type RequestOptions, sendRequest } from '../core/request/sendRequest'
import { persistent } from '../core/storage/stores'
import { type DeviceUser, deviceUser, listPhoneUsersRequest, userListCodes } from '../core/wire/deviceUsers'
import { activation } from '../core/wire/enteredAccount'
import { guestRecord } from '../core/wire/install'
import type { ResponseOf } from '../core/wire/verb'
import { detailsOfThisPhone, storeProfileAndSignIn } from './userSignIn'

export interface PhoneUsers {
  /** `unclear` if the servers say that there are users with this phone number or e-mail address, but send none. */
  result: 'found' | 'none' | 'unclear'
  listed: (DeviceUser & { foundBy?: 'mail' | 'telephone' })[]
  /** Users who have hidden themselves from the list. */
  hidden: DeviceUser[]
}

export const requestUsers = (options?: Pick<RequestOptions, 'fallback' | 'isStillWanted'>) =>
  sendRequest(listPhoneUsersRequest, detailsOfThisPhone, {
    // A blocked phone and a guest don't need the list of users, so any code will do.
    codes: ({ code, isPhoneBlocked = false }) =>
      isPhoneBlocked || isGuest() || Object.values<string>(userListCodes).includes(code),
    ...options,
  })

/** Returns a promise that never resolves if another screen is opening. */
export const readUsersOrLeave = (response: ResponseOf<typeof listPhoneUsersRequest>): PhoneUsers | Promise<never> => {
  if (response.isPhoneBlocked) {
    openScreen('PageEvents_BlackListIMIE', { delayMs: 100 })
    return waitUntilScreenCloses()
  }
  if (isGuest()) return listOrSignInGuest()
  const { code, usersWithMail, usersWithNumber, usersOnPhone } = response
  if (code === userListCodes.noneOnPhone || code === userListCodes.noneForContact)
    return { result: 'none', listed: [], hidden: [] }
  const users: PhoneUsers['listed'] = [
    ...usersWithMail.map(user => ({ ...user, foundBy: 'mail' as const })),
    ...usersWithNumber.map(user => ({ ...user, foundBy: 'telephone' as const })),
    ...usersOnPhone,
  ]
  const isHidden = (user: DeviceUser) => user.hidden && persistent.canHideUsers
  return {
    result: code === userListCodes.foundForContact && !users.length ? 'unclear' : 'found',
    listed: users.filter(user => !isHidden(user)),
    hidden: users.filter(isHidden),
  }
}

const listOrSignInGuest = (): PhoneUsers | Promise<never> => {
  const { automatic, account } = guestRecord.read(persistent.guestAccount)
  const { user: id, state, pin } = account
  const guest = { ...deviceUser.read(''), id, name: Lang_txt_G[txtG.guest], state, pin }
  if (automatic && state === activation.active && !pin) {
    storeProfileAndSignIn(guest)
    return waitUntilScreenCloses()
  }
  // Guests without access have to create an account. The delay lets them read why they have no access.
  if (state !== activation.active) setTimeout(restartInstallation, 5000)
  return { result: 'found', listed: [guest], hidden: [] }
}
