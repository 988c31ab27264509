// Second-hand and job ads: the public list, creating and changing an ad, its photos, and its publication.
import type { Locator, Page } from '@playwright/test'
import { formatDate } from '../server/dates'
import type { Platform } from '../server/platform'
import { terminalCommands } from '../server/terminal'
import { content, expect, expectScreen, open, pullDown, type SignInOptions, signIn, test } from './app'
import { givePhoto, recordOpenedLinks } from './phone'
import { countRequests, createResponse, holdRequests } from './servers'

const dentist = { kind: 'chirurgien_dentiste' }
const advertiser = { kind: 'bonne_occasion' }
const advertiserHome = 'HomeAplication_Anonnce_bonne_occasion_p1'
/** The screens of a user's own ads begin with this name. */
const ownAdScreen = 'HomeAplication_p4-DerirIriverivArticle_'

/** Signs in as a dentist, opens a screen and returns its frame. */
const signInAndOpen = async (page: Page, platform: Platform, screen: string, options: SignInOptions = {}) => {
  await signIn(page, platform, { language: 'en', ...dentist, ...options })
  await open(page, screen)
  return content(page)
}

/** Turns a second-hand ad of the sample data into one of the signed-in dentist: number 1, called "Chair". */
const createOwnAd = ({ world }: Platform, changes: object) => {
  const ad = world.ads.all.find(({ kind }) => kind === 'DERIRIRIVERIV')
  const account = world.accounts.find(({ kind }) => kind === 'chirurgien_dentiste')?.id
  return Object.assign(ad as NonNullable<typeof ad>, { id: '1', title: 'Chair', account, user: '1', ...changes })
}

/** Moves all ads to the user's country, because the list only contains those. City 1 is Casablanca. */
const moveAdsToUserCountry = ({ world }: Platform) => {
  for (const ad of world.ads.all) ad.city = '1'
}

/** Returns the ids of all cards in the public list of second-hand ads, newest first. */
const expectedCardIds = ({ world }: Platform) =>
  world.ads.all
    .filter(({ kind, state }) => kind === 'DERIRIRIVERIV' && state === 'y')
    .sort((ad, otherAd) => otherAd.at - ad.at)
    .map(({ id }) => `afiche_${id}`)

/** Scrolls down until the list contains all ads. */
const loadAllAds = async (cards: Locator, count: number) => {
  await expect(async () => {
    await cards.last().scrollIntoViewIfNeeded()
    expect(await cards.count()).toBe(count)
  }).toPass()
  // The app requests a page after the last one, gets an empty one, and then stops.
  await cards.last().scrollIntoViewIfNeeded()
}

/** Returns the number of requests that load this many ads: 20 with each, and one that finds no more. */
const requestsFor = (count: number) => Math.ceil(count / 20) + 1

test('loads no ad twice while the user scrolls down', async ({ page, platform }) => {
  moveAdsToUserCountry(platform)
  const app = await signInAndOpen(page, platform, 'HomeAplication_p4')
  const cards = app.locator('.item_tap')
  await expect(cards.first()).toBeVisible()
  await cards.first().evaluate(card => card.setAttribute('data-drawn', 'once'))
  const ids = expectedCardIds(platform)
  await loadAllAds(cards, ids.length)
  await expect(cards.first()).toHaveAttribute('data-drawn', 'once')
  expect(await cards.evaluateAll(all => all.map(({ id }) => id))).toEqual(ids)
  await expect.poll(() => countRequests(platform, '_list')).toBe(requestsFor(ids.length))
})

test('shows all loaded ads again without a request when the user returns from an ad', async ({ page, platform }) => {
  moveAdsToUserCountry(platform)
  const app = await signInAndOpen(page, platform, 'HomeAplication_p4')
  const cards = app.locator('.item_tap')
  const ids = expectedCardIds(platform)
  await loadAllAds(cards, ids.length)
  await expect.poll(() => countRequests(platform, '_list')).toBe(requestsFor(ids.length))
  const card = app.locator(`#${ids[35]}`)
  const title = await card.locator('.ad_title').innerText()
  await card.click()
  await expect(app.getByRole('heading', { name: title, level: 2 })).toBeVisible()
  await app.getByRole('button', { name: 'Back' }).click()
  await expect(cards.first()).toBeVisible()
  expect(countRequests(platform, '_list')).toBe(requestsFor(ids.length))
  await loadAllAds(cards, ids.length)
  // At the end of the list, the app only asks whether there are more ads.
  await expect.poll(() => countRequests(platform, '_list')).toBe(requestsFor(ids.length) + 1)
})

