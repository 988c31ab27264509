// A person looks after themselves in the app: who they are, how they enter it, how it speaks to them, and where it helps.
import type { Frame, FrameLocator, Page } from '@playwright/test'
import type { Platform } from '../server/platform'
import { sampleWorld } from '../server/world'
import { encrypted_replace_b64 } from '../src/core/wire/envelope'
import { content, expect, expectScreen, open, readStorage, signIn, test } from './app'
import { givePhoto } from './phone'
import { visit } from './visits'

/** Opens a screen in the shell. Its clock stands still until a test lets it run. */
const begin = async (page: Page, platform: Platform, screen: string, of: Parameters<typeof signIn>[2] = {}) => {
  await page.clock.install()
  await signIn(page, platform, { kind: 'dentiste', language: 'en', ...of })
  await open(page, screen)
  const app = content(page)
  await expect(app.locator('#AllPage')).toBeVisible()
  await expect(app.locator('.ring')).toHaveCount(0)
  await page.clock.pauseAt(Date.now() + 5000)
  return app
}

/** What the platform would say with this code, whatever was asked. */
const coded = ({ release, tokens, findRequester }: Platform, code: string) => ({
  ajx: encrypted_replace_b64(release.Divor_CodInstallID, `on<@>${code}`),
  ajxER: 'vide',
  ...tokens(findRequester('session')),
})

// ---- The menu ----

const entries = (app: FrameLocator) => app.locator('.card:not(.settings_profile) .row_title, h2 span')
const account = ['Account settings', 'Account Information', 'Payment Information', 'profile picture', 'Supervisors']
const person = ['user settings', 'Personal information', 'Contact information', 'user account protection']
const help = ['Questions and answers guide', 'Delete your account and information']

const menus: Record<string, [who: Parameters<typeof signIn>[2], has: string[], lacks: string[]]> = {
  'an administrator': [{}, [...account, ...person, ...help], []],
  'staff without a say in the account': [{ permissions: 'n@n' }, [...person, ...help], account],
  'a patient': [{ kind: 'patientdentiste' }, [...person, ...help], account],
  'a guest': [
    { guest: true },
    ['Account Information', 'Personal information', ...help],
    ['Payment Information', 'Supervisors', 'Contact information', 'messages and notices'],
  ],
  'whoever the servers offer little': [
    { more: { LSL_GISTION__GistionApps: 'y,n,n,n,n,n<_>y,n,n,n,n<_>n<_>n<_>n<_>n' } },
    ['Account settings', ...help],
    [...account.slice(1), ...person],
  ],
  'whoever the servers offer nothing': [
    { more: { LSL_GISTION__GistionApps: 'vide', LS_COPMTEGENERAL_infomini: 'vide' } },
    help.slice(1),
    [...account, ...person, help[0]!],
  ],
}

for (const [name, [who, has, lacks]] of Object.entries(menus))
  test(`the menu of ${name}`, async ({ page, platform }) => {
    const app = await begin(page, platform, 'Gistion', who)
    const shown = await entries(app).allTextContents()
    expect(has.filter(entry => !shown.includes(entry))).toEqual([])
    expect(lacks.filter(entry => shown.includes(entry))).toEqual([])
    await expect(app.getByRole('button', { name: 'Logout' })).toBeVisible({ visible: !who?.guest })
    await expect(app.getByRole('button', { name: 'create an account' })).toBeVisible({ visible: who?.guest ?? false })
  })

test('what has no service yet says so before a tap; pages of the web site open beside the app', async ({
  page,
  platform,
}) => {
  const app = await begin(page, platform, 'Gistion')
  await expect(app.locator('.row', { hasText: 'Payment Information' })).toContainText('Not available yet')
  await expect(app.getByRole('button', { name: 'Payment Information' })).toHaveCount(0)
  const opened = page.waitForEvent('popup')
  // A browser has no other apps to offer the link to.
  await app.getByRole('button', { name: 'Share the app with your friends' }).click()
  await page.clock.runFor(400)
  await expect(page.getByRole('dialog')).toContainText('play_store_download.html')
  await page.getByRole('button', { name: 'Close' }).click()
  await app.getByRole('button', { name: 'Delete your account and information' }).click()
  await expect((await opened).getByRole('heading')).toHaveText('Suppression du compte')
  await expect(app.getByText('Payment Information')).toBeVisible()
})

