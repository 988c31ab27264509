// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { prepareStorageForAccount, vide_Storage_Temp2 } from './resets'
import { persistent, session } from './stores'
import { userStorage } from './userStorage'

test('shows a value only to the user and the account that it belongs to', () => {
  const readAs = (user: string, account: string) => {
    persistent.userId = user
    persistent.accountAccess = account
    return userStorage.staffInvitation
  }
  persistent.staffInvitation = 'from an older release'
  expect(readAs('1', '4<_>admin')).toBe('from an older release')
  userStorage.staffInvitation = 'code'
  expect([readAs('1', '5<_>admin'), readAs('2', '4<_>admin'), readAs('1', '4<_>admin')]).toEqual(['', '', 'code'])
})

test('keeps values when the app restarts, before the user has signed in, and clears them at log-out', () => {
  Object.assign(persistent, { userId: '1', accountAccess: '4<_>admin' })
  prepareStorageForAccount()
  userStorage.offlineLaboratories = 'catalogue'
  persistent.accountAccess = ''
  expect(userStorage.offlineLaboratories).toBe('catalogue')
  vide_Storage_Temp2()
  expect(userStorage.offlineLaboratories).toBe('')
})

test('keeps a laboratory that was selected offline, before the sign-in, but clears that of another account', () => {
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