test('lets the user enlarge the photos of an ad, contact its author and report it', async ({ page, platform }) => {
  const openedLinks = await recordOpenedLinks(page)
  const [id] = expectedCardIds(platform)
  const ad = platform.world.ads.all.find(ad => id === `afiche_${ad.id}`)!
  const end = Date.parse('2031-01-15T12:00')
  const photos = ['/upload/main_RESIZE.jpg', '', '', '', '/upload/fifth_resize.jpg']
  Object.assign(ad, { phone: '0522000000', whatsapp: '+212661000000', city: '1', end, figure: '0', photos })
  const app = await signInAndOpen(page, platform, 'HomeAplication_p4')
  await app.locator(`#${id}`).click()
  await expect(app.getByText('15/01/2031')).toBeVisible()
  await expect(app.getByText('The price : -')).toBeVisible()
  await app.getByRole('button', { name: '2 of 2' }).click()
  await app.getByRole('button', { name: 'Enlarge' }).click()
  await expect(app.getByRole('dialog').getByRole('img')).toHaveAttribute('src', '/upload/fifth.jpg')
  await app.getByRole('dialog').getByRole('button').click()
  await app.getByRole('button', { name: 'Call' }).click()
  await expect.poll(() => openedLinks.at(-1)).toBe('tel:0522000000')
  await app.getByRole('button', { name: 'WhatsApp' }).click()
  await expect.poll(() => openedLinks.at(-1)).toContain('wa.me/+212661000000?text=')
  expect(decodeURIComponent(openedLinks.at(-1) ?? '').endsWith(`your ad.\n\n\n ${ad.title}`)).toBe(true)

  await app.getByRole('button', { name: 'Report' }).click()
  await app.getByLabel('Report').selectOption('3')
  await app.getByRole('button', { name: 'Send' }).click()
  await expect(app.getByText('sent successfully')).toBeVisible()
  expect(platform.messages.at(-1)).toContain('for reason 3')

  await app.getByRole('button', { name: 'Back' }).click()
  await expect(app.locator(`#${id}`)).toBeVisible()
})

test('lets a user publish a second-hand ad with a photo', async ({ page, platform }) => {
  platform.world.home.secondHandConfig.lifetime = '60'
  const app = await signInAndOpen(page, platform, 'HomeAplication_p4')
  await app.getByRole('button', { name: 'Create an ad' }).click()
  const nextButton = app.getByRole('button', { name: 'Next' })
  const title = app.getByLabel('title')
  await title.fill('   ')
  await expect(nextButton).toBeDisabled()
  // Three characters enable the button, but a title needs four.
  await title.fill('Cha')
  await nextButton.click()
  await expect(nextButton).toBeDisabled()
  await title.fill('Chair <_> like new')
  const price = app.getByLabel('Price')
  await price.pressSequentially('12.5')
  await app.getByRole('switch', { name: 'whatsapp' }).check()
  await app.getByRole('textbox', { name: 'whatsapp' }).fill('0612345678')
  await app.getByLabel('City').selectOption('All cities')
  await nextButton.dblclick()

  await expect(app.getByText('2/2')).toBeVisible()
  await app.getByRole('button', { name: 'additional photos 3' }).click()
  await app.getByRole('button', { name: 'Choose a photo' }).click()
  await expectScreen(page, `${ownAdScreen}addFotoUPP`)
  await givePhoto(page, page.getByRole('button', { name: 'Choose a photo' }))
  // The first photo of an ad becomes its main photo, although the user added it as an additional one.
  await expect(app.locator('#div_Foto_1 img')).toBeVisible()
  await expect(app.locator('#listfoto img')).toHaveCount(0)
  await app.getByRole('button', { name: 'Save' }).click()
  await expect(app.getByRole('heading', { name: 'under review' })).toBeVisible()
  await expect(app.getByRole('button', { name: 'Chair' })).toContainText('12 DH')

  const createdAds = platform.world.ads.all.filter(({ title }) => title.startsWith('Chair'))
  expect(createdAds).toMatchObject([{ title: 'Chair _ like new', phone: '', whatsapp: '+212612345678', city: 'ALL' }])
  terminalCommands.run(platform, 'publish', [])
  const otherApp = await signInAndOpen(page, platform, advertiserHome, advertiser)
  await otherApp.getByRole('button', { name: 'Chair _ like new' }).click()
  await expect(otherApp.getByRole('heading', { name: 'Chair _ like new', exact: true })).toBeVisible()
  await expect(otherApp.getByRole('button', { name: 'Call' })).toBeHidden()
})

