// The home of a signed-in person, and what reaches them while they are there.
import type { Page, WebSocket, WebSocketRoute } from '@playwright/test'
import { terminalCommands } from '../server/commands'
import type { Platform } from '../server/platform'
import { addAdvertisement, notifyUser } from '../server/shell'
import { encodeHeldRights } from '../src/core/wire/heldRights'
import { practiceLayout, type RightName } from '../src/core/wire/rights'
import { POINTSFIDELIO, popupAdvertisement } from '../src/core/wire/shell'
import {
  content,
  expect,
  expectScreen,
  findNetwork,
  installedStorage,
  loseNetwork,
  open,
  readStorage,
  seedStorage,
  signIn,
  test,
} from './app'

const header = (page: Page) => page.frameLocator('#idHomeconfig')
const tile = (page: Page, name: string) => content(page).getByRole('button', { name })

const type = (platform: Platform, line: string) => {
  const [word = '', ...words] = line.split(' ')
  terminalCommands.run(platform, word, words)
  platform.changed()
}

for (const [kind, start] of Object.entries({
  chirurgien_dentiste: 'HomeAplication_plus',
  laboratoire_dentaire: 'HomeAplication_plus',
  bonne_occasion: 'HomeAplication_Anonnce__DERIRIRIVERIV_JOBESTAGE_p1',
  fournisseur: 'HomeAplication_fournisseur_p1',
  patientdentiste: 'HomeAplication_patientdentiste_p1',
  syndicatsD: 'HomeAplication_SyndicatsDL_p1',
  directeur_general: 'HomeAplication_directeur_general_p1',
  of_the_future: 'HomeAplication_p0',
} as const))
  test(`an account of the kind ${kind} comes home, and home again from its settings`, async ({ page, platform }) => {
    const future = kind === 'of_the_future'
    await signIn(page, platform, {
      kind: future ? 'dentiste' : kind,
      language: 'en',
      more: { HOSTLAB_MENU: '', ...(future && { LS_COPMTEGENERAL_infomini: `1<_>Atlas<_>${kind}` }) },
    })
    await open(page, 'Home')
    await expectScreen(page, start)
    if (future) {
      await expect(header(page).getByRole('button')).toHaveCount(0)
      await page.keyboard.press('Escape')
      return expect(page.getByRole('button', { name: 'Logout' })).toBeVisible()
    }
    await header(page).getByRole('button', { name: 'Settings' }).click()
    await expectScreen(page, 'Gistion')
    await header(page).getByRole('button', { name: 'Home' }).click()
    await expectScreen(page, start)
  })

test('a person goes from one account to another of theirs', async ({ page, platform }) => {
  await signIn(page, platform, { kind: 'fournisseur', language: 'en' })
  await open(page, 'HomeAplication')
  await header(page).getByRole('button', { name: 'Settings' }).click()
  await content(page).getByRole('button', { name: 'Switch account' }).click()
  const other = page.getByRole('button', { name: 'Cabinet Atlas' })
  await other.waitFor()
  // The address that a browser remembers leads to no shell without an account.
  await open(page, 'HomeAplication')
  await other.click()
  await expectScreen(page, 'HomeAplication_plus')
})

test('a home that does not come never shows what the last account left behind', async ({ page, platform }) => {
  await signIn(page, platform, { kind: 'dentiste', more: { LS_CompteUser_IDCompteGeneral: '' } })
  let failures = 0
  platform.state.trouble = name => (name === 'Gistion_Config_home' && ++failures <= 5 ? 503 : undefined)
  await open(page, 'Compte_UserLogin')
  await expectScreen(page, 'HomeAplication')
  expect(failures).toBe(6)
})

test('a person works on two phones, on each in an account of its own', async ({ page, platform, browser, baseURL }) => {
  await signIn(page, platform, { kind: 'laboratoire_dentaire', language: 'en' })
  await open(page, 'HomeAplication')
  await expect(tile(page, 'Laboratories')).toBeVisible()

  const second = await browser.newPage({ baseURL })
  const user = { LS_CompteUser_ID: '1', LS_CompteUser_TokenVariableGENERAL: 'g1' }
  await seedStorage(second, { ...installedStorage('en'), ...user, LS_CompteUser_LogoutcompteGeneral: 'ON' })
  await open(second, 'Compte_UserLogin')
  await second.getByRole('button', { name: 'Cabinet Atlas' }).click()
  await expect(tile(second, 'Patient files')).toBeVisible()

  await tile(page, 'Laboratories').click()
  await expect(content(page).getByText('CERAMO-METALIQUE')).toBeVisible()
  await second.close()
})

