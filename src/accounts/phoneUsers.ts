// Asks the servers for the users of this phone.
import { isGuest } from '../core/account'
import type { RequestOptions } from '../core/request/requestOptions'
import { sendRequest } from '../core/request/sendRequest'
import { persistent } from '../core/storage/stores'
import { type DeviceUser, listPhoneUsersRequest, userListCodes } from '../core/wire/deviceUsers'
import type { ResponseOf } from '../core/wire/verb'
import { detailsOfThisPhone } from './userSignIn'

export type UserListResponse = ResponseOf<typeof listPhoneUsersRequest>

/** The field is "n" for phones that aren't blocked, and empty in error responses. */
export const isPhoneBlocked = ({ phoneBlocked }: UserListResponse): boolean => !['', 'n'].includes(phoneBlocked)

const isCompleteResponse = (response: UserListResponse) => {
  // A blocked phone and a guest don't need the list of users, so any code will do.
  if (isPhoneBlocked(response) || isGuest()) return true
  return Object.values<string>(userListCodes).includes(response.code)
}

export const requestUsers = (options?: Pick<RequestOptions, 'fallback' | 'isStillWanted'>) =>
  sendRequest(listPhoneUsersRequest, detailsOfThisPhone, { codes: isCompleteResponse, ...options })

export type ListedUser = DeviceUser & { foundBy?: 'mail' | 'telephone' }

const isHidden = (user: DeviceUser) => user.hidden && persistent.canHideUsers === 'y'

export const readUsers = (response: UserListResponse): { listedUsers: ListedUser[]; hiddenUsers: DeviceUser[] } => {
  const users: ListedUser[] = [
    ...response.usersWithMail.map(user => ({ ...user, foundBy: 'mail' as const })),
    ...response.usersWithNumber.map(user => ({ ...user, foundBy: 'telephone' as const })),
    ...response.usersOnPhone,
  ]
  return { listedUsers: users.filter(user => !isHidden(user)), hiddenUsers: users.filter(isHidden) }
}
