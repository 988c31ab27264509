// The people of one phone: each finds their way in, and nobody gets into another's place.
import type { Page } from '@playwright/test'
import type { User } from '../server/people'
import type { Platform } from '../server/platform'
import type { StoredPersistentName } from '../src/core/storage/keys'
import { encrypted_replace_b64 } from '../src/core/wire/envelope'
import { choosePin, consent, expect, installedStorage, open, readStorage, seedStorage, test } from './app'

const add = ({ world }: Platform, ...people: Partial<User>[]) => {
  const [owner] = world.users as [User]
  world.users.push(...people.map((person, index) => ({ ...owner, id: `${index + 11}`, ...person })))
}

const begin = async (page: Page, stored: Partial<Record<StoredPersistentName, string>> = {}) => {
  await page.clock.install()
  // What follows the sign-in is another screen's matter.
  await page.route('/?Compte_UserLogin', route => route.fulfill({ body: '' }))
  await seedStorage(page, { ...installedStorage('en'), LS_HideAccount: 'y', ...stored })
  await open(page, 'Compte_User')
}

const person = (page: Page, name: string) => page.getByRole('button', { name })
const pin = (page: Page) => page.getByLabel('Enter your account code')

/** Who the app takes the person for, once it goes on. */
const signedIn = async (page: Page) => {
  await page.waitForURL('/?Compte_UserLogin')
  const parts = ['', '_PROFILE_perinomname', '_PROFILE_imgavatar', '_PROFILE_datelogin']
  return readStorage(page, ...parts.map(part => `LS_CompteUser_ID${part}`))
}
const noPicture = 'img/webp/avatar_80-81.webp'
const time = expect.stringMatching(/^\d\d\/\d\d\/\d{4} {2}\d+:\d\d:\d\d$/)

test('the first person of a phone registers and goes on at once', async ({ page, platform }) => {
  const { world, log } = platform
  world.users = []
  world.deviceUsers.asked = { perinom: '2', name: '2', datenaissance: '2', sex: '2' }
  await begin(page, {
    LS_ActivationTelephonne_NumeroPhonne: '0612345678',
    LS_ActivationTelephonne_StatePhonne: 'ON',
    LS_ActivationMail_Mail: 'mariam@exemple.com',
    LS_ActivationMail_StateMail: 'ON',
  })
  const password = page.getByLabel('password')
  await consent(page)
  // Keyboards put a blank behind a word that they complete.
  await page.getByLabel('last name').fill('El Fasi ')
  await page.getByLabel('day', { exact: true }).selectOption('30')
  await page.getByLabel('Month').selectOption({ index: 2 })
  await page.getByLabel('the year').selectOption('1991')
  await page.getByLabel('sex').selectOption('F')
  await expect(password).toBeHidden()
  // The name that is typed last is kept whole.
  await page.getByLabel('first name').pressSequentially('Mariam')
  await password.pressSequentially('999')
  await expect(page.getByText('El Fasi, Mariam')).toBeVisible()
  // With nobody in the list, its tab opens the form again: all slips can be corrected, and the PIN begins anew.
  await page.getByRole('button', { name: 'user list' }).click()
  await page.getByLabel('last name').fill('El Fassi')
  await page.getByLabel('day', { exact: true }).selectOption('31')
  await page.getByLabel('the year').selectOption('1990')
  // So can they by whoever left the form when it was filled in.
  await page.reload()
  await expect(page.getByLabel('sex')).toHaveValue('F')
  await expect(page.getByLabel('last name')).toBeVisible()
  await password.pressSequentially('00745')
  await expect(page.getByText('El Fassi, Mariam')).toBeVisible()
  await expect(page.getByText('31/2/1990')).toBeVisible()
  await expect(page.getByRole('button', { name: 'Registration' })).toBeHidden()
  await password.pressSequentially('1')
  // Nobody sees what they type, so a slip would lock them out for good.
  const again = page.getByLabel('Retype Password')
  await again.pressSequentially('007457')
  await expect(page.getByText('The two new passwords are not the same.')).toBeVisible()
  await expect(again).toBeHidden()
  await choosePin(page, '007451')
  await page.getByRole('button', { name: 'Registration' }).dblclick()

  expect(await signedIn(page)).toEqual(['1001', 'Mariam El Fassi', noPicture, time])
  expect(log.filter(verb => verb === 'CompteUser_NewInscription')).toHaveLength(1)
  expect(world.users).toMatchObject([
    {
      firstName: 'Mariam',
      name: 'El Fassi',
      birth: ['31', '2', '1990'],
      sex: 'F',
      pin: '007451',
      phone: '0612345678',
      mail: 'mariam@exemple.com',
      city: '1',
      district: 'Maârif',
    },
  ])
})

