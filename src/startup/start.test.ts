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
  persistent.LS_install_StarFin = 'Fin'
}

test.each<[string, string, () => void]>([
  ['a new phone', 'A', () => localStorage.clear()],
  ['everything there', 'C', () => {}],
  ['an install under way', 'B', () => (persistent.LS_install_StarFin = 'Star')],
  ['a changed app-wide token', 'K', () => (persistent.LS_install_StarFin = 'ToknV')],
  ['an unknown state', 'A', () => (persistent.LS_install_StarFin = 'constructor')],
  ['a wipe asked for', 'A', () => (persistent.LS_CODINSTALLEFFACERDONNEES = 'y')],
  ['an update without a wipe', 'C', () => (persistent.LS_CODINSTALLEFFACERDONNEES = 'n')],
  ['no country and no person', 'A', () => (persistent.LS_country = persistent.LS_CompteUser_ID = '')],
  ['no picture of the person', 'Z', () => (persistent.LS_CompteUser_ID_PROFILE_imgavatar = '')],
  ['no account', 'D', () => (persistent.LS_CompteUser_IDCompteGeneral = '')],
])('the start finds %s: %s', (_, verdict, change) => {
  installed()
  change()
  expect(Chek_localStorage()).toBe(verdict)
})

test('only the first start of a run looks at the details, until a reset', () => {
  installed()
  Chek_localStorage()
  persistent.LS_country = ''
  expect(Chek_localStorage()).toBe('C')
  session.LS_Chek_TestlNFO = ''
  expect(Chek_localStorage()).toBe('A')
  vide_localStorage_LS()
  expect([Chek_localStorage(), session.LS_Chek_TestlNFO]).toEqual(['A', 'ON'])
})

test.each([
  ['', '', '', '/?index'],
  ['', 'Home', '', '/?Home'],
  ['', 'Home.html', 'HomeAplication', '/?HomeAplication'],
  ['', 'Compte_User', 'HomeAplication', '/?Compte_User'],
  ['Install_Mail.html', 'Home', 'HomeAplication', '/?Install_Mail'],
  ['javascript:alert(1)', '//elsewhere', '', '/?index'],
])('coming back with "%s", "%s" and "%s" leads to %s', (install, page, home, address) => {
  persistent.LS_PageGoINSTALL = install
  persistent.LS_PageGo = page
  persistent.LS_PageGo_Home = home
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
  session.PAGE_TempValue = value
  const sendAway = vi.fn()
  expect(requireHandOver(['PAGE_user'], sendAway)('index')).toBe(taken)
  expect([session.PAGE_TempValue, sendAway.mock.calls.length]).toEqual(taken ? [value, 0] : ['', 1])
})

test('without a session the person signs in to the account again', () => {
  persistent.LS_CompteUser_IDCompteGeneral = '4<_>admin'
  Chek_TokenData()
  expect([opened(), persistent.LS_CompteUser_IDCompteGeneral]).toEqual(['/?Compte_UserLogin', ''])
  location.replace.mockClear()
  session.LS_CompteUser_TokenData = 's'
  persistent.LS_PageGo = ''
  Chek_TokenData()
  expect([opened(), persistent.LS_PageGo]).toEqual(['/?Home', 'Home'])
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
  persistent.LS_InfoCodeActivation = state.settings ?? 'y<@@>y<@@>y<@@>y<@@>y<@@>5<@@>y'
  persistent.LS_GUEST_MODE = state.guest ?? ''
  persistent.LS_country = `${state.country ?? 'Maroc'},+212,10,0600000000`
  persistent.LS_InfoCodeActivation_ETPcount = state.step ?? ''
  persistent.LS_ActivationGPS_position = state.position ?? ''
  expect(Function_InfoCodeActivation()).toBe(screen)
  expect(persistent.LS_InfoCodeActivation_ETPcount).toBe(count)
  expect(persistent.LS_install_StarFin).toBe(screen === 'Compte_User' ? 'Fin' : '')
  expect(persistent.LS_PageGoINSTALL).toBe(screen === 'Compte_User' ? '' : screen)
})

test('resets write defaults over their keys and leave the rest', () => {
  persistent.LSL_CG_lang = 'ar'
  persistent.LS_PageGo_Home = 'HomeAplication'
  persistent.STORS_Panier = 'x'
  persistent.LS_notifications_onoff = 'on'
  session.Lastpage_HomeAplication = 'HomeAplication_plus'
  vide_Storage_Temp2()
  expect([persistent.STORS_Panier, session.Lastpage_HomeAplication, persistent.PUBPOPUP_isrun]).toEqual(['', '', 'n'])
  expect(persistent.LS_notifications_onoff, 'after leaving an account').toBe('on')
  persistent.LSL_CG_stylesheet = 'black'
  resetGuestPhone()
  expect(persistent.LS_ActivationMail_Mail).toBe('vide')
  expect([persistent.LSL_CG_stylesheet, persistent.LSL_CG_lang, persistent.LS_PageGo_Home]).toEqual([
    '',
    'ar',
    'HomeAplication',
  ])
  expect(Object.keys(localStorage).every(key => key.startsWith(mirvaleTOKEN))).toBe(true)
})

test('a guest who asks for an account twice is still known as one', async () => {
  document.body.innerHTML = '<button id="create"></button>'
  await Function_GuestCriationNewCompte('create')
  vi.advanceTimersByTime(600)
  await Function_GuestCriationNewCompte('create')
  vi.advanceTimersByTime(400)
  expect([persistent.LS_GUEST_MODE, location.replace.mock.calls]).toEqual(['3', [['/?index']]])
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
