// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { prepareStorageForAccount, vide_Storage_Temp2 } from './resets'
import { persistent, session } from './stores'
import { userStorage } from './userStorage'

test('what is one person’s own in one account is there for them alone', () => {
  const read = (user: string, account: string) => {
    persistent.userId = user
    persistent.accountAccess = account
    return userStorage.staffInvitation
  }
  persistent.staffInvitation = 'of an older release'
  expect(read('1', '4<_>admin')).toBe('of an older release')
  userStorage.staffInvitation = 'code'
  expect([read('1', '5<_>admin'), read('2', '4<_>admin'), read('1', '4<_>admin')]).toEqual(['', '', 'code'])
})

test('it is still there when the app starts anew, before anybody has signed in, but not after a log-out', () => {
  Object.assign(persistent, { userId: '1', accountAccess: '4<_>admin' })
  prepareStorageForAccount()
  userStorage.offlineLaboratories = 'catalogue'
  persistent.accountAccess = ''
  expect(userStorage.offlineLaboratories).toBe('catalogue')
  vide_Storage_Temp2()
  expect(userStorage.offlineLaboratories).toBe('')
})

test('what was chosen offline, before anybody could sign in, stays chosen; what a window knows of another account doesn’t', () => {
  Object.assign(persistent, { userId: '1', accountAccess: '4<_>admin' })
  prepareStorageForAccount()
  sessionStorage.clear()
  session.chosenMenu = '201@Laboratoire Atlas'
  prepareStorageForAccount()
  expect(session.chosenMenu).toBe('201@Laboratoire Atlas')
  session.dataOwner = '1 5<_>admin'
  prepareStorageForAccount()
  expect(session.chosenMenu).toBe('')
})
