// The app on an Android phone: all screens open, and photos, positions, contacts and notifications work.
import type { Frame, Page } from '@playwright/test'
import sharp from 'sharp'
import { notifyUser } from '../server/answers/notifications'
import type { Platform } from '../server/platform'
import { encrypt } from '../src/core/wire/envelope'
import { successCode } from '../src/core/wire/responseCodes'
import type { ScreenName } from '../src/core/wire/screenNames'
import { screenForNotification } from '../src/core/wire/shell'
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
  loseNetworkAfterUpload,
  olderAndroid,
  recordOpenedLinks,
  recordSentPictures,
} from './phone'
import { createResponse, holdRequests } from './servers'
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
    // Notifications and advertisements can open exactly the screens that are displayed inside the shell.
    expect(screenForNotification(screen)).toBe(frame === page.mainFrame() ? undefined : screen)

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
    // The app deletes the camera's file, which other apps could read.
    if (device === 'a phone’s camera') expect(await phone?.isLeft()).toBe(false)
  })

test('saves a profile picture even if the phone closes the app while the camera is open', async ({
  page,
  platform,
}) => {
  const phone = await emulatePhone(page)
  const [user] = platform.world.users
  await signIn(page, platform, { language: 'en' })
  await open(page, 'Gistion_page_G1_PersonalInfo')
  await content(page).getByRole('button', { name: 'profile picture' }).click()
  await content(page).getByRole('button', { name: 'Edit' }).click()
  await expect.poll(() => phone.asked['Camera.getPhoto']).toHaveLength(1)
  // The start screen is still loading when the photo arrives, and the camera's screen takes longer to open.
  const showStartScreen = await holdRequests(page, { url: '**/assets/lang-*' })
  const showCamera = await holdRequests(page, { url: `/?${personalInfo}-avatar` })
  await restart(page)
  const startScreenEnds = Promise.race([page.waitForRequest('**/img/plus/*'), page.waitForEvent('framedetached')])
  await phone.bringPhoto()
  showStartScreen()
  await startScreenEnds
  showCamera()
  await expectScreen(page, 'Gistion_page_G1_PersonalInfo')
  expect(user!.avatar).toMatch(/^\/upload\/.+\.jpg$/)

  // The next tap opens the camera again instead of using the same photo.
  await content(page).getByRole('button', { name: 'profile picture' }).click()
  await content(page).getByRole('button', { name: 'Edit' }).click()
  await expect.poll(() => phone.asked['Camera.getPhoto']).toHaveLength(2)
})

