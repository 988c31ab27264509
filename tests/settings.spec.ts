// The settings of users, accounts and the app, and the help.
import type { FrameLocator, Page } from '@playwright/test'
import type { Platform } from '../server/platform'
import { successCode, writeFailedCode } from '../src/core/wire/responseCodes'
import { content, expect, open, readStorage, signIn, test } from './app'
import { givePhoto } from './phone'
import { countRequests, createResponse, holdRequests } from './servers'

type SignIn = Parameters<typeof signIn>[2]

/** Opens a screen in the shell, and then stops the clock, so that the test decides when it goes on. */
const openSettings = async (page: Page, platform: Platform, screen: string, user: SignIn = {}) => {
  await page.clock.install()
  await signIn(page, platform, { kind: 'dentiste', language: 'en', ...user })
  await open(page, screen)
  const app = content(page)
  await expect(app.locator('#AllPage')).toBeVisible()
  await expect(app.locator('.ring')).toHaveCount(0)
  await page.clock.pauseAt(Date.now() + 5000)
  return app
}

// ---- The menu ----

const entries = (app: FrameLocator) => app.locator('.card:not(.settings_profile) .row_title, h2 span')
const account = ['Account settings', 'Account Information', 'Payment Information', 'profile picture', 'Supervisors']
const person = ['user settings', 'Personal information', 'Contact information', 'user account protection']
const help = ['Questions and answers guide', 'Delete your account and information']

const menus: Record<string, [user: SignIn, available: string[], hidden: string[]]> = {
  'an administrator': [{}, [...account, ...person, ...help], []],
  'staff without access rights': [{ permissions: 'n@n' }, [...person, ...help], account],
  'a patient': [{ kind: 'patientdentiste' }, [...person, ...help], account],
  'a guest': [
    { guest: true },
    ['Account Information', 'Personal information', ...help],
    ['Payment Information', 'Supervisors', 'Contact information', 'messages and notices'],
  ],
  'a user with few enabled settings': [
    { more: { LSL_GISTION__GistionApps: 'y,n,n,n,n,n<_>y,n,n,n,n<_>n<_>n<_>n<_>n' } },
    ['Account settings', ...help],
    [...account.slice(1), ...person],
  ],
  'a user without enabled settings': [
    { more: { LSL_GISTION__GistionApps: 'vide', LS_COPMTEGENERAL_infomini: 'vide' } },
    help.slice(1),
    [...account, ...person, help[0]!],
  ],
}

for (const [name, [user, available, hidden]] of Object.entries(menus))
  test(`shows ${name} only the settings that they have access to`, async ({ page, platform }) => {
    const app = await openSettings(page, platform, 'Gistion', user)
    const displayed = await entries(app).allTextContents()
    expect(available.filter(entry => !displayed.includes(entry))).toEqual([])
    expect(hidden.filter(entry => displayed.includes(entry))).toEqual([])
    await expect(app.getByRole('button', { name: 'Logout' })).toBeVisible({ visible: !user?.guest })
    await expect(app.getByRole('button', { name: 'create an account' })).toBeVisible({ visible: user?.guest ?? false })
  })

test('opens a screen that says so for settings that aren’t available yet', async ({ page, platform }) => {
  const app = await openSettings(page, platform, 'Gistion')
  await app.getByRole('button', { name: 'Payment Information' }).click()
  await page.clock.runFor(400)
  await expect(app.getByRole('heading', { name: 'Not available yet' })).toBeVisible()
})

test('opens the website’s pages in the browser', async ({ page, platform }) => {
  const app = await openSettings(page, platform, 'Gistion')
  const opened = page.waitForEvent('popup')
  await app.getByRole('button', { name: 'Delete your account and information' }).click()
  await expect((await opened).getByRole('heading')).toHaveText('Suppression du compte')
  await expect(app.getByText('Payment Information')).toBeVisible()
})

test('the back key returns from a settings screen to the settings menu', async ({ page, platform }) => {
  await signIn(page, platform, { kind: 'dentiste', language: 'en' })
  await open(page, 'Gistion')
  const app = content(page)
  for (const [entry, shown] of [
    ['Personal information', app.getByLabel('ward or district')],
    ['profile picture', app.getByRole('heading', { name: 'profile picture' })],
    ['Follow us', app.locator('img[src$="facebook.svg"]')],
  ] as const) {
    await app.getByRole('button', { name: entry }).click()
    await expect(shown).toBeVisible()
    await page.keyboard.press('Escape')
    await expect(app.getByRole('heading', { name: 'General settings' })).toBeVisible()
  }
})

