// What a person sees when the app can't go on, and how it lets go again.
import { readFileSync } from 'node:fs'
import type { Page } from '@playwright/test'
import { encrypted_replace_b64, md5Hex } from '../src/core/wire/envelope'
import {
  content,
  expect,
  expectScreen,
  findNetwork,
  installedStorage,
  loseNetwork,
  open,
  readStorage,
  restart,
  seedStorage,
  signIn,
  test,
} from './app'

const stored = async (page: Page, key: string) => (await readStorage(page, key))[0]

test('every start finds its way', async ({ page, platform }) => {
  await page.goto('/')
  await expectScreen(page, 'Install__ApiInfoBaze')
  await signIn(page, platform, { language: 'en' })
  await page.evaluate(() => sessionStorage.clear())
  await page.goto('/')
  await expect(content(page).getByRole('heading', { name: 'Salma Benali' })).toBeVisible()
  expect(platform.log).toContain('CompteUser_Login')
})

test('an installation that has to be gone through again goes on where it was', async ({ page }) => {
  await seedStorage(page, { ...installedStorage('en'), LS_install_StarFin: 'ToknV', LS_PageGoINSTALL: 'Install_Mail' })
  await page.goto('/')
  await expectScreen(page, 'Install_Mail')
})

test('a phone that was offline before the app opened is not told of a server error', async ({ page, platform }) => {
  platform.state.trouble = () => 503
  await seedStorage(page, installedStorage('en'))
  await page.addInitScript(() => Object.defineProperty(navigator, 'onLine', { value: false }))
  await open(page, 'Compte_User')
  await expectScreen(page, 'PageEvents_ConnectionInternet')
})

test('a server that stays down is tested until it answers', async ({ page, platform }) => {
  await page.clock.install()
  platform.state.trouble = () => 503
  await seedStorage(page, installedStorage('en'))
  await open(page, 'Compte_User')
  await expect(page.getByText('Code: 1108')).toBeVisible()
  expect(platform.log.filter(name => name === 'CompteUser_list')).toHaveLength(5)
  // Whoever reads the page goes on reading.
  await page.evaluate(() => document.body.classList.add('being_read'))
  for (const tests of [2, 3]) {
    await page.clock.runFor(2500)
    await expect.poll(() => platform.log.filter(name => name === 'checkConnection').length).toBe(tests)
  }
  await expect(page.locator('.being_read').getByText('Code: 1108')).toBeVisible()
  platform.state.trouble = undefined
  await page.clock.runFor(2500)
  await page.clock.runFor(1000)
  await expectScreen(page, 'Compte_User')
})

test('a code is named once there is one', async ({ page }) => {
  await seedStorage(page, installedStorage('en'))
  await open(page, 'PageEvents_ConnectionServer')
  await page.getByText('Please try again later').waitFor()
  expect(await page.locator('.status').innerText()).not.toContain('Code')
})

test('a request that fails although the server answers does not go round without a pause', async ({ page }) => {
  await page.clock.install()
  await seedStorage(page, installedStorage('en'))
  await page.clock.pauseAt(Date.now() + 60_000)
  const arrive = async () => {
    await page.evaluate(() => sessionStorage.setItem('mirvaleTOKEN_sessionStorage_TestConnection', 'on'))
    await open(page, 'PageEvents_ConnectionServer')
    await expect(page.locator('#AllPage')).toBeVisible()
  }
  const stays = async (milliseconds: number) => {
    await arrive()
    await page.clock.runFor(milliseconds - 100)
    await expectScreen(page, 'PageEvents_ConnectionServer')
    await page.clock.runFor(400)
    await expectScreen(page, 'Compte_User')
  }
  await stays(100)
  await stays(2000)
  await stays(4000)
  await page.clock.runFor(11_000)
  await stays(100)
  // Nor does a clock that is set back hold anybody up.
  await page.clock.setSystemTime(Date.now() - 30 * 60_000)
  await stays(100)
})

test('a screen whose texts did not come tries again, each time a little later', async ({ page }) => {
  await seedStorage(page, installedStorage('en'))
  let missing = 0
  await page.route(/assets\/General/, route => {
    missing++
    return missing > 2 ? route.fallback() : route.abort()
  })
  await open(page, 'Compte_User')
  await expect(page.getByRole('heading')).toBeVisible()
  expect(missing).toBeGreaterThan(2)
})

test('a section that goes on failing lets the person go home', async ({ page, platform }) => {
  await page.clock.install()
  const laboratory = 'HomeAplication_laboratoire_dentaire_p1'
  await signIn(page, platform, { language: 'en', session: { Lastpage_HomeAplication: laboratory } })
  platform.state.trouble = name => (name.endsWith('lab_list_ClassProduits') ? 503 : undefined)
  await open(page, 'HomeAplication')
  await expect(async () => {
    await page.clock.runFor(500)
    await expect(content(page).getByRole('heading', { name: 'Salma Benali' })).toBeVisible({ timeout: 100 })
  }).toPass()
  expect(platform.log.filter(name => name === 'checkConnection')).toHaveLength(3)
})