for (const [item, screen, button, method, photo] of [
  ['job ad', 'HomeAplication_p7-JobeStageArticle_addFoto', 'Take a photo', 'Camera.getPhoto', cameraPhoto],
  ['product', 'HomeAplication_fournisseur_p1-addFoto', 'Choose a photo', 'FilePicker.pickImages', chosenPhotos],
] as const)
  test(`adds a photo to the selected slot of a new ${item} even if the phone closes the app meanwhile`, async ({
    page,
    platform,
  }) => {
    const phone = await emulatePhone(page)
    await visit(page, platform, screen, { language: 'en' })
    if (item === 'job ad') await content(page).getByRole('button', { name: 'Or choose' }).click()
    await content(page).getByRole('button', { name: 'additional photos 4' }).click()
    await content(page).getByRole('button', { name: button }).click()
    await expect.poll(() => phone.asked[method]).toHaveLength(1)
    await restart(page)
    await phone.bringPhoto(photo)
    await expect(content(page).locator('#div_Foto_4 img')).toHaveAttribute('src', /^\/upload\//)
  })

/** The parameters of the camera's screen when the personal information opens it. */
const avatarSession = { PAGE_TempValue: 'PAGE_avatar<@@>1', Lastpage_HomeAplication: personalInfo }

test('says that a photo was lost if the phone reports an error after closing the app, but not if the user cancelled', async ({
  page,
  platform,
}) => {
  const phone = await emulatePhone(page)
  await signIn(page, platform, { language: 'en', session: avatarSession })
  for (const [calls, error, screen] of [
    [1, 'User cancelled photos app', 'HomeAplication_plus'],
    [2, 'Unable to process image', `${personalInfo}-avatar`],
  ] as const) {
    await seedStorage(page, {}, avatarSession)
    await open(page, `${personalInfo}-avatar`)
    await expect.poll(() => phone.asked['Camera.getPhoto']).toHaveLength(calls)
    await restart(page)
    await phone.reportPhotoError(error)
    await expectScreen(page, screen)
  }
  await expect(page.getByRole('alert')).toContainText('The photo wasn’t saved')
})

/** The phone closes the app while the camera is open. After the restart, the app opens another account. */
const restartInOtherAccount = async (page: Page, platform: Platform, nextPhoto?: typeof cameraPhoto) => {
  const photos = [undefined, nextPhoto]
  const phone = await emulatePhone(page, { Camera: { getPhoto: () => photos.shift() ?? new Promise(() => {}) } })
  const { users, links } = platform.world
  await signIn(page, platform, { language: 'en', session: avatarSession })
  await open(page, `${personalInfo}-avatar`)
  await expect.poll(() => phone.asked['Camera.getPhoto']).toHaveLength(1)
  users[0]!.defaultLink = links.find(({ account }) => account === '1')!.id
  await restart(page)
  await expectScreen(page, 'HomeAplication_plus')
  return phone
}

const returnToAccount = async (page: Page) => {
  await open(page, 'Gistion')
  await content(page).getByRole('button', { name: 'Switch account' }).click()
  await page.getByRole('button', { name: 'Laboratoire du Centre' }).click()
}

test('saves a photo after a restart only when the user has returned to the account that it was taken in', async ({
  page,
  platform,
}) => {
  const phone = await restartInOtherAccount(page, platform)
  await returnToAccount(page)
  await phone.bringPhoto()
  await expect.poll(() => platform.world.users[0]!.avatar).toMatch(/^\/upload\/.+\.jpg$/)
})

test('saves a photo after a restart even if the user first opens the camera in another account', async ({
  page,
  platform,
}) => {
  const phone = await restartInOtherAccount(page, platform)
  await seedStorage(page, {}, avatarSession)
  await open(page, `${personalInfo}-avatar`)
  await expect.poll(() => phone.asked['Camera.getPhoto']).toHaveLength(2)
  await phone.pressBack()
  await expectScreen(page, personalInfo)
  await returnToAccount(page)
  await phone.bringPhoto()
  await expect.poll(() => platform.world.users[0]!.avatar).toMatch(/^\/upload\/.+\.jpg$/)
})

test('saves a photo after a restart even if the user first takes another one in another account', async ({
  page,
  platform,
}) => {
  const [user] = platform.world.users
  const otherPhoto = { ...cameraPhoto, webPath: cameraPhoto.webPath.replace('JPEG_1', 'JPEG_2') }
  const phone = await restartInOtherAccount(page, platform, otherPhoto)
  await seedStorage(page, {}, avatarSession)
  await open(page, `${personalInfo}-avatar`)
  await expectScreen(page, personalInfo)
  expect(user!.avatar).toMatch(/^\/upload\/.+\.jpg$/)
  expect(await phone.isLeft(otherPhoto)).toBe(false)
  user!.avatar = ''
  await returnToAccount(page)
  await phone.bringPhoto()
  await expectScreen(page, personalInfo)
  expect(user!.avatar).toMatch(/^\/upload\/.+\.jpg$/)
  expect(await phone.isLeft()).toBe(false)
})

test('says that a photo was lost if the user closed the app again before returning to its account', async ({
  page,
  platform,
}) => {
  await restartInOtherAccount(page, platform)
  await restart(page)
  await expectScreen(page, 'HomeAplication_plus')
  await returnToAccount(page)
  await expect(page.getByRole('alert')).toContainText('The photo wasn’t saved')
})

test('lets the user choose another photo if the selected one can’t be read, and returns if none was selected', async ({
  page,
  platform,
}) => {
  const selections = [chosenPhotos, { files: [] }]
  await emulatePhone(page, { FilePicker: { pickImages: () => selections.shift() } })
  await page.route('**/_capacitor_content_/**', route => route.abort())
  await signIn(page, platform, { language: 'en', session: { Lastpage_HomeAplication: gallery } })
  await open(page, 'HomeAplication_laboratoire_dentaire_p1-GalleryAddd')
  await expect(page.getByRole('alert')).toContainText('This photo can’t be read')
  await page.getByRole('button', { name: 'Choose a photo' }).click()
  await expectScreen(page, gallery)
})

test('explains how to allow the camera after a permanent denial, but not again after a reload', async ({
  page,
  platform,
}) => {
  const denied = { camera: 'denied', photos: 'granted' }
  const getPhoto = () => Promise.reject(new Error('User denied access to camera'))
  await emulatePhone(page, { Camera: { checkPermissions: denied, requestPermissions: denied, getPhoto } })
  await signIn(page, platform, { language: 'en', session: avatarSession })
  await open(page, `${personalInfo}-avatar`)
  const explanation = content(page).getByRole('dialog', { name: 'allow the app to use the camera' })
  await explanation.getByRole('button', { name: 'Close' }).click()
  await expectScreen(page, personalInfo)
  await page.reload()
  await expectScreen(page, personalInfo)
  await expect(explanation).toHaveCount(0)
})

test('lets the user go back and take another photo when the camera never responds', async ({ page, platform }) => {
  const phone = await emulatePhone(page)
  await signIn(page, platform, { language: 'en', session: avatarSession })
  await open(page, `${personalInfo}-avatar`)
  await expect.poll(() => phone.asked['Camera.getPhoto']).toHaveLength(1)
  await phone.pressBack()
  await expectScreen(page, personalInfo)

  await seedStorage(page, {}, avatarSession)
  await open(page, `${personalInfo}-avatar`)
  await givePhoto(page, page.getByRole('button', { name: 'Take a photo' }))
  await expectScreen(page, personalInfo)
  expect(platform.world.users[0]!.avatar).toMatch(/^\/upload\/.+\.jpg$/)
})

test('opens the browser’s file chooser for photos when the phone has no gallery', async ({ page, platform }) => {
  // The first call fails without a gallery, the user cancels the second, and the third returns a photo.
  const errors = [
    'No Activity found to handle Intent { act=android.intent.action.OPEN_DOCUMENT }',
    'pickFiles canceled.',
  ]
  const pickImages = () => {
    const message = errors.shift()
    if (message) throw new Error(message)
    return chosenPhotos
  }
  await emulatePhone(page, { FilePicker: { pickImages } })
  await signIn(page, platform, { language: 'en' })
  await open(page, gallery)
  const choose = page.getByRole('button', { name: 'Choose a photo' })
  const add = content(page).getByRole('button', { name: 'Choose a photo' })
  await add.click()
  const fileChooser = page.waitForEvent('filechooser')
  await choose.click()
  await fileChooser
  // The phone ends the app while the file chooser is open, so the photo is lost.
  await restart(page)
  await expect(page.getByRole('alert')).toContainText('The photo wasn’t saved')
  // Cancelling the selection returns to the gallery of the laboratory.
  await choose.click()
  await expectScreen(page, gallery)
  await add.click()
  await expectScreen(page, gallery)
  await restart(page)
  await expectScreen(page, 'HomeAplication_plus')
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

test('saves the photo that the user selects immediately after they have cancelled the first selection', async ({
  page,
  platform,
}) => {
  const photosBefore = platform.world.laboratories.photos.length
  await signIn(page, platform, { language: 'en', session: { Lastpage_HomeAplication: gallery } })
  await open(page, 'HomeAplication_laboratoire_dentaire_p1-GalleryAddd')
  const choose = page.getByRole('button', { name: 'Choose a photo' })
  const fileChooser = page.waitForEvent('filechooser')
  await choose.click()
  await fileChooser
  await page.locator('input[type="file"]').dispatchEvent('cancel')
  const nextFileChooser = page.waitForEvent('filechooser')
  await choose.click()
  const chooser = await nextFileChooser
  // Selecting a photo takes the user longer than the app needs to return to the gallery.
  await page.waitForTimeout(1000)
  await chooser.setFiles({ name: 'photo.jpg', mimeType: 'image/jpeg', buffer: await createPhoto() })
  await expect.poll(() => platform.world.laboratories.photos.length).toBe(photosBefore + 1)
})

test('finishes adding a photo as soon as the phone is online again', async ({ page, context, platform }) => {
  const countPhotos = () => platform.world.laboratories.photos.filter(({ laboratory }) => laboratory === '4').length
  const before = countPhotos()
  await signIn(page, platform, { language: 'en', session: { Lastpage_HomeAplication: gallery } })
  const addPhoto = async (loseNetwork: () => Promise<unknown>) => {
    await open(page, 'HomeAplication_laboratoire_dentaire_p1-GalleryAddd')
    const choose = page.getByRole('button', { name: 'Choose a photo' })
    await choose.waitFor()
    await loseNetwork()
    await givePhoto(page, choose)
    await expect(page.getByRole('main').getByText('the photo will be sent')).toBeVisible()
    await context.setOffline(false)
    await expectScreen(page, gallery)
  }
  await addPhoto(() => context.setOffline(true))
  // This time the upload succeeds, but the next request, which adds the photo to the gallery, fails.
  await addPhoto(() => loseNetworkAfterUpload(page))
  expect(countPhotos()).toBe(before + 2)
})

for (const [item, screen] of [
  ['a product', 'HomeAplication_fournisseur_p1-addFotoUPP'],
  ['an announcement', 'HomeAplication_SyndicatsDL_p2-Anonnce_addFotoUPP'],
] as const)
  test(`finishes adding a photo to ${item} if the network is lost for a moment while the app checks the item`, async ({
    page,
    context,
    platform,
  }) => {
    await visits[screen]?.(page, platform, screen, { language: 'en' })
    await loseNetworkAfterUpload(page)
    await givePhoto(page, page.getByRole('button', { name: 'Choose a photo' }))
    await expect(page.getByRole('main').getByText('the photo will be sent')).toBeVisible()
    await context.setOffline(false)
    await expect.poll(() => platform.log.filter(verb => /_addFoto_?up$/.test(verb))).toHaveLength(1)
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

test('says only once that a photo wasn’t saved because the user left the screen or closed the app while offline', async ({
  page,
  platform,
}) => {
  await signIn(page, platform, { language: 'en', session: { Lastpage_HomeAplication: gallery } })
  await page.route('**/up_Mirvale.php*', async route => {
    const response = await route.fetch()
    await page.evaluate(() => Object.defineProperty(navigator, 'onLine', { value: false }))
    await route.fulfill({ response })
  })
  const addPhoto = async () => {
    await open(page, 'HomeAplication_laboratoire_dentaire_p1-GalleryAddd')
    await givePhoto(page, page.getByRole('button', { name: 'Choose a photo' }))
    await expect(page.getByRole('main').getByText('the photo will be sent')).toBeVisible()
  }
  await addPhoto()
  await page.getByRole('button', { name: 'Back' }).click()
  await expect(content(page).getByText('nothing was changed')).toBeVisible()

  await addPhoto()
  await restart(page)
  await expect(page.getByRole('alert')).toContainText('The photo wasn’t saved')
  // The next screen doesn't repeat the message.
  expect(await readStorage(page, 'news')).toEqual([''])
})

test('doesn’t interrupt the user while another window of the browser is adding a photo', async ({
  page,
  context,
  platform,
}) => {
  await signIn(page, platform, { language: 'en' })
  const otherWindow = await context.newPage()
  await otherWindow.goto('/')
  await expectScreen(otherWindow, 'HomeAplication_plus')
  await open(page, 'HomeAplication_laboratoire_dentaire_p1-GalleryAddd')
  const fileChooser = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: 'Choose a photo' }).click()
  await fileChooser
  await otherWindow.reload()
  // The shell sets this title when it has started, and would open the camera's screen right afterwards.
  await expect(otherWindow.getByTitle('quick access menu')).toBeVisible()
  await expectScreen(otherWindow, 'HomeAplication_plus')
})

test('saves the phone’s precise position as the location of the practice', async ({ page, platform }) => {
  await emulatePhone(page)
  await signIn(page, platform, { kind: 'dentiste', language: 'en' })
  await open(page, 'Gistion_page_G2_Info')
  await content(page).getByRole('button', { name: 'location' }).first().click()
  await expect.poll(() => platform.world.accounts[0]!.position).toBe('33.5731,-7.5898')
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