test('an account that wants to know where the phone is asks before anything else', async ({ page, platform }) => {
  await signIn(page, platform, { kind: 'dentiste', session: { LS_CompteUser_AUTOLOGINGPRS_state: 'y' } })
  await open(page, 'Home')
  await expectScreen(page, 'Compte_AutoLoginGPS')
  expect(platform.log).not.toContain('Gistion_Config_home')
})

// ---- The tiles ----

const all = 'y,y,y,y@y@y@y@y@y@y@y@y'
const both = ['Vendors', 'Buy and Sell', 'job advertisements', 'Unions', 'Helping Professions']
const practice = [both[0], 'Patient files', 'Customer Appointments', ...both.slice(1)]

/** What each right opens by itself. */
const opened: Partial<Record<RightName, string[]>> = {
  spoplabo_ny: ['Laboratories'],
  spopvazuzozoduv_ny: ['Store', 'Loyalty points'],
  spopboutiquefournisour_ny: ['Vendors'],
  spopmetiers_ny: ['Helping Professions'],
  spopoffersoccasions_ny: ['Buy and Sell'],
  spopannoncesemploi_ny: ['job advertisements'],
  spopforum_ny: ['Unions'],
  spoprendezvous_ny: ['Customer Appointments'],
  spoppatient_ny: ['Patient files'],
}

/** Who comes, the tiles that they find, and whether the menus may show laboratories and the store. */
const visitors: Record<string, [who: Parameters<typeof signIn>[2], tiles: unknown[], menus: string[]]> = {
  'a practice': [{ kind: 'dentiste' }, ['Laboratories', 'Store', ...practice], ['y', 'y']],
  'its staff': [
    { kind: 'dentiste', permissions: all },
    ['Laboratories', 'Store', ...practice, 'Loyalty points'],
    ['y', 'y'],
  ],
  'a laboratory': [{ kind: 'laboratoire_dentaire' }, ['Laboratories', 'Store', ...both], ['y', 'y']],
  'a guest': [{ guest: true }, ['Laboratories', ...both, 'create an account'], ['y', '']],
  'a practice without appointments': [
    { kind: 'dentiste', more: { RENDEZVOUS_MENU: 'n' } },
    ['Laboratories', 'Store', ...both],
    ['y', 'y'],
  ],
  'staff that buys where there is no store': [
    { kind: 'dentiste', permissions: 'n@y', more: { STORS_MENU: 'n', POINTSFIDELIO_OP: 'n' } },
    [],
    ['', 'y'],
  ],
  ...Object.fromEntries(
    Object.entries(opened).map(([right, tiles]) => [
      `staff with the right ${right} alone`,
      [
        { kind: 'dentiste', permissions: encodeHeldRights(practiceLayout, new Set([right])) },
        tiles,
        [right === 'spoplabo_ny' ? 'y' : '', right === 'spopvazuzozoduv_ny' ? 'y' : ''],
      ],
    ]),
  ),
}

for (const [name, [who, tiles, menus]] of Object.entries(visitors))
  test(`${name} finds the tiles of what is there and allowed`, async ({ page, platform }) => {
    const unknown = { HOSTLAB_MENU_SupervisorsPermissions: '', STORS_MENU_SupervisorsPermissions: '' }
    await signIn(page, platform, { ...who, language: 'en', more: { ...who?.more, ...unknown } })
    await open(page, 'HomeAplication')
    await expect(content(page).getByRole('heading')).toBeVisible()
    await expect(content(page).getByRole('button')).toHaveText(tiles as string[])
    expect(await readStorage(page, ...Object.keys(unknown))).toEqual(menus)
  })

test('staff sees its points and what becomes of them', async ({ page, platform }) => {
  const { loyalty } = platform.world.shell
  const points = content(page)
  await signIn(page, platform, { kind: 'dentiste', permissions: all, language: 'en' })
  for (const [conversion, sentence] of [
    ['s-150', 'A process in progress with a value of 150 DH'],
    ['p-40', 'Currently reviewing... 40 Points'],
    ['0', 'There is currently no conversion process'],
  ] as const) {
    Object.assign(loyalty['1'] ?? {}, { Solde_transfere: conversion })
    await open(page, 'HomeAplication')
    await tile(page, 'Loyalty points').click()
    await expect(points.getByText(sentence)).toBeVisible()
    await expect(points.getByRole('heading', { name: '1240' })).toBeVisible()
    await points.getByRole('button', { name: 'Back' }).click()
    await expect(tile(page, 'Loyalty points')).toBeVisible()
  }
  delete loyalty['1']
  await tile(page, 'Loyalty points').click()
  await expect(points.getByRole('heading', { name: '0', exact: true })).toBeVisible()
})