test('a home that goes on failing lets the person leave the account', async ({ page, platform }) => {
  await page.clock.install()
  await signIn(page, platform, { language: 'en', more: { LS_PageGo_Home: '' } })
  platform.state.trouble = name => (name === 'Gistion_Config_home' ? 503 : undefined)
  await open(page, 'Home')
  await expect(async () => {
    await page.clock.runFor(500)
    await expect(page.getByRole('button', { name: 'Switch account' })).toBeVisible({ timeout: 100 })
  }).toPass()
  await page.clock.runFor(1000)
  await page.getByRole('button', { name: 'Switch account' }).click()
  await expect(page.getByRole('button', { name: 'Cabinet Atlas' })).toBeVisible()
})

test('without a network a practice reads the catalogue, and only who may see prices sees them', async ({
  page,
  platform,
}) => {
  const catalogue = {
    BacUp_listOfline_DataRETURNlabo: '1<_>Nour<_>vide<_>Casablanca<_>Anfa<_>vide<_>Karim<__>2<_>Atlas',
    BacUp_listOfline_DataRETURNlabodifo: '1@Nour',
    BacUp_listOfline_DataRETURNclass_1: '1<_>RESINE',
    BacUp_listOfline_DataRETURNproduits_1: '1<_>1<_>Couronne<_><b>fine</b><_>vide<_>600<_>50',
  }
  const staff = 'y,y-1-1-0,n,n,n-0-0-0-0-0-0-0-0-0,n-0-0-0-0-0@n,n,n,n@n@n@n@n@n@n@n'
  await signIn(page, platform, { kind: 'dentiste', permissions: staff, more: { ...catalogue, CURRENCY_OP: 'DT-TND' } })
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

  // A network that came back while the screen was opening is not told again.
  await open(page, 'PageEvents_ConnectionInternet')
  await expectScreen(page, 'HomeAplication')
})

test('a full phone lets its person in, and gives up the catalogues first that were opened longest ago', async ({
  page,
  platform,
}) => {
  const session = { PAGE_AUTOLODING: '201@Laboratoire Atlas' }
  await signIn(page, platform, { kind: 'chirurgien_dentiste', language: 'en', session })
  await open(page, 'HomeAplication_p1')
  await expect(content(page).getByText('Youssef Alami')).toBeVisible()
  await open(page, 'PageEvents_backbutton')
  await page.getByRole('button', { name: 'Logout' }).click()
  const person = page.getByRole('button', { name: 'Salma Benali' })
  await person.waitFor()
  await page.evaluate(() => {
    let size = 2 ** 20
    for (let at = 0; size >= 1; at++) {
      const key = `mirvaleTOKEN_BacUp_listOfline_DataRETURNproduits_${at % 4}`
      try {
        localStorage.setItem(key, (localStorage.getItem(key) ?? '') + 'x'.repeat(size))
      } catch {
        size /= 2
      }
    }
  })
  await person.click()
  await expectScreen(page, 'HomeAplication_plus')
  await loseNetwork(page)
  await page.getByLabel('Laboratories').selectOption('Laboratoire Atlas')
  await expect(page.getByText('Facette')).toBeVisible()
})

test('a notice closes the app after ten seconds, unless the network goes first', async ({ page }) => {
  await page.clock.install()
  await seedStorage(page, { LS_PageGo_datasave: 'y@_@1798000000' })
  await page.clock.pauseAt(Date.now() + 5000)
  await open(page, 'PageEvents_StopInstall')
  await expect(page.getByText('23/12/2026')).toBeVisible()
  expect(await stored(page, 'LS_PageGo_datasave')).toBe('')
  await page.keyboard.press('Escape')
  await page.clock.runFor(9000)
  await expectScreen(page, 'PageEvents_StopInstall')
  await page.clock.runFor(1100)
  await expect(page).toHaveURL('/closed.html')
  await page.clock.resume()
  await open(page, 'PageEvents_DeviceNotSupported')
  await expect(page.locator('#AllPage')).toBeVisible()
  await loseNetwork(page)
  await expectScreen(page, 'PageEvents_ConnectionInternet')
})

test('a browser that is too old for the app says so, and leads to a newer one on Android', async ({ page }) => {
  await seedStorage(page, { LSL_CG_lang: 'en' })
  await page.addInitScript(() => Reflect.deleteProperty(Object, 'hasOwn'))
  await page.goto('/')
  await expect(page.getByRole('heading', { name: 'Please install updates' })).toBeVisible()
  await expect(page.getByRole('link')).toHaveCount(0)
  await page.addInitScript(() => Object.defineProperty(navigator, 'userAgent', { value: 'Linux; Android 14' }))
  await page.reload()
  await expect(page.getByRole('link', { name: 'Update' })).toHaveAttribute('href', /com\.google\.android\.webview$/)
})

