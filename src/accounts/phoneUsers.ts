// The users of this phone, whom the servers list, or the guest.
import { isGuest } from '../core/account/currentAccount'
import { restartInstallation } from '../core/installTimeout'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { openScreen } from '../core/navigation'
import type { RequestOptions } from '../core/request/requestOptions'
import { sendRequest } from '../core/request/sendRequest'
import { persistent } from '../core/storage/stores'
import { type DeviceUser, deviceUser, listPhoneUsersRequest, userListCodes } from '../core/wire/deviceUsers'
import { activation } from '../core/wire/enteredAccount'
import { guestRecord } from '../core/wire/install'
import type { ResponseOf } from '../core/wire/verb'
import { detailsOfThisPhone, storeProfileAndSignIn } from './userSignIn'

export type UserListResponse = ResponseOf<typeof listPhoneUsersRequest>

/** The field is "n" for phones that aren't blocked, and empty in error responses. */
const isPhoneBlocked = ({ phoneBlocked }: UserListResponse) => !['', 'n'].includes(phoneBlocked)

const isCompleteResponse = (response: UserListResponse) => {
  // A blocked phone and a guest don't need the list of users, so any code will do.
  if (isPhoneBlocked(response) || isGuest()) return true
  return Object.values<string>(userListCodes).includes(response.code)
}

export const requestUsers = (options?: Pick<RequestOptions, 'fallback' | 'isStillWanted'>) =>
  sendRequest(listPhoneUsersRequest, detailsOfThisPhone, { codes: isCompleteResponse, ...options })

type ListedUser = DeviceUser & { foundBy?: 'mail' | 'telephone' }

export let listedUsers: ListedUser[] = []
/** Users who have hidden themselves from the list. They can be found by their PIN. */
export let hiddenUsers: DeviceUser[] = []

/** If the result is "leaving", another screen is opening. */
type UserListResult = 'found' | 'none' | 'unclear' | 'leaving'

const listGuestOrSignIn = (): UserListResult => {
  const { automatic, account } = guestRecord.read(persistent.guestAccount)
  const { user: id, state, pin } = account
  const guest = { ...deviceUser.read(''), id, name: Lang_txt_G[txtG.guest], state, pin }
  if (automatic && state === activation.active && !pin) {
    storeProfileAndSignIn(guest)
    return 'leaving'
  }
  listedUsers = [guest]
  // Guests without access have to create an account. The delay lets them read why they have no access.
  if (state !== activation.active) setTimeout(restartInstallation, 5000)
  return 'found'
}

const isHidden = (user: DeviceUser) => user.hidden && persistent.canHideUsers === 'y'

export const updateUsers = (response: UserListResponse): UserListResult => {
  if (isPhoneBlocked(response)) {
    openScreen('PageEvents_BlackListIMIE', { delayMs: 100 })
    return 'leaving'
  }
  if (isGuest()) return listGuestOrSignIn()
  if (response.code === userListCodes.noneOnPhone || response.code === userListCodes.noneForContact) {
    listedUsers = []
    return 'none'
  }
  const users: ListedUser[] = [
    ...response.usersWithMail.map(user => ({ ...user, foundBy: 'mail' as const })),
    ...response.usersWithNumber.map(user => ({ ...user, foundBy: 'telephone' as const })),
    ...response.usersOnPhone,
  ]
  listedUsers = users.filter(user => !isHidden(user))
  hiddenUsers = users.filter(isHidden)
  // The code may say that there are users with this phone number or e-mail address, although the response lists none.
  return response.code === userListCodes.foundForContact && !users.length ? 'unclear' : 'found'
}

// Exported under the name that the platform's documentation uses.
export { hiddenUsers as AryyLISTCOMPTEHide }
