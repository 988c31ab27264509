// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { enterAccount, vide_Storage_Temp2 } from './resets'
import { persistent, session } from './stores'
import { userStorage } from './userStorage'

test('what is one person’s own in one account is there for them alone', () => {
  const read = (user: string, account: string) => {
    persistent.LS_CompteUser_ID = user
    persistent.LS_CompteUser_IDCompteGeneral = account
    return userStorage.LS_Gistion_CompteGeneral_QR
  }
  persistent.LS_Gistion_CompteGeneral_QR = 'of an older release'
  expect(read('1', '4<_>admin')).toBe('of an older release')
  userStorage.LS_Gistion_CompteGeneral_QR = 'code'
  expect([read('1', '5<_>admin'), read('2', '4<_>admin'), read('1', '4<_>admin')]).toEqual(['', '', 'code'])
})

test('it is still there when the app starts anew, before anybody has signed in, but not after a log-out', () => {
  Object.assign(persistent, { LS_CompteUser_ID: '1', LS_CompteUser_IDCompteGeneral: '4<_>admin' })
  enterAccount()
  userStorage.BacUp_listOfline_DataRETURNlabo = 'catalogue'
  persistent.LS_CompteUser_IDCompteGeneral = ''
  expect(userStorage.BacUp_listOfline_DataRETURNlabo).toBe('catalogue')
  vide_Storage_Temp2()
  expect(userStorage.BacUp_listOfline_DataRETURNlabo).toBe('')
})

test('what was chosen offline, before anybody could sign in, stays chosen; what a window knows of another account doesn’t', () => {
  Object.assign(persistent, { LS_CompteUser_ID: '1', LS_CompteUser_IDCompteGeneral: '4<_>admin' })
  enterAccount()
  sessionStorage.clear()
  session.PAGE_AUTOLODING = '201@Laboratoire Atlas'
  enterAccount()
  expect(session.PAGE_AUTOLODING).toBe('201@Laboratoire Atlas')
  session.keptFor = '1 5<_>admin'
  enterAccount()
  expect(session.PAGE_AUTOLODING).toBe('')
})
