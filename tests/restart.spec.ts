// A phone can close the app at any time. After a restart, users are still signed in, and find their own data and the results
// of their last action.
import type { Page } from '@playwright/test'
import type { Platform } from '../server/platform'
import type { ScreenName } from '../src/core/wire/screenNames'
import {
  closeApp,
  content,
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
import { failRequests, holdRequests } from './servers'

const practice = '1<_>admin'
const laboratory = '4<_>admin'
const listOfAccounts = 'the list of accounts'

const prepareLeaving = async (page: Page, platform: Platform) => {
  await signIn(page, platform, { kind: 'dentiste', language: 'en' })
  await open(page, 'Gistion')
  return content(page).getByRole('button', { name: 'Switch account' })
}

/**
 * What Salma does just before the app is closed. Each function prepares an action, and returns the button for her last tap.
 */
const actions = {
  'signs in': async (page: Page, { world }: Platform) => {
    world.users[0]!.defaultLink = world.links.find(({ account }) => account === '1')!.id
    await seedStorage(page, installedStorage('en'))
    await open(page, 'Compte_User')
    return page.getByRole('button', { name: 'Salma Benali' })
  },
  'leaves her practice': prepareLeaving,
  'switches to her laboratory': async (page: Page, platform: Platform) => {
    await (await prepareLeaving(page, platform)).click()
    return page.getByRole('button', { name: 'Laboratoire du Centre' })
  },
}

// The moments at which the app is closed. Each promise resolves at that moment.

/** The app is closed when the servers have received the request, but haven't carried it out. */
const beforeProcessing = (verb: string) => (_: Page, platform: Platform) => failRequests(platform, verb, 503)

/** The app is closed when it opens the screen, which then never loads. */
const beforeScreen = (screen: ScreenName) => (page: Page) =>
  new Promise<void>(resolve => void page.route(`/?${screen}`, () => resolve()))

for (const [action, when, momentOf, expected] of [
  ['signs in', 'before the list of accounts opens', beforeScreen('Compte_UserLogin'), practice],
  ['signs in', 'before the servers process the request', beforeProcessing('CompteUser_Login'), practice],
  ['signs in', 'before her home screen opens', beforeScreen('Home'), practice],
  ['leaves her practice', 'before the list of accounts opens', beforeScreen('Compte_UserLogin'), listOfAccounts],
  ['switches to her laboratory', 'before its home screen opens', beforeScreen('Home'), laboratory],
] as const)
  test(`a user who ${action} stays signed in if the app is closed ${when}`, async ({ page, platform }) => {
    const lastButton = await actions[action](page, platform)
    await lastButton.waitFor()
    const moment = momentOf(page, platform)
    await lastButton.click()
    await moment
    await closeApp(page)
    platform.state.trouble = undefined
    await page.unrouteAll()
    await restart(page)
    if (expected === listOfAccounts) return expect(page.getByRole('button', { name: 'Cabinet Atlas' })).toBeVisible()
    await expectScreen(page, 'HomeAplication_plus')
    expect(await readStorage(page, 'LS_CompteUser_IDCompteGeneral')).toEqual([expected])
  })

// ---- Several windows and accounts ----

const nameOf = (window: Page, account: string) => window.frameLocator('#idHomeconfig').getByText(account)

/** Opens a second browser window at the shell's address, as from the browser's history. */
const openWindow = async (page: Page, prepare: (window: Page) => unknown = () => {}) => {
  const window = await page.context().newPage()
  await prepare(window)
  await open(window, 'HomeAplication')
  await expectScreen(window, 'HomeAplication_plus')
  return window
}

test('opening a second window neither signs the user out nor interrupts the first window', async ({
  page,
  platform,
}) => {
  const connection = page.waitForEvent('websocket')
  const more = { LSL_GISTION__CompteUserSersocketIo: 'y<_>1' }
  await signIn(page, platform, { kind: 'dentiste', language: 'en', more })
  await open(page, 'Gistion_page_G2_Info')
  await content(page).getByLabel('ward or district').fill('Anfa')
  const webSocket = await connection
  const window = await openWindow(page, window =>
    // Delays the second window's sign-in until the first one has received the latest state from the servers.
    window.route(
      '**/Apps.php*',
      async route => {
        await webSocket.waitForEvent('framereceived', ({ payload }) => String(payload).includes('datamsg'))
        await route.fallback()
      },
      { times: 1 },
    ),
  )
  await content(page).getByRole('button', { name: /^Save/ }).click()
  await expect.poll(() => platform.world.accounts[0]!.district).toBe('Anfa')
  // Only a screen that sends requests shows whether the user is still signed in.
  await open(window, 'Gistion_page_G2_Info')
  await expect(content(window).getByLabel('ward or district')).toHaveValue('Anfa')
})

for (const [where, screen, screenParams] of [
  ['with a form open', 'Gistion_page_G2_Info', ''],
  ['outside the shell', 'Gistion_page_G2_Info-GPS', 'PAGE_GPS<@@>1'],
] as const)
  test(`switching accounts in one window also switches the account in another window ${where}`, async ({
    page,
    platform,
  }) => {
    // Blocks the real-time connection, which would also report the switch, but later.
    await page.route('**/socket.io/**', route => route.abort())
    const session = { PAGE_TempValue: screenParams, PAGE_AUTOLODING: '4@Laboratoire du Centre' }
    await signIn(page, platform, { kind: 'dentiste', language: 'en', session })
    await open(page, screen)
    await expectScreen(page, screen)
    const window = await openWindow(page)
    await open(window, 'Gistion')
    const releaseRequests = await holdRequests(page)
    await content(window).getByRole('button', { name: 'Switch account' }).click()
    await window.getByRole('button', { name: 'Laboratoire du Centre' }).click()
    await expect(nameOf(window, 'Laboratoire du Centre')).toBeVisible()
    await open(window, 'Gistion_page_G2_Info')
    await expectScreen(window, 'Gistion_page_G2_Info')
    releaseRequests()
    await expect(nameOf(page, 'Laboratoire du Centre')).toBeVisible()
    expect(await page.evaluate(() => sessionStorage.getItem('mirvaleTOKEN_PAGE_AUTOLODING'))).toBe('')
  })

for (const [oldWindow, isOpen] of [
  ['an open window', true],
  ['a reopened window', false],
] as const)
  test(`${oldWindow} of the previous user doesn’t sign out the new user`, async ({ page, platform }) => {
    platform.world.users.find(({ id }) => id === '204')!.devices = ['*']
    await signIn(page, platform, { kind: 'dentiste', language: 'en' })
    await open(page, 'HomeAplication')
    await expectScreen(page, 'HomeAplication_plus')
    const window = await openWindow(page)
    if (!isOpen) await closeApp(page)
    await open(window, 'Gistion')
    await content(window).locator('#id_Logout_user').click()
    await window.getByRole('button', { name: 'Hind Chraibi' }).click()
    await expect(nameOf(window, 'Cabinet Ain Diab')).toBeVisible()
    if (!isOpen) await open(page, 'HomeAplication')
    await expect(nameOf(page, 'Cabinet Ain Diab')).toBeVisible()
    await open(page, 'Gistion_page_G2_Info')
    await expect(content(page).getByLabel('ward or district')).toBeVisible()
    await expect(nameOf(window, 'Cabinet Ain Diab')).toBeVisible()
  })

test('keeps the cart and the selected laboratory until the user switches to another account', async ({
  page,
  platform,
}) => {
  const { world } = platform
  const readCartAndLaboratory = () =>
    page.evaluate(() => [
      localStorage.getItem('mirvaleTOKEN_STORS_Panier'),
      sessionStorage.getItem('mirvaleTOKEN_PAGE_AUTOLODING'),
    ])
  const [cart, selectedLaboratory] = ['12,1,vide', '4@Laboratoire du Centre']
  await signIn(page, platform, {
    kind: 'dentiste',
    language: 'en',
    more: { STORS_Panier: cart, STORS_PanierNBR: '1' },
    session: { PAGE_AUTOLODING: selectedLaboratory },
  })
  await open(page, 'HomeAplication')
  await expectScreen(page, 'HomeAplication_plus')
  // After a change of the account, the app enters the same account again.
  world.accounts[0]!.token = 'changed'
  platform.notifyListeners()
  await page.waitForURL('/?Compte_UserLogin')
  await expectScreen(page, 'HomeAplication_plus')
  expect(await readCartAndLaboratory()).toEqual([cart, selectedLaboratory])

  // The user loses access to the account, and enters another one.
  world.links = world.links.filter(({ user, account }) => user !== '1' || account !== '1')
  platform.notifyListeners()
  await page.getByRole('button', { name: 'Clinique du Parc' }).click()
  await expectScreen(page, 'HomeAplication_plus')
  expect(await readCartAndLaboratory()).toEqual(['', ''])
})

// ---- Requests without a response ----

const gloves = '102,1,1021'

/** Opens the checkout for the product in the cart, and returns the button that sends the order. */
const openCheckout = async (page: Page, platform: Platform) => {
  const more = { STORS_Panier: gloves, STORS_PanierNBR: '1' }
  const session = { PAGE_TempValue: 'NOTIFICATION<@@>102' }
  await signIn(page, platform, { kind: 'dentiste', language: 'en', more, session })
  await open(page, 'HomeAplication_p2_produit')
  const app = content(page)
  await app.getByRole('button', { name: 'Send the request' }).click()
  await app.getByRole('button', { name: 'pay cash' }).click()
  return app.getByRole('button', { name: 'Confirmation' })
}

test('says that an order may have failed if the app was closed before the response arrived', async ({
  page,
  platform,
}) => {
  const confirm = await openCheckout(page, platform)
  const received = failRequests(platform, '_Produit_commandProduit', 'lost')
  await confirm.click()
  await received
  await closeApp(page)
  platform.state.trouble = undefined
  await restart(page)
  await expect(content(page).getByText('may not have gone through')).toBeVisible()
})
