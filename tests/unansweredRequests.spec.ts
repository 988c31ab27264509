// When a request fails or gets no response, the app tells the user where to check the result. The notice stays until the user
// has seen the result.
import type { FrameLocator, Page, Route } from '@playwright/test'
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
import { countRequests, failRequests } from './servers'
import { visits } from './visits'

const ads = 'HomeAplication_p4-DerirIriverivArticle_'
const orders = 'HomeAplication_p2_HistoryListCommand'
const gallery = 'HomeAplication_laboratoire_dentaire_p1-GalleryEdit'
const ownAd = `${ads}myarticle_afiche` as const

const visitScreen = (page: Page, platform: Platform, screen: ScreenName) =>
  visits[screen]?.(page, platform, screen, { language: 'en' })

const noAnswer = (app: FrameLocator) => app.getByText('may not have gone through')

// ---- The app was closed before the response arrived ----

const tap = (app: FrameLocator, name: string | RegExp) => app.getByRole('button', { name }).first().click()

for (const [action, screen, verb, button, screenToCheck] of [
  ['publishing an ad', ownAd, '_Article_addFin', 'Publish this', `${ads}myarticle_n`],
  ['deleting an ad', ownAd, '_myarticle_Dell', 'Delete', `${ads}myarticle_e`],
  ['cancelling an order', orders, '_ListcommandProduitDELL', /^Cancel/, orders],
  ['deleting a photo', gallery, '_gallery_dell', 'Delete 1', gallery],
] as const)
  test(`offers to check whether ${action} succeeded if the app was closed before the response arrived`, async ({
    page,
    platform,
  }) => {
    const app = content(page)
    await visitScreen(page, platform, screen)
    const { world } = platform
    for (const ad of world.ads.all) if (ad.id === '1') ad.state = 'e'
    await page.reload()
    const received = failRequests(platform, verb, 'lost')
    await tap(app, button)
    await received
    await closeApp(page)
    platform.state.trouble = undefined
    await restart(page)
    await expect(noAnswer(app)).toBeVisible()
    await app.getByRole('button', { name: 'Check' }).click()
    await expectScreen(page, screenToCheck)
  })

test('doesn’t say after a reload that typed text isn’t saved if the servers may have saved it', async ({
  page,
  platform,
}) => {
  const app = content(page)
  await visitScreen(page, platform, 'HomeAplication_laboratoire_dentaire_p1_Menu-EditProduit')
  const [price, line] = [app.getByLabel('Price', { exact: true }), app.locator('#unsent')]
  await price.fill('950')
  const received = failRequests(platform, 'aficheproduits_edit', 503)
  await app.getByRole('button', { name: 'Save' }).click()
  await received
  for (const _ of ['first reload', 'second reload']) {
    await page.reload()
    await expect(price).toHaveValue('950')
    await expect(line).toHaveText(/still here\.\s*Clear/)
  }
  // A colleague's newer price replaces the typed one, because that may have been saved before.
  for (const product of platform.world.menus.products) product.price = '1100'
  await page.reload()
  await expect(price).toHaveValue('1100')
  await expect(line).toHaveText(/950.*changed since\.\s*$/)
})

test('doesn’t say that a text has changed since the user sent it if the servers have only removed a space', async ({
  page,
  platform,
}) => {
  const app = content(page)
  const product = platform.world.menus.products.find(({ id }) => id === '2-1')!
  await visitScreen(page, platform, 'HomeAplication_laboratoire_dentaire_p1_Menu-EditProduit')
  await app.getByLabel('Description').fill('Five days ')
  platform.state.trouble = verb => {
    if (!verb.endsWith('aficheproduits_edit')) return
    // Otherwise, the app would try again, and notice that the text was saved.
    platform.state.trouble = () => 503
    return 'lost'
  }
  await app.getByRole('button', { name: 'Save' }).click()
  await expectScreen(page, 'PageEvents_ConnectionServer')
  product.description = 'Five days'
  platform.state.trouble = undefined
  await expect(noAnswer(app)).toBeVisible()
  await expect(app.getByLabel('Description')).toHaveValue('Five days')
  await expect(app.locator('#unsent')).toHaveCount(0)
})

// ---- The notice stays until the user has seen the result ----

const cancelWithoutResponse = async (page: Page, platform: Platform) => {
  const received = failRequests(platform, '_ListcommandProduitDELL', 'lost')
  await tap(content(page), /^Cancel/)
  await received
}

test('keeps the notice that a cancellation may have failed until the list of orders has loaded', async ({
  page,
  platform,
}) => {
  const app = content(page)
  await visitScreen(page, platform, orders)
  await cancelWithoutResponse(page, platform)
  await open(page, 'HomeAplication_p6')
  let releaseOrders = () => {}
  const released = new Promise<void>(resolve => {
    releaseOrders = resolve
  })
  await page.route('**/Apps.php?*', async route => {
    if (route.request().frame().url().endsWith(orders)) await released
    // This fails for the requests of a screen that the user has left.
    await route.continue().catch(() => {})
  })
  await app.getByRole('button', { name: 'Check' }).click()
  await expectScreen(page, orders)
  await expect(noAnswer(app)).toBeVisible()
  // The user leaves before the orders have loaded.
  await page.frameLocator('#idHomeconfig').locator('#btn_gotoGuide').click()
  await expectScreen(page, 'Gistion_page_Guide')
  releaseOrders()
  await app.getByRole('button', { name: 'Check' }).click()
  await expectScreen(page, orders)
  await expect.poll(() => readStorage(page, 'unanswered')).toEqual(['vide'])
})

