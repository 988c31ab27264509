// What became of something that somebody did is told truly, where they read it, and until they have.
import type { FrameLocator, Page } from '@playwright/test'
import type { Platform } from '../server/platform'
import type { ScreenName } from '../src/core/wire/screenNames'
import {
  closeApp,
  content,
  expect,
  expectScreen,
  findNetwork,
  loseNetwork,
  open,
  readStorage,
  restart,
  signIn,
  test,
} from './app'
import { givePhoto } from './phone'
import { visits } from './visits'

const ads = 'HomeAplication_p4-DerirIriverivArticle_'
const orders = 'HomeAplication_p2_HistoryListCommand'
const gallery = 'HomeAplication_laboratoire_dentaire_p1-GalleryEdit'
const ownAd = `${ads}myarticle_afiche` as const

const come = (page: Page, platform: Platform, screen: ScreenName) =>
  visits[screen]?.(page, platform, screen, { language: 'en' })

/** The servers hear of it, and nobody hears from them. */
const loseAnswer = ({ state }: Platform, verb: string) =>
  new Promise<void>(resolve => {
    state.trouble = name => {
      if (!name.endsWith(verb)) return
      resolve()
      return 'lost'
    }
  })

const noAnswer = (app: FrameLocator) => app.getByText('may not have gone through')

// ---- Whatever the app's end cuts off ----

const tap = (name: string | RegExp) => (app: FrameLocator) => app.getByRole('button', { name }).first().click()

for (const [what, screen, verb, act, place] of [
  ['An ad that is published', ownAd, '_Article_addFin', tap('Publish this'), `${ads}myarticle_n`],
  ['An ad that is deleted', ownAd, '_myarticle_Dell', tap('Delete'), `${ads}myarticle_e`],
  ['An order that is cancelled', orders, '_ListcommandProduitDELL', tap(/^Cancel/), orders],
  ['A photo that is deleted', gallery, '_gallery_dell', tap('Delete 1'), gallery],
] as const)
  test(`${what} when the phone ends the app is told, and where to look`, async ({ page, platform }) => {
    const app = content(page)
    await come(page, platform, screen)
    const { world } = platform
    for (const ad of world.ads.all) if (ad.id === '1') ad.state = 'e'
    await page.reload()
    const heard = loseAnswer(platform, verb)
    await act(app)
    await heard
    await closeApp(page)
    platform.state.trouble = undefined
    await restart(page)
    await expect(noAnswer(app)).toBeVisible()
    await app.getByRole('button', { name: 'Check' }).click()
    await expectScreen(page, place)
  })

test('what may have been saved is not told as unsaved, however often somebody comes back', async ({
  page,
  platform,
}) => {
  const app = content(page)
  await come(page, platform, 'HomeAplication_laboratoire_dentaire_p1_Menu-EditProduit')
  const [price, line] = [app.getByLabel('Price', { exact: true }), app.locator('#unsent')]
  await price.fill('950')
  const heard = new Promise<void>(resolve => {
    platform.state.trouble = name => {
      if (!name.endsWith('aficheproduits_edit')) return
      resolve()
      return 503
    }
  })
  await app.getByRole('button', { name: 'Save' }).click()
  await heard
  for (const _ of ['once', 'twice']) {
    await page.reload()
    await expect(price).toHaveValue('950')
    await expect(line).toHaveText(/still here\.\s*Clear/)
  }
  for (const product of platform.world.menus.products) product.price = '1100'
  await page.reload()
  await expect(price).toHaveValue('1100')
  await expect(line).toHaveText(/950.*changed since\.\s*$/)
})

// ---- A photo that was given up ----

const jobs = 'HomeAplication_p7-JobeStageArticle_'
const announcements = 'HomeAplication_SyndicatsDL_p2-Anonnce'