test('lets a user select the colour of a job ad without a photo', async ({ page, platform }) => {
  const home = 'HomeAplication_Anonnce__DERIRIRIVERIV_JOBESTAGE_p1'
  platform.world.home.jobsConfig.lifetime = '60'
  const more = { LS_ActivationTelephonne_NumeroPhonne: '0612345678' }
  const app = await signInAndOpen(page, platform, home, { ...advertiser, more })
  await app.getByRole('button', { name: 'job advertisements' }).click()
  await app.getByRole('navigation').getByRole('button', { name: 'Create an ad' }).click()
  await app.getByLabel('title').selectOption('Training')
  await app.getByRole('radio', { name: '5' }).check()
  await app.getByLabel('description').fill('Six weeks in our laboratory')
  await app.getByRole('button', { name: 'Next' }).click()

  await expect(app.locator('#iddiscription .anonnce_style_5')).toHaveText('Six weeks in our laboratory')
  await expect(app.locator('#iddiscription')).toContainText('Casablanca')
  await app.getByRole('button', { name: 'other default images' }).click()
  await expect(app.getByRole('button', { name: 'image by default' })).toBeVisible()
  await app.getByRole('button', { name: 'Save' }).click()
  // Both switches are off, so the ad has the user's phone number.
  const createdAd = platform.world.ads.all.find(({ title }) => title === 'Training')
  expect(createdAd).toMatchObject({ phone: '0612345678', whatsapp: '', figure: '5' })
  await app.getByRole('button', { name: 'Training' }).click()
  await expect(app.locator('.anonnce_style_5')).toBeVisible()
  await app.getByRole('button', { name: 'Delete' }).click()
  await expect(app.getByRole('heading', { name: 'under review' })).toBeVisible()
  expect(platform.world.ads.all.filter(({ title }) => title === 'Training')).toEqual([])
})

test('preselects all cities for a new ad if the phone’s user can’t choose a city', async ({ page, platform }) => {
  const more = { LS_city: 'TousVilles', LS_citytxt: 'All cities' }
  const session = { PAGE_TempValue: 'DERIRIRIVERIV<@@>new' }
  const app = await signInAndOpen(page, platform, `${ownAdScreen}add`, { more, session })
  await expect(app.getByRole('option', { name: 'all cities' })).toHaveCount(1)
  await app.getByLabel('title').fill('Microscope')
  await app.getByRole('button', { name: 'Next' }).click()
  await expect.poll(() => platform.world.ads.all.find(({ title }) => title === 'Microscope')?.city).toBe('ALL')
})

