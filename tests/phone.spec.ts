// The app on an Android phone: all screens open, and photos, positions, contacts and notifications work.
import type { Frame } from '@playwright/test'
import sharp from 'sharp'
import { notifyUser } from '../server/answers/notifications'
import { encrypt } from '../src/core/wire/envelope'
import { successCode } from '../src/core/wire/responseCodes'
import type { ScreenName } from '../src/core/wire/screenNames'
import {
  closeApp,
  consent,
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
import { countRequests, createResponse, holdRequests } from './servers'
import { visit, visits } from './visits'

/** Returns the markup of the focused text field if the keyboard, or a bar above the keyboard, covers the field. */
const findCoveredField = (frame: Frame) =>
  frame.evaluate(() => {
    const field = document.activeElement
    if (!field?.matches('input, textarea')) return
    const { x, width, top, bottom } = field.getBoundingClientRect()
    const isVisible = [top + 2, bottom - 2].every(y => field === document.elementFromPoint(x + width / 2, y))
    return isVisible ? undefined : field.outerHTML
  })

for (const screen of Object.keys(visits) as ScreenName[])
  test(`${screen} opens on a phone and keeps its last field above the keyboard`, async ({ page, platform }) => {
    const { openKeyboard } = await emulatePhone(page)
    const frames = await visit(page, platform, screen)
    const frame = frames.at(-1) as Frame
    expect(frame.url()).toContain(`/?${screen}`)

    const fields = frame
      .locator('input:not([type=checkbox], [type=radio], [readonly]), textarea')
      .filter({ visible: true })
    if (!(await fields.count())) return
    await fields.last().focus()
    await openKeyboard()
    await expect.poll(() => findCoveredField(frame)).toBeUndefined()
  })

test('uses native HTTP for all requests on a phone', async ({ page, platform }) => {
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
const personalInfo = 'Gistion_page_G1_PersonalInfo'

const photoSources = {
  'a phone’s camera': { source: 'camera', plugins: { Camera: { getPhoto: cameraPhoto } } },
  'an old phone’s gallery': {
    source: 'galery',
    plugins: { ...olderAndroid('7.0'), FilePicker: { pickImages: chosenPhotos } },
  },
  'a browser': { source: 'camera', plugins: undefined },
} as const

for (const [device, { source, plugins }] of Object.entries(photoSources))
  test(`uploads a photo from ${device} resized, upright and without GPS data`, async ({ page, platform }) => {
    const phone = plugins && (await emulatePhone(page, plugins))
    const sentByBrowser = await recordSentPictures(page)
    const [account] = platform.world.accounts
    const session = { PAGE_TempValue: `PAGE_iconavatar<@@>${account!.id}` }
    await signIn(page, platform, { kind: 'dentiste', language: 'en', session })
    await open(page, `Gistion_page_G2_LogoAvatar-iconavatar-${source}`)
    if (!phone) await givePhoto(page, page.getByRole('button', { name: 'Take a photo' }))
    await expectScreen(page, 'HomeAplication_plus')
    expect(account!.icon).toMatch(/^\/upload\/.+\.jpg$/)
    const picture = (phone ? phone.sentPictures() : sentByBrowser)[0]!
    const { width, height, exif } = await sharp(picture).metadata()
    expect({ width, height, exif }).toEqual({ width: 600, height: 800, exif: undefined })
    expect(picture.length).toBeLessThan((await createPhoto()).length / 4)
  })

/** The parameters of the camera's screen when the personal information opens it. */
const avatarSession = { PAGE_TempValue: 'PAGE_avatar<@@>1', Lastpage_HomeAplication: personalInfo }

test('lets the user go back when the camera never responds', async ({ page, platform }) => {
  const phone = await emulatePhone(page)
  await signIn(page, platform, { language: 'en', session: avatarSession })
  await open(page, `${personalInfo}-avatar`)
  await expect.poll(() => phone.asked['Camera.getPhoto']).toHaveLength(1)
  await phone.pressBack()
  await expectScreen(page, personalInfo)
})

test('asks for missing permissions and returns to the last screen if the user takes no photo', async ({
  page,
  platform,
}) => {
  const missing = { camera: 'prompt', photos: 'granted' }
  const getPhoto = () => Promise.reject(new Error('User cancelled photos app'))
  const phone = await emulatePhone(page, {
    Camera: { checkPermissions: missing, requestPermissions: missing, getPhoto },
  })
  await signIn(page, platform, { language: 'en', session: avatarSession })
  await open(page, `${personalInfo}-avatar`)
  await expectScreen(page, personalInfo)
  expect(phone.asked['Camera.requestPermissions']).toEqual([{ permissions: ['camera'] }])
})

test('saves the photo that the user selects after a double tap', async ({ page, platform }) => {
  const photosBefore = platform.world.laboratories.photos.length
  await signIn(page, platform, { language: 'en', session: { Lastpage_HomeAplication: gallery } })
  await open(page, 'HomeAplication_laboratoire_dentaire_p1-GalleryAddd')
  const fileChooser = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: 'Choose a photo' }).dblclick()
  await (await fileChooser).setFiles({ name: 'photo.jpg', mimeType: 'image/jpeg', buffer: await createPhoto() })
  await expect.poll(() => platform.world.laboratories.photos.length).toBe(photosBefore + 1)
})

test('shows why an upload has failed, and returns to the last screen without saving the photo', async ({
  page,
  platform,
}) => {
  await signIn(page, platform, { language: 'en', session: { Lastpage_HomeAplication: gallery } })
  for (const [response, message] of [
    ['off@_@Photo <b>too large</b>', 'Photo <b>too large</b>'],
    ['on', 'Error Upload Image'],
    ['', 'Error Upload Image'],
  ] as const) {
    await page.route('**/up_Mirvale.php?n=4', route => route.fulfill({ body: response }), { times: 1 })
    await open(page, 'HomeAplication_laboratoire_dentaire_p1-GalleryAddd')
    await givePhoto(page, page.getByRole('button', { name: 'Choose a photo' }))
    await expect(page.getByRole('main').getByText(message)).toBeVisible()
    await expectScreen(page, gallery)
  }
  expect(countRequests(platform, 'gallery_add')).toBe(0)
})

test('opens the no-connection screen if the network is lost during an upload', async ({ page, platform }) => {
  await signIn(page, platform, { language: 'en', session: { Lastpage_HomeAplication: gallery } })
  await open(page, 'HomeAplication_laboratoire_dentaire_p1-GalleryAddd')
  await page.route('**/up_Mirvale.php*', () => {})
  await givePhoto(page, page.getByRole('button', { name: 'Choose a photo' }))
  await expect(page.getByRole('main').getByText('Uploading Image')).toBeVisible()
  await loseNetwork(page)
  await expectScreen(page, 'PageEvents_ConnectionInternet')
  await findNetwork(page)
  await expectScreen(page, gallery)
})

test('keeps saying that a photo couldn’t be saved while the app tries again', async ({ page, platform }) => {
  await signIn(page, platform, { language: 'en' })
  await open(page, 'HomeAplication_laboratoire_dentaire_p1-GalleryAddd')
  const refusal = createResponse(platform, `on<@>${successCode}<@>off`)
  platform.state.trouble = () => refusal
  // Only the first attempt gets a response.
  await holdRequests(page)
  await page.route('**/Apps.php*', route => route.continue(), { times: 1 })
  await givePhoto(page, page.getByRole('button', { name: 'Choose a photo' }))
  await expect(page.getByRole('main').getByText('Error saving image')).toBeVisible()
})

test('saves the phone’s precise position as the location of the practice', async ({ page, platform }) => {
  await emulatePhone(page)
  await signIn(page, platform, { kind: 'dentiste', language: 'en' })
  await open(page, 'Gistion_page_G2_Info')
  await content(page).getByRole('button', { name: 'location' }).first().click()
  await expect.poll(() => platform.world.accounts[0]!.position).toBe('33.5731,-7.5898')
})

test('lets the user leave the location screen if the browser refuses to tell the location', async ({
  page,
  platform,
}) => {
  await signIn(page, platform, { kind: 'dentiste', language: 'en', session: { PAGE_TempValue: 'PAGE_GPS<@@>1' } })
  await open(page, 'Gistion_page_G2_Info-GPS')
  await page.getByRole('button', { name: 'Cancel' }).click()
  await expectScreen(page, 'HomeAplication_plus')
})

test('gives the phone’s system bars the colours of the theme', async ({ page, platform }) => {
  const phone = await emulatePhone(page)
  const lastStyles = () =>
    ['EdgeToEdge.setBackgroundColor', 'StatusBar.setStyle', 'SystemBars.setStyle'].map(name =>
      phone.asked[name]?.at(-1),
    )
  await signIn(page, platform, { kind: 'dentiste', language: 'en' })
  await open(page, 'Gistion_page_G3')
  await expect.poll(lastStyles).toEqual([{ color: '#f4f8f8' }, { style: 'LIGHT' }, { style: 'LIGHT' }])
  await content(page).getByRole('switch', { name: 'night mode' }).click()
  await expect.poll(lastStyles).toEqual([{ color: '#0d1517' }, { style: 'DARK' }, { style: 'DARK' }])
})

test('gets the position from the WebView when Google Play Services are missing', async ({
  page,
  context,
  platform,
}) => {
  const getCurrentPosition = ({ enableLocationFallback = true }) => {
    // The plugin's own fallback is GPS, which finds no position indoors.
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

test('doesn’t shrink the screen twice for the keyboard on Android 10', async ({ page, platform }) => {
  const { openKeyboard } = await emulatePhone(page, olderAndroid('10'))
  await visit(page, platform, 'Compte_User')
  await expect(async () => {
    await openKeyboard()
    expect(await page.evaluate(() => window.innerHeight)).toBeGreaterThan(400)
  }).toPass()
})

test('doesn’t change the style of the navigation bar on Android 10', async ({ page, platform }) => {
  const { asked } = await emulatePhone(page, olderAndroid('10'))
  await visit(page, platform, 'Compte_User')
  expect(asked['SystemBars.setStyle']?.at(-1)).toEqual({ style: 'LIGHT', bar: 'StatusBar' })
})

test('closes the offline screen on a mobile network, even if Android still reports no connection', async ({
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

test('ignores web links in notifications that would open inside the app instead of the browser', async ({
  page,
  platform,
}) => {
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

test('opens Chrome’s store page to update an outdated WebView on Android 9', async ({ page }) => {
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

test('opens the app store to update the app, and then closes the app', async ({ page, platform }) => {
  const store = 'market://details?id=com.example.app&referrer=update'
  const ajx = encrypt(platform.release.passphrases.update, `on<@>newer<@>2.0<@>y<@>${store}<@>Note<@>Text`)
  platform.state.trouble = name => (name === 'MiseAjour' ? { ajx } : undefined)
  const phone = await emulatePhone(page)
  const opened = await recordOpenedLinks(page)
  await seedStorage(page, { ...installedStorage('en'), LS_PageGoINSTALL: 'PageEvents_MiseAjour' })
  await open(page, 'PageEvents_MiseAjour')
  await page.getByRole('button', { name: 'Update' }).click()
  await expect.poll(() => phone.asked['App.exitApp']).toHaveLength(1)
  expect(opened).toEqual([store])
  expect(await readStorage(page, 'LS_CODINSTALLEFFACERDONNEES')).toEqual(['y'])
})

test('shows whether a tradesperson’s number was added to the phone’s contacts', async ({ page, platform }) => {
  let isAllowed = false
  const createContact = () => {
    if (!isAllowed) throw new Error('Permission is required to access contacts.')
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
  isAllowed = true
  await app.getByRole('button', { name: 'Add to contacts' }).click()
  await expect(app.locator('img[src$="check3.svg"]')).toBeVisible()
  const contact = {
    name: { given: `Dental chairs : ${person!.name}` },
    phones: [{ type: 'mobile', number: person!.phones[0], isPrimary: true }],
  }
  // The first call was refused.
  expect(phone.asked['Contacts.createContact']).toEqual([{ contact }, { contact }])
})

test('the phone’s back key returns to the home screen', async ({ page, platform }) => {
  const phone = await emulatePhone(page)
  await signIn(page, platform, { kind: 'dentiste', language: 'en' })
  await open(page, 'HomeAplication')
  await content(page).getByRole('button', { name: 'Buy and Sell' }).click()
  await expectScreen(page, 'HomeAplication_p4')
  await phone.pressBack()
  await expectScreen(page, 'HomeAplication_plus')
})

test('opens the screen of a tapped notification, even if the tap starts the app', async ({ page, platform }) => {
  const phone = await emulatePhone(page)
  await signIn(page, platform, { kind: 'dentiste', language: 'en' })
  await open(page, 'HomeAplication')
  await expectScreen(page, 'HomeAplication_plus')

  await expect.poll(() => readStorage(page, 'LS_CompteUser_NOTIFICATION')).toEqual(['0'])
  notifyUser(platform.world, '1', { title: 'News', target: 'HomeAplication_p6.html' })
  platform.notifyListeners()
  await expect.poll(() => phone.asked['LocalNotifications.schedule']).toHaveLength(1)
  const [{ notifications }] = phone.asked['LocalNotifications.schedule'] as [{ notifications: unknown[] }]
  // An exact notification would need a permission, for which the phone opens its settings.
  expect(notifications[0]).toMatchObject({ title: 'News', isExactNotification: false })
  await phone.tapNotification(notifications[0])
  await expectScreen(page, 'HomeAplication_p6')

  notifyUser(platform.world, '1', { title: 'Help', target: 'HomeAplication_p3.html' })
  platform.notifyListeners()
  await expect.poll(() => phone.asked['LocalNotifications.schedule']).toHaveLength(2)
  const later = phone.asked['LocalNotifications.schedule']?.[1] as { notifications: unknown[] }
  await closeApp(page)
  const tapped = phone.tapNotification(later.notifications[0])
  await open(page, 'index')
  await tapped
  await expectScreen(page, 'HomeAplication_p3')

  // After reconnecting, the user is still on that screen.
  await loseNetwork(page)
  await expectScreen(page, 'PageEvents_ConnectionInternet')
  await findNetwork(page)
  await expectScreen(page, 'HomeAplication_p3')

  // Signing out deletes the notifications and their count.
  await page.frameLocator('#idHomeconfig').getByRole('button', { name: 'Settings' }).click()
  await content(page).getByRole('button', { name: 'Logout' }).click()
  await expectScreen(page, 'Compte_User')
  expect(phone.asked['LocalNotifications.removeAllDeliveredNotifications']).toHaveLength(1)
  expect(phone.asked['Badge.set']?.at(-1)).toEqual({ count: 0 })
})