test('the back key returns to the tiles, and from a shop without a way back to the same screen', async ({
  page,
  platform,
}) => {
  await signIn(page, platform, { kind: 'dentiste', language: 'en' })
  await open(page, 'HomeAplication')
  await tile(page, 'Buy and Sell').click()
  await expectScreen(page, 'HomeAplication_p4')
  await page.reload()
  await expectScreen(page, 'HomeAplication_p4')
  await page.keyboard.press('Escape')
  await expect(tile(page, 'Buy and Sell')).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(tile(page, 'Buy and Sell')).toBeVisible()
})

// ---- What reaches a person ----

/** A phone that shows notifications, and lets a test tap them. */
const withNotifications = (page: Page) =>
  page.addInitScript(() => {
    const shown: EventTarget[] = []
    class Shown extends EventTarget {
      static permission = 'granted'
      static requestPermission = async () => 'granted'
      constructor(
        public title: string,
        public options: NotificationOptions,
      ) {
        super()
        shown.push(this)
      }
    }
    Object.assign(window, { Notification: Shown, shown })
  })

const notifications = (page: Page) =>
  page.evaluate(() => (window as unknown as { shown: { title: string }[] }).shown.map(({ title }) => title))

const tap = (page: Page, title: string) =>
  page.evaluate(title => {
    const { shown } = window as unknown as { shown: (EventTarget & { title: string })[] }
    shown.find(one => one.title === title)?.dispatchEvent(new Event('click'))
  }, title)

const start = async (page: Page, platform: Platform, more: Parameters<typeof signIn>[2] = {}) => {
  await withNotifications(page)
  await page.clock.install()
  await signIn(page, platform, { kind: 'dentiste', language: 'en', ...more })
  await open(page, 'HomeAplication')
}

const arrive = async (...who: Parameters<typeof start>) => {
  await start(...who)
  await expect(tile(who[0], 'Store')).toBeVisible()
}

/** From here on, every piece of news starts one thing. */
const connected = (page: Page) => expect.poll(() => readStorage(page, 'LS_CompteUser_NOTIFICATION')).toEqual(['0'])

test('a notification opens its screen with what it is about, and nothing that is not the app’s', async ({
  page,
  platform,
}) => {
  await arrive(page, platform)
  await connected(page)
  const told = [
    { title: 'script', target: 'javascript:document.title="bad"', action: 'vide' },
    { title: 'page', target: 'https://example.com/', action: 'SS<___>PAGE_TempValue<___>BAD' },
    { title: 'key', target: 'statubar', action: 'LS<___>LS_PageGo<___>BAD' },
    { title: 'place', target: 'Gistion_page_G2_Info-GPS.html', action: 'SS<___>PAGE_TempValue<___>PAGE_GPS<@@>1' },
    { title: 'banned', target: 'PageEvents_BlackListIMIE.html', action: 'vide' },
    { title: 'other key', target: 'HomeAplication_p3.html', action: 'LS<___>LS_PageGo<___>BAD' },
    { title: 'other kind', target: 'HomeAplication_p6.html', action: 'SS<___>PAGE_TempValue<___>PAGE_GPS<@@>1' },
    { title: 'orders', target: 'HomeAplication_p2_HistoryListCommand.html', action: 'vide' },
    {
      title: 'product',
      text: { fr: 'Livrée', ar: 'تم التسليم', en: 'Delivered' },
      target: 'HomeAplication_p2_produit.html',
      action: 'SS<___>PAGE_TempValue<___>NOTIFICATION<@@>7',
    },
  ]
  for (const one of told) notifyUser(platform.world, '1', one)
  platform.changed()
  await expect.poll(() => notifications(page)).toEqual(told.map(({ title }) => title))
  // Each person reads it in their own language.
  const { body } = await page.evaluate(
    () => (window as unknown as { shown: { options: NotificationOptions }[] }).shown.at(-1)!.options,
  )
  expect(body).toBe('Delivered')

  for (const title of ['script', 'page', 'key', 'place', 'banned']) {
    await tap(page, title)
    await page.clock.runFor(400)
  }
  await expect(tile(page, 'Store')).toBeVisible()
  await tap(page, 'other key')
  await page.clock.runFor(400)
  await expectScreen(page, 'HomeAplication_p3')
  expect(await readStorage(page, 'LS_PageGo')).toEqual(['Home'])
  const handedOver = () => page.evaluate(() => sessionStorage.getItem('mirvaleTOKEN_PAGE_TempValue') ?? '')
  await tap(page, 'other kind')
  await page.clock.runFor(400)
  await expectScreen(page, 'HomeAplication_p6')
  expect(await handedOver()).toBe('')
  await tap(page, 'product')
  await page.clock.runFor(400)
  await expectScreen(page, 'HomeAplication_p2_produit')
  expect(await handedOver()).toBe('NOTIFICATION<@@>7')
  // Back to what the person was doing.
  await page.keyboard.press('Escape')
  await expectScreen(page, 'HomeAplication_p6')
  // News that doesn’t say what it is about isn’t about what came before.
  await page.evaluate(() => sessionStorage.setItem('mirvaleTOKEN_PAGE_TempValue', 'NOTIFICATION<@@>7'))
  await tap(page, 'orders')
  await page.clock.runFor(400)
  await expectScreen(page, 'HomeAplication_p2_HistoryListCommand')
  expect(await handedOver()).toBe('')
})

