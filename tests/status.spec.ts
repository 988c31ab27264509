// Starting the app, and the screens for errors, missing connections, notices and updates.
import type { Page } from '@playwright/test'
import { encrypt } from '../src/core/wire/envelope'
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
import { countRequests } from './servers'

const readStored = async (page: Page, key: string) => (await readStorage(page, key))[0]

test('starts the first-run setup on a new phone', async ({ page }) => {
  await page.goto('/')
  await expectScreen(page, 'Install__ApiInfoBaze')
})

test('opens the home screen when the app starts if the user is still signed in', async ({ page, platform }) => {
  await signIn(page, platform, { language: 'en' })
  await page.evaluate(() => sessionStorage.clear())
  await page.goto('/')
  await expect(content(page).getByRole('heading', { name: 'MirVale' })).toBeVisible()
  expect(platform.log).toContain('CompteUser_Login')
})

test('resumes an interrupted first-run setup at the screen where it stopped', async ({ page }) => {
  await seedStorage(page, { ...installedStorage('en'), LS_install_StarFin: 'ToknV', LS_PageGoINSTALL: 'Install_Mail' })
  await page.goto('/')
  await expectScreen(page, 'Install_Mail')
})

test('returns to the last screen as soon as a failing server responds again', async ({ page, platform }) => {
  await page.clock.install()
  platform.state.trouble = () => 503
  await seedStorage(page, installedStorage('en'))
  await open(page, 'Compte_User')
  await expect(page.getByText('Code: 1108')).toBeVisible()
  expect(countRequests(platform, 'CompteUser_list')).toBe(5)
  for (const tests of [2, 3]) {
    await page.clock.runFor(2500)
    await expect.poll(() => countRequests(platform, 'checkConnection')).toBe(tests)
  }
  await expect(page.getByText('Code: 1108')).toBeVisible()
  platform.state.trouble = undefined
  await page.clock.runFor(2500)
  await page.clock.runFor(1000)
  await expectScreen(page, 'Compte_User')
})

test('waits longer before each new attempt to load a screen that keeps failing', async ({ page }) => {
  await page.clock.install()
  await seedStorage(page, installedStorage('en'))
  await page.clock.pauseAt(Date.now() + 60_000)
  const openAfterSuccessfulTest = async () => {
    await seedStorage(page, {}, { sessionStorage_TestConnection: 'on', sessionStorage_CODEERROR: '1100' })
    await open(page, 'PageEvents_ConnectionServer')
    await expect(page.getByText('Please try again later')).toBeVisible()
    await expect(page.getByText('No error')).toBeHidden()
  }
  const expectReturnAfter = async (milliseconds: number) => {
    await openAfterSuccessfulTest()
    await page.clock.runFor(milliseconds - 100)
    await expectScreen(page, 'PageEvents_ConnectionServer')
    await page.clock.runFor(400)
    await expectScreen(page, 'Compte_User')
  }
  await expectReturnAfter(100)
  await expectReturnAfter(2000)
  await expectReturnAfter(4000)
  // After ten seconds without a failure, the delay starts from the beginning.
  await page.clock.runFor(11_000)
  await expectReturnAfter(100)
})

test('keeps reloading a screen until its translations have loaded', async ({ page }) => {
  await seedStorage(page, installedStorage('en'))
  let attempts = 0
  await page.route(/assets\/General/, route => {
    attempts++
    return attempts > 2 ? route.fallback() : route.abort()
  })
  await open(page, 'Compte_User')
  await expect(page.getByRole('heading')).toBeVisible()
  expect(attempts).toBeGreaterThan(2)
})

test('the shell’s buttons and the back key still work after a screen couldn’t be loaded', async ({
  page,
  platform,
}) => {
  await signIn(page, platform, { kind: 'dentiste', language: 'en' })
  await open(page, 'HomeAplication')
  await expectScreen(page, 'HomeAplication_plus')
  const settings = page.frameLocator('#idHomeconfig').getByRole('button', { name: 'Settings' })
  const failToOpenSettings = async () => {
    await page.route('**/?Gistion', route => route.abort(), { times: 1 })
    const errorPage = page.waitForEvent('framenavigated', frame => frame.url().startsWith('chrome-error:'))
    await settings.click()
    await errorPage
  }
  await failToOpenSettings()
  await page.keyboard.press('Escape')
  await expectScreen(page, 'HomeAplication_plus')
  await failToOpenSettings()
  await settings.click()
  await expectScreen(page, 'Gistion')
})