// ---- The user and the account ----

test('saves changed personal information and immediately shows the new name', async ({ page, platform }) => {
  const [user] = platform.world.users
  const more = { LSL_GISTION__CompteUserinfoprincipe: '2<_>2<_>1<_>1' }
  const app = await openSettings(page, platform, 'Gistion_page_G1_PersonalInfo', { more })
  await app.getByLabel('first name').fill('Sal<_>ma')
  await app.getByLabel('ward or district').fill('Anfa')
  await app.getByLabel('Month').selectOption('August')
  await app.getByRole('button', { name: 'Save modifications' }).dblclick()
  await expect(app.getByRole('img', { name: 'Done' })).toBeVisible()
  await page.clock.runFor(500)
  await expect(app.getByRole('button', { name: 'Edit' })).toBeVisible()
  // The other fields are unchanged, and the separator "<_>" in the first name hasn't shifted any of them.
  expect(user).toMatchObject({ name: 'Benali', district: 'Anfa', sex: 'F', birth: ['12', '8', '1988'] })
  expect(countRequests(platform, 'Gistion_G1_PersonalInfo_edit')).toBe(1)

  // The second change starts from the saved values.
  await page.reload()
  await app.getByLabel('ward or district').fill('Racine')
  await app.getByRole('button', { name: 'Save modifications' }).click()
  await expect(app.getByRole('img', { name: 'Done' })).toBeVisible()
  expect(user).toMatchObject({ name: 'Benali', district: 'Racine', sex: 'F', birth: ['12', '8', '1988'] })

  await app.getByRole('button', { name: 'Back' }).click()
  await expect(app.getByText(/^Sal.+ma.* Benali$/)).toBeVisible()
})

test('doesn’t let guests edit personal information', async ({ page, platform }) => {
  const app = await openSettings(page, platform, 'Gistion_page_G1_PersonalInfo', { guest: true })
  for (const name of ['first name', 'last name', 'sex', 'Day', 'Month', 'Year'])
    await expect(app.getByLabel(name)).toBeEditable({ editable: false })
})

test('keeps the typed text after five failed attempts to save', async ({ page, platform }) => {
  const app = await openSettings(page, platform, 'Gistion_page_G2_Info')
  const editVerb = 'Gistion_G2_Info_edit'
  const databaseError = createResponse(platform, `on<@>${writeFailedCode}`)
  platform.state.trouble = verb => (verb === editVerb ? databaseError : undefined)
  await app.getByLabel('ward or district').fill('Anfa')
  await app.getByRole('button', { name: 'Save modifications' }).click()
  for (const attempts of [1, 2, 3, 4, 5]) {
    await expect(app.getByRole('img', { name: 'Refused' })).toBeVisible()
    expect(countRequests(platform, editVerb)).toBe(attempts)
    await page.clock.runFor(200)
  }
  await expect(app.getByLabel('ward or district')).toHaveValue('Anfa')
})

test('keeps what the user types while the servers save an earlier change', async ({ page, platform }) => {
  const app = await openSettings(page, platform, 'Gistion_page_G2_Info')
  const countChanges = () => countRequests(platform, 'Gistion_G2_Info_edit')
  let finishSaving = () => {}
  const saved = new Promise<void>(resolve => {
    finishSaving = resolve
  })
  await page.route('**/Apps.php*', async route => {
    const response = await route.fetch()
    if (countChanges()) await saved
    await route.fulfill({ response })
  })
  await app.getByLabel('ward or district').fill('Anfa')
  await app.getByRole('button', { name: 'Save modifications' }).click()
  await expect.poll(countChanges).toBe(1)
  await app.getByLabel('telephone number 1').fill('0522000000')
  finishSaving()
  await expect(app.getByRole('img', { name: 'Done' })).toBeVisible()
  await page.clock.runFor(500)
  await expect(app.getByRole('button', { name: 'Edit' })).toBeVisible()
  await expect(app.getByLabel('telephone number 1')).toHaveValue('0522000000')
})

test('accepts an account’s phone number even if it is longer than usual in the user’s country', async ({
  page,
  platform,
}) => {
  const session = { PAGE_TempValue: 'RENDEZVOUS<@@>71' }
  await signIn(page, platform, { kind: 'dentiste', session, more: { LS_country: 'Tunisie,+216,8,20123456' } })
  const app = content(page)
  for (const [screen, field] of [
    ['HomeAplication_p5-information', '#val_imput_ContactPhone'],
    ['Gistion_page_G2_Info', '#input_tele1'],
    ['Gistion_page_G2_Relocate', '#idtele'],
  ] as const) {
    await open(page, screen)
    if (screen === 'HomeAplication_p5-information') await app.locator('#btn_Contactinformation').click()
    await app.locator(field).fill('05 22 00 00 01')
    await expect(app.locator(field)).toHaveValue('0522000001')
  }
})

