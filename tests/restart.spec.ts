// A phone may end the app at any time. Users must then find their own data again, never somebody else's, and must not
// be locked out.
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
import { givePhoto } from './phone'

const practice = '1<_>admin'
const laboratory = '4<_>admin'
const list = 'the list of accounts'

const leave = async (page: Page, platform: Platform) => {
  await signIn(page, platform, { kind: 'dentiste', language: 'en' })
  await open(page, 'Gistion')
  return content(page).getByRole('button', { name: 'Switch account' })
}

/** What Salma does before the app ends. Each function returns the button for her last tap. */
const roads = {
  'signs in': async (page: Page, { world }: Platform) => {
    world.users[0]!.defaultLink = world.links.find(({ account }) => account === '1')!.id
    await seedStorage(page, installedStorage('en'))
    await open(page, 'Compte_User')
    return page.getByRole('button', { name: 'Salma Benali' })
  },
  'leaves her practice': leave,
  'enters her laboratory': async (page: Page, platform: Platform) => {
    await (await leave(page, platform)).click()
    return page.getByRole('button', { name: 'Laboratoire du Centre' })
  },
}

/** Resolves when the servers receive the request. They carry it out only if `isDone`, and reply with an error. */
const heard =
  (verb: string, isDone: boolean) =>
  (_: Page, { state }: Platform) =>
    new Promise<void>(resolve => {
      state.trouble = name => {
        if (name !== verb) return
        resolve()
        return isDone ? 'lost' : 503
      }
    })

/** Resolves when the app asks for the next screen, which then never loads. */
const before = (screen: ScreenName) => (page: Page) =>
  new Promise<void>(resolve => void page.route(`/?${screen}`, () => resolve()))

for (const [road, when, moment, place] of [
  ['signs in', 'before the list of accounts opens', before('Compte_UserLogin'), practice],
  ['signs in', 'before the servers process it', heard('CompteUser_Login', false), practice],
  ['signs in', 'before her home screen opens', before('Home'), practice],
  ['leaves her practice', 'before the list of accounts opens', before('Compte_UserLogin'), list],
  ['enters her laboratory', 'right after her tap', before('Compte_UserLogin'), list],
  ['enters her laboratory', 'before the servers process it', heard('CompteUser_SelectCOPMTEGENERAL', false), list],
  ['enters her laboratory', 'before the servers answer', heard('CompteUser_SelectCOPMTEGENERAL', true), laboratory],
  ['enters her laboratory', 'before its home screen opens', before('Home'), laboratory],
] as const)
  test(`a user who ${road} is still signed in if the app ends ${when}`, async ({ page, platform }) => {
    const last = await roads[road](page, platform)
    await last.waitFor()
    const reached = moment(page, platform)
    await last.click()
    await reached
    await closeApp(page)
    platform.state.trouble = undefined
    await page.unrouteAll()
    await restart(page)
    if (place === list) return expect(page.getByRole('button', { name: 'Cabinet Atlas' })).toBeVisible()
    await expectScreen(page, 'HomeAplication_plus')
    expect(await readStorage(page, 'LS_CompteUser_IDCompteGeneral')).toEqual([place])
  })

// ---- What belongs to an account ----

const nameOf = (window: Page, account: string) => window.frameLocator('#idHomeconfig').getByText(account)

/** Opens a second browser window at the shell's address, which the browser remembers. */
const openWindow = async (page: Page, prepare: (window: Page) => unknown = () => {}) => {
  const window = await page.context().newPage()
  await prepare(window)
  await open(window, 'HomeAplication')
  await expectScreen(window, 'HomeAplication_plus')
  return window
}

