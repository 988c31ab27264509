// The installation: language and country, verification of phone number, e-mail and position, and guests.
import type { Page } from '@playwright/test'
import { guestId } from '../server/people'
import { encrypt } from '../src/core/wire/envelope'
import {
  consent,
  expect,
  expectScreen,
  installedStorage,
  open,
  readStorage,
  restart,
  seedStorage,
  signIn,
  test,
} from './app'
import { countRequests } from './servers'

/** Opens a step of the installation on a phone that has stored these values. */
const openStep = async (page: Page, step: string, values: Parameters<typeof seedStorage>[1] = {}) => {
  await page.clock.install()
  await seedStorage(page, { LS_PageGoINSTALL: step, LSL_CG_lang: 'en', ...values })
  await open(page, step)
}

const expectHeading = (page: Page, name: string) =>
  expect(page.getByRole('heading', { name, exact: true })).toBeVisible()

const chooseCountry = async (page: Page, country: string) => {
  await page.getByRole('button', { name: 'Your Account' }).click()
  await page.getByLabel('Please select a country').selectOption(country)
}

const acceptTerms = async (page: Page) => {
  await consent(page)
  await page.getByRole('button', { name: 'Click to Accept' }).click()
}

const typeCode = (page: Page, code = '') => page.getByLabel('Verification code').pressSequentially(code)

test('verifies the phone number, e-mail address, QR code and location if the country requires verification', async ({
  page,
  context,
  platform,
}) => {
  const { codes, qrCodes } = platform.world.installation
  await context.grantPermissions(['geolocation'])
  await context.setGeolocation({ latitude: 36.8, longitude: 10.25 })
  await page.clock.install()
  await page.goto('/')
  await page.getByRole('radio', { name: 'English' }).click()
  await expectHeading(page, 'Language & Country')
  await chooseCountry(page, 'Tunisie')
  await page.getByLabel('City').selectOption('Sfax')
  await page.getByLabel('ward or district').fill('Sakiet')
  await acceptTerms(page)

  await expectHeading(page, 'Telephone')
  await page.getByLabel('Please enter your phone number').pressSequentially('21 234 567 89')
  await page.getByRole('button', { name: 'Confirm' }).click()
  await expectHeading(page, 'Verification code')
  expect(await readStorage(page, 'Temp_ActivationTelephonne_CodSms')).not.toContain(codes['21234567'])

  await page.goto('/')
  await expect(page.getByText('21234567')).toBeVisible()
  await typeCode(page, codes['21234567'])

  await expectHeading(page, 'Email')
  await page.getByLabel('Please enter your E-Mail').fill('Salma@exemple.com')
  await page.getByRole('button', { name: 'Confirm' }).click()
  await expectHeading(page, 'Verification code')
  await typeCode(page, codes['Salma@exemple.com'])

  await expect(page.getByRole('img', { name: 'QR' })).toBeVisible()
  for (const code of qrCodes) code.active = true
  await page.clock.fastForward(10_000)

  await page.getByRole('button', { name: 'Select Location' }).click()
  await expectScreen(page, 'Compte_User')
  expect(
    await readStorage(
      page,
      'LS_install_StarFin',
      'LS_country',
      'LS_citytxt',
      'LS_region',
      'LS_ActivationTelephonne_NumeroPhonne',
      'LS_ActivationTelephonne_StatePhonne',
      'LS_ActivationMail_Mail',
      'LS_ActivationMail_StateMail',
      'LS_ActivationGPS_position',
    ),
  ).toEqual([
    'Fin',
    'Tunisie,+216,8,20123456',
    'Sfax',
    'Sakiet',
    '21234567',
    'ON',
    'Salma@exemple.com',
    'ON',
    '36.8,10.25',
  ])
})

test('finishes the first-run setup after the country selection if the country requires no verification', async ({
  page,
  platform,
}) => {
  // The first response is cut off before the field that says whether the phone is banned.
  const ajx = encrypt(platform.release.Divor_CodInstallID, 'on<@>n@_@0')
  const incompleteResponse = { ajx, ajxER: 'vide', TVG: platform.world.token }
  platform.state.trouble = () => (platform.log.length > 1 ? undefined : incompleteResponse)
  await openStep(page, 'Install__ApiInfoBaze')
  await chooseCountry(page, 'Tunisie')
  await expect(page.getByLabel('City')).toContainText('Sfax')
  await page.getByLabel('Please select a country').selectOption('Maroc')
  await expect(page.getByLabel('City')).not.toContainText('Sfax')

  await page.getByRole('checkbox', { name: 'Privacy Policy' }).check()
  await page.clock.fastForward(500)
  await expect(page.getByRole('button', { name: 'Click to Accept' })).toBeHidden()
  await acceptTerms(page)
  await expectScreen(page, 'Compte_User')
  const [city, cities] = await readStorage(page, 'LS_city', 'LS_Listcity')
  expect(cities?.split('@__@')[0]).toBe(`${city},Casablanca`)

  await openStep(page, 'Install__ApiInfoBaze', { LS_install_StarFin: 'ToknV' })
  await expectScreen(page, 'Compte_User')
})