test('opens the settings menu instead of a setting that the user has no access to', async ({ page, platform }) => {
  for (const [screen, role] of [
    ['Gistion_page_G1_PersonalInfo', 'vide<_>vide'],
    ['Gistion_page_G2_Info', '1<_>user'],
    ['Gistion_page_G2_Supervisors', '1<_>user'],
  ] as const) {
    await signIn(page, platform, { kind: 'dentiste', language: 'en', more: { LS_CompteUser_IDCompteGeneral: role } })
    await open(page, screen)
    await expect(content(page).getByRole('heading', { name: 'General settings' })).toBeVisible()
  }
  expect(countRequests(platform, 'AutoLoding')).toBe(0)
})

test('shows a new profile picture and a new account icon immediately', async ({ page, platform }) => {
  const { users, accounts } = platform.world
  await signIn(page, platform, { kind: 'dentiste', language: 'en' })
  await open(page, 'Gistion')
  const app = content(page)
  await app.getByRole('button', { name: 'Personal information' }).click()
  await expect(app.getByLabel('ward or district')).toBeVisible()
  await app.getByRole('button', { name: 'profile picture' }).click()
  await app.getByRole('button', { name: 'Edit' }).click()
  await givePhoto(page, page.getByRole('button', { name: 'Take a photo' }))
  await expect(app.getByLabel('ward or district')).toBeVisible()
  expect(users[0]!.avatar).toMatch(/^\/upload\/.+\.jpg$/)
  await app.getByRole('button', { name: 'Back' }).click()
  await expect(app.locator(`img[src="${users[0]!.avatar}"]`)).toBeVisible()

  await app.getByRole('button', { name: 'profile picture' }).click()
  await app.getByRole('button', { name: 'profile picture : Choose a photo' }).click()
  await givePhoto(page, page.getByRole('button', { name: 'Choose a photo' }))
  await expect(app.getByRole('heading', { name: 'General settings' })).toBeVisible()
  const icon = page.frameLocator('#idHomeconfig').locator(`img[src="${accounts[0]!.icon}"]`)
  await expect(icon).toBeVisible()

  // A new logo doesn't replace the icon.
  await app.getByRole('button', { name: 'profile picture' }).click()
  await app.getByRole('button', { name: 'logo image : Choose a photo' }).click()
  await givePhoto(page, page.getByRole('button', { name: 'Choose a photo' }))
  await expect(app.getByRole('heading', { name: 'General settings' })).toBeVisible()
  expect(accounts[0]!.logo).toMatch(/^\/upload\/.+\.jpg$/)
  await expect(icon).toBeVisible()
})

test('changes the PIN only if the current PIN is correct', async ({ page, platform }) => {
  const [user] = platform.world.users
  user!.pin = '007451'
  const app = await openSettings(page, platform, 'Gistion_page_G1_AccountProtection')
  const type = async (currentPin: string, newPin: string, repeatedPin: string) => {
    await app.getByLabel('Current Password').pressSequentially(currentPin)
    await app.getByLabel('New Password').pressSequentially(newPin)
    await app.getByLabel('Retype Password').pressSequentially(repeatedPin)
  }
  const save = app.getByRole('button', { name: 'Save modifications' })
  await type('111111', '001234', '001235')
  await expect(save).toBeHidden()
  await app.getByLabel('Retype Password').fill('001234')
  await save.click()
  await expect(app.getByText('The password is incorrect')).toBeVisible()
  await expect(app.getByLabel('Current Password')).toHaveValue('')
  await expect(save).toBeHidden()
  await page.clock.runFor(1500)
  await expect(app.getByLabel('New Password')).toHaveValue('')
  await type('007451', '001234', '001234')
  await save.click()
  await expect(app.getByText('Change successful')).toBeVisible()
  expect(user!.pin).toBe('001234')
})