/** Makes the script that contains `text` fail the first time. The promise resolves when it has failed. */
const failScriptOnce = (page: Page, text: string) =>
  new Promise<void>(resolve => {
    let hasFailed = false
    void page.route('**/*.js', async route => {
      const response = await route.fetch()
      const mustFail = !hasFailed && (await response.text()).includes(text)
      if (!mustFail) return route.fulfill({ response })
      hasFailed = true
      await route.abort()
      resolve()
    })
  })

/** Each script by a text that it contains, and the heading or picture that is missing without it. */
const neededScripts = [
  ['any screen', 'isScreenClosing', 'Compte_User', 'heading', 'User Account'],
  ['the start of the app', 'Notifications not supported', 'index', 'heading', 'User Account'],
  ['the QR code', 'Expected number [1..40]', 'Install_QR', 'img', 'QR'],
] as const
for (const [name, text, screen, role, label] of neededScripts) {
  test(`shows ${name} even if its script failed to load the first time`, async ({ page }) => {
    await seedStorage(page, { ...installedStorage('en'), LS_PageGoINSTALL: screen })
    const scriptHasFailed = failScriptOnce(page, text)
    await open(page, screen)
    await scriptHasFailed
    await expect(page.getByRole(role, { name: label })).toBeVisible()
  })
}

test('restores the text of a new ad even if the script of its form failed to load the first time', async ({
  page,
  platform,
}) => {
  const session = { PAGE_TempValue: 'DERIRIRIVERIV<@@>new' }
  await signIn(page, platform, { kind: 'dentiste', language: 'en', session })
  const title = content(page).getByLabel('title')
  const openForm = async () => {
    const scriptHasFailed = failScriptOnce(page, 'id_BTNTELE_crcl')
    await open(page, 'HomeAplication_p4-DerirIriverivArticle_add')
    await scriptHasFailed
    await expect(title).toBeVisible()
  }
  await openForm()
  await title.fill('Dental chair')
  await openForm()
  await expect(title).toHaveValue('Dental chair')
})

test('receives news even if the script for the real-time connection failed to load the first time', async ({
  page,
  platform,
}) => {
  await page.clock.install()
  await signIn(page, platform, { kind: 'dentiste' })
  const scriptHasFailed = failScriptOnce(page, 'Missajour')
  await open(page, 'HomeAplication')
  await scriptHasFailed
  await expect(async () => {
    await page.clock.runFor(10_000)
    expect(await readStorage(page, 'LS_CompteUser_NOTIFICATION')).toEqual(['0'])
  }).toPass()
})

/** The kind of account, a screen and its request, the screen that replaces it, and the number of connection tests until then. */
const failingScreens = [
  [
    'laboratoire_dentaire',
    'HomeAplication_laboratoire_dentaire_p1',
    'lab_list_ClassProduits',
    'HomeAplication_plus',
    3,
  ],
  // Suppliers start here.
  ['fournisseur', 'HomeAplication_fournisseur_p1', 'VENDEUR_infoBoutique', 'Gistion', 4],
] as const
for (const [kind, screen, verb, nextScreen, connectionTests] of failingScreens)
  test(`opens ${nextScreen} when the requests of ${screen} keep failing`, async ({ page, platform }) => {
    await page.clock.install()
    await signIn(page, platform, { kind, session: { Lastpage_HomeAplication: screen } })
    platform.state.trouble = name => (name.endsWith(verb) ? 503 : undefined)
    await open(page, 'HomeAplication')
    await expect(async () => {
      await page.clock.runFor(500)
      expect(page.frames().map(frame => frame.url().split('?')[1])).toContain(nextScreen)
    }).toPass()
    expect(countRequests(platform, 'checkConnection')).toBe(connectionTests)
  })

