// The shell: home screens, tiles, and the notifications, advertisements and changes that arrive while the app is open.
import type { Page, WebSocket, WebSocketRoute } from '@playwright/test'
import { addAdvertisement } from '../server/answers/advertisements'
import { notifyUser } from '../server/answers/notifications'
import type { Platform } from '../server/platform'
import { terminalCommands } from '../server/terminal'
import { encodeHeldRights } from '../src/core/wire/heldRights'
import { practiceLayout, type RightName } from '../src/core/wire/rightsLayouts'
import { fetchLoyaltyPointsRequest, popupAdvertisement } from '../src/core/wire/shell'
import { content, expect, expectScreen, installedStorage, open, readStorage, seedStorage, signIn, test } from './app'
import { emulatePhone } from './phone'
import { countRequests, holdRequests, holdResponses } from './servers'

type SignIn = Parameters<typeof signIn>[2]

const header = (page: Page) => page.frameLocator('#idHomeconfig')
const tile = (page: Page, name: string) => content(page).getByRole('button', { name })

/** Runs a command as if it was typed in the platform's terminal. */
const runCommand = (platform: Platform, line: string) => {
  const [command = '', ...words] = line.split(' ')
  terminalCommands.run(platform, command, words)
  platform.notifyListeners()
}

/** A kind of account that only later versions of the app know. */
const unknownKind = 'unknown_kind'

for (const [kind, start] of Object.entries({
  chirurgien_dentiste: 'HomeAplication_plus',
  laboratoire_dentaire: 'HomeAplication_plus',
  bonne_occasion: 'HomeAplication_Anonnce__DERIRIRIVERIV_JOBESTAGE_p1',
  fournisseur: 'HomeAplication_fournisseur_p1',
  patientdentiste: 'HomeAplication_patientdentiste_p1',
  syndicatsD: 'HomeAplication_SyndicatsDL_p1',
  directeur_general: 'HomeAplication_directeur_general_p1',
  [unknownKind]: 'HomeAplication_p0',
} as const))
  test(`opens ${start} as the home screen for accounts of kind ${kind}`, async ({ page, platform }) => {
    const isUnknown = kind === unknownKind
    await signIn(page, platform, {
      kind: isUnknown ? 'dentiste' : kind,
      language: 'en',
      more: { HOSTLAB_MENU: '', ...(isUnknown && { LS_COPMTEGENERAL_infomini: `1<_>Atlas<_>${kind}` }) },
    })
    await open(page, 'Home')
    await expectScreen(page, start)
    if (isUnknown) {
      await expect(header(page).getByRole('button')).toHaveCount(0)
      await page.keyboard.press('Escape')
      return expect(page.getByRole('button', { name: 'Logout' })).toBeVisible()
    }
    await header(page).getByRole('button', { name: 'Settings' }).click()
    await expectScreen(page, 'Gistion')
    await header(page).getByRole('button', { name: 'Home' }).click()
    await expectScreen(page, start)
  })

test('tells the web site the whole name of the user who opens the shell', async ({ page, platform }) => {
  const userName = 'Salma & Co #2, 50% Benali'
  await signIn(page, platform, { more: { LS_CompteUser_ID_PROFILE_perinomname: userName } })
  const visit = page.waitForRequest(/statistics\.html/)
  await open(page, 'HomeAplication')
  expect(
    decodeURIComponent(new URL((await visit).url()).search)
      .split('@')
      .at(-1),
  ).toBe(userName)
})

test('lets a user switch to another of their accounts', async ({ page, platform }) => {
  await signIn(page, platform, { kind: 'fournisseur', language: 'en' })
  await open(page, 'HomeAplication')
  await header(page).getByRole('button', { name: 'Settings' }).click()
  await content(page).getByRole('button', { name: 'Switch account' }).click()
  const other = page.getByRole('button', { name: 'Cabinet Atlas' })
  await other.waitFor()
  // The shell's address, as from the browser's history, opens the list of accounts while no account is selected.
  await open(page, 'HomeAplication')
  await other.click()
  await expectScreen(page, 'HomeAplication_plus')
})