test('keeps the phone numbers of a draft if the owner changes only the title', async ({ page, platform }) => {
  const ad = createOwnAd(platform, { state: 'e', phone: '05 22 00 00 01', whatsapp: '33612345678', city: 'ALL' })
  const app = await signInAndOpen(page, platform, `${ownAdScreen}myarticle_e`)
  const draft = app.getByRole('button', { name: 'Chair' })
  // Own ads take the full width. The public list displays two per row.
  await expect.poll(async () => (await draft.boundingBox())?.width).toBeGreaterThan(300)
  await draft.click()
  await app.getByRole('button', { name: 'Modify the text content' }).click()
  await expect(app.getByRole('textbox', { name: 'whatsapp' })).toHaveValue('33612345678')
  await expect(app.getByLabel('City').getByRole('option').first()).toHaveText('All cities')
  await expect(app.getByRole('button', { name: 'Save' })).toBeDisabled()
  await app.getByLabel('title').fill('Chair and lamp')
  await app.getByRole('button', { name: 'Save' }).click()
  await expect(app.getByRole('heading', { name: 'Chair and lamp' })).toBeVisible()
  expect(ad).toMatchObject({ phone: '05 22 00 00 01', whatsapp: '33612345678', city: 'ALL' })

  await app.getByRole('button', { name: 'Modify the text content' }).click()
  await app.getByRole('textbox', { name: 'whatsapp' }).fill('0677000001')
  await app.getByRole('button', { name: 'Save' }).click()
  await expect(app.getByText('+212677000001')).toBeVisible()
})

test('lets the owner renew, withdraw, republish and delete an ad', async ({ page, platform }) => {
  const ending = Date.now() + 86_400_000
  const ad = createOwnAd(platform, { state: 'y', end: ending })
  const app = await signInAndOpen(page, platform, `${ownAdScreen}myarticle_y`)
  await app.getByRole('button', { name: 'Chair' }).click()
  await app.getByRole('button', { name: 'Add 30 days' }).click()
  await expect(app.locator('#txt_dateDell')).toHaveText(formatDate(ending + 30 * 86_400_000))
  await app.getByRole('button', { name: 'Modify the advertisement' }).click()
  await app.getByRole('button', { name: 'Publish this ad' }).click()
  await expect(app.getByRole('heading', { name: 'under review' })).toBeVisible()

  terminalCommands.run(platform, 'refuse', ['1'])
  expect(platform.world.notifications.at(-1)).toMatchObject({
    title: 'Chair',
    text: { fr: expect.stringMatching(/^Refusé/) },
  })
  await app.getByRole('button', { name: 'draft' }).click()
  await expect(app.getByRole('heading', { name: 'incomplete' })).toBeVisible()
  await app.getByRole('button', { name: 'Chair' }).click()
  await app.getByRole('button', { name: 'Delete' }).click()
  await expect.poll(() => platform.world.ads.all.includes(ad)).toBe(false)
  await expect(app.getByRole('button', { name: 'Create an ad' })).toBeVisible()
})

test('lets an administrator publish and delete a colleague’s draft', async ({ page, platform }) => {
  const ad = createOwnAd(platform, { state: 'e', user: '204' })
  const app = await signInAndOpen(page, platform, `${ownAdScreen}myarticle_e`)
  await app.getByRole('button', { name: 'Chair' }).click()
  await app.getByRole('button', { name: 'Publish this ad' }).click()
  await expect(app.getByRole('heading', { name: 'under review' })).toBeVisible()
  expect(ad.state).toBe('n')
  await app.getByRole('button', { name: 'Chair' }).click()
  await app.getByRole('button', { name: 'Delete' }).click()
  await expect.poll(() => platform.world.ads.all).not.toContain(ad)
})

const unsuccessfulActions = [
  { action: 'Publish this ad', state: 'e', outcome: 'off', next: 'the page of the ad stays open' },
  { action: 'Publish this ad', state: 'e', outcome: 'vide', next: 'the app goes back' },
  { action: 'Modify the advertisement', state: 'y', outcome: 'vide', next: 'the page of the ad stays open' },
  { action: 'Delete this ad', state: 'n', outcome: 'off', next: 'the page of the ad stays open' },
  { action: 'Delete this ad', state: 'n', outcome: 'vide', next: 'the app goes back' },
] as const