test('shows prices in the offline catalogue only to users with access to the prices', async ({ page, platform }) => {
  const catalogue = {
    BacUp_listOfline_DataRETURNlabo: '1<_>Nour<_>vide<_>Casablanca<_>Anfa<_>vide<_>Karim<__>2<_>Atlas',
    BacUp_listOfline_DataRETURNlabodifo: '1@Nour',
    BacUp_listOfline_DataRETURNclass_1: '1<_>RESINE',
    BacUp_listOfline_DataRETURNproduits_1: '1<_>1<_>Couronne<_><b>fine</b><_>vide<_>600<_>50',
  }
  const permissions = 'y,y-1-1-0,n,n,n-0-0-0-0-0-0-0-0-0,n-0-0-0-0-0@n,n,n,n@n@n@n@n@n@n@n'
  await signIn(page, platform, { kind: 'dentiste', permissions, more: { ...catalogue, CURRENCY_OP: 'DT-TND' } })
  await loseNetwork(page)
  await open(page, 'PageEvents_ConnectionInternet')
  await expect(page.getByText('<b>fine</b>')).toBeVisible()
  await expect(page.getByText('****')).toBeVisible()
  await expect(page.getByText('550')).toBeHidden()
  await seedStorage(page, { SupervisorsPermissions_OP: 'admin' })
  await open(page, 'PageEvents_ConnectionInternet')
  await expect(page.getByText('550 DT')).toBeVisible()
  await page.getByRole('combobox').selectOption('Atlas')
  await expect(page.getByText('Il n’y a ni catégorie ni produit')).toBeVisible()
  await expect(page.getByText('Karim')).toBeHidden()

  // Without a preselected laboratory, the user selects one first.
  await seedStorage(page, { BacUp_listOfline_DataRETURNlabodifo: '', BacUp_listOfline_DataRETURNlabo: '1<_>Nour' })
  await page.evaluate(() => sessionStorage.removeItem('mirvaleTOKEN_PAGE_AUTOLODING'))
  await open(page, 'PageEvents_ConnectionInternet')
  await expect(page.getByText('550 DT')).toBeHidden()
  await page.getByRole('combobox').selectOption('Nour')
  await expect(page.getByText('550 DT')).toBeVisible()
  await seedStorage(page, { BacUp_listOfline_DataRETURNlabo: '' })
  await open(page, 'PageEvents_ConnectionInternet')
  await expect(page.getByText('Il n’y a ni catégorie ni produit')).toBeVisible()
  await findNetwork(page)
  await expectScreen(page, 'HomeAplication')

  // The screen also closes if the network returned while it was opening, when there is no "online" event.
  await open(page, 'PageEvents_ConnectionInternet')
  await expectScreen(page, 'HomeAplication')
})

test('opens the no-connection screen if the app starts without a network', async ({ page, platform }) => {
  await signIn(page, platform)
  await page.addInitScript(() => Object.defineProperty(navigator, 'onLine', { value: false }))
  await page.route('**/Apps.php?*', route => route.abort())
  await page.goto('/')
  await expectScreen(page, 'PageEvents_ConnectionInternet')
})

test('lets the user sign in when offline catalogues have filled the phone’s storage', async ({ page }) => {
  await seedStorage(page, installedStorage('en'))
  await open(page, 'Compte_User')
  const user = page.getByRole('button', { name: 'Salma Benali' })
  await user.waitFor()
  await page.evaluate(() => {
    for (let size = 2 ** 22; size >= 1; size /= 2) {
      try {
        localStorage.setItem(`mirvaleTOKEN_BacUp_listOfline_DataRETURNproduits_${size}`, 'x'.repeat(size))
      } catch {}
    }
  })
  await user.click()
  await page.getByRole('button', { name: 'Laboratoire du Centre' }).click()
  await expectScreen(page, 'HomeAplication_plus')
})

test('closes the app ten seconds after saying that it can’t be used', async ({ page }) => {
  await page.clock.install()
  await seedStorage(page, { LS_PageGo_datasave: 'y@_@1798000000' })
  await page.clock.pauseAt(Date.now() + 5000)
  await open(page, 'PageEvents_StopInstall')
  await expect(page.getByText('12/23/2026')).toBeVisible()
  expect(await readStored(page, 'LS_PageGo_datasave')).toBe('')
  await page.keyboard.press('Escape')
  await page.clock.runFor(9000)
  await expectScreen(page, 'PageEvents_StopInstall')
  await page.clock.runFor(1100)
  await expect(page).toHaveURL('/closed.html')
  await page.clock.resume()
  await open(page, 'PageEvents_DeviceNotSupported')
  await expect(page.locator('#AllPage')).toBeVisible()
  // If the network is lost, the offline screen opens instead.
  await loseNetwork(page)
  await expectScreen(page, 'PageEvents_ConnectionInternet')
})

