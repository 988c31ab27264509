// The users of one phone: the list of users, registration, PINs, hidden users and guests.
import type { Page } from '@playwright/test'
import type { User } from '../server/people'
import type { Platform } from '../server/platform'
import { encrypt } from '../src/core/wire/envelope'
import {
  choosePin,
  consent,
  expect,
  installedStorage,
  open,
  type PersistentValues,
  readStorage,
  seedStorage,
  test,
} from './app'
import { countRequests } from './servers'

/** Adds users who share this phone with Salma Benali. Their ids begin at 11. */
const addUsers = ({ world }: Platform, ...users: Partial<User>[]) => {
  const [owner] = world.users as [User]
  world.users.push(...users.map((user, index) => ({ ...owner, id: `${index + 11}`, ...user })))
}

/** Opens the list of the phone's users. */
const openUserList = async (page: Page, stored: PersistentValues = {}) => {
  await page.clock.install()
  // These tests end when the app opens the list of accounts.
  await page.route('/?Compte_UserLogin', route => route.fulfill({ body: '' }))
  await seedStorage(page, { ...installedStorage('en'), LS_HideAccount: 'y', ...stored })
  await open(page, 'Compte_User')
}

const userButton = (page: Page, name: string) => page.getByRole('button', { name })
const pinField = (page: Page) => page.getByLabel('Enter your account code')

/** Waits until a user is signed in, and returns what the app has stored about them: id, name, picture and time. */
const readSignedInUser = async (page: Page) => {
  await page.waitForURL('/?Compte_UserLogin')
  const parts = ['', '_PROFILE_perinomname', '_PROFILE_imgavatar', '_PROFILE_datelogin']
  return readStorage(page, ...parts.map(part => `LS_CompteUser_ID${part}`))
}

const defaultPicture = 'img/webp/avatar_80-81.webp'
const anyTime = expect.stringMatching(/^\d\d\/\d\d\/\d{4} {2}\d+:\d\d:\d\d$/)