test('news whose answers are slow, or overtake each other, shows once', async ({ page, platform }) => {
  await arrive(page, platform)
  await connected(page)
  const answers: (() => Promise<void>)[] = []
  await page.route('**/Apps.php?*', async route => {
    const response = await route.fetch()
    answers.push(() => route.fulfill({ response }))
  })
  const tell = (title: string) => {
    notifyUser(platform.world, '1', { title })
    platform.changed()
  }
  for (const [announce, shown] of [
    [() => tell('Bonjour'), ['Bonjour']],
    [() => type(platform, 'ad notification Salon'), ['Bonjour', 'Salon']],
  ] as const) {
    announce()
    await expect.poll(() => answers.length).toBe(1)
    await page.clock.runFor(10_000)
    await expect.poll(() => answers.length).toBe(2)
    for (const answer of answers.splice(0)) await answer()
    await expect.poll(() => notifications(page)).toEqual(shown)
  }

  tell('Bonsoir')
  await expect.poll(() => answers.length).toBe(1)
  tell('Salut')
  await expect.poll(() => answers.length).toBe(2)
  for (const answer of answers.splice(0).reverse()) await answer()
  await expect.poll(() => notifications(page)).toEqual(['Bonjour', 'Salon', 'Salut', 'Bonsoir'])
  // By this key the next message tells whether there is anything new.
  expect(await readStorage(page, 'LS_CompteUser_NOTIFICATION')).toEqual([platform.world.shell.notifications.at(-1)?.id])
})

test('the word that an ad was published opens it', async ({ page, platform }) => {
  const ad = platform.world.ads.all.find(({ state }) => state === 'n')!
  Object.assign(ad, { title: 'Loupes', account: platform.world.accounts.find(({ kind }) => kind === 'dentiste')?.id })
  await arrive(page, platform)
  await connected(page)
  terminalCommands.run(platform, 'publish', [ad.id])
  platform.changed()
  await expect.poll(() => notifications(page)).toEqual(['Loupes'])
  await tap(page, 'Loupes')
  await page.clock.runFor(400)
  await expect(content(page).getByText('Published and visible')).toBeVisible()
})

test('news about another of one’s accounts leads to the accounts', async ({ page, platform }) => {
  const { ads, suppliers } = platform.world
  // The servers alone know whose ad it is: another practice has the same screens.
  Object.assign(ads.all[0]!, { title: 'Loupes', state: 'n', user: '1', account: '2' })
  Object.assign(suppliers.products[0]!, { title: 'Gants', state: 'n', user: '1', account: '5' })
  await arrive(page, platform)
  await connected(page)
  type(platform, 'publish')
  type(platform, 'order 820')
  await expect.poll(() => notifications(page)).toEqual(expect.arrayContaining(['Loupes', 'N° 820', 'Gants']))
  const elsewhere = page.getByRole('dialog', { name: 'another of your accounts' })
  for (const title of ['Loupes', 'N° 820', 'Gants']) {
    await tap(page, title)
    await page.clock.runFor(400)
    // Each piece of news ends what was said of the one before.
    await expect(elsewhere).toHaveCount(1)
  }
  await elsewhere.getByRole('button', { name: 'Switch account' }).click()
  await page.clock.runFor(1000)
  await expect(page.getByRole('button', { name: 'Clinique du Parc' })).toBeVisible()
})