test('asks the user to update a browser that is too old', async ({ page }) => {
  await seedStorage(page, { LSL_CG_lang: 'en' })
  await page.addInitScript(() => Reflect.deleteProperty(Object, 'hasOwn'))
  await page.goto('/')
  await expect(page.getByRole('heading', { name: 'Please install updates' })).toBeVisible()
  await expect(page.getByRole('link')).toHaveCount(0)
  await page.addInitScript(() => Object.defineProperty(navigator, 'userAgent', { value: 'Linux; Android 14' }))
  await page.reload()
  await expect(page.getByRole('link', { name: 'Update' })).toHaveAttribute('href', /com\.google\.android\.webview$/)
})

test('repeats the first-run setup after a manual update if the servers require it', async ({ page, platform }) => {
  await page.clock.install()
  platform.world.wipeOnUpdate = true
  await seedStorage(page, { ...installedStorage('en'), LS_CodInstallID: 'older' })
  platform.state.trouble = name => (name === 'CompteUser_list' ? { ajx: 'AAAA', TVG: 'g1' } : undefined)
  await open(page, 'Compte_User')
  await page.clock.runFor(200)
  await expectScreen(page, 'PageEvents_MiseAjour')
  await expect(page.getByText('2.0')).toBeVisible()
  const opened = page.waitForEvent('popup')
  await page.getByRole('button', { name: 'Update' }).click()
  await page.clock.runFor(600)
  expect((await opened).url()).toContain('/site/')
  await page.clock.runFor(1300)
  await expect(page).toHaveURL('/closed.html')
  await page.goto('/')
  await page.clock.runFor(500)
  await expectScreen(page, 'Install__ApiInfoBaze')
  expect(await readStored(page, 'LSL_CG_lang')).toBe('en')
})

for (const [wipe, nextScreen] of [
  ['n', 'HomeAplication_plus'],
  ['y', 'Install__ApiInfoBaze'],
] as const)
  test(`opens ${nextScreen} in place of the update screen if the app is up to date`, async ({ page, platform }) => {
    const { passphrases, Divor_CodInstallID } = platform.release
    const ajx = encrypt(passphrases.update, `on<@>${Divor_CodInstallID}<@>2.0<@>${wipe}<@>/site/<@>Note<@>Text`)
    platform.state.trouble = verb => (verb === 'MiseAjour' ? { ajx } : undefined)
    await signIn(page, platform, { language: 'en', more: { LS_PageGoINSTALL: 'PageEvents_MiseAjour' } })
    await open(page, 'PageEvents_MiseAjour')
    await expectScreen(page, nextScreen)
  })

// ---- Other screens outside the shell ----

test('the back-key menu lets the user return to the app or sign out', async ({ page, platform }) => {
  await signIn(page, platform, { language: 'en' })
  await open(page, 'PageEvents_backbutton')
  await expect(page.getByText('Salma Benali')).toBeVisible()
  await expect(page.getByText('Laboratoire du Centre')).toBeVisible()
  await page.getByRole('button', { name: 'Come back' }).click()
  await expectScreen(page, 'HomeAplication')
  await open(page, 'PageEvents_backbutton')
  await page.getByRole('button', { name: 'Logout' }).click()
  await expectScreen(page, 'Compte_User')
  expect(await readStored(page, 'LS_CompteUser_ID')).toBe('')
})

for (const [decision, isAllowed] of [
  ['allowed', true],
  ['denied', false],
] as const)
  test(`opens the home screen after the user has ${decision} notifications`, async ({ page, context, platform }) => {
    if (isAllowed) await context.grantPermissions(['notifications'])
    await page.clock.install()
    await signIn(page, platform, { more: { LS_notifications_permissions: '2' } })
    await open(page, 'PageEvents_notifications')
    await expect(page.locator('#AllPage')).toBeVisible()
    await page.clock.runFor(2100)
    await expect.poll(() => readStored(page, 'LS_scheduleexactalarm_permissions')).toBe('y')
    expect(await readStored(page, 'LS_notifications_permissions')).toBe(isAllowed ? 'y' : '0')
    await page.clock.runFor(1200)
    await expectScreen(page, 'HomeAplication')
  })