test('the back key leads from a setting to the menu', async ({ page, platform }) => {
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

// ---- The person ----

test('a person changes who they are, and is called so at once', async ({ page, platform }) => {
  const [user] = platform.world.users
  const more = { LSL_GISTION__CompteUserinfoprincipe: '2<_>2<_>1<_>1' }
  const app = await begin(page, platform, 'Gistion_page_G1_PersonalInfo', { more })
  await app.getByLabel('first name').fill('Sal<_>ma')
  await app.getByLabel('ward or district').fill('Anfa')
  await app.getByLabel('Month').selectOption('August')
  await app.getByRole('button', { name: 'Save modifications' }).dblclick()
  await expect(app.getByRole('img', { name: 'Done' })).toBeVisible()
  await page.clock.runFor(500)
  const again = app.getByRole('button', { name: 'Edit' })
  await expect(again).toBeVisible()
  // What was left alone is what it was, and nothing that was typed moved into another place.
  expect(user).toMatchObject({ name: 'Benali', district: 'Anfa', sex: 'F', birth: ['12', '8', '1988'] })
  expect(platform.log.filter(verb => verb === 'Gistion_G1_PersonalInfo_edit')).toHaveLength(1)

  // So it is the next time, when all that was chosen is known.
  await page.reload()
  await app.getByLabel('ward or district').fill('Racine')
  await app.getByRole('button', { name: 'Save modifications' }).click()
  await expect(app.getByRole('img', { name: 'Done' })).toBeVisible()
  expect(user).toMatchObject({ name: 'Benali', district: 'Racine', sex: 'F', birth: ['12', '8', '1988'] })

  await app.getByRole('button', { name: 'Back' }).click()
  await expect(app.getByText(/^Sal.+ma.* Benali$/)).toBeVisible()
})

test('a guest fills in nothing about themselves that can’t be saved', async ({ page, platform }) => {
  const app = await begin(page, platform, 'Gistion_page_G1_PersonalInfo', { guest: true })
  for (const name of ['first name', 'last name', 'sex', 'Day', 'Month', 'Year'])
    await expect(app.getByLabel(name)).toBeEditable({ editable: false })
})

test('a change that the database refuses five times is told, and what was typed stays', async ({ page, platform }) => {
  const app = await begin(page, platform, 'Gistion_page_G2_Info')
  const verb = 'Gistion_G2_Info_edit'
  platform.state.trouble = name => (name === verb ? coded(platform, '1132') : undefined)
  await app.getByLabel('ward or district').fill('Anfa')
  await app.getByRole('button', { name: 'Save modifications' }).click()
  for (const sent of [1, 2, 3, 4, 5]) {
    await expect(app.getByRole('img', { name: 'Refused' })).toBeVisible()
    expect(platform.log.filter(name => name === verb)).toHaveLength(sent)
    await page.clock.runFor(200)
  }
  await expect(app.getByRole('dialog')).toContainText('nothing was changed')
  await expect(app.getByLabel('ward or district')).toHaveValue('Anfa')
})

test('a phone of another country cuts none of an account’s numbers', async ({ page, platform }) => {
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

test('an account that was transferred is told as that, whoever tells first', async ({ page, platform }) => {
  const person = platform.world.users.find(({ phone }) => phone)
  for (const [connected, trouble] of [
    ['n', () => coded(platform, '1175')],
    // The answer comes with the changed tokens.
    ['n', undefined],
    ['y', () => 'lost' as const],
  ] as const) {
    platform.reset(sampleWorld())
    platform.state.trouble = verb => (verb === 'Gistion_G2_Relocate_edit' ? trouble?.() : undefined)
    const more = { LSL_GISTION__CompteUserSersocketIo: `${connected}<_>1` }
    // The number of the last time would come back while this one is typed.
    await signIn(page, platform, { kind: 'dentiste', language: 'en', more, session: { unsent: '' } })
    await open(page, 'Gistion_page_G2_Relocate')
    await content(page).getByLabel('phone number').fill(person!.phone)
    await content(page).getByRole('button', { name: 'Log Out' }).click()
    await expect(page.getByRole('dialog', { name: 'The account was transferred' })).toBeVisible()
    await expectScreen(page, 'Compte_UserLogin')
  }
  await expect(page.getByRole('button', { name: 'Cabinet Atlas' })).toHaveCount(0)
})

test('whoever has no part in the account is shown the menu, and asked for nothing', async ({ page, platform }) => {
  for (const [screen, role] of [
    ['Gistion_page_G1_PersonalInfo', 'vide<_>vide'],
    ['Gistion_page_G2_Info', '1<_>user'],
    ['Gistion_page_G2_Supervisors', '1<_>user'],
  ] as const) {
    await signIn(page, platform, { kind: 'dentiste', language: 'en', more: { LS_CompteUser_IDCompteGeneral: role } })
    await open(page, screen)
    await expect(content(page).getByRole('heading', { name: 'General settings' })).toBeVisible()
  }
  expect(platform.log.filter(verb => verb.endsWith('AutoLoding'))).toEqual([])
})

test('whoever corrects a tap on the first tab to another one of the same page stays there', async ({
  page,
  platform,
}) => {
  for (const screen of [
    'Compte_User',
    'Gistion_page_G1_PersonalInfo',
    'Gistion_page_G2_Info',
    'Gistion_page_G2_Supervisors',
  ] as const) {
    const app = (await visit(page, platform, screen)).at(-1) as Frame
    await app.locator('#idgoto_p1').tap()
    await app.locator('#idgoto_p2').tap()
    // Longer than the first one takes to load its page anew.
    await page.waitForTimeout(600)
    await expect(app.locator('#idgoto_p2')).toHaveAttribute('aria-current', 'page')
  }
})

test('new pictures are seen where people look for them', async ({ page, platform }) => {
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

  // The large one doesn't take the place of the small one.
  await app.getByRole('button', { name: 'profile picture' }).click()
  await app.getByRole('button', { name: 'logo image : Choose a photo' }).click()
  await givePhoto(page, page.getByRole('button', { name: 'Choose a photo' }))
  await expect(app.getByRole('heading', { name: 'General settings' })).toBeVisible()
  expect(accounts[0]!.logo).toMatch(/^\/upload\/.+\.jpg$/)
  await expect(icon).toBeVisible()
})

test('a new PIN takes the place of the right one', async ({ page, platform }) => {
  const [user] = platform.world.users
  user!.pin = '007451'
  const app = await begin(page, platform, 'Gistion_page_G1_AccountProtection')
  const type = async (current: string, next: string, again: string) => {
    await app.getByLabel('Current Password').pressSequentially(current)
    await app.getByLabel('New Password').pressSequentially(next)
    await app.getByLabel('Retype Password').pressSequentially(again)
  }
  const save = app.getByRole('button', { name: 'Save modifications' })
  await type('111111', '001234', '001235')
  await expect(app.getByText('The two new passwords are not the same.')).toBeVisible()
  await expect(save).toBeHidden()
  await app.getByLabel('Retype Password').pressSequentially('001234')
  await save.click()
  await expect(app.getByText('The password is incorrect')).toBeVisible()
  // Whoever types at once loses no digit, and the new one needn't be typed again.
  await app.getByLabel('Current Password').pressSequentially('0074')
  await page.clock.runFor(1500)
  await app.getByLabel('Current Password').pressSequentially('51')
  const asked = () => platform.log.filter(verb => verb.endsWith('AccountProtection_edit')).length
  const before = asked()
  platform.state.trouble = verb =>
    verb.endsWith('AccountProtection_edit') && asked() === before + 1 ? 'lost' : undefined
  await save.click()
  await expect(app.getByText('Change successful')).toBeVisible()
  expect(user!.pin).toBe('001234')

  const last = asked()
  await type('111111', '005678', '005678')
  await save.click()
  await expect(app.getByText('The password is incorrect')).toBeVisible()
  expect(asked(), 'one wrong PIN counts once').toBe(last + 1)
})

test('only a person with a PIN can hide, and is then off the list', async ({ page, platform }) => {
  const [user] = platform.world.users
  const more = { LS_HideAccount: 'y' }
  // Some servers know nothing of whoever never chose.
  platform.state.trouble = verb => (verb === 'Gistion_HideAccount_AutoLoding' ? coded(platform, '1174') : undefined)
  const app = await begin(page, platform, 'Gistion_page_G1_HideAccount', { more })
  const hide = app.getByRole('switch')
  await hide.click()
  await expect(app.getByRole('img', { name: 'Refused' })).toBeVisible()
  await page.clock.runFor(500)
  await expect(app.getByRole('alert')).toContainText('This change was refused.')
  await expect(hide).not.toBeChecked()
  user!.pin = '007451'
  await hide.click()
  await expect(app.getByRole('img', { name: 'Done' })).toBeVisible()
  await page.clock.runFor(500)
  await expect(hide).toBeChecked()
  expect(user!.hidden).toBe(true)
})

test('contacts show as far as the country asks for them', async ({ page, platform }) => {
  Object.assign(platform.world.users[0]!, { phone: '0612345678', mail: 'salma@exemple.com' })
  const settings = { LS_InfoCodeActivation: 'y<@@>n<@@>y<@@>y<@@>n<@@>5<@@>n' }
  const app = await begin(page, platform, 'Gistion_page_G1_ContactInfo', { more: settings })
  await expect(app.getByLabel('phone number')).toHaveValue('0612345678')
  await expect(app.getByLabel('E-mail Verified')).toHaveValue('salma@exemple.com')
  await expect(app.getByText('Verified')).toHaveCount(1)
})

// ---- The app ----

test('another language and another theme hold at once, everywhere', async ({ page, platform }) => {
  await signIn(page, platform, { kind: 'dentiste', language: 'fr' })
  await open(page, 'Gistion_page_G3')
  const app = content(page)
  const header = page.frameLocator('#idHomeconfig')
  await app.getByLabel('Langue').selectOption('العربية')
  await expect(app.getByRole('heading', { name: 'الإعدادات العامة' })).toBeVisible()
  await expect(header.getByText('تقني أسنان')).toBeVisible()
  await app.getByRole('switch', { name: 'الوضع الليلي' }).click()
  await expect(app.locator('[data-theme=black]')).toBeVisible()
  await expect(header.locator('[data-theme=black]')).toBeVisible()
  await app.getByRole('switch', { name: 'الإشعارات' }).click()
  await expect.poll(() => readStorage(page, 'LS_notifications_onoff')).toEqual(['off'])
})

// ---- Help ----

test('the guide answers what the account can do, one question at a time', async ({ page, platform }) => {
  const app = await begin(page, platform, 'Gistion_page_Guide', { more: { STORS_MENU: 'n' } })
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
  await app.getByRole('button', { name: 'How do I find a laboratory?' }).click()
  await expect(app.getByText('those of your city are listed')).toBeVisible()
  await app.getByRole('button', { name: 'the video' }).click()
  await expect(app.getByText('those of your city are listed')).toBeHidden()
  const film = page.waitForEvent('popup')
  await app.getByRole('button', { name: 'Watch the video' }).click()
  await expect((await film).getByRole('heading')).toHaveText('Inviter un collègue')
})

test('the guide answers those who sell, are treated or only look around about what they have', async ({
  page,
  platform,
}) => {
  const language = 'How do I change the language?'
  const sells = ['How do I sell a product?', 'How do I arrange my shop?', 'How do I make an offer?']
  for (const [of, questions] of [
    [{ kind: 'fournisseur' }, [...sells, 'How do I correct a published product?', 'Invite a colleague: the video']],
    [{ kind: 'patientdentiste' }, ['Where do I find my dentist’s address?']],
    [{ guest: true }, ['How do I find a laboratory?', 'What can I do without an account?']],
  ] as const) {
    const app = await begin(page, platform, 'Gistion_page_Guide', of)
    await expect(app.locator('.guide_title')).toHaveText([...questions, language])
  }
})

test('a supplier asks for its own part of the guide, and gets nothing that runs in the app', async ({
  page,
  platform,
}) => {
  const film = ['1', 'vido', '<b>Film</b>', 'javascript:parent.document.title="bad"'].join('<_>')
  platform.state.trouble = name =>
    name === 'Guide'
      ? { ...coded(platform, ''), ajx: encrypted_replace_b64(platform.release.Divor_CodInstallID, `on<@>${film}`) }
      : undefined
  const app = await begin(page, platform, 'Gistion_page_Guide', { kind: 'fournisseur' })
  await expect(app.getByRole('heading', { level: 2 })).toHaveCount(0)
  await app.getByRole('button', { name: '<b>Film</b>' }).click()
  await app.getByRole('button', { name: 'Watch the video' }).click()
  await expect(page).not.toHaveTitle('bad')
  expect(page.context().pages()).toHaveLength(1)
})

test('the policy is read again when it arrived damaged', async ({ page, platform }) => {
  let damaged = 0
  platform.state.trouble = name =>
    name === 'privacy' && !damaged++
      ? {
          ...coded(platform, ''),
          ajx: encrypted_replace_b64(platform.release.Divor_CodInstallID, 'on<@>1'),
          infodata: '%E0%A4%A',
        }
      : undefined
  const app = await begin(page, platform, 'Gistion_page_P2')
  await expect(app.getByText('MirVale keeps what you write in the app')).toBeVisible()
})
