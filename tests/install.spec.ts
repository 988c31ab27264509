// A new phone, from its first screen to the people who use it.
import type { Page } from '@playwright/test'
import { encrypted_replace_b64 } from '../src/core/wire/envelope'
import { consent, expect, expectScreen, installedStorage, open, readStorage, seedStorage, signIn, test } from './app'

/** Opens an install screen on a phone that keeps these values. */
const openStep = async (page: Page, step: string, values: Parameters<typeof seedStorage>[1] = {}) => {
  await page.clock.install()
  await seedStorage(page, { LS_PageGoINSTALL: step, LSL_CG_lang: 'en', ...values })
  await open(page, step)
}

const heading = (page: Page, name: string) => expect(page.getByRole('heading', { name, exact: true })).toBeVisible()

const chooseCountry = async (page: Page, country: string) => {
  await page.getByRole('button', { name: 'Your Account' }).click()
  await page.getByLabel('Please select a country').selectOption(country)
}

const accept = async (page: Page) => {
  await consent(page)
  await page.getByRole('button', { name: 'Click to Accept' }).click()
}

const typeCode = (page: Page, code = '') => page.getByLabel('Verification code').pressSequentially(code)

test('a strict country wants to know the person and the phone, and a restart goes on where it was', async ({
  page,
  context,
  platform,
}) => {
  const { codes, qr } = platform.world.startup
  await context.grantPermissions(['geolocation'])
  await context.setGeolocation({ latitude: 36.8, longitude: 10.25 })
  await page.clock.install()
  await page.goto('/')
  await page.getByRole('radio', { name: 'English' }).click()
  await heading(page, 'Language & Country')
  await chooseCountry(page, 'Tunisie')
  await page.getByLabel('City').selectOption('Sfax')
  await page.getByLabel('ward or district').fill('Sakiet')
  await accept(page)

  await heading(page, 'Telephone')
  await page.getByLabel('Please enter your phone number').pressSequentially('21 234 567 89')
  await page.getByRole('button', { name: 'Confirm' }).click()
  await heading(page, 'Verification code')
  expect(await readStorage(page, 'Temp_ActivationTelephonne_CodSms')).not.toContain(codes['21234567'])

  await page.goto('/')
  await expect(page.getByText('21234567')).toBeVisible()
  await typeCode(page, codes['21234567'])

  await heading(page, 'Email')
  await page.getByLabel('Please enter your E-Mail').fill('Salma@exemple.com')
  await page.getByRole('button', { name: 'Confirm' }).click()
  await heading(page, 'Verification code')
  await typeCode(page, codes['Salma@exemple.com'])

  await expect(page.getByRole('img', { name: 'QR' })).toBeVisible()
  for (const shown of qr) shown.active = true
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

test('an open country is chosen in a few taps, and not asked for again', async ({ page, platform }) => {
  // The first answer breaks off before it says whether the phone is banned.
  const ajx = encrypted_replace_b64(platform.release.Divor_CodInstallID, 'on<@>n@_@0')
  const broken = { ajx, ajxER: 'vide', TVG: platform.world.token }
  platform.state.trouble = () => (platform.log.length > 1 ? undefined : broken)
  await openStep(page, 'Install__ApiInfoBaze')
  await chooseCountry(page, 'Tunisie')
  await expect(page.getByLabel('City')).toContainText('Sfax')
  await page.getByLabel('Please select a country').selectOption('Maroc')
  await expect(page.getByLabel('City')).not.toContainText('Sfax')
  await expect(page.getByLabel('City')).toHaveAccessibleDescription(/can’t be changed later/)

  await page.getByRole('checkbox', { name: 'Privacy Policy' }).check()
  await page.clock.fastForward(500)
  await expect(page.getByRole('button', { name: 'Click to Accept' })).toBeHidden()
  await accept(page)
  await expectScreen(page, 'Compte_User')
  const [city, cities] = await readStorage(page, 'LS_city', 'LS_Listcity')
  expect(cities?.split('@__@')[0]).toBe(`${city},Casablanca`)

  await openStep(page, 'Install__ApiInfoBaze', { LS_install_StarFin: 'ToknV' })
  await expectScreen(page, 'Compte_User')
})

test('a phone on which an older release left another country’s cities gets its own', async ({ page, platform }) => {
  await signIn(page, platform, { more: { LS_Listcity: '11,Tunis@__@12,Sfax', citiesOf: '' } })
  await open(page, 'HomeAplication')
  const morocco = ['Maroc', installedStorage().LS_Listcity]
  await expect.poll(() => readStorage(page, 'citiesOf', 'LS_Listcity')).toEqual(morocco)
})

test('when the servers offer something new, a person keeps what they are not asked for again', async ({
  page,
  platform,
}) => {
  const [open, strict] = platform.world.startup.countries
  strict!.verification = open!.verification
  const place = () => readStorage(page, 'LSL_CG_lang', 'LS_country', 'LS_citytxt', 'LS_region')
  const sfax = ['en', 'Tunisie,+216,8,20123456', 'Sfax', 'Sakiet']
  const choosePlace = async () => {
    await chooseCountry(page, 'Tunisie')
    await page.getByLabel('City').selectOption('Sfax')
    await page.getByLabel('ward or district').fill('Sakiet')
    await accept(page)
    await expectScreen(page, 'Compte_User')
  }
  await openStep(page, 'Install__ApiInfoBaze')
  await choosePlace()
  expect(await place()).toEqual(sfax)

  await openStep(page, 'Install__ApiInfoBaze', { DATALS__ApiInfoBaze_lang: 'older' })
  await expect(page.getByRole('radio', { name: 'Français' })).toBeVisible()
  await page.getByRole('button', { name: 'Your Account' }).click()
  await accept(page)
  await expectScreen(page, 'Compte_User')
  expect(await place()).toEqual(sfax)

  await openStep(page, 'Install__ApiInfoBaze', { DATALS__ApiInfoBaze_pay: 'older' })
  await choosePlace()
  expect(await place()).toEqual(sfax)
})

test('a guest looks around without accepting anything; a former guest is offered an account only', async ({
  page,
  platform,
}) => {
  const guest = platform.world.users.find(({ id }) => id === platform.world.startup.guest.user)
  if (guest) guest.pin = '736451'
  // What follows the installation is another screen's matter.
  await page.route('/?Compte_User', route => route.fulfill({ body: '' }))
  await openStep(page, 'Install__ApiInfoBaze', { LS_CompteUser_ID: '1' })
  await page.getByRole('button', { name: 'Your Account' }).click()
  await page.getByRole('button', { name: 'Cancel' }).click()
  await page.getByRole('button', { name: 'Your Account' }).click()
  await page.keyboard.press('Escape')
  const account = await page.getByRole('button', { name: 'Your Account' }).elementHandle()
  await page.getByRole('button', { name: 'Visitor / Guest' }).evaluate((visit: HTMLElement, account) => {
    visit.click()
    // A hurried finger changes nothing any more.
    ;(account as HTMLElement).click()
  }, account)
  await page.waitForURL('/?Compte_User')
  expect(await readStorage(page, 'LS_GUEST_MODE', 'LS_country', 'LS_Listcity', 'LS_GUEST', 'LS_CompteUser_ID')).toEqual(
    [
      '2',
      'Maroc,+212,10,0612345678',
      expect.stringContaining('Rabat'),
      expect.stringMatching(/^1@_@y@_@Maroc,.*,1,y$/),
      expect.not.stringMatching('^1$'),
    ],
  )

  await openStep(page, 'Install__ApiInfoBaze', { LS_GUEST_MODE: '3', DATALS__ApiInfoBaze_pay: '' })
  await expect(page.getByLabel('Please select a country')).toBeVisible()
  await expect(page.getByText('Visitor / Guest')).toBeHidden()
})

test('a new number that needs no code is not proved by the one before', async ({ page, platform }) => {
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
  await page.getByLabel('Please enter your phone number').fill('20123456')
  await page.getByRole('button', { name: 'Confirm' }).click()
  await expectScreen(page, 'Compte_User')
  expect(
    await readStorage(page, 'LS_ActivationTelephonne_NumeroPhonne', 'LS_ActivationTelephonne_StatePhonne'),
  ).toEqual(['20123456', 'OFF'])
})

test('a refused number or code says why, and the person tries again', async ({ page, platform }) => {
  const { refused, codes } = platform.world.startup
  await openStep(page, 'Install_AcceptedReglement', {
    LS_country: 'Tunisie,+216,8,20123456',
    Temp___LS_CompteUser_TokenVariableGENERAL: platform.world.token,
  })
  const enter = async (number: string) => {
    await page.getByLabel('Please enter your phone number').fill(number)
    await page.getByRole('button', { name: 'Confirm' }).click()
  }
  for (const [number, until, ...reasons] of [
    ['20000001', '', 'This number is blacklisted'],
    ['20000002', '18:30', 'This number is temporarily blocked', 'available after', '18:30'],
  ] as const) {
    refused[number] = until
    await enter(number)
    for (const reason of reasons) await expect(page.getByRole('alert')).toContainText(reason)
    await page.clock.fastForward(5000)
  }

  await page.getByLabel('Please enter your phone number').fill('+33 6 12 34 56 78')
  await expect(page.getByText('a phone number from this country')).toBeVisible()

  // As a contact gives it.
  await enter('+216 20 123 456')
  await heading(page, 'Verification code')
  const code = codes['20123456'] ?? ''
  await typeCode(page, code === '0000' ? '0001' : '0000')
  await expect(page.getByRole('alert')).toHaveText('Error, The code is incorrect')
  await page.clock.fastForward(2000)
  await expect(page.getByLabel('Verification code')).toBeFocused()

  const resend = page.getByRole('button', { name: 'Resend SMS' })
  await expect(page.getByText('Resend SMS')).toBeVisible()
  await expect(resend).toBeHidden()
  await page.clock.runFor(31_000)
  await Promise.all([page.waitForEvent('load'), resend.click()])
  expect(await readStorage(page, 'Temp_ActivationTelephonne_TimeSendSms')).toEqual(['60'])

  await page.getByRole('button', { name: '20123456' }).click()
  await page.clock.runFor(1500)
  await expect(page.getByLabel('Please enter your phone number')).toHaveValue('')

  await enter('20123456')
  await heading(page, 'Verification code')
  await page.clock.pauseAt((await page.evaluate(() => Date.now())) + 1000)
  delete codes['20123456']
  // The person looks for the code in another app, and the phone lets nothing of this one run.
  await page.clock.fastForward(31_000)
  await resend.click()
  await expect(page.getByRole('alert')).toContainText('Error modifying database')
  await page.clock.runFor(2000)
  await expect(page.getByRole('alert')).toBeHidden()
  await page.getByRole('button', { name: 'Cancel' }).click()
  await page.clock.runFor(999)
  await expect(page.getByRole('button', { name: '20123456' })).toBeVisible()
  await page.clock.resume()
  await heading(page, 'Language & Country')
})

test('whoever chose the wrong country begins anew from every step', async ({ page }) => {
  for (const step of ['Install_Telephonne', 'Install_Mail', 'Install_QR', 'Install_GPS']) {
    await openStep(page, step)
    await page.getByRole('button', { name: 'Cancel' }).click()
    await page.clock.runFor(1000)
    await heading(page, 'Language & Country')
  }
})

test('an installation that nobody finishes is forgotten, and nobody else’s phone is', async ({ page, platform }) => {
  const wait = async () => {
    await page.getByRole('button', { name: 'Select Location' }).waitFor()
    await page.clock.runFor(200 * 60_000 + 4000)
  }
  await openStep(page, 'Install_GPS')
  await wait()
  await heading(page, 'Language & Country')
  await signIn(page, platform, { language: 'en' })
  await open(page, 'Compte_AutoLoginGPS')
  await wait()
  await expect(page.getByRole('button', { name: 'Logout' })).toBeVisible()
  expect(await readStorage(page, 'LS_CompteUser_ID')).toEqual(['1'])
})

test('a phone that does not know where it is asks again, then goes back to who wanted to know', async ({
  page,
  platform,
}) => {
  platform.world.startup.positionFirst = true
  await page.addInitScript(() => {
    navigator.geolocation.getCurrentPosition = (found, failed, { timeout } = {}) => {
      Object.assign(window, { found, failed })
      setTimeout(() => failed?.({ code: 3 } as GeolocationPositionError), timeout)
    }
  })
  await openStep(page, 'Install__ApiInfoBaze')
  const select = page.getByRole('button', { name: 'Select Location' })
  await select.click()
  /** What the phone answers once the app has asked. */
  const fail = (code: number) =>
    page.waitForFunction(code => {
      const { failed } = window as unknown as { failed?: (reason: object) => void }
      failed?.({ code })
      return failed !== undefined
    }, code)
  await fail(2)
  await expect(select).toBeHidden()
  await page.clock.fastForward(5000)
  await select.click()
  // Whoever doesn't allow it is told what to do, for as long as they need.
  await fail(1)
  await page.clock.runFor(20_000)
  await expect(page.getByRole('alert')).toContainText('Allow it in your phone’s settings')
  const again = page.getByRole('button', { name: 'Try again' })
  await again.click()
  await expect(page.getByRole('alert')).toBeHidden()
  await page.clock.runFor(16_000)
  await expect(again).toBeVisible()
  await page.evaluate(() =>
    (window as unknown as { found: (reading: object) => void }).found({ coords: { latitude: 33.5, longitude: -7.6 } }),
  )
  await heading(page, 'Language & Country')
  expect(await readStorage(page, 'LS_ActivationGPS_position', 'Temp_PageGoINSTALL_Goback')).toEqual(['', ''])

  await page.getByRole('radio', { name: 'Français' }).click()
  await heading(page, 'Langue et pays')
})