test('lets users hide themselves from the list of users only if they have a PIN to sign in with', async ({
  page,
  platform,
}) => {
  const [user] = platform.world.users
  const more = { LS_HideAccount: 'y' }
  // Some servers send no value for users who have never changed this setting.
  platform.state.trouble = verb =>
    verb === 'Gistion_HideAccount_AutoLoding' ? createResponse(platform, `on<@>${successCode}`) : undefined
  const app = await openSettings(page, platform, 'Gistion_page_G1_HideAccount', { more })
  const hide = app.getByRole('switch')
  await hide.click()
  await expect(app.getByRole('img', { name: 'Refused' })).toBeVisible()
  await page.clock.runFor(500)
  await expect(hide).not.toBeChecked()
  user!.pin = '007451'
  await hide.click()
  await expect(app.getByRole('img', { name: 'Done' })).toBeVisible()
  await page.clock.runFor(500)
  await expect(hide).toBeChecked()
  expect(user!.hidden).toBe(true)
})

test('marks phone numbers and e-mail addresses as verified only if the country requires verification', async ({
  page,
  platform,
}) => {
  Object.assign(platform.world.users[0]!, { phone: '0612345678', mail: 'salma@exemple.com' })
  const onlyMailVerified = { LS_InfoCodeActivation: 'y<@@>n<@@>y<@@>y<@@>n<@@>5<@@>n' }
  const app = await openSettings(page, platform, 'Gistion_page_G1_ContactInfo', { more: onlyMailVerified })
  await expect(app.getByLabel('phone number')).toHaveValue('0612345678')
  await expect(app.getByLabel('E-mail Verified')).toHaveValue('salma@exemple.com')
  await expect(app.getByText('Verified')).toHaveCount(1)
})

// ---- The app ----

test('immediately applies a new language and theme to the whole window', async ({ page, platform }) => {
  await signIn(page, platform, { kind: 'dentiste', language: 'fr' })
  await open(page, 'Gistion_page_G3')
  const app = content(page)
  const header = page.frameLocator('#idHomeconfig')
  await app.getByLabel('Langue').selectOption('العربية')
  await expect(app.getByRole('heading', { name: 'الإعدادات العامة' })).toBeVisible()
  await app.getByRole('switch', { name: 'الوضع الليلي' }).click()
  await expect(app.locator('[data-theme=black]')).toBeVisible()
  await expect(header.locator('[data-theme=black]')).toBeVisible()
  await app.getByRole('switch', { name: 'الإشعارات' }).click()
  await expect.poll(() => readStorage(page, 'LS_notifications_onoff')).toEqual(['off'])
})

// ---- Help ----

test('the help guide explains only the features that the account has', async ({ page, platform }) => {
  const app = await openSettings(page, platform, 'Gistion_page_Guide', { more: { STORS_MENU: 'n' } })
  await expect(app.getByRole('heading', { level: 2 })).toHaveText([
    'Laboratories',
    'Vendors',
    'Helping Professions',
    'Buy and Sell',
    'job advertisements',
    'Forums',
    'Customer Appointments',
    'General settings',
  ])
})

test('the help guide closes an answer when another one opens', async ({ page, platform }) => {
  const app = await openSettings(page, platform, 'Gistion_page_Guide')
  await app.getByRole('button', { name: 'How do I find a laboratory?' }).click()
  await expect(app.getByText('those of your city are listed')).toBeVisible()
  await app.getByRole('button', { name: 'the video' }).click()
  await expect(app.getByText('those of your city are listed')).toBeHidden()
  // The video opens outside the app.
  const film = page.waitForEvent('popup')
  await app.getByRole('button', { name: 'Watch the video' }).click()
  await expect((await film).getByRole('heading')).toHaveText('Inviter un collègue')
})

test('the help guide keeps the focus on its back button when the questions appear', async ({ page, platform }) => {
  await signIn(page, platform, { kind: 'dentiste', language: 'en' })
  const releaseRequests = await holdRequests(page)
  await open(page, 'Gistion_page_Guide')
  const app = content(page)
  const back = app.getByRole('button', { name: 'Back' })
  await back.focus()
  releaseRequests()
  await expect(app.locator('.guide_title').first()).toBeVisible()
  await expect(back).toBeFocused()
})

test('the help guide doesn’t run HTML or scripts that the servers send', async ({ page, platform }) => {
  const maliciousVideo = ['1', 'vido', '<b>Film</b>', 'javascript:parent.document.title="bad"'].join('<_>')
  platform.state.trouble = verb => (verb === 'Guide' ? createResponse(platform, `on<@>${maliciousVideo}`) : undefined)
  const app = await openSettings(page, platform, 'Gistion_page_Guide', { kind: 'fournisseur' })
  await expect(app.getByRole('heading', { level: 2 })).toHaveCount(0)
  await app.getByRole('button', { name: '<b>Film</b>' }).click()
  await app.getByRole('button', { name: 'Watch the video' }).click()
  await expect(page).not.toHaveTitle('bad')
  expect(page.context().pages()).toHaveLength(1)
})