test('asks for the country again if the servers offer other countries, but not if they offer other languages', async ({
  page,
  platform,
}) => {
  const [open, strict] = platform.world.countries
  strict!.verification = open!.verification
  const readLanguageAndPlace = () => readStorage(page, 'LSL_CG_lang', 'LS_country', 'LS_citytxt', 'LS_region')
  const sfax = ['en', 'Tunisie,+216,8,20123456', 'Sfax', 'Sakiet']
  const choosePlace = async () => {
    await chooseCountry(page, 'Tunisie')
    await page.getByLabel('City').selectOption('Sfax')
    await page.getByLabel('ward or district').fill('Sakiet')
    await acceptTerms(page)
    await expectScreen(page, 'Compte_User')
  }
  await openStep(page, 'Install__ApiInfoBaze')
  await choosePlace()
  expect(await readLanguageAndPlace()).toEqual(sfax)

  await openStep(page, 'Install__ApiInfoBaze', { DATALS__ApiInfoBaze_lang: 'older' })
  await page.getByRole('radio', { name: 'Français' }).click()
  await expectHeading(page, 'Langue et pays')
  await page.getByRole('radio', { name: 'English' }).click()
  await expectHeading(page, 'Language & Country')
  await page.getByRole('button', { name: 'Your Account' }).click()
  await acceptTerms(page)
  await expectScreen(page, 'Compte_User')
  expect(await readLanguageAndPlace()).toEqual(sfax)

  await openStep(page, 'Install__ApiInfoBaze', { DATALS__ApiInfoBaze_pay: 'older' })
  await choosePlace()
  expect(await readLanguageAndPlace()).toEqual(sfax)
})

test('lets a guest use the app without accepting the terms', async ({ page, platform }) => {
  const guest = platform.world.users.find(({ id }) => id === guestId)
  if (guest) guest.pin = '736451'
  // This test ends when the app opens the list of users.
  await page.route('/?Compte_User', route => route.fulfill({ body: '' }))
  await openStep(page, 'Install__ApiInfoBaze', { LS_CompteUser_ID: '1' })
  await page.getByRole('button', { name: 'Visitor / Guest' }).click()
  await page.waitForURL('/?Compte_User')
  expect(await readStorage(page, 'LS_GUEST_MODE', 'LS_country', 'LS_Listcity', 'LS_GUEST', 'LS_CompteUser_ID')).toEqual(
    [
      '2',
      'Maroc',
      expect.stringContaining('Rabat'),
      expect.stringMatching(/^1@_@n@_@Maroc,.*,1,y$/),
      expect.not.stringMatching('^1$'),
    ],
  )
})

test('signs a guest in at once, even if somebody else was still signed in on the phone', async ({ page, platform }) => {
  await signIn(page, platform, { language: 'en', more: { LS_InfoCodeActivation: '' } })
  await seedStorage(page, { LS_install_StarFin: 'ToknV', LS_PageGoINSTALL: '' })
  await restart(page)
  await page.getByRole('button', { name: 'Visitor / Guest' }).click()
  await expectScreen(page, 'HomeAplication')
  // With the change token of the last user, the app would sign the guest out, and then in again.
  expect(countRequests(platform, 'CompteUser_Login')).toBe(1)
})

test('offers guest access again after a guest’s sign-in is refused, and asks for the guest account’s new PIN', async ({
  page,
  platform,
}) => {
  const guest = platform.world.users.find(({ id }) => id === guestId)!
  await page.clock.install()
  await signIn(page, platform, { guest: true, language: 'en' })
  platform.world.deviceUsers.devicesWithPin = {}
  guest.pin = '736451'
  await restart(page)
  await expect(page.getByRole('alert')).toBeVisible()
  await page.clock.fastForward(7000)
  await page.getByRole('button', { name: 'Visitor / Guest' }).click()
  await page.getByRole('button', { name: 'locked with a PIN' }).click()
  await page.getByLabel('Enter your account code').pressSequentially(guest.pin)
  await expectScreen(page, 'HomeAplication')
})