test('a second window neither signs the user out nor interrupts the first one', async ({ page, platform }) => {
  const line = page.waitForEvent('websocket')
  const more = { LSL_GISTION__CompteUserSersocketIo: 'y<_>1' }
  await signIn(page, platform, { kind: 'dentiste', language: 'en', more })
  await open(page, 'Gistion_page_G2_Info')
  await content(page).getByLabel('ward or district').fill('Anfa')
  const news = await line
  const window = await openWindow(page, window =>
    // Delays the second window's sign-in until the first one has received the latest state from the servers.
    window.route(
      '**/Apps.php*',
      async route => {
        await news.waitForEvent('framereceived', ({ payload }) => String(payload).includes('datamsg'))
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

for (const [where, screen, handed] of [
  ['with a form open', 'Gistion_page_G2_Info', ''],
  ['outside the shell', 'Gistion_page_G2_Info-GPS', 'PAGE_GPS<@@>1'],
] as const)
  test(`switching accounts in one window switches every window, even one ${where}`, async ({ page, platform }) => {
    // Blocks the real-time connection, which would also report the switch, but later.
    await page.route('**/socket.io/**', route => route.abort())
    const session = { PAGE_TempValue: handed, PAGE_AUTOLODING: '4@Laboratoire du Centre' }
    await signIn(page, platform, { kind: 'dentiste', language: 'en', session })
    await open(page, screen)
    await expectScreen(page, screen)
    const window = await openWindow(page)
    await open(window, 'Gistion')
    let follow = () => {}
    const isUsed = new Promise<void>(resolve => {
      follow = resolve
    })
    await page.route('**/Apps.php*', route => isUsed.then(() => route.fallback()))
    await content(window).getByRole('button', { name: 'Switch account' }).click()
    await window.getByRole('button', { name: 'Laboratoire du Centre' }).click()
    await expect(nameOf(window, 'Laboratoire du Centre')).toBeVisible()
    await open(window, 'Gistion_page_G2_Info')
    await expectScreen(window, 'Gistion_page_G2_Info')
    follow()
    await expect(nameOf(page, 'Laboratoire du Centre')).toBeVisible()
    expect(await page.evaluate(() => sessionStorage.getItem('mirvaleTOKEN_PAGE_AUTOLODING'))).toBe('')
  })

for (const isOpen of [true, false])
  test(`the next user stays signed in when a window of the previous user ${isOpen ? 'is still open' : 'opens again'}`, async ({
    page,
    platform,
  }) => {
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

test('keeps the cart and the chosen laboratory for their account, and clears them in any other', async ({
  page,
  platform,
}) => {
  const { world } = platform
  const things = () =>
    page.evaluate(() => [
      localStorage.getItem('mirvaleTOKEN_STORS_Panier'),
      sessionStorage.getItem('mirvaleTOKEN_PAGE_AUTOLODING'),
    ])
  const left = ['12,1,vide', '4@Laboratoire du Centre']
  await signIn(page, platform, {
    kind: 'dentiste',
    language: 'en',
    more: { STORS_Panier: left[0], STORS_PanierNBR: '1' },
    session: { PAGE_AUTOLODING: left[1] },
  })
  await open(page, 'HomeAplication')
  await expectScreen(page, 'HomeAplication_plus')
  world.accounts[0]!.token = 'changed'
  platform.changed()
  await page.waitForURL('/?Compte_UserLogin')
  await expectScreen(page, 'HomeAplication_plus')
  expect(await things()).toEqual(left)

  world.links = world.links.filter(({ user, account }) => user !== '1' || account !== '1')
  platform.changed()
  await page.getByRole('button', { name: 'Close' }).click()
  await page.getByRole('button', { name: 'Clinique du Parc' }).click()
  await expectScreen(page, 'HomeAplication_plus')
  expect(await things()).toEqual(['', ''])
})

// ---- Requests without an answer ----

const cart = '102,1,1021'

/** Prepares an order for what is in the cart, and returns the button that sends it. */
const beginOrder = async (page: Page, platform: Platform) => {
  const more = { STORS_Panier: cart, STORS_PanierNBR: '1' }
  const session = { PAGE_TempValue: 'NOTIFICATION<@@>102' }
  await signIn(page, platform, { kind: 'dentiste', language: 'en', more, session })
  await open(page, 'HomeAplication_p2_produit')
  const app = content(page)
  await app.getByRole('button', { name: 'Send the request' }).click()
  await app.getByRole('button', { name: 'pay cash' }).click()
  return app.getByRole('button', { name: 'Confirmation' })
}

for (const [what, isPlaced] of [
  ['removes it from the cart', true],
  ['keeps it in the cart if it never arrived, even after a similar order', false],
] as const)
  test(`reports an order that was being sent when the app ended, and ${what}`, async ({ page, platform }) => {
    const confirm = await beginOrder(page, platform)
    const reached = heard('Apps_DL__VazuzozoDuv=Mirvale_list_Stors_Produit_commandProduit', isPlaced)(page, platform)
    await confirm.click()
    await reached
    await closeApp(page)
    platform.state.trouble = undefined
    await restart(page)
    const app = content(page)
    await expect(app.getByText('may not have gone through')).toBeVisible()
    await app.getByRole('button', { name: 'Check' }).click()
    await expect(app.getByRole('button', { name: /^Latex gloves/ })).toHaveCount(isPlaced ? 2 : 1)
    expect(await readStorage(page, 'STORS_Panier')).toEqual([isPlaced ? '' : cart])
  })

test('says that nothing changed if the app ended before an order was sent', async ({ page, platform, context }) => {
  const confirm = await beginOrder(page, platform)
  // The app first asks for the list of orders, and gets no answer here.
  const asked = new Promise<void>(resolve => void page.route('**/Apps.php?*', () => resolve()))
  await confirm.click()
  await asked
  // Closes the page, because navigating away would end that request, and the order would be sent.
  const next = await context.newPage()
  await page.close()
  await next.goto('/')
  const told = content(next).getByRole('dialog', { name: 'nothing was changed' })
  await told.getByRole('button', { name: 'Check' }).click()
  await expectScreen(next, 'HomeAplication_p2_HistoryListCommand')
  expect(await readStorage(next, 'STORS_Panier', 'news')).toEqual([cart, ''])
})

/** In each case, the app ends while the servers are saving a photo. */
const photos = {
  'reports the photo of an ad once': {
    come: (page: Page, platform: Platform) => {
      const ad = platform.world.ads.all.find(({ kind }) => kind === 'DERIRIRIVERIV')!
      Object.assign(ad, { id: '1', account: '2', user: '1', state: 'e', photos: Array(10).fill('') })
      const session = {
        PAGE_TempValue: 'DERIRIRIVERIV<@@>1<@@>1<@@>vide',
        Lastpage_HomeAplication: 'HomeAplication_p4-DerirIriverivArticle_myarticle_EditFoto',
      }
      return signIn(page, platform, { kind: 'chirurgien_dentiste', language: 'en', session })
    },
    screen: 'HomeAplication_p4-DerirIriverivArticle_addFotoUPP',
    verb: /Article_addFoto_up$/,
    look: false,
  },
  'leads to the account’s pictures to check its new icon': {
    come: (page: Page, platform: Platform) =>
      signIn(page, platform, { kind: 'dentiste', language: 'en', session: { PAGE_TempValue: 'PAGE_iconavatar<@@>1' } }),
    screen: 'Gistion_page_G2_LogoAvatar-iconavatar-galery',
    verb: /iconavatar_edit$/,
    look: true,
  },
} as const

for (const [what, { come, screen, verb, look }] of Object.entries(photos))
  test(`${what} when the app ended before an answer`, async ({ page, platform }) => {
    await come(page, platform)
    await open(page, screen)
    const reached = new Promise<void>(resolve => {
      platform.state.trouble = name => {
        if (!verb.test(name)) return
        resolve()
        return 'lost'
      }
    })
    await givePhoto(page, page.getByRole('button', { name: 'Choose a photo' }))
    await reached
    await closeApp(page)
    platform.state.trouble = undefined
    await restart(page)
    const note = content(page).getByText('may not have gone through')
    await expect(note).toBeVisible()
    const check = content(page).getByRole('button', { name: 'Check' })
    await expect(check).toHaveCount(look ? 1 : 0)
    if (look) {
      await check.click()
      await expectScreen(page, 'Gistion_page_G2_LogoAvatar')
    }
    await expect.poll(() => readStorage(page, 'unanswered')).toEqual(['vide'])
  })

test('accepts the same PIN change again when the app ended before the answer', async ({ page, platform }) => {
  const [user] = platform.world.users
  user!.pin = '007451'
  const app = content(page)
  const change = async () => {
    await signIn(page, platform, { kind: 'dentiste', language: 'en' })
    await open(page, 'Gistion_page_G1_AccountProtection')
    await app.getByLabel('Current Password').pressSequentially('007451')
    await app.getByLabel('New Password').pressSequentially('001234')
    await app.getByLabel('Retype Password').pressSequentially('001234')
    await app.getByRole('button', { name: 'Save modifications' }).click()
  }
  const reached = heard('Gistion_G1_AccountProtection_edit', true)(page, platform)
  await change()
  await reached
  await closeApp(page)
  await page.evaluate(() => sessionStorage.clear())
  platform.state.trouble = undefined
  await change()
  await expect(app.getByText('Change successful')).toBeVisible()
  expect(user!.pin).toBe('001234')
  await restart(page)
  await expect(app.getByRole('heading', { name: 'Salma Benali' })).toBeVisible()
})