test('whoever waits for an activation is told so, and shown so in the list', async ({ page, platform }) => {
  Object.assign(platform.world.deviceUsers, {
    asked: { perinom: '0', name: '1', datenaissance: '0', sex: '0' },
    newState: '0',
  })
  await begin(page, { LS_ActivationMail_Mail: 'salma@exemple.com' })
  const register = async () => {
    await page.getByRole('button', { name: 'New user' }).last().click()
    await expect(page.getByText('salma@exemple.com')).toBeVisible()
    // Names aren't asked for.
    await expect(page.getByText('at least three characters')).toHaveCount(0)
    await choosePin(page, '123456')
    await consent(page)
    await page.getByRole('button', { name: 'Registration' }).click()
    await expect(page.getByText('awaiting activation')).toBeVisible()
    await expect(person(page, 'Salma Benali')).toBeHidden()
  }
  await register()
  await page.clock.fastForward(10_000)
  await expect(person(page, 'Salma Benali')).toBeVisible()
  await expect(page.getByText('awaiting activation')).toBeVisible()

  // The next person in the queue doesn't find the form of the one before.
  await register()
  await page.getByRole('button', { name: 'New user' }).click()
  await expect(person(page, 'Salma Benali')).toBeVisible()
})

test('a phone is banned by a word that says so, not by an answer that only tells what went wrong', async ({
  page,
  platform,
}) => {
  const ajx = encrypted_replace_b64(platform.release.Divor_CodInstallID, 'on<@>1132')
  const failed = { ajx, ajxER: 'vide', TVG: platform.world.token }
  platform.state.trouble = () => (platform.log.length > 1 ? undefined : failed)
  await begin(page)
  await expect(person(page, 'Salma Benali')).toBeVisible()
  platform.world.startup.blockedDevices = [await page.evaluate(() => localStorage._capuid)]
  await page.reload()
  await expect(page.getByText('This phone is on the banned list')).toBeVisible()
})

test('a PIN lets its owner in; wrong ones lock it for a while', async ({ page, platform }) => {
  add(platform, { firstName: 'Karim', name: 'Alaoui', pin: '001234' })
  await begin(page)
  await person(page, 'Karim Alaoui').click()
  await pin(page).pressSequentially('12340')
  expect(platform.log).not.toContain('CompteUser_VerificationPIN')
  await pin(page).press('0')
  await expect(page.getByText('The code is incorrect').last()).toBeVisible()
  await pin(page).pressSequentially('001234')
  expect(await signedIn(page)).toEqual(['11', 'Karim Alaoui', noPicture, time])

  await begin(page, { LS_CompteUser_ID: '' })
  await person(page, 'Karim Alaoui').click()
  for (let wrong = 1; wrong <= 5; wrong++) {
    await pin(page).pressSequentially('999999')
    await expect.poll(() => platform.world.deviceUsers.wrongPins['11']).toHaveLength(wrong)
    await expect(pin(page)).toHaveValue('')
  }
  await pin(page).pressSequentially('001234')
  await expect(page.getByRole('alert')).toContainText('temporarily locked')
  await expect(page.getByRole('alert')).toContainText('Try again in 1 hour')
  await expect(pin(page)).toBeHidden()
  await page.clock.fastForward(5000)
  await expect(person(page, 'Karim Alaoui')).toBeVisible()
})

