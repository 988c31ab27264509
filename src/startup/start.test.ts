// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'

const location = vi.hoisted(() => ({ replace: vi.fn() }))
vi.stubGlobal('location', { ...window.location, ...location })
const settings = 'y<@@>y<@@>y<@@>y<@@>y<@@>5<@@>y'
/** The user can select neither a language nor a country. The country requires all verifications. */
const response = {
  isPhoneBlocked: false,
  maintenance: 'n',
  latestRelease: {},
  languageChoice: '0,fr',
  placeChoice: '0,0',
  countries: 'Maroc,+212,10@_@LISTVILLEVIDE',
  requiresPosition: true,
  defaultPlace: 'Maroc,1',
  defaultPhoneFormat: '+212,10',
  guest: {},
  servers: '/',
  sockets: '',
  verificationSettings: settings,
}
vi.mock('../core/request/sendRequest', () => ({ sendRequest: vi.fn(async () => response) }))

import { restartToCreateAccount } from '../core/account/guest'
import { accountKeys, installationKeys, userKeys } from '../core/constants'
import { advanceInstallation } from '../core/installSteps'
import { sendRequest } from '../core/request/sendRequest'
import { requireScreenParams } from '../core/screenParams'
import { clearAccountData, clearAllGuestData, clearInstallation, vide_localStorage_LS } from '../core/storage/resets'
import { mirvaleTOKEN, persistent, session } from '../core/storage/stores'
import { md5Hex } from '../core/wire/envelope'
import { setValidScreenNames, toScreenName } from '../core/wire/knownScreens'
import { screenNames } from '../core/wire/screenNames'
import countrySettings from './countrySettings'
import languageAndCountry from './languageAndCountry'
import { checkStartState, openLastScreenOrSignIn, startState } from './start'
import { GoLastPage } from './statusPage'

setValidScreenNames(screenNames)

beforeEach(() => {
  localStorage.clear()
  sessionStorage.clear()
  location.replace.mockClear()
  vi.useFakeTimers()
})

const openedAddress = () => {
  vi.runAllTimers()
  return location.replace.mock.calls[0]?.[0]
}

const install = () => {
  for (const key of [...installationKeys, ...userKeys, ...accountKeys]) persistent[key] = 'vide'
  persistent.installState = 'Fin'
}

test.each<[keyof typeof startState, string, () => void]>([
  ['notInstalled', 'nothing is stored', () => localStorage.clear()],
  ['ready', 'everything is stored', () => {}],
  ['installationUnfinished', 'the installation has begun', () => (persistent.installState = 'Star')],
  ['installationOutdated', 'the app-wide token has changed', () => (persistent.installState = 'ToknV')],
  ['notInstalled', 'the progress is unknown', () => (persistent.installState = 'constructor')],
  ['notInstalled', 'an update deletes the data', () => (persistent.wipeOnStart = true)],
  ['ready', 'an update keeps the data', () => (persistent.wipeOnStart = false)],
  ['notInstalled', 'country and user are missing', () => (persistent.country = persistent.userId = '')],
  ['userDataMissing', 'the user’s picture is missing', () => (persistent.userPicture = '')],
  ['accountDataMissing', 'the account is missing', () => (persistent.accountAccess = '')],
])('the start state is %s if %s', (state, _, change) => {
  install()
  change()
  expect(checkStartState()).toBe(startState[state])
})

test('checks only once per launch or reset whether the app’s data is complete', () => {
  install()
  checkStartState()
  persistent.country = ''
  expect(checkStartState()).toBe(startState.ready)
  session.isInstallationChecked = false
  expect(checkStartState()).toBe(startState.notInstalled)
  clearInstallation()
  expect([checkStartState(), session.isInstallationChecked]).toEqual([startState.notInstalled, true])
})

test.each([
  ['/?index', '', '', ''],
  ['/?Home', '', 'Home', ''],
  ['/?HomeAplication', '', 'Home.html', 'HomeAplication'],
  ['/?Compte_User', '', 'Compte_User', 'HomeAplication'],
  ['/?Install_Mail', 'Install_Mail.html', 'Home', 'HomeAplication'],
  ['/?index', 'javascript:alert(1)', '//elsewhere', ''],
])('opens %s with the install screen "%s", last screen "%s" and home screen "%s"', (address, install, page, home) => {
  persistent.installScreen = install
  persistent.startScreen = page
  persistent.shellScreen = home
  GoLastPage()
  expect(openedAddress()).toBe(address)
})

test.each([
  ['PAGE_user<@@>7', true],
  ['PAGE_user<@>7<@>y', true],
  ['PAGE_user', true],
  ['PAGE_users<@@>7', false],
  ['', false],
])('accepts the screen parameters "%s" where PAGE_user is required: %s', (value, isAccepted) => {
  session.screenParams = value
  const sendAway = vi.fn()
  expect(requireScreenParams(['PAGE_user'], sendAway)('index')).toBe(isAccepted)
  expect([session.screenParams, sendAway.mock.calls.length]).toEqual(isAccepted ? [value, 0] : ['', 1])
})

test('opens the list of accounts if there is no session', () => {
  persistent.accountAccess = '4<_>admin'
  openLastScreenOrSignIn()
  expect([openedAddress(), persistent.accountAccess]).toEqual(['/?Compte_UserLogin', ''])
  location.replace.mockClear()
  session.sessionToken = 's'
  persistent.startScreen = ''
  openLastScreenOrSignIn()
  expect([openedAddress(), persistent.startScreen]).toEqual(['/?Home', 'Home'])
})