test('what is for everybody is gone, or not for this account, and nobody looks for it in another one', async ({
  page,
  platform,
}) => {
  await arrive(page, platform)
  await connected(page)
  const action = 'SS<___>PAGE_TempValue<___>NOTIFICATION<@@>999'
  const target = 'HomeAplication_p4-DerirIriverivArticle_afiche.html'
  notifyUser(platform.world, '1', { title: 'Sold', target, action })
  platform.changed()
  await expect.poll(() => notifications(page)).toEqual(['Sold'])
  await tap(page, 'Sold')
  await page.clock.runFor(400)
  await expect(content(page).getByRole('dialog', { name: 'no longer available' })).toBeVisible()

  // A supplier has no store to buy in.
  await signIn(page, platform, { kind: 'fournisseur', language: 'en' })
  await open(page, 'HomeAplication')
  await expectScreen(page, 'HomeAplication_fournisseur_p1')
  const popup = { title: 'Fair', type: 'txte', page: 'all', option: { seconds: '1', content: 'Today', fullScreen: '' } }
  const store = 'data<_-_>HomeAplication_p2.html'
  addAdvertisement(platform.world, 'popup', id => popupAdvertisement.write({ ...popup, id, action: store }))
  platform.changed()
  await page.getByRole('button', { name: 'Go to the ad' }).click()
  const notHere = page.getByRole('dialog', { name: 'This account can’t show' })
  await expect(notHere.getByRole('button')).toHaveText(['Close'])
})

test('a tap that started the app is not forgotten', async ({ page, platform }) => {
  await start(page, platform, { session: { indexNOTIFICATION: 'HomeAplication_p6.html<@>vide' } })
  await expectScreen(page, 'HomeAplication_p6')
})

test('advertisements: a notification, a page, and a popup that lets go when its time is over', async ({
  page,
  platform,
}) => {
  await arrive(page, platform)
  await connected(page)
  type(platform, 'ad notification Salon')
  await expect.poll(() => notifications(page)).toEqual(['Salon'])

  type(platform, 'ad page Congress')
  await expect(content(page).getByRole('heading', { name: 'Congress' })).toBeVisible()

  // One that the app can't show must not keep the next ones away.
  const popup = { page: 'all', option: { seconds: '', content: '', fullScreen: '' }, action: 'vide' }
  for (const kind of ['txte', 'hologram']) {
    addAdvertisement(platform.world, 'popup', id => popupAdvertisement.write({ ...popup, id, title: kind, type: kind }))
    platform.changed()
    await expect
      .poll(() => readStorage(page, 'LS_CompteUser_ADStous_ListeIDADS'))
      .toEqual([expect.stringContaining(platform.world.shell.advertisements.at(-1)?.id ?? '')])
  }
  await page.clock.pauseAt(Date.now() + 5000)
  type(platform, 'ad popup New chairs')
  const shown = page.getByRole('dialog', { name: 'New chairs' })
  await expect(async () => {
    await page.clock.runFor(500)
    expect(await shown.isVisible()).toBe(true)
  }).toPass()
  await expect(shown).toContainText('5')
  await expect(shown.getByRole('button')).toHaveCount(0)
  // It takes the keys from what lies below, and stays until its time is over.
  await expect(shown).toBeFocused()
  await page.keyboard.press('Escape')
  await page.keyboard.press('Escape')
  await page.clock.runFor(5000)
  await page.keyboard.press('Tab')
  await expect(shown.getByRole('button', { name: 'Go to the ad' })).toBeFocused()
  await page.keyboard.press('Enter')
  await expectScreen(page, 'Gistion_page_Guide')
  await expect(shown).toBeHidden()
  expect(platform.world.shell.advertisements.at(-1)?.clicks).toBe(1)
})

test('no advertisement takes a person away from what they write', async ({ page, platform }) => {
  const form = 'HomeAplication_p4-DerirIriverivArticle_add'
  const session = { Lastpage_HomeAplication: form, PAGE_TempValue: 'DERIRIRIVERIV<@@>new' }
  await start(page, platform, { session })
  await connected(page)
  const app = content(page)
  const title = app.getByLabel('title')
  await title.fill('Chair and lamp')

  const option = { seconds: '0', content: 'Until Friday', fullScreen: '' }
  const popup = { title: 'Fair', type: 'txte', page: 'all', option, action: 'none' }
  addAdvertisement(platform.world, 'popup', id => popupAdvertisement.write({ ...popup, id }))
  platform.changed()
  await expect.poll(() => platform.log).toContain('ADS')
  type(platform, 'ad page Congress')
  await page.clock.runFor(5000)
  await expect(page.getByRole('dialog')).toBeHidden()
  await expect(title).toBeFocused()
  await expect(title).toHaveValue('Chair and lamp')
  await expect(app.getByText('still here')).toHaveCount(0)

  await app.getByRole('button', { name: 'Next' }).click()
  await expect(page.getByRole('dialog')).toContainText('Until Friday')
  // Nor does the next one open below this one.
  await expect.poll(() => platform.log.filter(verb => verb === 'ADS').length).toBe(2)
  await page.clock.runFor(5000)
  await expect(app.getByText('2/2')).toBeVisible()
  await page.getByRole('dialog').getByRole('button').last().click()
  await expect(app.getByRole('heading', { name: 'Congress' })).toBeVisible()
  await app.getByRole('button', { name: 'Back' }).click()
  await expect(app.getByText('2/2')).toBeVisible()
})