for (const { action, state, outcome, next } of unsuccessfulActions)
  test(`${next} if the servers answer “${action}” with “${outcome}”`, async ({ page, platform }) => {
    createOwnAd(platform, { state })
    const app = await signInAndOpen(page, platform, `${ownAdScreen}myarticle_${state}`)
    await app.getByRole('button', { name: 'Chair' }).click()
    const button = app.getByRole('button', { name: action })
    await expect(button).toBeVisible()
    const response = createResponse(platform, `on<@>1174<@>${outcome}`)
    platform.state.trouble = verb => (/_(addFin|Modifier|Dell)$/.test(verb) ? response : undefined)
    await button.click()
    if (next === 'the app goes back') {
      await expectScreen(page, `${ownAdScreen}myarticle_${state}`)
      return
    }
    await expect(button).toHaveAttribute('aria-busy', 'true')
    await expect(button).toHaveAttribute('aria-busy', 'false')
    await expectScreen(page, `${ownAdScreen}myarticle_afiche`)
  })

test('never creates an ad twice, and says if it may not have gone through', async ({ page, platform }) => {
  const session = { PAGE_TempValue: 'DERIRIRIVERIV<@@>new' }
  const app = await signInAndOpen(page, platform, `${ownAdScreen}add`, { session })
  await app.getByLabel('Title').fill('Dental chair')
  platform.state.trouble = verb => (verb.endsWith('_Article_add') ? 'lost' : undefined)
  await app.getByRole('button', { name: 'Next' }).click()
  await expect(app.getByText('may not have gone through')).toBeVisible()
  await expect(app.getByLabel('Title')).toHaveValue('Dental chair')
  expect(platform.world.ads.all.filter(({ title }) => title === 'Dental chair')).toHaveLength(1)
})

test('deletes an ad even if the first response was lost', async ({ page, platform }) => {
  const ad = createOwnAd(platform, { state: 'y' })
  const app = await signInAndOpen(page, platform, `${ownAdScreen}myarticle_y`)
  platform.state.trouble = verb =>
    verb.endsWith('_myarticle_Dell') && countRequests(platform, '_myarticle_Dell') === 1 ? 'lost' : undefined
  await app.getByRole('button', { name: 'Chair' }).click()
  await app.getByRole('button', { name: 'Delete' }).click()
  await expectScreen(page, `${ownAdScreen}myarticle_y`)
  await expect(app.getByRole('button', { name: 'Chair' })).toHaveCount(0)
  expect(platform.world.ads.all).not.toContain(ad)
})

/** The stored value that tells a screen which ad to display. */
const storedAd = { PAGE_TempValue: 'DERIRIRIVERIV<@@>1' }
const fourPhotos = ['main', 'second', 'third', 'fourth'].map(name => `/upload/${name}_RESIZE.jpg`)

test('shows the photo slots of an ad once its photos have loaded', async ({ page, platform }) => {
  createOwnAd(platform, { state: 'e', photos: [...fourPhotos, ...Array(6).fill('')] })
  const releaseRequests = await holdRequests(page)
  const app = await signInAndOpen(page, platform, `${ownAdScreen}myarticle_EditFoto`, { session: storedAd })
  await expect(app.getByRole('img', { name: 'Loading…' })).toBeVisible()
  await expect(app.getByRole('button', { name: 'additional photos' })).toHaveCount(0)
  releaseRequests()
  await expect(app.getByRole('button', { name: 'additional photos' })).toHaveCount(9)
})

test('replaces only the selected photo', async ({ page, platform }) => {
  const ad = createOwnAd(platform, { state: 'e', photos: [...fourPhotos, ...Array(6).fill('')] })
  const app = await signInAndOpen(page, platform, `${ownAdScreen}myarticle_afiche`, { session: storedAd })
  await app.getByRole('button', { name: 'Modify the image' }).click()
  await app.getByRole('button', { name: 'additional photos 3' }).click()
  await app.getByRole('button', { name: 'Choose a photo' }).click()
  await expectScreen(page, `${ownAdScreen}addFotoUPP`)
  const upload = page.waitForRequest('**/up_Mirvale*')
  await givePhoto(page, page.getByRole('button', { name: 'Choose a photo' }))
  // The upload server deletes the replaced photo, so the request names it.
  expect((await upload).url()).toMatch(/\?n=1&fotoLast=third$/)
  await expectScreen(page, `${ownAdScreen}myarticle_EditFoto`)
  const [main, second, third, fourth, fifth] = ad.photos
  expect([main, second, fourth, fifth]).toEqual([fourPhotos[0], fourPhotos[1], fourPhotos[3], ''])
  expect(third).not.toBe(fourPhotos[2])
})

