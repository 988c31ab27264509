// An administrator sets up the account and the people who work in it: what is changed on one phone holds on the other.
import type { Browser, Locator, Page } from '@playwright/test'
import decodeQR from 'qr/decode.js'
import sharp from 'sharp'
import type { Platform } from '../server/platform'
import { encodeHeldRights } from '../src/core/wire/heldRights'
import { laboratoryLayout, practiceLayout } from '../src/core/wire/rights'
import { content, expect, expectScreen, installedStorage, open, restart, seedStorage, signIn, test } from './app'
import { fakeCameraOptions, showToCamera } from './camera'

test.use(fakeCameraOptions)

const admin = async (page: Page, platform: Platform, screen: string, kind = 'dentiste') => {
  await signIn(page, platform, { kind, language: 'en' })
  await open(page, screen)
  return content(page)
}

/** Somebody else, on a phone of their own: the next screen is the choice of their accounts. */
const otherPhone = async (browser: Browser, baseURL: string | undefined, platform: Platform, id: string) => {
  const user = platform.world.users.find(user => user.id === id)!
  user.defaultLink = ''
  user.devices = ['*']
  const context = await browser.newContext({ baseURL, permissions: ['camera'] })
  const page = await context.newPage()
  await page.clock.install()
  const person = { LS_CompteUser_ID: id, LS_CompteUser_TokenVariableGENERAL: 'g1' }
  await seedStorage(page, { ...installedStorage('en'), ...person })
  await open(page, 'Compte_UserLogin')
  return page
}

/** Passes the pauses that a phone makes before it shows something. */
const until = (page: Page, shown: Locator) =>
  expect(async () => {
    await page.clock.runFor(1000)
    await expect(shown).toBeVisible({ timeout: 500 })
  }).toPass()

const tiles = (page: Page) => content(page).locator('#hub').getByRole('button')

/** What a phone's camera would read from the picture. */
const readCode = async (picture: Buffer) => {
  const { data, info } = await sharp(picture).ensureAlpha().raw().toBuffer({ resolveWithObject: true })
  return decodeQR({ width: info.width, height: info.height, data })
}

test('a colleague joins by the code on the screen and has exactly the rights that are ticked', async ({
  page,
  platform,
  browser,
  baseURL,
}) => {
  await page.clock.install()
  const app = await admin(page, platform, 'Gistion_page_G2_Supervisors')
  await app.getByRole('button', { name: 'Add a new manager' }).click()
  const code = app.getByAltText('QR')
  await expect(code).toBeVisible()
  showToCamera(await readCode(await code.screenshot()))
  await expect(app.getByText('with: QR INVITE')).toBeVisible()

  const other = await otherPhone(browser, baseURL, platform, '203')
  await other.getByRole('button', { name: 'QR INVITE' }).click()
  await other.getByRole('button', { name: 'Cabinet Atlas' }).click()
  await expect(content(other).getByText('You do not have all the permissions.')).toBeVisible()
  await expect(tiles(other)).toHaveCount(0)

  // The screen asks again every ten seconds, tells that it worked, and shows the list.
  const member = app.getByRole('button', { name: 'Karim Tazi' })
  await until(page, member)
  await member.click()
  await app.getByRole('button', { name: 'Permissions' }).click()
  const right = (name: string | RegExp) => app.getByRole('switch', { name })
  await right(/^Laboratories/).click()
  await right(/^Buy and Sell/).click()
  await app.getByRole('button', { name: 'Laboratories' }).click()
  await expect(right(/^Show price/)).toBeHidden()
  await right(/^List of laboratories/).click()
  await right(/^Show price/).click()
  await app.getByRole('button', { name: 'Save Changes' }).click()

  await expect(content(other).getByRole('alertdialog')).toContainText('Checked for modifications')
  await expect(tiles(other)).toHaveText(['Laboratories', 'Buy and Sell'])
  // The next one gets a code of their own.
  await open(page, 'Gistion_page_G2_Supervisors')
  await app.getByRole('button', { name: 'Add a new manager' }).click()
  await expect(code).toBeVisible()
  expect(platform.world.links.at(-1)?.permissions).toBe(
    encodeHeldRights(
      practiceLayout,
      new Set([
        'spoplabo_ny',
        'spopoffersoccasions_ny',
        'spoplaboMenuproduits_ny',
        'spoplaboMenuproduits_AfichPrixLabo',
      ]),
    ),
  )
  await other.context().close()
})