for (const [whose, capture, place] of [
  ['an ad', `${jobs}addFotoUPP`, `${jobs}myarticle_e`],
  ['an announcement', `${announcements}_addFotoUPP`, announcements],
  ['a gallery', 'HomeAplication_laboratoire_dentaire_p1-GalleryAdd', gallery],
] as const)
  test(`whoever gives up the photo of ${whose} is led to where it would stand`, async ({ page, platform }) => {
    await come(page, platform, capture)
    await page.route('**/up_*', async route => {
      const response = await route.fetch()
      await page.evaluate(() => Object.defineProperty(navigator, 'onLine', { value: false }))
      await route.fulfill({ response })
    })
    await givePhoto(page, page.getByRole('button', { name: /(Take|Choose) a photo/ }))
    await page.getByRole('main').getByText('the photo will be sent').waitFor()
    await page.getByRole('button', { name: 'Back' }).click()
    await content(page).getByRole('button', { name: 'Check' }).click()
    await expectScreen(page, place)
  })

test('whoever stands there already is led nowhere', async ({ page, platform }) => {
  await come(page, platform, `${jobs}addFoto`)
  await content(page).getByRole('button', { name: 'Save' }).waitFor()
  const news = `failed,${jobs}myarticle_e,${Date.now()}`
  await page.evaluate(news => localStorage.setItem('mirvaleTOKEN_news', news), news)
  await page.reload()
  const told = content(page).getByRole('dialog', { name: 'nothing was changed' })
  await expect(told.getByRole('button')).toHaveText(['Close'])
})

// ---- Where it is read ----

test('what had no answer waits until somebody has looked, also where the list comes slowly', async ({
  page,
  platform,
}) => {
  const app = content(page)
  await come(page, platform, orders)
  const heard = loseAnswer(platform, '_ListcommandProduitDELL')
  await tap(/^Cancel/)(app)
  await heard
  await open(page, 'HomeAplication_p6')
  let arrive = () => {}
  const comes = new Promise<void>(resolve => {
    arrive = resolve
  })
  await page.route('**/Apps.php?*', async route => {
    if (route.request().frame().url().endsWith(orders)) await comes
    await route.continue().catch(() => {})
  })
  await app.getByRole('button', { name: 'Check' }).click()
  await expectScreen(page, orders)
  await expect(noAnswer(app)).toBeVisible()
  await page.frameLocator('#idHomeconfig').locator('#btn_gotoGuide').click()
  await expectScreen(page, 'Gistion_page_Guide')
  arrive()
  await app.getByRole('button', { name: 'Check' }).click()
  await expectScreen(page, orders)
  await expect.poll(() => readStorage(page, 'unanswered')).toEqual(['vide'])
})

test('what the network takes away as somebody begins to read it is told again', async ({ page, platform }) => {
  const app = content(page)
  await come(page, platform, orders)
  const heard = loseAnswer(platform, '_ListcommandProduitDELL')
  await tap(/^Cancel/)(app)
  await heard
  await expect(noAnswer(app)).toBeVisible()
  await expect.poll(() => readStorage(page, 'unanswered')).toEqual(['vide'])
  const flicker = async () => {
    await loseNetwork(page)
    await expectScreen(page, 'PageEvents_ConnectionInternet')
    await findNetwork(page)
    await expectScreen(page, orders)
  }
  await flicker()
  await expect(noAnswer(app)).toBeVisible()
  await expect.poll(() => readStorage(page, 'unanswered')).toEqual(['vide'])

  // Whoever has read it and gone on keeps their place.
  await page.setViewportSize({ width: 390, height: 400 })
  await app.locator('html').evaluate(html => html.scrollTo(0, 300))
  await expect(noAnswer(app)).not.toBeInViewport()
  await flicker()
  await expect.poll(() => app.locator('html').evaluate(html => html.scrollTop)).toBeGreaterThan(200)
  await expect(noAnswer(app)).toHaveCount(0)
})