test('doesn’t offer guest access again to a guest who wants to create an account', async ({ page }) => {
  await openStep(page, 'Install__ApiInfoBaze', { LS_GUEST_MODE: '3', DATALS__ApiInfoBaze_pay: '' })
  await page.getByLabel('Please select a country').selectOption('Tunisie')
  await page.getByLabel('ward or district').fill('Sakiet')
  await page.reload()
  await expect(page.getByLabel('ward or district')).toHaveValue('Sakiet')
  await restart(page)
  await expect(page.getByLabel('Please select a country')).toBeVisible()
  await expect(page.getByText('Visitor / Guest')).toBeHidden()

  await openStep(page, 'Install_Telephonne_CodeVerification')
  await page.getByRole('button', { name: 'Cancel' }).click()
  await page.clock.runFor(1000)
  await expect(page.getByLabel('Please select a country')).toBeVisible()
})

test('keeps users signed in after they have verified themselves, until the requirements change', async ({
  page,
  platform,
}) => {
  const { verification } = platform.world.countries[0]!
  verification.requestsPhone = true
  await signIn(page, platform, { language: 'en', more: { LS_InfoCodeActivation: '' } })
  const repeatInstallation = async () => {
    await seedStorage(page, { LS_install_StarFin: 'ToknV', LS_PageGoINSTALL: '' })
    await restart(page)
  }
  await repeatInstallation()
  await chooseCountry(page, 'Maroc')
  await acceptTerms(page)
  await page.getByLabel('Please enter your phone number').fill('0612345678')
  await page.getByRole('button', { name: 'Confirm' }).click()
  await expectScreen(page, 'HomeAplication')

  await repeatInstallation()
  await expectScreen(page, 'HomeAplication')

  verification.requestsMail = true
  await repeatInstallation()
  await expectHeading(page, 'Email')
  expect(await readStorage(page, 'LS_CompteUser_ID')).toEqual([''])
})

test('asks for the phone number again if the user selects another country with the same requirements', async ({
  page,
  platform,
}) => {
  const [open, strict] = platform.world.countries
  open!.verification.requestsPhone = true
  strict!.verification = open!.verification
  await openStep(page, 'Install__ApiInfoBaze')
  for (const [country, number] of [
    ['Maroc', '0612345678'],
    ['Tunisie', '20123456'],
  ] as const) {
    await chooseCountry(page, country)
    await acceptTerms(page)
    await page.getByLabel('Please enter your phone number').fill(number)
    await page.getByRole('button', { name: 'Confirm' }).click()
    await expectScreen(page, 'Compte_User')
    await openStep(page, 'Install__ApiInfoBaze', { DATALS__ApiInfoBaze_pay: 'older' })
  }
})

test('stores a phone number as unverified if the country requires no verification code', async ({ page, platform }) => {
  await openStep(page, 'Install_Telephonne', {
    ...installedStorage('en'),
    LS_install_StarFin: 'Star',
    LS_country: 'Tunisie,+216,8,20123456',
    LS_InfoCodeActivation: 'y<@@>n<@@>n<@@>n<@@>n<@@>5<@@>n',
    LS_InfoCodeActivation_ETPcount: '2',
    LS_ActivationTelephonne_NumeroPhonne: '20111111',
    LS_ActivationTelephonne_StatePhonne: 'ON',
    Temp___LS_CompteUser_TokenVariableGENERAL: platform.world.token,
  })
  await page.getByLabel('Please enter your phone number').pressSequentially('20123456')
  await page.getByRole('button', { name: 'Confirm' }).click()
  await expectScreen(page, 'Compte_User')
  expect(
    await readStorage(page, 'LS_ActivationTelephonne_NumeroPhonne', 'LS_ActivationTelephonne_StatePhonne'),
  ).toEqual(['20123456', 'OFF'])
})

