// An administrator manages the account and its staff. Changes on one phone take effect on the others at once.
import type { Browser, FrameLocator, Locator, Page } from '@playwright/test'
import decodeQR from 'qr/decode.js'
import sharp from 'sharp'
import type { Platform } from '../server/platform'
import { encodeHeldRights } from '../src/core/wire/heldRights'
import { laboratoryLayout, practiceLayout } from '../src/core/wire/rightsLayouts'
import { content, expect, expectScreen, installedStorage, open, seedStorage, signIn, test } from './app'
import { fakeCameraOptions, showToCamera } from './camera'
import { countRequests } from './servers'

test.use(fakeCameraOptions)

const openAsAdministrator = async (page: Page, platform: Platform, screen: string, kind = 'dentiste') => {
  await signIn(page, platform, { kind, language: 'en' })
  await open(page, screen)
  return content(page)
}

/** Opens the list of accounts on another user's phone. */
const openOtherPhone = async (browser: Browser, baseURL: string | undefined, platform: Platform, id: string) => {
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

const runClockUntilVisible = (page: Page, element: Locator) =>
  expect(async () => {
    await page.clock.runFor(1000)
    await expect(element).toBeVisible({ timeout: 500 })
  }).toPass()

const tiles = (page: Page) => content(page).locator('#hub').getByRole('button')

const readQRCode = async (picture: Buffer) => {
  const { data, info } = await sharp(picture).ensureAlpha().raw().toBuffer({ resolveWithObject: true })
  return decodeQR({ width: info.width, height: info.height, data })
}

test('gives a new colleague only the access rights that the administrator selects', async ({
  page,
  platform,
  browser,
  baseURL,
}) => {
  await page.clock.install()
  const app = await openAsAdministrator(page, platform, 'Gistion_page_G2_Supervisors')
  await app.getByRole('button', { name: 'Add a new manager' }).click()
  const code = app.getByAltText('QR')
  await expect(code).toBeVisible()
  showToCamera(await readQRCode(await code.screenshot()))

  const other = await openOtherPhone(browser, baseURL, platform, '203')
  await other.getByRole('button', { name: 'QR INVITE' }).click()
  await other.getByRole('button', { name: 'Cabinet Atlas' }).click()
  await expect(content(other).getByText('You do not have all the permissions.')).toBeVisible()
  await expect(tiles(other)).toHaveCount(0)

  // The administrator's screen checks every ten seconds whether somebody has joined, and then shows the list.
  const member = app.getByRole('button', { name: 'Karim Tazi' })
  await runClockUntilVisible(page, member)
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

  await expect(other.getByRole('alertdialog')).toContainText('Checked for modifications')
  await expect(tiles(other)).toHaveText(['Laboratories', 'Buy and Sell'])
  // The next colleague gets another code.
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

test('immediately signs colleagues out of an account when they are suspended or removed', async ({
  page,
  platform,
  browser,
  baseURL,
}) => {
  const { world } = platform
  const other = await openOtherPhone(browser, baseURL, platform, '204')
  await other.getByRole('button', { name: 'Cabinet Atlas' }).click()
  await expect(tiles(other).first()).toBeVisible()

  const app = await openAsAdministrator(page, platform, 'Gistion_page_G2_Supervisors')
  await expect(app.locator('.card', { hasText: 'Hind Chraibi' })).toContainText('Active account')
  // Another administrator has just removed Nadia Berrada.
  await app.getByRole('button', { name: 'Nadia Berrada' }).click()
  world.links = world.links.filter(({ id }) => id !== '302')
  await app.getByRole('switch', { name: 'Nadia Berrada' }).click()
  await expect(app.getByText('Nadia Berrada')).toHaveCount(0)
  await app.getByRole('button', { name: 'Hind Chraibi' }).click()
  const access = app.getByRole('switch', { name: 'active account' })
  // The first response to the switch gets lost. The app repeats the request, which must not turn the switch back.
  let isLost = false
  await page.route('**/Apps.php*', async route => {
    const before = platform.log.length
    const response = await route.fetch()
    const isSwitch = platform.log.slice(before).includes('Gistion_Supervisors_onoffUser')
    if (isLost || !isSwitch) return route.fulfill({ response })
    isLost = true
    return route.abort()
  })
  await access.click()
  await expect(access).not.toBeChecked()
  await expect(page.getByRole('status')).toContainText('Done')
  expect(world.links.find(({ id }) => id === '301')?.open).toBe(false)
  await runClockUntilVisible(other, other.getByText('Cabinet Atlas'))
  await expect(tiles(other)).toHaveCount(0)

  await access.click()
  await expect(access).toBeChecked()
  const account = other.getByRole('button', { name: 'Cabinet Atlas' })
  await runClockUntilVisible(other, account)
  await account.click()
  await expect(tiles(other).first()).toBeVisible()
  await app.getByRole('button', { name: 'delete' }).click()
  await expect(app.getByText('Hind Chraibi')).toHaveCount(0)
  expect(world.links.some(({ id }) => id === '301')).toBe(false)
  await runClockUntilVisible(other, other.getByRole('button', { name: 'QR INVITE' }))
  await expect(account).toHaveCount(0)
  await other.context().close()
})

const openRightsOfOmar = async (app: FrameLocator) => {
  await app.getByRole('button', { name: 'Omar Sefrioui' }).click()
  await app.getByRole('button', { name: 'Permissions' }).click()
}

test('sends no request if an access right was switched on and off again, or has no effect', async ({
  page,
  platform,
}) => {
  const member = platform.world.links.find(({ id }) => id === '303')!
  member.permissions = encodeHeldRights(laboratoryLayout, new Set(['spoplabo_ny']))
  const app = await openAsAdministrator(page, platform, 'Gistion_page_G2_Supervisors', 'laboratoire_dentaire')
  await openRightsOfOmar(app)
  const save = app.getByRole('button', { name: 'Save Changes' })
  const jobs = app.getByRole('switch', { name: /^job advertisements/ })
  await jobs.click()
  await jobs.click()
  await app.getByRole('button', { name: 'Laboratories' }).click()
  const catalogue = app.getByRole('switch', { name: /^List of laboratories/ })
  await catalogue.click()
  // This right depends on the one above it.
  await app.getByRole('switch', { name: /^Product control/ }).click()
  await catalogue.click()
  await save.click()
  await expect(save).toBeHidden()
  expect(countRequests(platform, 'Saveinfo')).toBe(0)
  // A reload also forgets what isn't saved.
  await catalogue.click()
  await page.reload()
  await app.getByRole('button', { name: 'Laboratories' }).click()
  await expect(catalogue).not.toBeChecked()
  await expect(save).toBeHidden()
})

test('removes an access right together with all rights that depend on it', async ({ page, platform }) => {
  const { world } = platform
  world.catalogues.plans['4'] = { options: 'colis', parcels: '3' }
  const member = world.links.find(({ id }) => id === '303')!
  const rights = [
    'spoplabo_ny',
    'spoplaboMenuproduits_ny',
    'spoplaboMenuproduits_editinfo',
    'spoplaboAbonn_ny',
    'spoplaboAbonn_MenulabortoireAfiche',
    'spoplaboAbonn_afichqr',
    'spoplaboAbonn_MenuafichinfoColisBOITE',
  ]
  member.permissions = encodeHeldRights(laboratoryLayout, new Set(rights))
  const app = await openAsAdministrator(page, platform, 'Gistion_page_G2_Supervisors', 'laboratoire_dentaire')
  await openRightsOfOmar(app)
  await app.getByRole('button', { name: 'Laboratories' }).click()
  await expect(app.getByRole('switch', { name: /^Expected parcels/ })).toBeVisible()
  await app.getByRole('switch', { name: /^List of laboratories/ }).click()
  await expect(app.getByRole('switch', { name: /^Product control/ })).toBeHidden()
  await expect(app.getByRole('switch', { name: /^Subscription Information/ })).toBeVisible()
  await app.getByRole('button', { name: 'Save Changes' }).click()
  // Rights that the form doesn't display are unchanged.
  await expect
    .poll(() => member.permissions)
    .toBe(encodeHeldRights(laboratoryLayout, new Set(rights.filter(right => !right.includes('Menuproduits')))))
})

test('saves the phone’s position as the account’s location only with the user’s permission', async ({
  page,
  context,
  platform,
}) => {
  const [account] = platform.world.accounts
  account!.position = ''
  const app = await openAsAdministrator(page, platform, 'Gistion_page_G2_Info')
  const map = app.getByRole('button', { name: 'Your exact geographical location' })
  await map.click()
  const unknown = app.getByText('has not been determined')
  await expect(unknown).toBeVisible()
  await app.getByRole('button', { name: 'Select Location' }).click()
  await expectScreen(page, 'Gistion_page_G2_Info-GPS')
  await page.keyboard.press('Escape')
  await expect(app.getByLabel('Commercial name')).toBeVisible()
  await map.click()
  await expect(unknown).toBeVisible()

  await context.grantPermissions(['geolocation'])
  await context.setGeolocation({ latitude: 33.6, longitude: -7.62 })
  await app.getByRole('button', { name: 'Select Location' }).click()
  await expect.poll(() => account!.position).toBe('33.6,-7.62')
  await expect(app.getByLabel('Commercial name')).toBeVisible()
  await map.click()
  await expect(app.frameLocator('#MAPSFrame').getByText('33.6, -7.62')).toBeVisible()
})

test('sends the phone’s location only once, even if the phone reports it twice', async ({ page, platform }) => {
  await page.clock.install()
  // Each attempt to read the position waits until the test finds it for all of them.
  await page.addInitScript(() => {
    const attempts: PositionCallback[] = []
    navigator.geolocation.getCurrentPosition = onSuccess => attempts.push(onSuccess)
    const coords = { latitude: 33.6, longitude: -7.62 } as GeolocationCoordinates
    window.addEventListener('found', () => attempts.map(onSuccess => onSuccess({ coords } as GeolocationPosition)))
  })
  await signIn(page, platform, { kind: 'dentiste', language: 'en', session: { PAGE_TempValue: 'PAGE_GPS<@@>1' } })
  await open(page, 'Gistion_page_G2_Info-GPS')
  await page.getByPlaceholder('activate the (GPS)').waitFor()
  await page.clock.runFor(16_000)
  await page.getByRole('button', { name: 'Try again' }).click()
  await page.evaluate(() => window.dispatchEvent(new Event('found')))
  await expectScreen(page, 'HomeAplication')
  expect(platform.world.accounts[0]!.position).toBe('33.6,-7.62')
  expect(countRequests(platform, 'editGPRS')).toBe(1)
})

test('removes a transferred account from the list of its previous administrator', async ({ page, platform }) => {
  const app = await openAsAdministrator(page, platform, 'Gistion_page_G2_Supervisors')
  await app.getByRole('button', { name: 'Transfer account' }).click()
  // The field removes the country code and the spaces.
  await app.getByLabel('phone number').fill('+212 661 20 02 03')
  await expect(app.getByLabel('phone number')).toHaveValue('0661200203')
  await app.getByRole('button', { name: 'Save & Log Out' }).click()
  await expect(page.getByRole('button', { name: 'Clinique du Parc' })).toBeVisible({ timeout: 20_000 })
  await expect(page.getByRole('button', { name: 'Cabinet Atlas' })).toBeHidden()
  expect(platform.world.links.find(({ account }) => account === '1')?.user).toBe('203')
})