for (const goesOn of ['registers', 'types their own PIN'])
  test(`whoever ${goesOn} is not signed in as the person before, whose PIN was still being checked`, async ({
    page,
    platform,
  }) => {
    platform.world.users[0]!.pin = '007451'
    add(platform, { firstName: 'Karim', name: 'Alaoui', pin: '001234' })
    await begin(page)
    await person(page, 'Karim Alaoui').click()
    let send = () => {}
    await page.route('/Apps.php?*', route => {
      send = () => route.continue()
    })
    await pin(page).pressSequentially('001234')
    await page.getByRole('button', { name: 'New user' }).click()
    await page.getByLabel('first name').fill('Zineb')
    if (goesOn !== 'registers') {
      await page.getByRole('button', { name: 'user list' }).click()
      await person(page, 'Salma Benali').click()
      await expect(pin(page)).toBeVisible()
    }
    const answer = page.waitForResponse('/Apps.php?*')
    send()
    await answer
    await page.clock.runFor(1000)
    expect(await readStorage(page, 'LS_CompteUser_ID')).toEqual([''])
    if (goesOn === 'registers') await expect(page.getByLabel('first name')).toHaveValue('Zineb')
    else await expect(pin(page)).toBeVisible()
  })

test('whoever looks at the list while they register types nothing twice', async ({ page, platform }) => {
  platform.world.users[0]!.pin = '007451'
  await begin(page)
  await page.getByRole('button', { name: 'New user' }).last().click()
  await page.clock.runFor(400)
  await page.getByLabel('first name').fill('Zineb')
  await page.getByLabel('last name').fill('Tzai')
  await page.getByLabel('password').press('0')
  await expect(page.getByLabel('last name')).toBeHidden()
  await page.getByRole('button', { name: 'user list' }).click()
  await page.clock.runFor(400)
  await person(page, 'Salma Benali').click()
  await page.clock.runFor(400)
  await page.getByRole('button', { name: 'Cancel' }).click()
  await page.clock.runFor(500)
  await page.getByRole('button', { name: 'New user' }).last().click()
  await page.clock.runFor(400)
  await expect(page.getByLabel('first name')).toHaveValue('Zineb')
  // What the PIN had folded away can be corrected.
  await expect(page.getByLabel('last name')).toBeVisible()
})

test('a hidden person is found by their PIN alone, and locks nobody else', async ({ page, platform }) => {
  add(
    platform,
    { firstName: 'Omar', name: 'Tazi', hidden: true, pin: '111111' },
    { firstName: 'Lina', name: 'Idrissi', hidden: true, pin: '222222' },
    { firstName: 'Sami', name: 'Naciri', hidden: true },
  )
  await begin(page)
  await expect(person(page, 'Salma Benali')).toBeVisible()
  await expect(page.getByText(/Omar|Lina|Sami/)).toHaveCount(0)
  await page.getByRole('button', { name: 'hidden account' }).click()
  await pin(page).pressSequentially('333333')
  await expect(page.getByText('The code is incorrect')).toBeVisible()
  await page.getByRole('button', { name: 'Try Again' }).click()
  const { wrongPins } = platform.world.deviceUsers
  expect(Object.keys(wrongPins)).toEqual(['11', '12'])
  const locked = Array(5).fill({ at: Date.now(), code: '' })
  Object.assign(wrongPins, { 11: locked, 12: locked })
  await pin(page).pressSequentially('222222')
  await expect(page.getByText('temporarily locked')).toBeVisible()
  await expect(page.getByText('The code is incorrect')).toBeHidden()
  Object.assign(wrongPins, { 11: locked.slice(4), 12: [] })
  await page.getByRole('button', { name: 'Try Again' }).click()
  await pin(page).pressSequentially('222222')
  await expect(page.getByText(/Omar|Sami/)).toHaveCount(0)
  await person(page, 'Lina Idrissi').click()
  expect(await signedIn(page)).toEqual(['12', 'Lina Idrissi', noPicture, time])
  expect(wrongPins['11']).toHaveLength(1)
})