test('refreshes the list of job ads when a dentist pulls it down', async ({ page, platform }) => {
  const app = await signInAndOpen(page, platform, 'HomeAplication_p7')
  await expect(app.locator('.item_tap').first()).toBeVisible()
  await pullDown(app)
  await expect.poll(() => countRequests(platform, 'JOBESTAGE_list')).toBe(2)
})

test('opens the current list of ads if the tapped ad no longer exists', async ({ page, platform }) => {
  const app = await signInAndOpen(page, platform, advertiserHome, advertiser)
  const chair = app.getByRole('button', { name: 'Fauteuil dentaire' })
  await chair.waitFor()
  platform.world.ads.all = platform.world.ads.all.filter(({ title }) => !title.startsWith('Fauteuil dentaire'))
  await chair.click()
  await expect(app.getByRole('button', { name: 'Autoclave' }).first()).toBeVisible()
  await expect(chair).toHaveCount(0)
})

const adScreenViews: {
  viewer: string
  expectedContent: string
  screen: string
  options?: SignInOptions
  before?: (platform: Platform) => void
  text: RegExp
  /** How often the app requests the public list. */
  listRequests: number
}[] = [
  {
    viewer: 'a guest',
    expectedContent: 'the ads without the button to create an ad',
    screen: 'HomeAplication_p4',
    options: { guest: true },
    text: /^(?!.*Create an ad).*Buy and Sell.*DH/s,
    listRequests: 1,
  },
  {
    viewer: 'a staff member without access to the ads',
    expectedContent: 'only the button to create an ad',
    screen: 'HomeAplication_p4',
    options: { permissions: 'n@n@n@n@n@n' },
    text: /^(?!.*DH).*Create an ad/s,
    listRequests: 0,
  },
  {
    viewer: 'a blocked user',
    expectedContent: 'a message about the block',
    screen: 'HomeAplication_p4',
    before: ({ world }) => world.ads.blocked.push('DERIRIRIVERIV 1'),
    text: /blocked/,
    listRequests: 1,
  },
  {
    viewer: 'an advertiser',
    expectedContent: 'a message that the ads are suspended',
    screen: advertiserHome,
    options: { ...advertiser, more: { DERIRIRIVERIV_MENU: 'n' } },
    text: /suspended/,
    listRequests: 0,
  },
  {
    viewer: 'a user who opens an ad with the id of a supplier’s product',
    expectedContent: 'the list of ads',
    screen: `${ownAdScreen}afiche`,
    options: { session: { PAGE_TempValue: 'VENDEUR<@@>1' } },
    text: /DH/,
    listRequests: 1,
  },
  {
    viewer: 'a user who opens an ad that doesn’t exist',
    expectedContent: 'the list of ads',
    screen: `${ownAdScreen}afiche`,
    options: { session: { PAGE_TempValue: 'DERIRIRIVERIV<@@>0' } },
    text: /DH/,
    listRequests: 1,
  },
  {
    viewer: 'a user who comes from another list',
    expectedContent: 'only second-hand ads',
    screen: 'HomeAplication_p4',
    options: {
      session: {
        PAGEAUTOLODING_name: 'HomeAplication_p7',
        PAGEAUTOLODING_list: '7<_>Foreign',
      },
    },
    text: /^(?!.*Foreign).*DH/s,
    listRequests: 1,
  },
]

for (const { viewer, expectedContent, screen, options, before, text, listRequests } of adScreenViews)
  test(`the ads screen shows ${expectedContent} to ${viewer}`, async ({ page, platform }) => {
    before?.(platform)
    const app = await signInAndOpen(page, platform, screen, options)
    await expect(app.locator('#AllPage')).toHaveText(text)
    expect(countRequests(platform, 'DERIRIRIVERIV_list')).toBe(listRequests)
  })