test('a draft that stands open keeps no advertisement away', async ({ page, platform }) => {
  const session = {
    Lastpage_HomeAplication: 'HomeAplication_p4-DerirIriverivArticle_myarticle_afiche',
    PAGE_TempValue: 'DERIRIRIVERIV<@@>1',
  }
  const account = platform.world.accounts.find(({ kind }) => kind === 'dentiste')?.id
  const ad = platform.world.ads.all.find(({ kind }) => kind === 'DERIRIRIVERIV') as object
  Object.assign(ad, { id: '1', account, user: '1', state: 'e', refused: true })
  await start(page, platform, { session })
  await connected(page)
  await expect(content(page).getByText('Correct it')).toBeVisible()
  type(platform, 'ad popup New chairs')
  await expect(page.getByRole('dialog')).toContainText('New chairs')
})

test('an advertised page waits for whoever has just tapped something else', async ({ page, platform }) => {
  await arrive(page, platform)
  await connected(page)
  await page.clock.pauseAt(Date.now() + 5000)
  type(platform, 'ad page Congress')
  await expect.poll(() => platform.log).toContain('ADS')
  // It is about to open as the finger comes down.
  await page.clock.runFor(2400)
  await tile(page, 'Store').hover()
  await page.mouse.down()
  await page.clock.runFor(200)
  await page.mouse.up()
  await page.clock.runFor(1000)
  await expectScreen(page, 'HomeAplication_p2')
  await page.clock.resume()
  await expect(content(page).getByRole('heading', { name: 'Congress' })).toBeVisible()
  await page.keyboard.press('Escape')
  await expectScreen(page, 'HomeAplication_p2')
})

test('a popup waits until a person has found whom they look for', async ({ page, platform }) => {
  const session = {
    Lastpage_HomeAplication: 'HomeAplication_p11-fichepatient_recherche',
    PAGE_TempValue: 'PATIENT<@@>PAGE_home',
  }
  await start(page, platform, { session })
  await connected(page)
  const name = content(page).getByRole('searchbox')
  await name.fill('Ami')
  type(platform, 'ad popup New chairs')
  await expect.poll(() => platform.log).toContain('ADS')
  await page.clock.runFor(5000)
  await page.keyboard.type('na')
  await expect(name).toHaveValue('Amina')
  await name.blur()
  await expect(page.getByRole('dialog')).toContainText('New chairs')
})

test('a popup that the app’s end interrupted comes back, and leaves by itself when it leads nowhere', async ({
  page,
  platform,
}) => {
  const record = '7<_>Fair<_>txte<_>all<_>60@Until Friday<_>vide<_>t'
  await arrive(page, platform, { more: { PUBPOPUP_isrun: 'y', PUBPOPUP_data: record, PUBPOPUP_action: 'vide' } })
  await expect(page.getByRole('dialog')).toContainText('Until Friday')
  await expect(tile(page, 'Store')).toBeVisible()
  await expect(page.getByRole('dialog')).toBeFocused()
  await page.clock.runFor(60_000)
  await expect(page.getByRole('dialog')).toBeHidden()
  await expect(content(page).getByRole('heading').first()).toBeFocused()
  await expect(tile(page, 'Store')).toBeVisible()
  expect(await readStorage(page, 'PUBPOPUP_isrun', 'PUBPOPUP_data')).toEqual(['n', ''])
})