test('keeps trying to load a new account instead of opening the previous account’s home screen', async ({
  page,
  platform,
}) => {
  await signIn(page, platform, { kind: 'dentiste', more: { LS_CompteUser_IDCompteGeneral: '' } })
  let failures = 0
  platform.state.trouble = verb => (verb === 'Gistion_Config_home' && ++failures <= 5 ? 503 : undefined)
  await open(page, 'Compte_UserLogin')
  await expectScreen(page, 'HomeAplication')
  expect(failures).toBe(6)
})

test('lets a user work in different accounts on two phones', async ({ page, platform, browser, baseURL }) => {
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
  await expect(content(page).getByRole('switch', { name: 'CERAMO-METALIQUE' })).toBeVisible()
  await second.close()
})

test('opens a supplier’s start screen in place of a screen for practices and laboratories', async ({
  page,
  platform,
}) => {
  await signIn(page, platform, { kind: 'fournisseur' })
  await open(page, 'HomeAplication_p2')
  await expectScreen(page, 'HomeAplication_fournisseur_p1')
})

test('asks for the phone’s location before loading an account that requires it', async ({ page, platform }) => {
  await signIn(page, platform, { kind: 'dentiste', session: { LS_CompteUser_AUTOLOGINGPRS_state: 'y' } })
  await open(page, 'Home')
  await expectScreen(page, 'Compte_AutoLoginGPS')
  expect(platform.log).not.toContain('Gistion_Config_home')
})

// ---- The tiles ----

const allRights = 'y,y,y,y@y@y@y@y@y@y@y@y'
const commonTiles = ['Vendors', 'Buy and Sell', 'job advertisements', 'Unions', 'Helping Professions']
const practiceTiles = [commonTiles[0], 'Patient files', 'Customer Appointments', ...commonTiles.slice(1)]