test('another person on the same phone takes nothing over from the one before', async ({ page, platform }) => {
  add(
    platform,
    { firstName: 'Karim', name: 'Alaoui', pin: '123456' },
    { firstName: 'Nadia', name: 'Berrada', devices: [], phone: '0612345678', avatar: 'img/icon.svg' },
    { firstName: 'Hind', name: 'Closed', state: '2' },
  )
  await begin(page, { LS_ActivationTelephonne_NumeroPhonne: '0612345678', LS_ActivationTelephonne_StatePhonne: 'OFF' })
  await expect(page.getByText('closed by the administration')).toBeVisible()
  await expect(person(page, 'Hind')).toBeHidden()
  await expect(person(page, 'Nadia Berrada')).toBeHidden()

  const left = {
    LS_COPMTEGENERAL_infomini: '1<_>Cabinet Atlas<_>dentiste',
    LS_CompteUser_LogoIncompteGeneral: 'ON',
    LS_CompteUser_LogoutcompteGeneral: 'ON',
    STORS_Panier: '12<_>3',
  }
  await begin(page, {
    ...left,
    LS_ActivationTelephonne_NumeroPhonne: '0612345678',
    LS_ActivationTelephonne_StatePhonne: 'ON',
  })
  await person(page, 'Karim Alaoui').click()
  await expect(pin(page)).toBeVisible()
  await page.getByRole('button', { name: 'Cancel' }).click()
  // Whoever corrects a slip at once is the one who comes in.
  await person(page, 'Salma Benali').click()
  await person(page, 'Nadia Berrada').click()
  expect(await signedIn(page)).toEqual(['12', 'Nadia Berrada', 'img/icon.svg', time])
  expect(await readStorage(page, ...Object.keys(left))).toEqual(['', 'OFF', 'OFF', ''])
})

for (const { of, guest, outcome } of [
  { of: 'goes on at once', guest: 'y@_@Maroc,1,Maârif,100,1,', outcome: 'in' },
  { of: 'goes on by a tap', guest: 'n@_@Maroc,1,Maârif,100,1,', outcome: 'tap' },
  { of: 'who is no longer welcome starts anew', guest: 'y@_@Maroc,1,Maârif,100,0,', outcome: 'out' },
])
  test(`a guest ${of}`, async ({ page }) => {
    await begin(page, { LS_GUEST_MODE: '2', LS_GUEST: `1@_@${guest}` })
    if (outcome === 'out') {
      await expect(page.getByText('Visitor / Guest')).toBeVisible()
      await page.clock.fastForward(5000)
      await expect(page.getByRole('button', { name: 'Visitor / Guest' })).toBeVisible()
      return
    }
    if (outcome === 'tap') await person(page, 'Visitor / Guest').click()
    expect(await signedIn(page)).toEqual(['100', 'Visitor / Guest', noPicture, time])
  })

test('the summary of whoever registers breaks no number, however large the letters', async ({ page }) => {
  await page.setViewportSize({ width: 320, height: 640 })
  await begin(page, { LSL_CG_lang: 'fr', LS_ActivationTelephonne_NumeroPhonne: '0612345678' })
  await page.locator('#idgoto_p2').click()
  await page.addStyleTag({ content: 'html { font-size: 150% }' })
  const number = page.getByText('0612345678')
  await expect(number).toBeVisible()
  expect(await number.evaluate(text => text.getClientRects().length)).toBe(1)
})

test('in Arabic only the summary and the consent run from the right', async ({ page }) => {
  await begin(page, { LSL_CG_lang: 'ar', LS_ActivationMail_Mail: 'salma@exemple.com' })
  await page.locator('#idgoto_p2').click()
  await expect(page.getByText('أنا أقبل')).toHaveCount(2)
  const direction = (text: string) => page.locator(text).evaluate(element => getComputedStyle(element).direction)
  expect(await direction('#divtxt_infoplus')).toBe('rtl')
  expect(await direction('#divtxt_ppcg')).toBe('rtl')
  expect(await direction('#infoplus')).toBe('ltr')
  expect(await direction('#top_menu_id')).toBe('ltr')
})