test.each<[string, string, Partial<Record<string, string>>, string]>([
  ['Compte_User', 'there are no verification settings', { settings: 'vide' }, ''],
  ['Compte_User', 'the user is a guest', { guest: '2' }, ''],
  ['Compte_User', 'the country offers no verification', { settings: 'n<@@>y<@@>n<@@>y<@@>n<@@>5<@@>n' }, ''],
  ['Install_Telephonne', 'the country offers all verifications', {}, '2'],
  ['Install_Mail', 'the country stands for all others', { country: 'TousPays' }, '3'],
  ['Install_QR', 'the third step is next', { step: '3' }, '4'],
  ['Install_GPS', 'the last step is next', { step: '4' }, '5'],
  ['Compte_User', 'the position of the last step is known', { step: '4', position: '1,2' }, '4'],
  ['Compte_User', 'no step is left', { step: '5' }, '5'],
])('the installation continues with %s if %s', (screen, _, state, count) => {
  persistent.verificationSettings = state.settings ?? settings
  persistent.guestMode = state.guest ?? ''
  persistent.country = `${state.country ?? 'Maroc'},+212,10,0600000000`
  persistent.nextVerification = state.step ?? ''
  persistent.position = state.position ?? ''
  expect(advanceInstallation()).toBe(screen)
  expect(persistent.verificationSettings).not.toBe('vide')
  expect(persistent.nextVerification).toBe(count)
  expect(persistent.installState).toBe(screen === 'Compte_User' ? 'Fin' : '')
  expect(persistent.installScreen).toBe(screen === 'Compte_User' ? '' : screen)
})

test.each<[string, { position?: string; last?: string; stored?: string }, string[]]>([
  ['none if they are complete', { position: '1,2' }, ['Compte_User', '7']],
  ['the location if it is missing', {}, ['Install_GPS', '7']],
  ['all if the settings have changed', { last: '' }, ['Install_Telephonne', '']],
  ['all at the first installation', { stored: '' }, ['Install_Telephonne', '7']],
])('a repeated installation asks for these verifications: %s', async (_, phone, [screen, user]) => {
  const { position = '', last = md5Hex(settings), stored = settings } = phone
  Object.assign(persistent, { userId: '7', accountSummary: '7', position })
  Object.assign(persistent, { verificationSettings: stored, lastVerificationHash: last })
  void countrySettings.load?.()
  await vi.advanceTimersByTimeAsync(100)
  expect([openedAddress(), persistent.userId, persistent.accountSummary]).toEqual([`/?${screen}`, user, user])
  expect(persistent.verificationSettings).toBe(settings)
})

test('stores the default language and place if the user can select nothing, but keeps what they have selected', async () => {
  persistent.position = '1,2'
  void languageAndCountry.load?.()
  await vi.advanceTimersByTimeAsync(0)
  const { language, country, city, cityName, district } = persistent
  expect([language, country, city, cityName, district]).toEqual(['fr', 'Maroc,+212,10', '1', '1', 'TousRegion'])

  persistent.countryOffer = persistent.countryOfferPending
  Object.assign(persistent, { district: '', position: '1,2' })
  void languageAndCountry.load?.()
  await vi.advanceTimersByTimeAsync(0)
  expect([persistent.country, persistent.district]).toEqual(['Maroc,+212,10', ''])
})

test('stores a fixed language only when the user continues, because the screen’s texts are still in another one', async () => {
  vi.mocked(sendRequest).mockResolvedValueOnce({ ...response, code: '', languageChoice: '0,ar', placeChoice: '1,0' })
  persistent.position = '1,2'
  await languageAndCountry.load?.()
  expect(persistent.language).toBe('')
})

test('a reset clears the user’s data, but keeps the language', () => {
  persistent.language = 'ar'
  persistent.shellScreen = 'HomeAplication'
  persistent.cart = 'x'
  persistent.notifications = true
  session.contentScreen = 'HomeAplication_plus'
  clearAccountData()
  expect([persistent.cart, session.contentScreen, persistent.isAdvertisementOpen]).toEqual(['', '', false])
  expect(persistent.notifications, 'after leaving an account').toBe(true)
  persistent.theme = 'black'
  clearAllGuestData()
  expect(persistent.email).toBe('')
  expect([persistent.theme, persistent.language, persistent.shellScreen]).toEqual(['', 'ar', 'HomeAplication'])
  expect(Object.keys(localStorage).every(key => key.startsWith(mirvaleTOKEN))).toBe(true)
})

test('clears the codes that verify the phone and the e-mail address with the install steps, not with the installed data', () => {
  Object.assign(persistent, { country: 'Maroc', phoneCode: 'x' })
  vide_localStorage_LS()
  expect([persistent.country, persistent.phoneCode]).toEqual(['', 'x'])
  clearInstallation()
  expect(persistent.phoneCode).toBe('')
})

test('restarts the app to create a guest’s own account even if the guest taps the button twice', async () => {
  await restartToCreateAccount()
  vi.advanceTimersByTime(600)
  await restartToCreateAccount()
  vi.advanceTimersByTime(400)
  expect([persistent.guestMode, location.replace.mock.calls]).toEqual(['3', [['/?index']]])
})

test('accepts only the names of existing screens, with or without “.html”', () => {
  expect([toScreenName('Home.html'), toScreenName('Home'), toScreenName('toString'), toScreenName('')]).toEqual([
    'Home',
    'Home',
    undefined,
    undefined,
  ])
  expect(new Set(screenNames).size).toBe(screenNames.length)
})