test('an update can empty the phone, and opens nothing but pages and stores', async ({ page, platform }) => {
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
  expect(await stored(page, 'LSL_CG_lang')).toBe('en')
})

for (const wipe of ['n', 'y'])
  test(`a version that the phone has brought by itself ${wipe === 'y' ? 'begins anew' : 'goes on'} at its first start, and never later`, async ({
    page,
    platform,
  }) => {
    const { Divor_CodInstallID: code, passphrases } = platform.release
    const newest = (wipe: string) => ({
      ajx: encrypted_replace_b64(passphrases.update, `on<@>${code}<@>2.0<@>${wipe}<@>/site/<@>Note<@>Text`),
    })
    platform.state.trouble = name => (name === 'MiseAjour' ? newest(wipe) : undefined)
    const old = {
      LS_PageGoINSTALL: 'PageEvents_MiseAjour',
      LS_CodInstallID: 'older',
      LS_CodInstallVersion: '0.9',
      // The older version had another passphrase.
      LS_UrlSERVER: encrypted_replace_b64('older', '/'),
      LS_UrlSERVER_socketio: encrypted_replace_b64('older', ''),
      DATALS__AcceptedReglement_InfoCodeActivation_md5: md5Hex(installedStorage().LS_InfoCodeActivation ?? ''),
    }
    await signIn(page, platform, { language: 'en', more: old })
    await restart(page)
    await expectScreen(page, wipe === 'y' ? 'Install__ApiInfoBaze' : 'HomeAplication_plus')
    if (wipe === 'y') return

    platform.state.trouble = name => (name === 'MiseAjour' ? newest('y') : undefined)
    await loseNetwork(page)
    await expectScreen(page, 'PageEvents_ConnectionInternet')
    await findNetwork(page)
    await expectScreen(page, 'HomeAplication_plus')
    await restart(page)
    await expectScreen(page, 'HomeAplication_plus')
    await open(page, 'Gistion')
    const { version } = JSON.parse(readFileSync('package.json', 'utf8'))
    await expect(content(page).getByText(`Version : ${version}`)).toBeVisible()
  })

for (const way of ['at the next start', 'on the way to the update'])
  test(`a version that can't use what the phone keeps begins anew ${way} when no server could say so before`, async ({
    page,
    platform,
  }) => {
    const { Divor_CodInstallID: code, passphrases } = platform.release
    const tell = (answer: string) => {
      const ajx = encrypted_replace_b64(passphrases.update, answer)
      platform.state.trouble = name => (name === 'MiseAjour' ? { ajx } : undefined)
    }
    tell('off<@>')
    await signIn(page, platform, { language: 'en', more: { LS_CodInstallID: 'older' } })
    await restart(page)
    await expectScreen(page, 'HomeAplication_plus')
    tell(`on<@>${code}<@>2.0<@>y<@>/site/<@>Note<@>Text`)
    if (way === 'at the next start') await restart(page)
    else await open(page, 'PageEvents_MiseAjour')
    await expectScreen(page, 'Install__ApiInfoBaze')
  })

test('the back-key menu shows who is signed in, leads back and signs out', async ({ page, platform }) => {
  await signIn(page, platform, { language: 'en' })
  await open(page, 'PageEvents_backbutton')
  await expect(page.getByText('Salma Benali')).toBeVisible()
  await expect(page.getByText('Laboratoire du Centre')).toBeVisible()
  await page.getByRole('button', { name: 'Come back' }).click()
  await expectScreen(page, 'HomeAplication')
  await open(page, 'PageEvents_backbutton')
  await page.getByRole('button', { name: 'Logout' }).click()
  await expectScreen(page, 'Compte_User')
  expect(await stored(page, 'LS_CompteUser_ID')).toBe('')
})

for (const granted of [true, false])
  test(`notifications ${granted ? 'allowed' : 'refused'}: the shell opens all the same`, async ({
    page,
    context,
    platform,
  }) => {
    if (granted) await context.grantPermissions(['notifications'])
    await page.clock.install()
    await signIn(page, platform, { more: { LS_notifications_permissions: '2' } })
    await open(page, 'PageEvents_notifications')
    await expect(page.locator('#AllPage')).toBeVisible()
    await page.clock.runFor(2100)
    await expect.poll(() => stored(page, 'LS_scheduleexactalarm_permissions')).toBe('y')
    expect(await stored(page, 'LS_notifications_permissions')).toBe(granted ? 'y' : '0')
    await page.clock.runFor(1200)
    await expectScreen(page, 'HomeAplication')
  })