test('an open invitation asks nothing while nobody sees it', async ({ page, platform }) => {
  await page.clock.install()
  const app = await admin(page, platform, 'Gistion_page_G2_Supervisors')
  await app.getByRole('button', { name: 'Add a new manager' }).click()
  await expect(app.getByAltText('QR')).toBeVisible()
  const asked = () => platform.log.filter(verb => verb.endsWith('AddUserbyQR')).length
  const hide = (hidden: boolean) =>
    app.locator('body').evaluate((_, hidden) => {
      Object.defineProperty(document, 'hidden', { value: hidden, configurable: true })
      document.dispatchEvent(new Event('visibilitychange'))
    }, hidden)
  await hide(true)
  const before = asked()
  await page.clock.runFor(60_000)
  expect(asked()).toBe(before)
  await hide(false)
  await expect.poll(asked).toBe(before + 1)
})

test('a suspended colleague is out at once, and back as soon as they may; a removed one is gone', async ({
  page,
  platform,
  browser,
  baseURL,
}) => {
  const { world } = platform
  const other = await otherPhone(browser, baseURL, platform, '204')
  await other.getByRole('button', { name: 'Cabinet Atlas' }).click()
  await expect(tiles(other).first()).toBeVisible()

  const app = await admin(page, platform, 'Gistion_page_G2_Supervisors')
  await expect(app.locator('.card', { hasText: 'Hind Chraibi' })).toContainText('Active account')
  // Another administrator has just removed them.
  await app.getByRole('button', { name: 'Nadia Berrada' }).click()
  world.links = world.links.filter(({ id }) => id !== '302')
  await app.getByRole('switch', { name: 'Nadia Berrada' }).click()
  await app.getByRole('dialog', { name: 'This wasn’t done' }).getByRole('button').click()
  await expect(app.getByText('Nadia Berrada')).toHaveCount(0)
  await app.getByRole('button', { name: 'Hind Chraibi' }).click()
  const access = app.getByRole('switch', { name: 'active account' })
  // The first answer is lost: the app asks again, and the state must not turn back.
  let lost = false
  await page.route('**/Apps.php*', async route => {
    const before = platform.log.length
    const response = await route.fetch()
    if (lost || !platform.log.slice(before).includes('Gistion_Supervisors_onoffUser'))
      return route.fulfill({ response })
    lost = true
    return route.abort()
  })
  await access.click()
  await expect(access).not.toBeChecked()
  await expect(page.getByRole('status')).toContainText('Done')
  expect(world.links.find(({ id }) => id === '301')?.open).toBe(false)
  await until(other, other.getByText('Cabinet Atlas'))
  await expect(tiles(other)).toHaveCount(0)

  await access.click()
  await expect(access).toBeChecked()
  const account = other.getByRole('button', { name: 'Cabinet Atlas' })
  await until(other, account)
  await account.click()
  await expect(tiles(other).first()).toBeVisible()
  await app.getByRole('button', { name: 'delete' }).click()
  await expect(app.getByText('Hind Chraibi')).toHaveCount(0)
  expect(world.links.some(({ id }) => id === '301')).toBe(false)
  await until(other, other.getByText(/changed or removed|no longer have access/))
  await other.context().close()
})

test('whoever was removed while their app was closed is told so, once', async ({ page, platform }) => {
  const { world } = platform
  await signIn(page, platform, { user: '204', kind: 'dentiste', permissions: 'y,y-1-0-1,n,n,n,n@n', language: 'en' })
  const told = page.getByRole('dialog', { name: 'changed or removed' })
  const leave = async (left: string, next: string) => {
    world.links = world.links.filter(({ user, account }) => user !== '204' || account !== left)
    await restart(page)
    await told.getByRole('button', { name: 'Close' }).click()
    await restart(page)
    await page.getByRole('button', { name: next }).click()
    await expect(told).toHaveCount(0)
  }
  await leave('1', 'Cabinet Ain Diab')
  await expect(tiles(page).first()).toBeVisible()
  await leave('204', 'Create a new account')
})