test('registers the first user on a phone and signs them in', async ({ page, platform }) => {
  const { world } = platform
  world.users = []
  world.deviceUsers.profileRequirements = { firstName: '2', name: '2', birthDate: '2', sex: '2' }
  await openUserList(page, {
    LS_ActivationTelephonne_NumeroPhonne: '0612345678',
    LS_ActivationTelephonne_StatePhonne: 'ON',
    LS_ActivationMail_Mail: 'mariam@exemple.com',
    LS_ActivationMail_StateMail: 'ON',
  })
  const password = page.getByLabel('password')
  const register = page.getByRole('button', { name: 'Registration' })
  await page.getByLabel('last name').fill('El Fassi')
  await page.getByLabel('first name').fill('Mo')
  await page.getByLabel('day', { exact: true }).selectOption('31')
  await page.getByLabel('Month').selectOption({ index: 2 })
  await page.getByLabel('the year').selectOption('1990')
  await page.getByLabel('sex').selectOption('F')
  await expect(password).toBeHidden()
  // Three characters are enough for a name, also with spaces.
  await page.getByLabel('first name').pressSequentially(' ')
  await expect(password).toBeVisible()
  await page.getByLabel('first name').fill('Mariam')
  await password.pressSequentially('007451')
  await expect(page.getByLabel('first name')).toBeHidden()
  await expect(page.getByText('El Fassi, Mariam')).toBeVisible()
  await expect(page.getByText('31/2/1990')).toBeVisible()
  // The PIN is invisible, so a typing error would lock the user out. That's why it has to be repeated correctly.
  const repeatedPin = page.getByLabel('Retype Password')
  await repeatedPin.pressSequentially('007457')
  await expect(page.getByText('The two new passwords are not the same.')).toBeVisible()
  await expect(repeatedPin).toBeHidden()
  await choosePin(page, '007451')
  await expect(register).toBeHidden()
  await consent(page)
  await register.dblclick()

  expect(await readSignedInUser(page)).toEqual(['1001', 'Mariam El Fassi', defaultPicture, anyTime])
  expect(countRequests(platform, 'CompteUser_NewInscription')).toBe(1)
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

test('shows a newly registered user as awaiting activation', async ({ page, platform }) => {
  Object.assign(platform.world.deviceUsers, {
    profileRequirements: { firstName: '0', name: '1', birthDate: '0', sex: '0' },
    newState: '0',
  })
  await openUserList(page, { LS_ActivationMail_Mail: 'salma@exemple.com' })
  await page.getByRole('button', { name: 'New user' }).click()
  await expect(page.getByText('salma@exemple.com')).toBeVisible()
  await choosePin(page, '123456')
  await consent(page)
  await page.getByRole('button', { name: 'Registration' }).click()
  await expect(page.getByText('awaiting activation')).toBeVisible()
  await expect(userButton(page, 'Salma Benali')).toBeHidden()
  await page.clock.fastForward(10_000)
  await expect(userButton(page, 'Salma Benali')).toBeVisible()
  await expect(page.getByText('awaiting activation')).toBeVisible()
})

test('blocks only phones that the servers have banned', async ({ page, platform }) => {
  const ajx = encrypt(platform.release.Divor_CodInstallID, 'on<@>1132')
  const failed = { ajx, ajxER: 'vide', TVG: platform.world.token }
  platform.state.trouble = () => (platform.log.length > 1 ? undefined : failed)
  await openUserList(page)
  await expect(userButton(page, 'Salma Benali')).toBeVisible()
  platform.world.installation.blockedDevices = [await page.evaluate(() => localStorage._capuid)]
  await page.reload()
  await expect(page.getByText('This phone is on the banned list')).toBeVisible()
})

test('signs a user in with their PIN', async ({ page, platform }) => {
  addUsers(platform, { firstName: 'Karim', name: 'Alaoui', pin: '001234' })
  await openUserList(page)
  await userButton(page, 'Karim Alaoui').click()
  await pinField(page).pressSequentially('12340')
  expect(platform.log).not.toContain('CompteUser_VerificationPIN')
  await pinField(page).press('0')
  await expect(page.getByText('The code is incorrect').last()).toBeVisible()
  await pinField(page).pressSequentially('001234')
  expect(await readSignedInUser(page)).toEqual(['11', 'Karim Alaoui', defaultPicture, anyTime])
})

test('locks a PIN for an hour after five different wrong PINs', async ({ page, platform }) => {
  platform.world.users[0]!.pin = '007451'
  addUsers(platform, { firstName: 'Karim', name: 'Alaoui', pin: '001234' })
  await openUserList(page)
  await userButton(page, 'Karim Alaoui').click()
  for (let wrong = 1; wrong <= 5; wrong++) {
    await pinField(page).pressSequentially(`99999${wrong}`)
    await expect.poll(() => platform.world.wrongCodes['11']).toHaveLength(wrong)
    await expect(pinField(page)).toHaveValue('')
  }
  await pinField(page).pressSequentially('001234')
  await expect(page.getByRole('alert')).toContainText('temporarily locked')
  await expect(page.getByRole('alert')).toContainText('Try again in 1 (hour )')
  await expect(pinField(page)).toBeHidden()
  await page.clock.fastForward(5000)
  await expect(userButton(page, 'Salma Benali')).toBeVisible()
})

test('keeps what was typed if the registration fails, but not for the next person', async ({ page, platform }) => {
  await openUserList(page)
  await page.getByRole('button', { name: 'New user' }).click()
  await page.getByLabel('first name').fill('Zineb')
  await page.getByLabel('last name').fill('Tazi')
  await choosePin(page, '007451')
  await consent(page)
  const refusal = { ajx: 'vide', ajxER: 'vide200' }
  platform.state.trouble = verb => (verb === 'CompteUser_NewInscription' ? refusal : undefined)
  await page.getByRole('button', { name: 'Registration' }).click()
  await page.getByRole('button', { name: 'New user' }).click()
  await expect(page.getByLabel('first name')).toHaveValue('Zineb')

  await page.keyboard.press('Escape')
  await page.getByRole('button', { name: 'Come back' }).click()
  await page.getByRole('button', { name: 'New user' }).click()
  await expect(page.getByLabel('first name')).toHaveValue('')
  await expect(page.getByRole('checkbox', { checked: true })).toHaveCount(0)
})

test('finds hidden users by their PIN', async ({ page, platform }) => {
  addUsers(
    platform,
    { firstName: 'Omar', name: 'Tazi', hidden: true, pin: '111111' },
    { firstName: 'Lina', name: 'Idrissi', hidden: true, pin: '222222' },
    { firstName: 'Sami', name: 'Naciri', hidden: true },
  )
  await openUserList(page)
  await expect(userButton(page, 'Salma Benali')).toBeVisible()
  await expect(page.getByText(/Omar|Lina|Sami/)).toHaveCount(0)
  for (const [pin, name] of [
    ['333333', ''],
    ['222222', 'Lina Idrissi'],
  ] as const) {
    await page.getByRole('button', { name: 'hidden account' }).click()
    await pinField(page).pressSequentially(pin)
    await expect(page.getByRole('heading', { name: 'list of hidden accounts' })).toBeVisible()
    await expect(page.locator('#ListCompte_HidePIN .row_title')).toHaveText(name ? [name] : [])
  }
  await userButton(page, 'Lina Idrissi').click()
  expect(await readSignedInUser(page)).toEqual(['12', 'Lina Idrissi', defaultPicture, anyTime])
})

test('lists users by their phone number only if it was verified', async ({ page, platform }) => {
  addUsers(
    platform,
    { firstName: 'Karim', name: 'Alaoui', pin: '123456' },
    { firstName: 'Nadia', name: 'Berrada', devices: [], phone: '0612345678', avatar: 'img/icon.svg' },
    { firstName: 'Hind', name: 'Closed', state: '2' },
  )
  await openUserList(page, {
    LS_ActivationTelephonne_NumeroPhonne: '0612345678',
    LS_ActivationTelephonne_StatePhonne: 'OFF',
  })
  await expect(page.getByText('closed by the administration')).toBeVisible()
  await expect(userButton(page, 'Hind')).toBeHidden()
  await expect(userButton(page, 'Nadia Berrada')).toBeHidden()

  await openUserList(page, {
    LS_ActivationTelephonne_NumeroPhonne: '0612345678',
    LS_ActivationTelephonne_StatePhonne: 'ON',
  })
  await userButton(page, 'Karim Alaoui').click()
  await expect(pinField(page)).toBeVisible()
  await page.getByRole('button', { name: 'Cancel' }).click()
  // The user taps the wrong name first. The second tap decides who is signed in.
  await userButton(page, 'Salma Benali').click()
  await userButton(page, 'Nadia Berrada').click()
  expect(await readSignedInUser(page)).toEqual(['12', 'Nadia Berrada', 'img/icon.svg', anyTime])
})

for (const { how, guest, needsTap } of [
  { how: 'automatically', guest: 'y@_@Maroc,1,Maârif,100,1,', needsTap: false },
  { how: 'with one tap', guest: 'n@_@Maroc,1,Maârif,100,1,', needsTap: true },
])
  test(`signs a guest in ${how}`, async ({ page }) => {
    await openUserList(page, { LS_GUEST_MODE: '2', LS_GUEST: `1@_@${guest}` })
    if (needsTap) await userButton(page, 'Visitor / Guest').click()
    expect(await readSignedInUser(page)).toEqual(['100', 'Visitor / Guest', defaultPicture, anyTime])
  })

test('returns to the first-run setup if the guest account was deactivated, and keeps the theme', async ({ page }) => {
  await openUserList(page, {
    LS_GUEST_MODE: '2',
    LS_GUEST: '1@_@y@_@Maroc,1,Maârif,100,0,',
    LSL_CG_stylesheet: 'black',
  })
  await expect(page.getByText('Visitor / Guest')).toBeVisible()
  await page.clock.fastForward(5000)
  await expect(page.getByRole('button', { name: 'Visitor / Guest' })).toBeVisible()
  expect(await readStorage(page, 'LSL_CG_stylesheet')).toEqual(['black'])
})

test('keeps the phone number in the registration summary on one line even with large text', async ({ page }) => {
  await page.setViewportSize({ width: 320, height: 640 })
  await openUserList(page, { LSL_CG_lang: 'fr', LS_ActivationTelephonne_NumeroPhonne: '0612345678' })
  await page.locator('#idgoto_p2').click()
  await page.addStyleTag({ content: 'html { font-size: 150% }' })
  const number = page.getByText('0612345678')
  await expect(number).toBeVisible()
  expect(await number.evaluate(text => text.getClientRects().length)).toBe(1)
})

test('the Arabic registration screen runs from left to right, except for the summary and the consent', async ({
  page,
}) => {
  await openUserList(page, { LSL_CG_lang: 'ar', LS_ActivationMail_Mail: 'salma@exemple.com' })
  await page.locator('#idgoto_p2').click()
  await expect(page.getByText('أنا أقبل')).toHaveCount(2)
  const direction = (selector: string) =>
    page.locator(selector).evaluate(element => getComputedStyle(element).direction)
  expect(await direction('#divtxt_infoplus')).toBe('rtl')
  expect(await direction('#divtxt_ppcg')).toBe('rtl')
  expect(await direction('#infoplus')).toBe('ltr')
  expect(await direction('#top_menu_id')).toBe('ltr')
})