test('a popup closes although the screen below has only just begun to arrive', async ({ page, platform }) => {
  await arrive(page, platform)
  await connected(page)
  type(platform, 'ad popup New chairs')
  await expect(page.getByRole('dialog')).toBeFocused()
  await page.evaluate(() => {
    const frame = document.getElementById('idHomeframe') as HTMLIFrameElement
    frame.contentWindow?.location.reload()
    const { port1, port2 } = new MessageChannel()
    port1.onmessage = () => {
      if (frame.contentDocument?.body) port2.postMessage('')
      else document.querySelector('dialog')?.dispatchEvent(new Event('close'))
    }
    port2.postMessage('')
  })
  await expect(page.getByRole('dialog')).toBeHidden()
  await expect(content(page).getByRole('heading').first()).toBeFocused()
})

test('a popup that a change of somebody’s rights interrupted comes back when they have read of it', async ({
  page,
  platform,
}) => {
  await arrive(page, platform)
  await connected(page)
  type(platform, 'ad popup New chairs')
  const popup = page.getByRole('dialog', { name: 'New chairs' })
  await expect(popup).toBeVisible()
  type(platform, 'change link')
  await expect(popup).toBeHidden()
  const close = content(page).getByRole('button', { name: 'Close' })
  await expect(close).toBeVisible()
  await page.clock.runFor(5000)
  await expect(popup).toBeHidden()
  await close.click()
  await expect(popup).toBeVisible()
})

test('an advertised film plays inside the app', async ({ page, context, platform }) => {
  await page.route(/youtube/, route => route.fulfill({ contentType: 'text/html', body: 'The film' }))
  const record = '7<_>Fair<_>youtube<_>all<_>60@a-1_b@true<_>vide<_>t'
  await arrive(page, platform, { more: { PUBPOPUP_isrun: 'y', PUBPOPUP_data: record, PUBPOPUP_action: 'vide' } })
  await expect(page.getByRole('dialog').frameLocator('iframe').getByText('The film')).toBeVisible()
  await expect(page.locator('#youtubepub_txt_2')).toHaveAttribute('hidden')
  expect(context.pages()).toHaveLength(1)
})

/** The person is signed in to the account anew, and is at home again. */
const entersAgain = async (page: Page, { log }: Platform) => {
  await expect.poll(() => log).toContain('CompteUser_Login')
  await expect(tile(page, 'Store')).toBeVisible()
}

for (const [what, text, leads] of [
  ['account', 'Checked for public account modifications', entersAgain],
  ['user', 'Check for user modifications', (page: Page) => expectScreen(page, 'Compte_User')],
] as const)
  test(`a change of the ${what} is told, and leads to where it is set up again`, async ({ page, platform }) => {
    await arrive(page, platform)
    type(platform, `change ${what}`)
    await expect(content(page).getByRole('alertdialog')).toContainText(text)
    await page.clock.runFor(3000)
    await leads(page, platform)
  })

/** The real-time connection, once it has changed over to a WebSocket. Until then news comes another way. */
const webSocket = (page: Page) =>
  new Promise<WebSocket>(resolve => {
    page.on('websocket', line => line.on('framesent', ({ payload }) => payload === '5' && resolve(line)))
  })

/** Lets something happen on the servers, and waits until the phone has heard of it. */
const tell = async (line: WebSocket, platform: Platform, what: string) => {
  const heard = line.waitForEvent('framereceived', ({ payload }) => payload.includes('datamsg'))
  type(platform, what)
  await heard
}

test('a change is told once, and until it has led on nobody can stay in what is over', async ({ page, platform }) => {
  const line = webSocket(page)
  await arrive(page, platform, { permissions: all })
  await connected(page)
  await line
  await page.clock.pauseAt(Date.now() + 5000)
  const tokens = { TVG: platform.world.token, TVU: 'new' }
  platform.state.trouble = verb => (verb === POINTSFIDELIO.name ? { ajx: '', ...tokens } : undefined)
  await tile(page, 'Loyalty points').click()
  await page.clock.runFor(400)
  const told = content(page).getByRole('alertdialog')
  await expect(told).toContainText('Check for user modifications')

  await tell(await line, platform, 'change account')
  await header(page).getByRole('button', { name: 'Home' }).click()
  await page.clock.runFor(1000)
  await expect(told).toHaveCount(1)

  await page.frame('idHomeframe')?.goto('/img/icon.svg')
  await page.clock.runFor(2000)
  await page.clock.resume()
  await expectScreen(page, 'Compte_User')
})

test('a guest who asks for an account is not told that settings changed', async ({ page, platform }) => {
  const line = webSocket(page)
  await start(page, platform, { guest: true })
  const create = tile(page, 'create an account')
  await create.waitFor()
  await line
  await page.clock.pauseAt(Date.now() + 5000)
  await create.click()
  await tell(await line, platform, 'ad notification Salon')
  await page.clock.runFor(900)
  await expect(content(page).getByRole('alertdialog')).toHaveCount(0)
  await page.clock.resume()
  await expectScreen(page, 'Install__ApiInfoBaze')
  expect(await readStorage(page, 'LS_GUEST_MODE')).toEqual(['3'])
})