test('rights that are ticked and unticked again are not sent, and what hangs on a lost right is lost', async ({
  page,
  platform,
}) => {
  const { world, log } = platform
  world.menus.plans['4'] = { options: 'colis', parcels: '3' }
  const member = world.links.find(({ id }) => id === '303')!
  const ticked = [
    'spoplabo_ny',
    'spoplaboMenuproduits_ny',
    'spoplaboMenuproduits_editinfo',
    'spoplaboAbonn_ny',
    'spoplaboAbonn_MenulabortoireAfiche',
    'spoplaboAbonn_afichqr',
    'spoplaboAbonn_MenuafichinfoColisBOITE',
  ]
  member.permissions = encodeHeldRights(laboratoryLayout, new Set(ticked))
  const app = await admin(page, platform, 'Gistion_page_G2_Supervisors', 'laboratoire_dentaire')
  await app.getByRole('button', { name: 'Omar Sefrioui' }).click()
  await app.getByRole('button', { name: 'Permissions' }).click()
  const save = app.getByRole('button', { name: 'Save Changes' })
  const jobs = app.getByRole('switch', { name: /^job advertisements/ })
  await jobs.click()
  // Somebody who is called away goes on where they were.
  await app.locator('#id_labo').click()
  await page.keyboard.press('Escape')
  await app.getByRole('button', { name: 'Omar Sefrioui' }).click()
  await app.getByRole('button', { name: 'Permissions' }).click()
  await expect(jobs).toBeChecked()
  await jobs.click()
  await save.click()
  await expect(save).toBeHidden()
  expect(log.some(verb => verb.endsWith('Saveinfo'))).toBe(false)

  await app.getByRole('button', { name: 'Laboratories' }).click()
  await expect(app.getByRole('switch', { name: /^Expected parcels/ })).toBeVisible()
  await app.getByRole('switch', { name: /^List of laboratories/ }).click()
  await expect(app.getByRole('switch', { name: /^Product control/ })).toBeHidden()
  await expect(app.getByRole('switch', { name: /^Subscription Information/ })).toBeVisible()
  // Whoever comes back saves from another tab.
  await page.reload()
  await save.click()
  // What never shows stays as it was.
  await expect
    .poll(() => member.permissions)
    .toBe(encodeHeldRights(laboratoryLayout, new Set(ticked.filter(right => !right.includes('Menuproduits')))))
})

test('the account gets its place on the map from where the administrator stands', async ({
  page,
  context,
  platform,
}) => {
  const [account] = platform.world.accounts
  account!.position = ''
  const app = await admin(page, platform, 'Gistion_page_G2_Info')
  await app.getByRole('button', { name: 'Your exact geographical location' }).click()
  const unknown = app.getByText('has not been determined')
  await expect(unknown).toBeVisible()
  // Whoever refuses to tell where the phone is can leave at once.
  await app.getByRole('button', { name: 'Select Location' }).click()
  await page.getByRole('button', { name: 'Cancel' }).click()
  await expect(unknown).toBeVisible()

  await context.grantPermissions(['geolocation'])
  await context.setGeolocation({ latitude: 33.6, longitude: -7.62 })
  await app.getByRole('button', { name: 'Select Location' }).click()
  await expect(app.frameLocator('#MAPSFrame').getByText('33.6, -7.62')).toBeVisible()
})

test('a place that was asked for twice is sent once: nobody is told to check it', async ({ page, platform }) => {
  await page.clock.install()
  await page.addInitScript(() => {
    const asked: PositionCallback[] = []
    navigator.geolocation.getCurrentPosition = found => asked.push(found)
    const coords = { latitude: 33.6, longitude: -7.62 } as GeolocationCoordinates
    window.addEventListener('found', () => asked.map(found => found({ coords } as GeolocationPosition)))
  })
  await signIn(page, platform, { kind: 'dentiste', language: 'en', session: { PAGE_TempValue: 'PAGE_GPS<@@>1' } })
  await open(page, 'Gistion_page_G2_Info-GPS')
  await page.getByRole('button', { name: 'Cancel' }).waitFor()
  await page.clock.runFor(16_000)
  await page.getByRole('button', { name: 'Try again' }).click()
  await page.evaluate(() => window.dispatchEvent(new Event('found')))
  await expectScreen(page, 'HomeAplication')
  expect(platform.world.accounts[0]!.position).toBe('33.6,-7.62')
  expect(platform.log.filter(verb => verb.endsWith('editGPRS'))).toHaveLength(1)
})

test('an account that was handed over is no longer the one’s who ran it', async ({ page, platform }) => {
  const app = await admin(page, platform, 'Gistion_page_G2_Supervisors')
  await app.getByRole('button', { name: 'Transfer account' }).click()
  await app.getByLabel('phone number').fill('0600000000')
  await app.getByRole('button', { name: 'Save & Log Out' }).click()
  await expect(app.getByText('Check the phone number')).toBeVisible()
  // What stands there is what is sent.
  await app.getByLabel('phone number').fill('+212 661 20 02 03')
  await expect(app.getByLabel('phone number')).toHaveValue('0661200203')
  await app.getByRole('button', { name: 'Save & Log Out' }).click()
  await expect(page.getByRole('button', { name: 'Clinique du Parc' })).toBeVisible({ timeout: 20_000 })
  await expect(page.getByRole('button', { name: 'Cabinet Atlas' })).toBeHidden()
  expect(platform.world.links.find(({ account }) => account === '1')?.user).toBe('203')
})