test('explains why a phone number or a verification code was rejected', async ({ page, platform }) => {
  const { blockEnds, codes } = platform.world.installation
  await openStep(page, 'Install_AcceptedReglement', {
    LS_country: 'Tunisie,+216,8,20123456',
    Temp___LS_CompteUser_TokenVariableGENERAL: platform.world.token,
  })
  const enterNumber = async (number: string) => {
    await page.getByLabel('Please enter your phone number').fill(number)
    await page.getByRole('button', { name: 'Confirm' }).click()
  }
  // Only the last tap counts, which is on “Edit”.
  await page.getByLabel('Please enter your phone number').fill('20123456')
  await page.getByRole('button', { name: 'Confirm' }).evaluate((confirm: HTMLElement) => {
    confirm.click()
    ;(confirm.nextElementSibling as HTMLElement).click()
  })
  for (const [number, until, ...reasons] of [
    ['20000001', '', 'This number is blacklisted'],
    ['20000002', '18:30', 'This number is temporarily blocked', 'available after', '18:30'],
  ] as const) {
    blockEnds[number] = until
    await enterNumber(number)
    for (const reason of reasons) await expect(page.getByRole('alert')).toContainText(reason)
    await page.clock.fastForward(5000)
  }

  // The format of numbers in the phone's contacts.
  await enterNumber('+216 20 123 456')
  await expectHeading(page, 'Verification code')
  const code = codes['20123456'] ?? ''
  await typeCode(page, code === '0000' ? '0001' : '0000')
  await expect(page.getByRole('alert')).toHaveText('Error, The code is incorrect')
  await page.clock.fastForward(2000)

  const resend = page.getByRole('button', { name: 'Resend SMS' })
  await expect(page.getByText('Resend SMS')).toBeVisible()
  await expect(resend).toBeHidden()
  await page.clock.runFor(31_000)
  await Promise.all([page.waitForEvent('load'), resend.click()])
  expect(await readStorage(page, 'Temp_ActivationTelephonne_TimeSendSms')).toEqual(['60'])

  await page.getByRole('button', { name: '20123456' }).click()
  await page.clock.runFor(1500)
  await expect(page.getByLabel('Please enter your phone number')).toHaveValue('')

  await enterNumber('20123456')
  await expectHeading(page, 'Verification code')
  await page.clock.pauseAt((await page.evaluate(() => Date.now())) + 1000)
  delete codes['20123456']
  // The user reads the code in another app. Timers of this app don't run meanwhile.
  await page.clock.fastForward(31_000)
  await resend.click()
  await expect(page.getByRole('alert')).toContainText('Error modifying database')
  await page.clock.runFor(2000)
  await expect(page.getByRole('alert')).toBeHidden()
  await page.getByRole('button', { name: 'Cancel' }).click()
  await page.clock.runFor(999)
  await expect(page.getByRole('button', { name: '20123456' })).toBeVisible()
  await page.clock.resume()
  await expectHeading(page, 'Language & Country')
})

test('restarts the app after 200 minutes without a location during the first-run setup, but not afterwards', async ({
  page,
  platform,
}) => {
  const waitTooLong = async () => {
    await page.getByRole('button', { name: 'Select Location' }).waitFor()
    await page.clock.runFor(200 * 60_000 + 4000)
  }
  await openStep(page, 'Install_GPS')
  await waitTooLong()
  await expectHeading(page, 'Language & Country')
  await signIn(page, platform, { language: 'en' })
  await open(page, 'Compte_AutoLoginGPS')
  await waitTooLong()
  await expectScreen(page, 'Compte_AutoLoginGPS')
  expect(await readStorage(page, 'LS_CompteUser_ID')).toEqual(['1'])
})

test('lets the user try again if the phone can’t determine its location', async ({ page, platform }) => {
  platform.world.installation.positionFirst = true
  // The location service fails until it is switched on. It then answers when the test calls `found`.
  await page.addInitScript(() => {
    navigator.geolocation.getCurrentPosition = (found, failed) => {
      if (sessionStorage.isLocationOn) Object.assign(window, { found })
      else failed?.({ code: 2 } as GeolocationPositionError)
    }
  })
  await openStep(page, 'Install__ApiInfoBaze')
  await page.getByRole('button', { name: 'Select Location' }).click()
  const tryAgain = page.getByRole('button', { name: 'Try again' })
  await expect(tryAgain).toBeVisible()
  await page.evaluate(() => sessionStorage.setItem('isLocationOn', 'y'))
  await tryAgain.click()
  await expect(tryAgain).toBeHidden()
  await page.clock.runFor(16_000)
  await expect(tryAgain).toBeVisible()
  // The phone may still find its position.
  await page.evaluate(() =>
    (window as unknown as { found: (reading: object) => void }).found({ coords: { latitude: 33.5, longitude: -7.6 } }),
  )
  await expectHeading(page, 'Language & Country')
  expect(await readStorage(page, 'Temp_PageGoINSTALL_Goback')).toEqual([''])
})

test('asks for the location for each request of the first screen, and again if the selected country requires it', async ({
  page,
  context,
  platform,
}) => {
  platform.world.installation.positionFirst = true
  platform.world.countries[0]!.verification.requestsPosition = true
  await context.grantPermissions(['geolocation'])
  await context.setGeolocation({ latitude: 33.5, longitude: -7.6 })
  await openStep(page, 'Install__ApiInfoBaze')
  await page.getByRole('button', { name: 'Select Location' }).click()
  await expectHeading(page, 'Language & Country')
  await page.getByRole('radio', { name: 'Français' }).click()
  await page.getByRole('button', { name: 'Localiser' }).click()
  await page.getByRole('radio', { name: 'English' }).click()
  await page.getByRole('button', { name: 'Select Location' }).click()
  await chooseCountry(page, 'Maroc')
  await acceptTerms(page)
  await expectScreen(page, 'Install_GPS')
})