test('a change leads on even when it comes between two screens', async ({ page, platform }) => {
  await arrive(page, platform)
  await page.frame('idHomeframe')?.evaluate(() => document.body.remove())
  type(platform, 'change account')
  await expect(header(page).getByRole('alertdialog')).toBeVisible()
  await page.clock.runFor(3000)
  await entersAgain(page, platform)
})

test('after a lost connection, or an ended one, the shell asks once for what it missed', async ({ page, platform }) => {
  let lost = false
  let asked = 0
  const lines: WebSocketRoute[] = []
  const count = (message: unknown) => {
    asked += String(message).split('Missajour').length - 1
  }
  await page.routeWebSocket(/socket\.io/, socket => {
    const server = socket.connectToServer()
    socket.onMessage(message => {
      // From here on it takes the place of the requests that came before it.
      if (message === '5') lines.push(socket)
      count(message)
      server.send(message)
    })
  })
  await page.route(/socket\.io.*polling/, route => {
    if (lost) return route.abort()
    count(route.request().postData())
    return route.continue()
  })
  await arrive(page, platform)
  await page.clock.runFor(300)
  await expect.poll(() => lines.length && asked).toBe(1)

  lost = true
  await lines[0]?.close()
  await page.clock.runFor(60_000)
  lost = false
  await expect(async () => {
    await page.clock.runFor(1000)
    expect(asked).toBeGreaterThan(1)
  }).toPass({ intervals: [100] })
  expect(asked).toBe(2)

  // The server ends it, as it does before it starts anew.
  await expect.poll(() => lines).toHaveLength(2)
  lines[1]?.send('41')
  await expect(async () => {
    await page.clock.runFor(1000)
    expect(asked).toBe(3)
  }).toPass({ intervals: [100] })
})

/** An order without an answer waits until somebody looks at the orders. */
const waitForOrder = (page: Page) =>
  page.evaluate(() => {
    const note = [localStorage.mirvaleTOKEN_keptFor, 'HomeAplication_p2_HistoryListCommand', Date.now()]
    localStorage.mirvaleTOKEN_unanswered = note.join('<@>')
  })

test('offline and back, the person is where they were, also while something has to be looked for', async ({
  page,
  platform,
}) => {
  await arrive(page, platform)
  await waitForOrder(page)
  await tile(page, 'Unions').click()
  await expectScreen(page, 'HomeAplication_p6')
  const news = content(page).locator('.news').nth(5)
  await news.scrollIntoViewIfNeeded()
  await expect(news).toBeInViewport()
  await loseNetwork(page)
  await expectScreen(page, 'PageEvents_ConnectionInternet')
  await findNetwork(page)
  await expect(content(page).getByText('no answer yet')).toBeAttached()
  await expect(news).toBeInViewport()
})

test('the phone is asked to notify when the app opens for the third time, and in the middle of nothing', async ({
  page,
  platform,
}) => {
  await signIn(page, platform, { kind: 'dentiste', language: 'en', more: { LS_notifications_permissions: '' } })
  const startAnew = () => page.evaluate(() => sessionStorage.removeItem('mirvaleTOKEN_opened'))
  for (const visit of ['1', '2']) {
    await startAnew()
    // A photo or another language loads the shell again.
    for (let load = 0; load < 2; load++) {
      await open(page, 'HomeAplication')
      await expect(tile(page, 'Store')).toBeVisible()
      expect(await readStorage(page, 'LS_notifications_permissions')).toEqual([visit])
    }
  }
  // Not over what somebody has to read.
  await startAnew()
  await page.evaluate(() => localStorage.setItem('mirvaleTOKEN_news', 'failed'))
  await open(page, 'HomeAplication')
  await content(page).getByRole('dialog', { name: 'nothing was changed' }).getByRole('button').click()
  await startAnew()
  await waitForOrder(page)
  await open(page, 'HomeAplication')
  await expect(content(page).getByText('no answer yet')).toBeVisible()
  await expect.poll(() => readStorage(page, 'unanswered')).toEqual([expect.stringMatching(/y$/)])
  await expectScreen(page, 'HomeAplication_plus')
  await startAnew()
  await open(page, 'HomeAplication')
  await expectScreen(page, 'PageEvents_notifications')
})
