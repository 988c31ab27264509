// Phones end the app whenever they like. Whatever somebody was about to do, they find their own things again, nobody
// else's, and no closed door.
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

/** What Salma is about to do, up to her last tap. */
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

/** The servers hear of it, and perhaps do it, but no answer comes. */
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

/** All is stored for the next screen, which isn't there yet. */
const before = (screen: ScreenName) => (page: Page) =>
  new Promise<void>(resolve => void page.route(`/?${screen}`, () => resolve()))

for (const [road, when, moment, place] of [
  ['signs in', 'before the accounts open', before('Compte_UserLogin'), practice],
  ['signs in', 'before the servers hear of it', heard('CompteUser_Login', false), practice],
  ['signs in', 'before her home opens', before('Home'), practice],
  ['leaves her practice', 'before the accounts open', before('Compte_UserLogin'), list],
  ['enters her laboratory', 'right behind her tap', before('Compte_UserLogin'), list],
  ['enters her laboratory', 'before the servers hear of it', heard('CompteUser_SelectCOPMTEGENERAL', false), list],
  ['enters her laboratory', 'before their answer', heard('CompteUser_SelectCOPMTEGENERAL', true), laboratory],
  ['enters her laboratory', 'before its home opens', before('Home'), laboratory],
] as const)
  test(`whoever ${road} is still signed in when the app ends ${when}`, async ({ page, platform }) => {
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

/** A second window, at the address that the browser remembers. */
const openWindow = async (page: Page, prepare: (window: Page) => unknown = () => {}) => {
  const window = await page.context().newPage()
  await prepare(window)
  await open(window, 'HomeAplication')
  await expectScreen(window, 'HomeAplication_plus')
  return window
}

test('a second window signs nobody out, and leaves the first one where it is', async ({ page, platform }) => {
  const line = page.waitForEvent('websocket')
  const more = { LSL_GISTION__CompteUserSersocketIo: 'y<_>1' }
  await signIn(page, platform, { kind: 'dentiste', language: 'en', more })
  await open(page, 'Gistion_page_G2_Info')
  await content(page).getByLabel('ward or district').fill('Anfa')
  const news = await line
  const window = await openWindow(page, window =>
    // While the second one signs in, the first one hears how things stand.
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
  // Only what asks the servers finds out whether somebody is signed in.
  await open(window, 'Gistion_page_G2_Info')
  await expect(content(window).getByLabel('ward or district')).toHaveValue('Anfa')
})

for (const [where, screen, handed] of [
  ['in a form', 'Gistion_page_G2_Info', ''],
  ['outside the shell', 'Gistion_page_G2_Info-GPS', 'PAGE_GPS<@@>1'],
] as const)
  test(`whoever goes on in another account goes on there in every window, also ${where}`, async ({
    page,
    platform,
  }) => {
    // The servers may tell it, too, but later.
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
  test(`the next person stays signed in when a window of the one before ${isOpen ? 'is still open' : 'opens again'}`, async ({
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

test('a cart and a chosen laboratory wait for their account, and go along into no other', async ({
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

// ---- What had no answer yet ----

const cart = '102,1,1021'

/** Comes to the last tap of an order for what is in the cart. */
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
  ['leaves the cart', true],
  ['stays in it when it never arrived, although one like it did before', false],
] as const)
  test(`an order that was on its way when the app ended is told, and ${what}`, async ({ page, platform }) => {
    const confirm = await beginOrder(page, platform)
    const reached = heard('Apps_DL__VazuzozoDuv=Mirvale_list_Stors_Produit_commandProduit', isPlaced)(page, platform)
    await confirm.click()
    await reached
    await closeApp(page)
    platform.state.trouble = undefined
    await restart(page)
    const app = content(page)
    await expect(app.getByText('We got no answer')).toBeVisible()
    await app.getByRole('button', { name: 'Check' }).click()
    await expect(app.getByRole('button', { name: /^Latex gloves/ })).toHaveCount(isPlaced ? 2 : 1)
    expect(await readStorage(page, 'STORS_Panier')).toEqual([isPlaced ? '' : cart])
  })

test('an order that had yet to leave when the app ended is told, too', async ({ page, platform, context }) => {
  const confirm = await beginOrder(page, platform)
  // The list of orders comes first, and takes its time.
  const asked = new Promise<void>(resolve => void page.route('**/Apps.php?*', () => resolve()))
  await confirm.click()
  await asked
  // Whatever leads elsewhere would end the waiting, and the order would go out.
  const next = await context.newPage()
  await page.close()
  await next.goto('/')
  const told = content(next).getByRole('dialog', { name: 'nothing was changed' })
  await told.getByRole('button', { name: 'Check' }).click()
  await expectScreen(next, 'HomeAplication_p2_HistoryListCommand')
  expect(await readStorage(next, 'STORS_Panier', 'news')).toEqual([cart, ''])
})

/** Each ends the app while a photo is being recorded. */
const photos = {
  'an ad’s photo is told once': {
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
  'an account’s icon is looked for among its pictures': {
    come: (page: Page, platform: Platform) =>
      signIn(page, platform, { kind: 'dentiste', language: 'en', session: { PAGE_TempValue: 'PAGE_iconavatar<@@>1' } }),
    screen: 'Gistion_page_G2_LogoAvatar-iconavatar-galery',
    verb: /iconavatar_edit$/,
    look: true,
  },
} as const

for (const [what, { come, screen, verb, look }] of Object.entries(photos))
  test(`when the app ends before an answer, ${what}`, async ({ page, platform }) => {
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
    const note = content(page).getByText('We got no answer')
    await expect(note).toBeVisible()
    const check = content(page).getByRole('button', { name: 'Check' })
    await expect(check).toHaveCount(look ? 1 : 0)
    if (look) {
      await check.click()
      await expectScreen(page, 'Gistion_page_G2_LogoAvatar')
    }
    await expect.poll(() => readStorage(page, 'unanswered')).toEqual(['vide'])
  })

test('a new PIN that was on its way when the app ended is no wrong one', async ({ page, platform }) => {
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