test('still warns about a change that was sent while the screen was loading with an earlier notice', async ({
  page,
  platform,
}) => {
  const app = content(page)
  const invitations = 'HomeAplication_p11-fichepatient_plus'
  const earlierChange = `1 1<_>admin<@><@>${Date.now()}`
  await signIn(page, platform, {
    kind: 'dentiste',
    language: 'en',
    session: { PAGE_TempValue: 'PATIENT<@@>PAGE_home' },
    more: { unanswered: earlierChange },
  })
  const heldRequests: Route[] = []
  await page.route('**/Apps.php?*', async route => {
    if (route.request().frame().url().endsWith(invitations)) heldRequests.push(route)
    else await route.continue()
  })
  await open(page, invitations)
  await expect(noAnswer(app)).toBeVisible()
  // The list of invitations is still loading when the user invites another patient.
  await app.getByLabel('phone number').fill('0655001122')
  await app.getByLabel('Secret Code').pressSequentially('7315')
  await app.getByRole('button', { name: 'New addition' }).last().click()
  await expect.poll(() => heldRequests.length).toBe(2)
  // Once the list has loaded, the earlier notice counts as shown.
  await heldRequests[0]?.continue()
  await expect.poll(async () => (await readStorage(page, 'unanswered'))[0]).not.toContain(earlierChange)
  // The user leaves before there is a response to the new invitation.
  await open(page, 'HomeAplication_p6')
  await expectScreen(page, 'HomeAplication_p6')
  await expect(noAnswer(app)).toBeVisible()
})

test('still shows the notice that a request got no response after the phone was briefly offline', async ({
  page,
  platform,
}) => {
  const app = content(page)
  await visitScreen(page, platform, orders)
  await cancelWithoutResponse(page, platform)
  await expect(noAnswer(app)).toBeVisible()
  await expect.poll(() => readStorage(page, 'unanswered')).toEqual(['vide'])
  const loseNetworkBriefly = async () => {
    await loseNetwork(page)
    await expectScreen(page, 'PageEvents_ConnectionInternet')
    await findNetwork(page)
    await expectScreen(page, orders)
  }
  await loseNetworkBriefly()
  await expect(noAnswer(app)).toBeVisible()
  await expect.poll(() => readStorage(page, 'unanswered')).toEqual(['vide'])
})

for (const [event, hours] of [
  ['the phone wakes up after hours', 10],
  ['the phone’s clock is set back', -1],
] as const)
  test(`doesn’t repeat a request that got no response when ${event}`, async ({ page, platform }) => {
    const app = content(page)
    await page.clock.install()
    await visitScreen(page, platform, orders)
    const cancellations = () => countRequests(platform, '_ListcommandProduitDELL')
    await expect(app.getByRole('button', { name: /^Cancel/ }).first()).toBeVisible()
    let losesResponses = true
    await page.route('**/Apps.php?*', async route => {
      if (losesResponses) await route.fetch()
      else await route.continue()
    })
    await tap(app, /^Cancel/)
    await expect.poll(cancellations).toBe(1)
    await page.clock.pauseAt(Date.now() + 5000)
    losesResponses = false
    await page.clock.setSystemTime(Date.now() + hours * 3600_000)
    await page.clock.runFor(30_000)
    await page.clock.resume()
    await expect(noAnswer(app)).toBeVisible()
    expect(cancellations()).toBe(1)
  })

test('hides the notice that a request got no response once the ad’s page has shown the result', async ({
  page,
  platform,
}) => {
  const app = content(page)
  await visitScreen(page, platform, ownAd)
  platform.state.trouble = verb => (verb.endsWith('_Modifier') ? 'lost' : undefined)
  await tap(app, 'Modify the advertisement')
  await expect(noAnswer(app)).toBeVisible()
  platform.state.trouble = undefined
  await tap(app, 'Publish this')
  await expectScreen(page, `${ads}myarticle_n`)
  await expect(app.getByRole('heading', { name: 'under review' })).toBeVisible()
  expect(await readStorage(page, 'unanswered')).toEqual(['vide'])
  await expect(noAnswer(app)).toHaveCount(0)
})

test('scrolls to the notice that a request got no response', async ({ page, platform }) => {
  const app = content(page)
  await visitScreen(page, platform, 'HomeAplication_Anonnce_bonne_occasion_p1-addFoto')
  const scrollPosition = () => app.locator('html').evaluate(html => html.scrollTop)
  const save = app.getByRole('button', { name: 'Save' })
  // Before the photos have loaded, the page is too short to scroll.
  await expect(save).toBeEnabled()
  await app.locator('html').evaluate(html => html.scrollTo(0, 300))
  await expect.poll(scrollPosition).toBeGreaterThan(200)
  platform.state.trouble = verb => (verb.endsWith('_Article_addFin') ? 503 : undefined)
  await save.click()
  await expect(noAnswer(app)).toBeInViewport()
})
