// The app on an Android phone: every screen stands there, and what only a phone has is used.
import type { Frame, Route } from '@playwright/test'
import sharp from 'sharp'
import { notifyUser } from '../server/shell'
import { encrypted_replace_b64 } from '../src/core/wire/envelope'
import type { ScreenName } from '../src/core/wire/screenNames'
import { shownScreenOf } from '../src/core/wire/shell'
import {
  consent,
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
import {
  cameraPhoto,
  chosenPhotos,
  createPhoto,
  emulatePhone,
  givePhoto,
  olderAndroid,
  recordOpenedLinks,
  recordSentPictures,
} from './phone'
import { visit, visits } from './visits'

/** Fields that lie under the keyboard, or under what stands fixed above it, while somebody types into them. */
const hiddenField = (frame: Frame) =>
  frame.evaluate(() => {
    const field = document.activeElement
    if (!field?.matches('input, textarea')) return
    const { x, width, top, bottom } = field.getBoundingClientRect()
    const shown = [top + 2, bottom - 2].every(y => field === document.elementFromPoint(x + width / 2, y))
    return shown ? undefined : field.outerHTML
  })

for (const screen of Object.keys(visits) as ScreenName[])
  test(`${screen} stands on a phone`, async ({ page, platform }) => {
    const { openKeyboard } = await emulatePhone(page)
    const shown = await visit(page, platform, screen)
    const last = shown.at(-1) as Frame
    expect(last.url()).toContain(`/?${screen}`)
    // Announcements may open what stands in the shell, and none of the others.
    expect(shownScreenOf(screen)).toBe(last === page.mainFrame() ? undefined : screen)

    const fields = last
      .locator('input:not([type=checkbox], [type=radio], [readonly]), textarea')
      .filter({ visible: true })
    if (!(await fields.count())) return
    await fields.last().focus()
    await openKeyboard()
    await expect.poll(() => hiddenField(last)).toBeUndefined()
  })

test('a new phone reaches servers that let no page read their answers', async ({ page, platform }) => {
  await emulatePhone(page)
  await page.goto('/')
  await page.getByRole('radio', { name: 'English' }).click()
  await page.getByRole('button', { name: 'Your Account' }).click()
  await page.getByLabel('Please select a country').selectOption('Maroc')
  await consent(page)
  await page.getByRole('button', { name: 'Click to Accept' }).click()
  await page.getByRole('button', { name: 'Salma Benali' }).click()
  await page.getByRole('button', { name: 'Cabinet Atlas' }).click()
  await expectScreen(page, 'HomeAplication_plus')
  await open(page, 'Gistion_page_G1_PersonalInfo')
  await content(page).getByLabel('ward or district').fill('Gauthier')
  await content(page).getByRole('button', { name: 'Save' }).click()
  await expect.poll(() => platform.world.users[0]!.district).toBe('Gauthier')
})

const gallery = 'HomeAplication_laboratoire_dentaire_p1-GalleryEdit'

const sources = {
  'a phone’s camera': { source: 'camera', plugins: { Camera: { getPhoto: cameraPhoto } } },
  'an old phone’s gallery': {
    source: 'galery',
    plugins: { ...olderAndroid('7.0'), FilePicker: { pickImages: chosenPhotos } },
  },
  'a browser': { source: 'camera', plugins: undefined },
} as const

for (const [from, { source, plugins }] of Object.entries(sources))
  test(`a picture from ${from} goes out small, upright and without the place where it was taken`, async ({
    page,
    platform,
  }) => {
    const phone = plugins && (await emulatePhone(page, plugins))
    const sent = await recordSentPictures(page)
    const [account] = platform.world.accounts
    const session = { PAGE_TempValue: `PAGE_iconavatar<@@>${account!.id}` }
    await signIn(page, platform, { kind: 'dentiste', language: 'en', session })
    await open(page, `Gistion_page_G2_LogoAvatar-iconavatar-${source}`)
    if (!phone) await givePhoto(page, page.getByRole('button', { name: 'Take a photo' }))
    await expectScreen(page, 'HomeAplication_plus')
    expect(account!.icon).toMatch(/^\/upload\/.+\.jpg$/)
    const picture = (phone ? phone.sentPictures() : sent)[0]!
    const { width, height, exif } = await sharp(picture).metadata()
    expect({ width, height, exif }).toEqual({ width: 600, height: 800, exif: undefined })
    expect(picture.length).toBeLessThan((await createPhoto()).length / 4)
    if (from === 'a phone’s camera') expect(await phone?.isLeft()).toBe(false)
  })

test('a photo is not lost when the phone ends the app while its camera is open', async ({ page, platform }) => {
  const phone = await emulatePhone(page)
  const [user] = platform.world.users
  await signIn(page, platform, { language: 'en' })
  await open(page, 'Gistion_page_G1_PersonalInfo')
  await content(page).getByRole('button', { name: 'profile picture' }).click()
  await content(page).getByRole('button', { name: 'Edit' }).click()
  await expect.poll(() => phone.asked['Camera.getPhoto']).toHaveLength(1)
  await restart(page)
  await phone.bringPhoto()
  await expectScreen(page, 'Gistion_page_G1_PersonalInfo')
  expect(user!.avatar).toMatch(/^\/upload\/.+\.jpg$/)

  // The next one is another.
  await content(page).getByRole('button', { name: 'profile picture' }).click()
  await content(page).getByRole('button', { name: 'Edit' }).click()
  await expect.poll(() => phone.asked['Camera.getPhoto']).toHaveLength(2)
})

for (const [what, screen, button, asks, photo] of [
  ['job ad', 'HomeAplication_p7-JobeStageArticle_addFoto', 'Take a photo', 'Camera.getPhoto', cameraPhoto],
  ['product', 'HomeAplication_fournisseur_p1-addFoto', 'Choose a photo', 'FilePicker.pickImages', chosenPhotos],
] as const)
  test(`a new ${what} stands as before when its photo comes late`, async ({ page, platform }) => {
    const phone = await emulatePhone(page)
    await visit(page, platform, screen, { language: 'en' })
    if (what === 'job ad') await content(page).getByRole('button', { name: 'Or choose' }).click()
    await content(page).getByRole('button', { name: 'additional photos 4' }).click()
    await content(page).getByRole('button', { name: button }).click()
    await expect.poll(() => phone.asked[asks]).toHaveLength(1)
    await restart(page)
    await phone.bringPhoto(photo)
    await expect(content(page).locator('#div_Foto_4 img')).toHaveAttribute('src', /^\/upload\//)
  })

test('a camera that never answered holds back one start alone', async ({ page, platform }) => {
  const phone = await emulatePhone(page)
  const session = { PAGE_TempValue: 'PAGE_avatar<@@>1', Lastpage_HomeAplication: 'Gistion_page_G1_PersonalInfo' }
  await signIn(page, platform, { language: 'en', session, more: { LS_notifications_permissions: '2' } })
  await open(page, 'Gistion_page_G1_PersonalInfo-avatar')
  await expect.poll(() => phone.asked['Camera.getPhoto']).toHaveLength(1)
  await restart(page)
  await expectScreen(page, 'HomeAplication_plus')
  await restart(page)
  await expectScreen(page, 'PageEvents_notifications')
})

test('whoever has refused the camera for good is told so where they come back to, once', async ({ page, platform }) => {
  const refused = { camera: 'denied', photos: 'granted' }
  const getPhoto = () => Promise.reject(new Error('User denied access to camera'))
  await emulatePhone(page, { Camera: { checkPermissions: refused, requestPermissions: refused, getPhoto } })
  const session = { PAGE_TempValue: 'PAGE_avatar<@@>1', Lastpage_HomeAplication: 'Gistion_page_G1_PersonalInfo' }
  await signIn(page, platform, { language: 'en', session })
  await open(page, 'Gistion_page_G1_PersonalInfo-avatar')
  const reason = content(page).getByRole('dialog', { name: 'allow the app to use the camera' })
  await reason.getByRole('button', { name: 'Close' }).click()
  await expectScreen(page, 'Gistion_page_G1_PersonalInfo')
  await page.reload()
  await expectScreen(page, 'Gistion_page_G1_PersonalInfo')
  await expect(reason).toHaveCount(0)
})

test('nobody is locked in behind a camera that does not answer', async ({ page, platform }) => {
  const phone = await emulatePhone(page)
  const session = { PAGE_TempValue: 'PAGE_avatar<@@>1', Lastpage_HomeAplication: 'Gistion_page_G1_PersonalInfo' }
  await signIn(page, platform, { language: 'en', session })
  await open(page, 'Gistion_page_G1_PersonalInfo-avatar')
  await expect.poll(() => phone.asked['Camera.getPhoto']).toHaveLength(1)
  await phone.pressBack()
  await expectScreen(page, 'Gistion_page_G1_PersonalInfo')

  await seedStorage(page, {}, session)
  await open(page, 'Gistion_page_G1_PersonalInfo-avatar')
  await givePhoto(page, page.getByRole('button', { name: 'Take a photo' }))
  await expectScreen(page, 'Gistion_page_G1_PersonalInfo')
  expect(platform.world.users[0]!.avatar).toMatch(/^\/upload\/.+\.jpg$/)
})

test('without a gallery a photo is chosen in the browser’s own way, and asked for again when the phone ended the app', async ({
  page,
  platform,
}) => {
  const answers = [
    'No Activity found to handle Intent { act=android.intent.action.OPEN_DOCUMENT }',
    'pickFiles canceled.',
  ]
  const pickImages = () => {
    const message = answers.shift()
    if (message) throw new Error(message)
    return chosenPhotos
  }
  await emulatePhone(page, { FilePicker: { pickImages } })
  await signIn(page, platform, { language: 'en' })
  await open(page, gallery)
  const choose = page.getByRole('button', { name: 'Choose a photo' })
  const add = content(page).getByRole('button', { name: 'Choose a photo' })
  await add.click()
  const field = page.waitForEvent('filechooser')
  await choose.click()
  await field
  await restart(page)
  await expect(page.getByRole('alert')).toContainText('The photo wasn’t saved')
  // Whoever turns back is where they came from.
  await choose.click()
  await expectScreen(page, gallery)
  await add.click()
  await expectScreen(page, gallery)
  await restart(page)
  await expectScreen(page, 'HomeAplication_plus')
})

test('a photo waits for its network, before it has gone out and before it is recorded', async ({
  page,
  context,
  platform,
}) => {
  const photos = () => platform.world.laboratories.photos.filter(({ laboratory }) => laboratory === '4').length
  const before = photos()
  await signIn(page, platform, { language: 'en', session: { Lastpage_HomeAplication: gallery } })
  const add = async (loseNetwork: () => Promise<unknown>) => {
    await open(page, 'HomeAplication_laboratoire_dentaire_p1-GalleryAddd')
    const choose = page.getByRole('button', { name: 'Choose a photo' })
    await choose.waitFor()
    await loseNetwork()
    await givePhoto(page, choose)
    await expect(page.getByRole('main').getByText('the photo will be sent')).toBeVisible()
    await context.setOffline(false)
    await expectScreen(page, gallery)
  }
  await add(() => context.setOffline(true))
  await add(() =>
    page.route('**/up_Mirvale.php*', async route => {
      const response = await route.fetch()
      const loseRecord = async (record: Route) => {
        await context.setOffline(true)
        await record.abort()
      }
      await page.route('**/Apps.php*', loseRecord, { times: 1 })
      await route.fulfill({ response })
    }),
  )
  expect(photos()).toBe(before + 2)
})

test('a photo that waited for its network when the phone ended the app is missed once', async ({ page, platform }) => {
  await signIn(page, platform, { language: 'en', session: { Lastpage_HomeAplication: gallery } })
  await open(page, 'HomeAplication_laboratoire_dentaire_p1-GalleryAddd')
  await page.route('**/up_Mirvale.php*', async route => {
    const response = await route.fetch()
    await page.evaluate(() => Object.defineProperty(navigator, 'onLine', { value: false }))
    await route.fulfill({ response })
  })
  await givePhoto(page, page.getByRole('button', { name: 'Choose a photo' }))
  await expect(page.getByRole('main').getByText('the photo will be sent')).toBeVisible()
  await restart(page)
  await expect(page.getByRole('alert')).toContainText('The photo wasn’t saved')
  // The next screen has nothing to add.
  expect(await readStorage(page, 'news')).toEqual([''])
})

test('the phone tells where the practice is, and its own bars wear the theme', async ({ page, platform }) => {
  const phone = await emulatePhone(page)
  const bars = () =>
    ['EdgeToEdge.setBackgroundColor', 'StatusBar.setStyle', 'SystemBars.setStyle'].map(name =>
      phone.asked[name]?.at(-1),
    )
  await signIn(page, platform, { kind: 'dentiste', language: 'en' })
  await open(page, 'Gistion_page_G2_Info')
  await content(page).getByRole('button', { name: 'location' }).first().click()
  await expect.poll(() => platform.world.accounts[0]!.position).toBe('33.5731,-7.5898')
  await expect.poll(bars).toEqual([{ color: '#f4f8f8' }, { style: 'LIGHT' }, { style: 'LIGHT' }])
  await open(page, 'Gistion_page_G3')
  await content(page).getByRole('switch', { name: 'night mode' }).click()
  await expect.poll(bars).toEqual([{ color: '#0d1517' }, { style: 'DARK' }, { style: 'DARK' }])
})

test('without Google’s services the WebView tells where the practice is', async ({ page, context, platform }) => {
  const getCurrentPosition = ({ enableLocationFallback = true }) => {
    // Nobody finds a satellite inside a house.
    if (enableLocationFallback) return new Promise(() => {})
    throw Object.assign(new Error('Google Play Services error.'), { code: 'OS-PLUG-GLOC-0015' })
  }
  await emulatePhone(page, { Geolocation: { getCurrentPosition } })
  await context.grantPermissions(['geolocation'])
  await context.setGeolocation({ latitude: 33.6, longitude: -7.62 })
  await signIn(page, platform, { kind: 'dentiste', session: { PAGE_TempValue: 'PAGE_GPS<@@>1' } })
  await open(page, 'Gistion_page_G2_Info-GPS')
  await expect.poll(() => platform.world.accounts[0]!.position).toBe('33.6,-7.62')
})

test('on older phones, too, the keyboard takes its room once, and the lower bar stays as the phone has it', async ({
  page,
  platform,
}) => {
  const { asked, openKeyboard } = await emulatePhone(page, olderAndroid('10'))
  await visit(page, platform, 'Compte_User')
  await expect(async () => {
    await openKeyboard()
    expect(await page.evaluate(() => window.innerHeight)).toBeGreaterThan(400)
  }).toPass()
  expect(asked['SystemBars.setStyle']?.at(-1)).toEqual({ style: 'LIGHT', bar: 'StatusBar' })
})

test('a network that Android has not tried yet, and tells nobody of, is enough to go on', async ({
  page,
  platform,
}) => {
  let connectionType = 'none'
  await emulatePhone(page, { Network: { getStatus: () => ({ connected: false, connectionType }) } })
  await signIn(page, platform, { language: 'en' })
  platform.state.trouble = () => 503
  await open(page, 'PageEvents_ConnectionServer')
  await expectScreen(page, 'PageEvents_ConnectionInternet')
  connectionType = 'cellular'
  platform.state.trouble = undefined
  await expectScreen(page, 'HomeAplication')
})

test('nothing that leads out of the app opens a page in its place', async ({ page, platform }) => {
  const phone = await emulatePhone(page)
  const opened = await recordOpenedLinks(page)
  await signIn(page, platform, { kind: 'dentiste', language: 'en' })
  await open(page, 'HomeAplication')
  const sites = ['localhost/closed.html', 'localhost:81/?PageEvents_BlackListIMIE', 'example.com']
  for (const site of sites) {
    const extra = { target: 'goto', action: `site<___>${site}` }
    await phone.tapNotification({ id: 1, extra })
  }
  await expect.poll(() => opened).toEqual(['http://example.com'])
  await expectScreen(page, 'HomeAplication')
})

test('on Android 7 to 9 an old WebView is a part of Chrome, and updated with it', async ({ page }) => {
  await emulatePhone(page, olderAndroid('9'))
  const opened = await recordOpenedLinks(page)
  await page.addInitScript(() => {
    const userAgent = 'Mozilla/5.0 (Linux; Android 9; SM-G950F) Chrome/80.0.3987.99 Mobile'
    for (const [name, value] of Object.entries({ userAgent, userAgentData: undefined }))
      Object.defineProperty(navigator, name, { value })
  })
  await page.goto('/')
  await expectScreen(page, 'PageEvents_webViewChecker')
  expect(opened).toEqual(['market://details?id=com.android.chrome'])
  await page.goto('/closed.html?old')
  await expect(page.getByRole('link')).toHaveAttribute('href', /id=com\.android\.chrome$/)
})

test('an old release leads to the store, and stays open when nothing else does', async ({ page, platform }) => {
  const store = 'market://details?id=com.example.app&referrer=update'
  const ajx = encrypted_replace_b64(
    platform.release.passphrases.update,
    `on<@>newer<@>2.0<@>y<@>${store}<@>Note<@>Text`,
  )
  platform.state.trouble = name => (name === 'MiseAjour' ? { ajx } : undefined)
  const phone = await emulatePhone(page)
  const opened = await recordOpenedLinks(page)
  await seedStorage(page, { ...installedStorage('en'), LS_PageGoINSTALL: 'PageEvents_MiseAjour' })
  await open(page, 'PageEvents_MiseAjour')
  const update = page.getByRole('button', { name: 'Update' })
  await update.waitFor()
  // A phone without a store.
  await page.evaluate(() => Object.assign(window, { open: () => null }))
  await update.click()
  await expect(page.getByRole('alert')).toContainText('Nothing opened')
  expect(await readStorage(page, 'LS_CODINSTALLEFFACERDONNEES')).toEqual([null])

  await page.reload()
  await update.click()
  await expect.poll(() => phone.asked['App.exitApp']).toHaveLength(1)
  expect(opened).toEqual([store])
  expect(await readStorage(page, 'LS_CODINSTALLEFFACERDONNEES')).toEqual(['y'])
})

test('a number is called and kept among the contacts, and the mark is true', async ({ page, platform }) => {
  let allowed = false
  const createContact = () => {
    if (!allowed) throw new Error('Permission is required to access contacts.')
    return { contactId: '7' }
  }
  const phone = await emulatePhone(page, { Contacts: { createContact } })
  const opened = await recordOpenedLinks(page)
  const [person] = platform.world.trades.people
  await signIn(page, platform, { kind: 'dentiste', language: 'en' })
  await open(page, 'HomeAplication_p3')
  const app = content(page)
  await app.getByRole('button', { name: 'Dental chairs' }).click()
  await app.getByRole('button', { name: person!.name }).click()
  await app.getByRole('button', { name: 'Call' }).click()
  await expect.poll(() => opened).toEqual([`tel:${person!.phones[0]}`])
  await app.getByRole('button', { name: 'Add to contacts' }).click()
  await expect(app.locator('img[src$="Close1.svg"]')).toBeVisible()
  allowed = true
  await app.getByRole('button', { name: 'Add to contacts' }).dblclick()
  await expect(app.locator('img[src$="check3.svg"]')).toBeVisible()
  const contact = {
    name: { given: `Dental chairs : ${person!.name}` },
    phones: [{ type: 'mobile', number: person!.phones[0], isPrimary: true }],
  }
  // The refused one, and one for two taps.
  expect(phone.asked['Contacts.createContact']).toEqual([{ contact }, { contact }])
})

test('the back key returns, and a notification leads on, also when its tap starts the app', async ({
  page,
  platform,
}) => {
  const phone = await emulatePhone(page)
  await signIn(page, platform, { kind: 'dentiste', language: 'en' })
  await open(page, 'HomeAplication')
  await content(page).getByRole('button', { name: 'Buy and Sell' }).click()
  await expectScreen(page, 'HomeAplication_p4')
  await phone.pressBack()
  await expectScreen(page, 'HomeAplication_plus')

  await expect.poll(() => readStorage(page, 'LS_CompteUser_NOTIFICATION')).toEqual(['0'])
  notifyUser(platform.world, '1', { title: 'News', target: 'HomeAplication_p6.html' })
  platform.changed()
  await expect.poll(() => phone.asked['LocalNotifications.schedule']).toHaveLength(1)
  const [{ notifications }] = phone.asked['LocalNotifications.schedule'] as [{ notifications: unknown[] }]
  // For an exact one the phone would open its settings.
  expect(notifications[0]).toMatchObject({ title: 'News', isExactNotification: false })
  await phone.tapNotification(notifications[0])
  await expectScreen(page, 'HomeAplication_p6')
  // Another app makes one up.
  await phone.tapNotification({ extra: { target: 'statubar', shown: 'x'.repeat(400_000) } })
  await expect.poll(async () => (await readStorage(page, 'tapped'))[0]).toMatch(/^x{1,99},/)

  notifyUser(platform.world, '1', { title: 'Help', target: 'HomeAplication_p3.html' })
  platform.changed()
  await expect.poll(() => phone.asked['LocalNotifications.schedule']).toHaveLength(2)
  const later = phone.asked['LocalNotifications.schedule']?.[1] as { notifications: unknown[] }
  // Nothing of the app is open.
  await page.goto('/img/icon.svg')
  const tapped = phone.tapNotification(later.notifications[0])
  await open(page, 'index')
  await tapped
  await expectScreen(page, 'HomeAplication_p3')

  await loseNetwork(page)
  await expectScreen(page, 'PageEvents_ConnectionInternet')
  await findNetwork(page)
  await expectScreen(page, 'HomeAplication_p3')

  await page.frameLocator('#idHomeconfig').getByRole('button', { name: 'Settings' }).click()
  await content(page).getByRole('button', { name: 'Logout' }).click()
  await expectScreen(page, 'Compte_User')
  expect(phone.asked['LocalNotifications.removeAllDeliveredNotifications']).toHaveLength(1)
  expect(phone.asked['Badge.set']?.at(-1)).toEqual({ count: 0 })
})