/** The tiles for staff with only this right. */
const tilesByRight: Partial<Record<RightName, string[]>> = {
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

interface HomeUser {
  signIn: SignIn
  tiles: unknown[]
  /** The stored values that decide whether the menus show laboratories and the store. */
  menus: [laboratories: 'y' | '', store: 'y' | '']
}

const homeUsers: Record<string, HomeUser> = {
  'a practice': {
    signIn: { kind: 'dentiste' },
    tiles: ['Laboratories', 'Store', ...practiceTiles],
    menus: ['y', 'y'],
  },
  'a practice’s staff': {
    signIn: { kind: 'dentiste', permissions: allRights },
    tiles: ['Laboratories', 'Store', ...practiceTiles, 'Loyalty points'],
    menus: ['y', 'y'],
  },
  'a laboratory': {
    signIn: { kind: 'laboratoire_dentaire' },
    tiles: ['Laboratories', 'Store', ...commonTiles],
    menus: ['y', 'y'],
  },
  'a guest': {
    signIn: { guest: true },
    tiles: ['Laboratories', ...commonTiles, 'create an account'],
    menus: ['y', ''],
  },
  'a practice without appointments': {
    signIn: { kind: 'dentiste', more: { RENDEZVOUS_MENU: 'n' } },
    tiles: ['Laboratories', 'Store', ...commonTiles],
    menus: ['y', 'y'],
  },
  'staff with access to a store that the account lacks': {
    signIn: { kind: 'dentiste', permissions: 'n@y', more: { STORS_MENU: 'n', POINTSFIDELIO_OP: 'n' } },
    tiles: [],
    menus: ['', 'y'],
  },
}
for (const [right, tiles] of Object.entries(tilesByRight))
  homeUsers[`staff with the single access right ${right}`] = {
    signIn: { kind: 'dentiste', permissions: encodeHeldRights(practiceLayout, new Set([right])) },
    tiles,
    menus: [right === 'spoplabo_ny' ? 'y' : '', right === 'spopvazuzozoduv_ny' ? 'y' : ''],
  }

for (const [viewer, user] of Object.entries(homeUsers))
  test(`shows ${viewer} only the home screen tiles that they have access to`, async ({ page, platform }) => {
    const noMenus = { HOSTLAB_MENU_SupervisorsPermissions: '', STORS_MENU_SupervisorsPermissions: '' }
    await signIn(page, platform, { ...user.signIn, language: 'en', more: { ...user.signIn?.more, ...noMenus } })
    await open(page, 'HomeAplication')
    await expect(content(page).getByRole('heading')).toBeVisible()
    await expect(content(page).getByRole('button')).toHaveText(user.tiles as string[])
    expect(await readStorage(page, ...Object.keys(noMenus))).toEqual(user.menus)
  })

test('shows staff their loyalty points and whether points are being converted into money', async ({
  page,
  platform,
}) => {
  const { loyalty } = platform.world
  const points = content(page)
  await signIn(page, platform, { kind: 'dentiste', permissions: allRights, language: 'en' })
  for (const [conversion, sentence] of [
    ['s-150', 'A process in progress with a value of 150 DH'],
    ['p-40', 'Currently reviewing... 40 Points'],
    ['0', 'There is currently no conversion process'],
  ] as const) {
    Object.assign(loyalty['1'] ?? {}, { conversion })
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

test('the back key returns to the home screen, even after a reload', async ({ page, platform }) => {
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

// ---- Notifications ----

/** Replaces the browser's notifications, so that a test can read and tap them. */
const replaceNotifications = (page: Page) =>
  page.addInitScript(() => {
    const shown: EventTarget[] = []
    class TestNotification extends EventTarget {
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
    Object.assign(window, { Notification: TestNotification, shown })
  })

const shownTitles = (page: Page) =>
  page.evaluate(() => (window as unknown as { shown: { title: string }[] }).shown.map(({ title }) => title))

/** Taps a notification, and lets the app open its screen. */
const tapNotification = async (page: Page, title: string) => {
  await page.evaluate(title => {
    const { shown } = window as unknown as { shown: (EventTarget & { title: string })[] }
    shown.find(notification => notification.title === title)?.dispatchEvent(new Event('click'))
  }, title)
  await page.clock.runFor(400)
}

const startShell = async (page: Page, platform: Platform, user: SignIn = {}) => {
  await replaceNotifications(page)
  await page.clock.install()
  await signIn(page, platform, { kind: 'dentiste', language: 'en', ...user })
  await open(page, 'HomeAplication')
}

const openHome = async (page: Page, platform: Platform, user?: SignIn) => {
  await startShell(page, platform, user)
  await expect(tile(page, 'Store')).toBeVisible()
}

/** Waits until the servers have sent the current state. From then on, the app reacts to each change once. */
const waitForConnection = (page: Page) =>
  expect.poll(() => readStorage(page, 'LS_CompteUser_NOTIFICATION')).toEqual(['0'])

test('a tapped notification opens its item, but never runs scripts or opens web pages', async ({ page, platform }) => {
  await openHome(page, platform)
  await waitForConnection(page)
  const sent = [
    { title: 'script', target: 'javascript:document.title="bad"', action: 'vide' },
    { title: 'page', target: 'https://example.com/', action: 'SS<___>PAGE_TempValue<___>BAD' },
    { title: 'key', target: 'statubar', action: 'LS<___>LS_PageGo<___>BAD' },
    { title: 'other key', target: 'HomeAplication_p3.html', action: 'LS<___>LS_PageGo<___>BAD' },
    {
      title: 'product',
      text: { fr: 'Livrée', ar: 'تم التسليم', en: 'Delivered' },
      target: 'HomeAplication_p2_produit.html',
      action: 'SS<___>PAGE_TempValue<___>NOTIFICATION<@@>7',
    },
  ]
  for (const notification of sent) notifyUser(platform.world, '1', notification)
  platform.notifyListeners()
  await expect.poll(() => shownTitles(page)).toEqual(sent.map(({ title }) => title))
  // The text is in the user's language.
  const { body } = await page.evaluate(
    () => (window as unknown as { shown: { options: NotificationOptions }[] }).shown.at(-1)!.options,
  )
  expect(body).toBe('Delivered')

  for (const title of ['script', 'page', 'key']) await tapNotification(page, title)
  await expect(tile(page, 'Store')).toBeVisible()
  await tapNotification(page, 'other key')
  await expectScreen(page, 'HomeAplication_p3')
  expect(await readStorage(page, 'LS_PageGo')).toEqual(['Home'])
  await tapNotification(page, 'product')
  await expectScreen(page, 'HomeAplication_p2_produit')
  expect(await page.evaluate(() => sessionStorage.mirvaleTOKEN_PAGE_TempValue)).toBe('NOTIFICATION<@@>7')
  await page.keyboard.press('Escape')
  await expectScreen(page, 'HomeAplication_p2')
})

test('shows a notification only once if it was fetched twice', async ({ page, platform }) => {
  await openHome(page, platform)
  await waitForConnection(page)
  const releaseResponses = await holdResponses(page)
  notifyUser(platform.world, '1', { title: 'Bonjour' })
  for (const fetches of [1, 2]) {
    platform.notifyListeners()
    await expect.poll(() => countRequests(platform, 'NOTIFICATION')).toBe(1 + fetches)
  }
  releaseResponses()
  await expect.poll(() => shownTitles(page)).toEqual(['Bonjour'])
  await page.clock.runFor(1000)
  expect(await shownTitles(page)).toEqual(['Bonjour'])
})

test('opens a newly published ad from its notification', async ({ page, platform }) => {
  const ad = platform.world.ads.all.find(({ state }) => state === 'n')!
  Object.assign(ad, { title: 'Loupes', account: platform.world.accounts.find(({ kind }) => kind === 'dentiste')?.id })
  await openHome(page, platform)
  await waitForConnection(page)
  runCommand(platform, `publish ${ad.id}`)
  await expect.poll(() => shownTitles(page)).toEqual(['Loupes'])
  await tapNotification(page, 'Loupes')
  await expect(content(page).getByRole('heading', { name: 'Loupes' })).toBeVisible()
})

test('opens the item of a tapped notification while the item of an earlier one is still loading', async ({
  page,
  platform,
}) => {
  await openHome(page, platform)
  await waitForConnection(page)
  const ads = platform.world.ads.all.filter(({ kind, state }) => kind === 'DERIRIRIVERIV' && state === 'y').slice(0, 2)
  const target = 'HomeAplication_p4-DerirIriverivArticle_afiche.html'
  for (const { id, title } of ads) {
    notifyUser(platform.world, '1', { title, target, action: `SS<___>PAGE_TempValue<___>NOTIFICATION<@@>${id}` })
  }
  platform.notifyListeners()
  await expect.poll(() => shownTitles(page)).toHaveLength(2)
  const releaseRequests = await holdRequests(page)
  const firstRequest = page.waitForRequest('**/Apps.php*')
  await tapNotification(page, ads[0]!.title)
  await firstRequest
  await tapNotification(page, ads[1]!.title)
  releaseRequests()
  await expect(content(page).getByRole('heading', { name: ads[1]!.title, exact: true })).toBeVisible()
})

test('opens a notification’s screen once if a tap on the notification has started the app', async ({
  page,
  platform,
}) => {
  await startShell(page, platform, { session: { indexNOTIFICATION: 'HomeAplication_p6.html<@>vide' } })
  await expectScreen(page, 'HomeAplication_p6')
  await header(page).getByRole('button', { name: 'Home' }).click()
  await expectScreen(page, 'HomeAplication_plus')
  await page.reload()
  await page.clock.runFor(2000)
  await expectScreen(page, 'HomeAplication_plus')
})

test('only opens the last notification if the user taps another one just after the app has started', async ({
  page,
  platform,
}) => {
  const phone = await emulatePhone(page)
  // The app receives this tap as soon as it listens.
  const tapped = phone.tapNotification({ extra: { target: 'HomeAplication_p3', action: 'vide' } })
  await startShell(page, platform, { session: { indexNOTIFICATION: 'HomeAplication_p6.html<@>vide' } })
  await tapped
  await expectScreen(page, 'HomeAplication_p3')
  await page.clock.runFor(1000)
  await phone.pressBack()
  await expectScreen(page, 'HomeAplication_plus')
})

// ---- Advertisements ----

test('shows an advertisement as a notification or as a page, depending on its type', async ({ page, platform }) => {
  await openHome(page, platform)
  await waitForConnection(page)
  runCommand(platform, 'ad notification Salon')
  await expect.poll(() => shownTitles(page)).toEqual(['Salon'])

  runCommand(platform, 'ad page Congress')
  await expect(content(page).getByRole('heading', { name: 'Congress' })).toBeVisible()
})

test('lets the user close an advertising popup only after its countdown', async ({ page, platform }) => {
  await openHome(page, platform)
  await waitForConnection(page)
  // The app skips popups of an unknown type, so that they don't block the next one.
  const option = { seconds: 5, content: '', isFullScreen: false }
  const popup = { title: 'Fair', type: 'hologram', page: 'all', option, action: '' }
  addAdvertisement(platform.world, 'popup', id => popupAdvertisement.write({ ...popup, id }))
  platform.notifyListeners()
  await expect
    .poll(() => readStorage(page, 'LS_CompteUser_ADStous_ListeIDADS'))
    .toEqual([platform.world.advertisements.at(-1)?.id])
  await page.clock.pauseAt(Date.now() + 5000)
  runCommand(platform, 'ad popup New chairs')
  const dialog = page.getByRole('dialog', { name: 'New chairs' })
  await expect(async () => {
    await page.clock.runFor(500)
    expect(await dialog.isVisible()).toBe(true)
  }).toPass()
  await expect(dialog).toContainText('5')
  await expect(dialog.getByRole('button')).toHaveCount(0)
  // The popup has the focus, and the back key doesn't close it before the countdown ends.
  await expect(dialog).toBeFocused()
  await page.keyboard.press('Escape')
  await page.keyboard.press('Escape')
  await page.clock.runFor(5000)
  await page.keyboard.press('Tab')
  await expect(dialog.getByRole('button', { name: 'Go to the ad' })).toBeFocused()
  await page.keyboard.press('Enter')
  await expectScreen(page, 'Gistion_page_Guide')
  await expect(dialog).toBeHidden()
  expect(platform.world.advertisements.at(-1)?.clicks).toBe(1)
})

test('shows an advertising popup again if the app was closed while the popup was open', async ({ page, platform }) => {
  const record = '7<_>Fair<_>txte<_>all<_>60@Until Friday<_>vide<_>t'
  await openHome(page, platform, { more: { PUBPOPUP_isrun: 'y', PUBPOPUP_data: record, PUBPOPUP_action: 'vide' } })
  await expect(page.getByRole('dialog')).toContainText('Until Friday')
  await expect(tile(page, 'Store')).toBeVisible()
  await expect(page.getByRole('dialog')).toBeFocused()
  await page.clock.runFor(60_000)
  await expect(page.getByRole('dialog')).toBeHidden()
  await expect(content(page).getByRole('heading').first()).toBeFocused()
  await expect(tile(page, 'Store')).toBeVisible()
  expect(await readStorage(page, 'PUBPOPUP_isrun', 'PUBPOPUP_data')).toEqual(['n', ''])
})

test('closes a popup even while the screen below it is reloading', async ({ page, platform }) => {
  await openHome(page, platform)
  await waitForConnection(page)
  runCommand(platform, 'ad popup New chairs')
  await expect(page.getByRole('dialog')).toBeFocused()
  // Closes the popup at the moment when the reloading screen has no `body` yet.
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

test('plays an advertised video inside the app', async ({ page, context, platform }) => {
  await page.route(/youtube/, route => route.fulfill({ contentType: 'text/html', body: 'The film' }))
  const record = '7<_>Fair<_>youtube<_>all<_>60@a-1_b@true<_>vide<_>t'
  await openHome(page, platform, { more: { PUBPOPUP_isrun: 'y', PUBPOPUP_data: record, PUBPOPUP_action: 'vide' } })
  const dialog = page.getByRole('dialog')
  await expect(dialog.frameLocator('iframe').getByText('The film')).toBeVisible()
  // Not the video, which would keep the back key to itself.
  await expect(dialog).toBeFocused()
  expect(context.pages()).toHaveLength(1)
})

// ---- Changes on the servers ----

/** Checks that the app signs in to the account again, and opens its home screen. */
const expectAccountEnteredAgain = async (page: Page, { log }: Platform) => {
  await expect.poll(() => log).toContain('CompteUser_Login')
  await expect(tile(page, 'Store')).toBeVisible()
}

for (const [accountOrUser, message, opensNextScreen, expectNext] of [
  ['account', 'Checked for public account modifications', 'opens the account again', expectAccountEnteredAgain],
  [
    'user',
    'Check for user modifications',
    'opens the list of users',
    (page: Page) => expectScreen(page, 'Compte_User'),
  ],
] as const)
  test(`says that the data of the ${accountOrUser} was changed, and then ${opensNextScreen}`, async ({
    page,
    platform,
  }) => {
    await openHome(page, platform)
    runCommand(platform, `change ${accountOrUser}`)
    await expect(page.getByRole('alertdialog')).toContainText(message)
    await page.clock.runFor(3000)
    await expectNext(page, platform)
  })

/** Resolves when the real-time connection uses a WebSocket. It begins with ordinary requests. */
const waitForWebSocket = (page: Page) =>
  new Promise<WebSocket>(resolve => {
    page.on('websocket', socket => socket.on('framesent', ({ payload }) => payload === '5' && resolve(socket)))
  })

/** Runs a command of the platform's terminal, and waits until the phone has received the message about it. */
const runAndDeliver = async (socket: WebSocket, platform: Platform, command: string) => {
  const delivered = socket.waitForEvent('framereceived', ({ payload }) => payload.includes('datamsg'))
  runCommand(platform, command)
  await delivered
}

test('shows only one message if the user’s and the account’s data change at the same time', async ({
  page,
  platform,
}) => {
  const socket = waitForWebSocket(page)
  await openHome(page, platform, { permissions: allRights })
  await waitForConnection(page)
  await socket
  await page.clock.pauseAt(Date.now() + 5000)
  const tokens = { TVG: platform.world.token, TVU: 'new' }
  platform.state.trouble = verb => (verb === fetchLoyaltyPointsRequest.name ? { ajx: '', ...tokens } : undefined)
  await tile(page, 'Loyalty points').click()
  await page.clock.runFor(400)
  const message = content(page).getByRole('alertdialog')
  await expect(message).toContainText('Check for user modifications')

  await runAndDeliver(await socket, platform, 'change account')
  await header(page).getByRole('button', { name: 'Home' }).click()
  await page.clock.runFor(1000)
  await expect(message).toHaveCount(1)

  await page.frame('idHomeframe')?.goto('/img/icon.svg')
  await page.clock.runFor(2000)
  await page.clock.resume()
  await expectScreen(page, 'Compte_User')
})

test('shows no message about changed settings to a guest who is creating an account', async ({ page, platform }) => {
  const socket = waitForWebSocket(page)
  await startShell(page, platform, { guest: true })
  const create = tile(page, 'create an account')
  await create.waitFor()
  await socket
  await page.clock.pauseAt(Date.now() + 5000)
  await create.click()
  await runAndDeliver(await socket, platform, 'ad notification Salon')
  await page.clock.runFor(900)
  await expect(content(page).getByRole('alertdialog')).toHaveCount(0)
  await page.clock.resume()
  await expectScreen(page, 'Install__ApiInfoBaze')
  expect(await readStorage(page, 'LS_GUEST_MODE')).toEqual(['3'])
})

test('says that the account was changed while the screen is still loading', async ({ page, platform }) => {
  await openHome(page, platform)
  await page.frame('idHomeframe')?.evaluate(() => document.body.remove())
  runCommand(platform, 'change account')
  await expect(page.getByRole('alertdialog')).toBeVisible()
  await page.clock.runFor(3000)
  await expectAccountEnteredAgain(page, platform)
})

test('requests missed changes exactly once after each reconnection', async ({ page, platform }) => {
  let isOffline = false
  let requests = 0
  const sockets: WebSocketRoute[] = []
  const countRequests = (message: unknown) => {
    requests += String(message).split('Missajour').length - 1
  }
  await page.routeWebSocket(/socket\.io/, socket => {
    const server = socket.connectToServer()
    socket.onMessage(message => {
      // From now on, the connection uses this WebSocket instead of ordinary requests.
      if (message === '5') sockets.push(socket)
      countRequests(message)
      server.send(message)
    })
  })
  await page.route(/socket\.io.*polling/, route => {
    if (isOffline) return route.abort()
    countRequests(route.request().postData())
    return route.continue()
  })
  await openHome(page, platform)
  await page.clock.runFor(300)
  await expect.poll(() => sockets.length && requests).toBe(1)

  isOffline = true
  await sockets[0]?.close()
  await page.clock.runFor(60_000)
  isOffline = false
  await expect(async () => {
    await page.clock.runFor(1000)
    expect(requests).toBeGreaterThan(1)
  }).toPass({ intervals: [100] })
  expect(requests).toBe(2)
})

// ---- Starting and reconnecting ----

test('asks to allow notifications when the shell opens for the third time', async ({ page, platform }) => {
  await signIn(page, platform, { kind: 'dentiste', language: 'en', more: { LS_notifications_permissions: '' } })
  for (const times of ['1', '2']) {
    await open(page, 'HomeAplication')
    await expect(tile(page, 'Store')).toBeVisible()
    expect(await readStorage(page, 'LS_notifications_permissions')).toEqual([times])
  }
  // The question replaces even the screen of a notification whose tap has started the app.
  await seedStorage(page, {}, { indexNOTIFICATION: 'HomeAplication_p6.html<@>vide' })
  await open(page, 'HomeAplication')
  await expectScreen(page, 'PageEvents_notifications')
})

test('shows the logo of a patient’s practice while screens load, but not to the next patient on this phone', async ({
  page,
  platform,
}) => {
  for (const account of platform.world.accounts) account.logo = '/img/icon.svg'
  const logo = page.locator('#divpageAjaxLoding img')
  await signIn(page, platform, { kind: 'patientdentiste' })
  await open(page, 'Home')
  await expectScreen(page, 'HomeAplication_patientdentiste_p1')
  await expect(logo).toHaveAttribute('src', '/img/icon.svg')

  const keptFor = '2 99<_>admin'
  await seedStorage(page, { keptFor }, { keptFor })
  await page.route('**/Apps.php?*', () => {})
  await open(page, 'Home')
  await expect(logo).toHaveAttribute('src', '/img/Logo-ajax.svg')
})
