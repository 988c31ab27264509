// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { clearAccountData, clearPreviousAccountData } from './resets'
import { persistent, session } from './stores'
import { userStorage } from './userStorage'

test('returns stored data only to the same user in the same account', () => {
  const readAs = (user: string, account: string) => {
    persistent.userId = user
    persistent.accountAccess = account
    return userStorage.staffInvitation
  }
  persistent.staffInvitation = 'for everybody'
  expect(readAs('1', '4<_>admin')).toBe('for everybody')
  userStorage.staffInvitation = 'code'
  expect([readAs('1', '5<_>admin'), readAs('2', '4<_>admin'), readAs('1', '4<_>admin')]).toEqual(['', '', 'code'])
})

test('keeps an account’s stored data until the user logs out', () => {
  Object.assign(persistent, { userId: '1', accountAccess: '4<_>admin' })
  clearPreviousAccountData()
  userStorage.offlineLaboratories = 'catalogue'
  // After a restart, the user isn't signed in to the account yet.
  persistent.accountAccess = ''
  expect(userStorage.offlineLaboratories).toBe('catalogue')
  clearAccountData()
  expect(userStorage.offlineLaboratories).toBe('')
})

test('keeps the selected laboratory when the user enters an account, unless another account had selected it', () => {
  Object.assign(persistent, { userId: '1', accountAccess: '4<_>admin' })
  clearPreviousAccountData()
  sessionStorage.clear()
  // The user selects the laboratory offline, before signing in.
  session.selectedCatalogue = '201@Laboratoire Atlas'
  clearPreviousAccountData()
  expect(session.selectedCatalogue).toBe('201@Laboratoire Atlas')
  session.dataOwner = '1 5<_>admin'
  clearPreviousAccountData()
  expect(session.selectedCatalogue).toBe('')
})
