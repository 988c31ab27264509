// The users of this phone, whom the servers list, or the guest.
import { isGuest } from '../core/account'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import type { RequestOptions } from '../core/request/requestOptions'
import { sendRequest } from '../core/request/sendRequest'
import { persistent } from '../core/storage/stores'
import { type DeviceUser, deviceUser, listPhoneUsersRequest, userListCodes } from '../core/wire/deviceUsers'
import { activation } from '../core/wire/enteredAccount'
import { guestRecord } from '../core/wire/install'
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

export const readGuest = (): { guest: DeviceUser; signsInAutomatically: boolean } => {
  const { automatic, account } = guestRecord.read(persistent.guestAccount)
  const { user: id, state, pin } = account
  const guest = { ...deviceUser.read(''), id, name: Lang_txt_G[txtG.guest], state, pin }
  return { guest, signsInAutomatically: automatic && state === activation.active && !pin }
}
