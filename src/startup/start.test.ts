// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'

const location = vi.hoisted(() => ({ replace: vi.fn() }))
vi.stubGlobal('location', { ...window.location, ...location })

import { LS_arry_Install, LS_arry_user, LS_arry_usercompte } from '../core/constants'
import { Function_GuestCriationNewCompte } from '../core/guest'
import { requireHandOver } from '../core/handOver'
import { GoLastPage } from '../core/navigation'
import { resetGuestPhone, vide_localStorage_LS, vide_Storage_Temp2 } from '../core/storage/resets'
import { mirvaleTOKEN, persistent, session } from '../core/storage/stores'
import { screenNames } from '../core/wire/screenNames'
import { knowScreens, screenOf } from '../core/wire/screenOf'
import { Function_InfoCodeActivation } from './installSteps'
import { Chek_localStorage, Chek_TokenData } from './startState'

knowScreens(screenNames)

beforeEach(() => {
  localStorage.clear()
  sessionStorage.clear()
  location.replace.mockClear()
  vi.useFakeTimers()
})

const opened = () => {
  vi.runAllTimers()
  return location.replace.mock.calls[0]?.[0]
}

const installed = () => {
  for (const key of [...LS_arry_Install, ...LS_arry_user, ...LS_arry_usercompte]) persistent[key] = 'vide'
  persistent.installState = 'Fin'
}

test.each<[string, string, () => void]>([
  ['a new phone', 'A', () => localStorage.clear()],
  ['everything there', 'C', () => {}],
  ['an install under way', 'B', () => (persistent.installState = 'Star')],
  ['a changed app-wide token', 'K', () => (persistent.installState = 'ToknV')],
  ['an unknown state', 'A', () => (persistent.installState = 'constructor')],
  ['a wipe asked for', 'A', () => (persistent.wipeOnStart = 'y')],
  ['an update without a wipe', 'C', () => (persistent.wipeOnStart = 'n')],
  ['no country and no person', 'A', () => (persistent.country = persistent.userId = '')],
  ['no picture of the person', 'Z', () => (persistent.userPicture = '')],
  ['no account', 'D', () => (persistent.accountAccess = '')],
])('the start finds %s: %s', (_, verdict, change) => {
  installed()
  change()
  expect(Chek_localStorage()).toBe(verdict)
})

test('only the first start of a run looks at the details, until a reset', () => {
  installed()
  Chek_localStorage()
  persistent.country = ''
  expect(Chek_localStorage()).toBe('C')
  session.isInstallationChecked = ''
  expect(Chek_localStorage()).toBe('A')
  vide_localStorage_LS()
  expect([Chek_localStorage(), session.isInstallationChecked]).toEqual(['A', 'ON'])
})

test.each([
  ['', '', '', '/?index'],
  ['', 'Home', '', '/?Home'],
  ['', 'Home.html', 'HomeAplication', '/?HomeAplication'],
  ['', 'Compte_User', 'HomeAplication', '/?Compte_User'],
  ['Install_Mail.html', 'Home', 'HomeAplication', '/?Install_Mail'],
  ['javascript:alert(1)', '//elsewhere', '', '/?index'],
])('coming back with "%s", "%s" and "%s" leads to %s', (install, page, home, address) => {
  persistent.installScreen = install
  persistent.startScreen = page
  persistent.shellScreen = home
  GoLastPage()
  expect(opened()).toBe(address)
})

test.each([
  ['PAGE_user<@@>7', true],
  ['PAGE_user<@>7<@>y', true],
  ['PAGE_user', true],
  ['PAGE_users<@@>7', false],
  ['', false],
])('a screen that takes what PAGE_user hands over, and gets "%s": %s', (value, taken) => {
  session.handOver = value
  const sendAway = vi.fn()
  expect(requireHandOver(['PAGE_user'], sendAway)('index')).toBe(taken)
  expect([session.handOver, sendAway.mock.calls.length]).toEqual(taken ? [value, 0] : ['', 1])
})

test('without a session the person signs in to the account again', () => {
  persistent.accountAccess = '4<_>admin'
  Chek_TokenData()
  expect([opened(), persistent.accountAccess]).toEqual(['/?Compte_UserLogin', ''])
  location.replace.mockClear()
  session.sessionToken = 's'
  persistent.startScreen = ''
  Chek_TokenData()
  expect([opened(), persistent.startScreen]).toEqual(['/?Home', 'Home'])
})

test.each<[string, Partial<Record<string, string>>, string, string]>([
  ['no settings', { settings: 'vide' }, 'Compte_User', ''],
  ['a guest', { guest: '2' }, 'Compte_User', ''],
  ['codes without steps', { settings: 'n<@@>y<@@>n<@@>y<@@>n<@@>5<@@>n' }, 'Compte_User', ''],
  ['all steps', {}, 'Install_Telephonne', '2'],
  ['the catch-all country', { country: 'TousPays' }, 'Install_Mail', '3'],
  ['the third step', { step: '3' }, 'Install_QR', '4'],
  ['a known position', { step: '4', position: '1,2' }, 'Compte_User', '5'],
  ['the last step', { step: '4' }, 'Install_GPS', '5'],
  ['no step left', { step: '5' }, 'Compte_User', '5'],
])('the installation goes on with %s', (_, state, screen, count) => {
  persistent.verificationSettings = state.settings ?? 'y<@@>y<@@>y<@@>y<@@>y<@@>5<@@>y'
  persistent.guestMode = state.guest ?? ''
  persistent.country = `${state.country ?? 'Maroc'},+212,10,0600000000`
  persistent.nextVerification = state.step ?? ''
  persistent.position = state.position ?? ''
  expect(Function_InfoCodeActivation()).toBe(screen)
  expect(persistent.nextVerification).toBe(count)
  expect(persistent.installState).toBe(screen === 'Compte_User' ? 'Fin' : '')
  expect(persistent.installScreen).toBe(screen === 'Compte_User' ? '' : screen)
})

test('resets write defaults over their keys and leave the rest', () => {
  persistent.language = 'ar'
  persistent.shellScreen = 'HomeAplication'
  persistent.cart = 'x'
  persistent.notifications = 'on'
  session.contentScreen = 'HomeAplication_plus'
  vide_Storage_Temp2()
  expect([persistent.cart, session.contentScreen, persistent.isAdvertisementOpen]).toEqual(['', '', 'n'])
  expect(persistent.notifications, 'after leaving an account').toBe('on')
  persistent.theme = 'black'
  resetGuestPhone()
  expect(persistent.email).toBe('vide')
  expect([persistent.theme, persistent.language, persistent.shellScreen]).toEqual(['', 'ar', 'HomeAplication'])
  expect(Object.keys(localStorage).every(key => key.startsWith(mirvaleTOKEN))).toBe(true)
})

test('a guest who asks for an account twice is still known as one', async () => {
  document.body.innerHTML = '<button id="create"></button>'
  await Function_GuestCriationNewCompte('create')
  vi.advanceTimersByTime(600)
  await Function_GuestCriationNewCompte('create')
  vi.advanceTimersByTime(400)
  expect([persistent.guestMode, location.replace.mock.calls]).toEqual(['3', [['/?index']]])
})

test('only the names of our screens open', () => {
  expect([screenOf('Home.html'), screenOf('Home'), screenOf('toString'), screenOf('')]).toEqual([
    'Home',
    'Home',
    undefined,
    undefined,
  ])
  expect(new Set(screenNames).size).toBe(screenNames.length)
})