for (const [when, hours] of [
  ['their phone wakes up', 10],
  ['their phone’s clock is set back', -1],
] as const)
  test(`what somebody did leaves no second time when ${when}`, async ({ page, platform }) => {
    const app = content(page)
    await page.clock.install()
    await come(page, platform, orders)
    const sent = () => platform.log.filter(verb => verb.endsWith('_ListcommandProduitDELL')).length
    await expect(app.getByRole('button', { name: /^Cancel/ }).first()).toBeVisible()
    let sleeps = true
    // The servers hear of it, and their answer never comes.
    await page.route('**/Apps.php?*', route => void (sleeps ? route.fetch() : route.continue()))
    await tap(/^Cancel/)(app)
    await expect.poll(sent).toBe(1)
    await page.clock.pauseAt(Date.now() + 5000)
    sleeps = false
    await page.clock.setSystemTime(Date.now() + hours * 3600_000)
    await page.clock.runFor(30_000)
    await page.clock.resume()
    await expect(noAnswer(app)).toBeVisible()
    expect(sent()).toBe(1)
  })

test('whoever sees on their ad itself what became of it is sent to no list afterwards', async ({ page, platform }) => {
  const app = content(page)
  await come(page, platform, ownAd)
  platform.state.trouble = name => (name.endsWith('_Modifier') ? 'lost' : undefined)
  await tap('Modify the advertisement')(app)
  await expect(noAnswer(app)).toBeVisible()
  platform.state.trouble = undefined
  await tap('Publish this')(app)
  await expectScreen(page, `${ads}myarticle_n`)
  await expect(app.getByRole('heading', { name: 'under review' })).toBeVisible()
  expect(await readStorage(page, 'unanswered')).toEqual(['vide'])
  await expect(noAnswer(app)).toHaveCount(0)
})

test('whoever has saved far down a page sees that no answer came, and later stays where they were', async ({
  page,
  platform,
}) => {
  const app = content(page)
  await come(page, platform, 'HomeAplication_Anonnce_bonne_occasion_p1-addFoto')
  const scrolled = () => app.locator('html').evaluate(html => html.scrollTop)
  const save = app.getByRole('button', { name: 'Save' })
  await app.locator('html').evaluate(html => html.scrollTo(0, 300))
  await expect.poll(scrolled).toBeGreaterThan(200)
  platform.state.trouble = name => (name.endsWith('_Article_addFin') ? 503 : undefined)
  await save.click()
  await expect(noAnswer(app)).toBeInViewport()
  platform.state.trouble = undefined

  await app.locator('html').evaluate(html => html.scrollTo(0, 300))
  await expect.poll(scrolled).toBeGreaterThan(200)
  await page.reload()
  await expect(noAnswer(app)).toBeAttached()
  await expect.poll(scrolled).toBeGreaterThan(200)
})

for (const [what, kept, text] of [
  ['came to nothing', { news: 'failed' }, 'That didn’t work'],
  ['had no answer', { unanswered: `1 1<_>admin<@><@>${Date.now()}` }, 'may not have gone through'],
] as const)
  test(`whoever starts the app by a notification reads there that something ${what}`, async ({ page, platform }) => {
    const session = { indexNOTIFICATION: 'HomeAplication_p6.html<@>vide' }
    await page.clock.install()
    await signIn(page, platform, { kind: 'dentiste', language: 'en', session, more: kept })
    await page.clock.pauseAt(Date.now() + 5000)
    await open(page, 'HomeAplication')
    await expect(content(page).getByText(text)).toBeVisible()
    await expectScreen(page, 'HomeAplication_plus')
    await page.clock.runFor(1000)
    await expectScreen(page, 'HomeAplication_p6')
    await expect(content(page).getByText(text)).toBeVisible()
  })

test('what came to nothing is told once, where one can look', async ({ page, platform }) => {
  const news = `failed,${orders},${Date.now()}`
  await signIn(page, platform, {
    kind: 'dentiste',
    language: 'en',
    more: { news, LS_CompteUser_LogoutcompteGeneral: 'ON' },
  })
  await restart(page)
  await page.getByRole('button', { name: 'Cabinet Atlas' }).click()
  await expect(content(page).getByRole('button', { name: 'Check' })).toBeVisible()
  await page.frameLocator('#idHomeconfig').locator('#btn_gotoGuide').click()
  await expectScreen(page, 'Gistion_page_Guide')
  expect(await readStorage(page, 'news')).toEqual([''])
})
