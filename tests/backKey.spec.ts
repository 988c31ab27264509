// The phone's back key, and the arrow in a screen's title, which does the same. tests/accessibility.spec.ts tests that every
// screen inside the shell leads back to the home screen.
import type { ScreenName } from '../src/core/wire/screenNames'
import { content, expect, expectScreen, open, signIn, test } from './app'
import { emulatePhone } from './phone'
import { holdRequests } from './servers'

const practice = { kind: 'dentiste', language: 'en' } as const
const publicJobAd = 'HomeAplication_p7-JobeStageArticle_afiche'

const notificationAbout = (target: ScreenName, id: string) => ({
  extra: { target, action: `SS<___>PAGE_TempValue<___>NOTIFICATION<@@>${id}` },
})

test('the back key returns to the same product from photos and settings', async ({ page, platform }) => {
  const { pressBack } = await emulatePhone(page)
  await signIn(page, platform, practice)
  await open(page, 'HomeAplication_p2')
  const app = content(page)
  const tap = (name: string) => app.getByRole('button', { name }).first().click()
  for (const name of ['Hygiene and protection', 'Surgical masks']) await tap(name)

  await tap('Enlarge')
  await expect(app.getByRole('dialog')).toBeVisible()
  await pressBack()
  await expect(app.getByRole('dialog')).toHaveCount(0)

  // From the guide, the settings also lead back to the product.
  const header = page.frameLocator('#idHomeconfig')
  await header.getByRole('button', { name: 'Guide' }).click()
  await expectScreen(page, 'Gistion_page_Guide')
  await header.getByRole('button', { name: 'Settings' }).click()
  await tap('Questions and answers guide')
  await expectScreen(page, 'Gistion_page_Guide')
  // If the user opens the guide again, it still leads back to the settings.
  const reopenedGuide = page.waitForEvent('framenavigated')
  await header.getByRole('button', { name: 'Guide' }).click()
  await reopenedGuide
  await expectScreen(page, 'Gistion_page_Guide')
  await tap('Back')
  await expectScreen(page, 'Gistion')
  // The store displays the same product as before, even if the user taps the arrow twice by mistake.
  await app.getByRole('button', { name: 'Back' }).dblclick()
  await expect(app.getByRole('heading', { name: 'Surgical masks', level: 2 })).toBeVisible()
  await pressBack()
  await expectScreen(page, 'HomeAplication_p2_class')
})

test('the back key closes an open section of the practice’s profile without leaving the profile', async ({
  page,
  platform,
}) => {
  const { pressBack } = await emulatePhone(page)
  await signIn(page, platform, { ...practice, session: { PAGE_TempValue: 'RENDEZVOUS<@@>71' } })
  await open(page, 'HomeAplication_p5-information')
  const app = content(page)
  await app.getByRole('button', { name: 'Contact information' }).click()
  await expect(app.getByRole('heading', { name: 'Contact information' })).toBeVisible()
  await pressBack()
  await expect(app.getByRole('button', { name: 'Contact information' })).toBeVisible()
})

test('the back key leads from a laboratory’s gallery to the laboratory, then to all laboratories', async ({
  page,
  platform,
}) => {
  const { pressBack } = await emulatePhone(page)
  await signIn(page, platform, practice)
  await open(page, 'HomeAplication_p1')
  const app = content(page)
  await app.getByRole('button', { name: 'Laboratoire Atlas' }).click()
  for (const [name, screen] of [
    ['Gallery', 'HomeAplication_p1_gallery'],
    ['Work', 'HomeAplication_p1_worktime'],
    ['Gallery', 'HomeAplication_p1_gallery'],
  ] as const) {
    await app.getByRole('button', { name }).click()
    await expectScreen(page, screen)
  }
  await pressBack()
  await expectScreen(page, 'HomeAplication_p1')
  await expect(app.getByLabel('Laboratories')).toBeVisible()
  // The next press opens the list of the city's laboratories.
  await pressBack()
  await app.getByRole('button', { name: 'Céramique Anfa' }).click()
  await app.getByRole('button', { name: 'Back' }).click()
  await expect(app.getByRole('button', { name: 'Céramique Anfa' })).toBeVisible()
})

test('going back from the second step of a new ad leads to the draft, then to the list of drafts', async ({
  page,
  platform,
}) => {
  const { pressBack } = await emulatePhone(page)
  await signIn(page, platform, practice)
  await open(page, 'HomeAplication_p4')
  const app = content(page)
  await app.getByRole('button', { name: 'Create an ad' }).click()
  await app.getByLabel('title').fill('Chair like new')
  await app.getByRole('button', { name: 'Next' }).click()
  await expect(app.getByText('2/2')).toBeVisible()
  await app.getByRole('button', { name: 'Back' }).click()
  await expect(app.getByRole('button', { name: 'Publish this ad' })).toBeVisible()
  await expect(app.getByText('Chair like new')).toBeVisible()
  await pressBack()
  await expectScreen(page, 'HomeAplication_p4-DerirIriverivArticle_myarticle_e')
  await pressBack()
  await expectScreen(page, 'HomeAplication_p4')
})

test('the back key leads from a draft to the advertiser’s drafts, then to all their ads', async ({
  page,
  platform,
}) => {
  const { pressBack } = await emulatePhone(page)
  await signIn(page, platform, { kind: 'bonne_occasion', language: 'en' })
  await open(page, 'HomeAplication_Anonnce_bonne_occasion_p1')
  const app = content(page)
  const states = app.getByRole('button', { name: /^(draft|waiting|published)/i })
  await app.getByRole('button', { name: 'My ads' }).click()
  await expect(states).toHaveText([/published/i, /waiting/i, /draft/i])
  await states.last().click()
  await expect(app.getByRole('heading', { name: 'incomplete' })).toBeVisible()
  await expect(states).toHaveText([/published/i, /waiting/i, /draft/i])
  await app.locator('.item_tap').first().click()
  await expect(app.getByRole('button', { name: 'Publish this ad' })).toBeVisible()
  await pressBack()
  await expect(app.getByRole('heading', { name: 'incomplete' })).toBeVisible()
  await pressBack()
  await expect(app.getByRole('heading', { name: 'My ads' })).toBeVisible()
})

test('the back key leads to the list of job ads after a notification has opened a job ad', async ({
  page,
  platform,
}) => {
  const { pressBack } = await emulatePhone(page)
  const ad = platform.world.ads.all.find(({ id }) => id === '601')
  // The app doesn't know the state "paused".
  Object.assign(ad!, { state: 'paused', account: platform.world.accounts.find(({ kind }) => kind === 'dentiste')?.id })
  await signIn(page, platform, { ...practice, session: { PAGE_TempValue: 'NOTIFICATION<@@>601' } })
  await open(page, 'HomeAplication_p7-JobeStageArticle_myarticle_afiche')
  await expect(content(page).getByRole('button', { name: 'Delete this ad' })).toBeVisible()
  await pressBack()
  await expectScreen(page, 'HomeAplication_p7')
})

test('the back key returns to the screen or the own ad on which the user tapped a notification about an own ad', async ({
  page,
  platform,
}) => {
  const phone = await emulatePhone(page)
  const account = platform.world.accounts.find(({ kind }) => kind === practice.kind)?.id
  for (const id of ['601', '602']) {
    const ad = platform.world.ads.all.find(ad => ad.id === id)
    Object.assign(ad!, { account, state: 'y', description: `Number ${id}` })
  }
  await signIn(page, platform, practice)
  await open(page, 'HomeAplication_p2')
  await expectScreen(page, 'HomeAplication_p2')
  const expectAd = (id: string) => {
    const shownAd = content(page).locator('main', { hasText: `Number ${id}` })
    return expect(shownAd.getByRole('button', { name: 'Delete this ad' })).toBeVisible()
  }
  const openFromNotification = async (id: string) => {
    const reopened = page.waitForEvent('framenavigated')
    await phone.tapNotification(notificationAbout('HomeAplication_p7-JobeStageArticle_myarticle_afiche', id))
    await reopened
    await expectAd(id)
  }
  await openFromNotification('601')
  await phone.pressBack()
  await expectScreen(page, 'HomeAplication_p2')

  await openFromNotification('601')
  await openFromNotification('602')
  await page.frameLocator('#idHomeconfig').getByRole('button', { name: 'Settings' }).click()
  await expectScreen(page, 'Gistion')
  await phone.pressBack()
  await expectAd('602')
  // The second tap opens the ad that is already displayed.
  await openFromNotification('601')
  await openFromNotification('601')
  await phone.pressBack()
  await expectAd('602')
  await phone.pressBack()
  await expectScreen(page, 'HomeAplication_p2')
})

test('the back key skips the settings if the user opened the cart before the settings had loaded', async ({
  page,
  platform,
}) => {
  const phone = await emulatePhone(page)
  await signIn(page, platform, practice)
  await open(page, 'HomeAplication_p2')
  const openCart = () => content(page).getByRole('button', { name: 'Cart' }).first().click()
  await openCart()
  await expectScreen(page, 'HomeAplication_p2_Panier')
  const settingsRequested = page.waitForRequest('**/?Gistion')
  await page.route('**/?Gistion', () => {}, { times: 1 })
  await page.frameLocator('#idHomeconfig').getByRole('button', { name: 'Settings' }).click()
  await settingsRequested
  const reopenedCart = page.waitForEvent('framenavigated')
  await openCart()
  await reopenedCart
  await expectScreen(page, 'HomeAplication_p2_Panier')
  await phone.pressBack()
  await expectScreen(page, 'HomeAplication_p2')
})

test('the back key stays on the current screen while the ad of a tapped notification is loading', async ({
  page,
  platform,
}) => {
  const phone = await emulatePhone(page)
  await signIn(page, platform, practice)
  await open(page, 'HomeAplication_p2_Panier')
  await expectScreen(page, 'HomeAplication_p2_Panier')
  // The user was already going back when they tapped the notification.
  for (const [screen, action] of [
    ['HomeAplication_p2', phone.pressBack],
    [publicJobAd, () => phone.tapNotification(notificationAbout(publicJobAd, '601'))],
  ] as const) {
    const requested = page.waitForRequest(`**/?${screen}`)
    await page.route(`**/?${screen}`, () => {}, { times: 1 })
    await action()
    await requested
  }
  const reopened = page.waitForEvent('framenavigated')
  await phone.pressBack()
  await reopened
  await expectScreen(page, 'HomeAplication_p2_Panier')
  await phone.pressBack()
  await expectScreen(page, 'HomeAplication_p2')
})

test('a notification’s ad opens, and the back key returns, even if the user tapped it while a form was loading', async ({
  page,
  platform,
}) => {
  const phone = await emulatePhone(page)
  await page.clock.install()
  await signIn(page, platform, practice)
  await open(page, 'HomeAplication_p4')
  const createAd = content(page).getByRole('button', { name: 'Create an ad' })
  await expect(createAd).toBeVisible()
  const releaseScripts = await holdRequests(page, { url: '**/*.js' })
  const formOpened = page.waitForEvent('framenavigated', frame => frame.url().endsWith('_add'))
  await createAd.click()
  await formOpened
  const releaseAd = await holdRequests(page, { url: `**/?${publicJobAd}` })
  const adRequested = page.waitForRequest(`**/?${publicJobAd}`)
  await phone.tapNotification(notificationAbout(publicJobAd, '601'))
  await adRequested
  // The form starts before the ad replaces it.
  releaseScripts()
  const frame = page.frame('idHomeframe')
  await expect.poll(() => frame?.evaluate(() => 'fonction_onBackKeyDown' in window)).toBe(true)
  await page.clock.runFor(1000)
  releaseAd()
  await expectScreen(page, publicJobAd)
  await phone.pressBack()
  await expectScreen(page, 'HomeAplication_p4')
})

test('the back key leads from the settings to the cart, even if the app reloads before the cart has opened', async ({
  page,
  platform,
}) => {
  const phone = await emulatePhone(page)
  await signIn(page, platform, practice)
  await open(page, 'HomeAplication_p2_Panier')
  await expectScreen(page, 'HomeAplication_p2_Panier')
  await page.frameLocator('#idHomeconfig').getByRole('button', { name: 'Settings' }).click()
  await expectScreen(page, 'Gistion')
  const cartRequested = page.waitForRequest('**/?HomeAplication_p2_Panier')
  await page.route('**/?HomeAplication_p2_Panier', () => {}, { times: 1 })
  await phone.pressBack()
  await cartRequested
  await page.reload()
  await expectScreen(page, 'Gistion')
  await phone.pressBack()
  await expectScreen(page, 'HomeAplication_p2_Panier')
})

test('the back key leads from a notification’s ad to the settings, then to the store where the user opened them', async ({
  page,
  platform,
}) => {
  const phone = await emulatePhone(page)
  await signIn(page, platform, practice)
  await open(page, 'HomeAplication_p2')
  await expectScreen(page, 'HomeAplication_p2')
  await page.frameLocator('#idHomeconfig').getByRole('button', { name: 'Settings' }).click()
  await expectScreen(page, 'Gistion')
  await phone.tapNotification(notificationAbout(publicJobAd, '601'))
  await expectScreen(page, publicJobAd)
  for (const screen of ['Gistion', 'HomeAplication_p2', 'HomeAplication_plus'] as const) {
    await phone.pressBack()
    await expectScreen(page, screen)
  }
})

test('the back key returns to where the user was reading an ad before they opened others from notifications', async ({
  page,
  platform,
}) => {
  const phone = await emulatePhone(page)
  await signIn(page, platform, practice)
  await open(page, 'HomeAplication_p7')
  await expectScreen(page, 'HomeAplication_p7')
  const ads = platform.world.ads.all.filter(({ kind, state }) => kind === 'JOBESTAGE' && state === 'y').slice(0, 3)
  const readAd = async (ad: (typeof ads)[number], scrolled: number) => {
    ad.description = `Number ${ad.id}. ${'A long text. '.repeat(300)}`
    await phone.tapNotification(notificationAbout(publicJobAd, ad.id))
    await expect(content(page).getByText(`Number ${ad.id}.`)).toBeVisible()
    await content(page)
      .locator('html')
      .evaluate((_, y) => window.scrollTo(0, y), scrolled)
  }
  const expectPosition = async (ad: (typeof ads)[number], scrolled: number) => {
    await expect(content(page).getByText(`Number ${ad.id}.`)).toBeVisible()
    const html = content(page).locator('html')
    await expect.poll(() => html.evaluate(() => window.scrollY)).toBe(scrolled)
  }
  await readAd(ads[0]!, 300)
  await page.frameLocator('#idHomeconfig').getByRole('button', { name: 'Settings' }).click()
  await expectScreen(page, 'Gistion')
  await readAd(ads[1]!, 600)
  await readAd(ads[2]!, 900)
  await phone.pressBack()
  await expectPosition(ads[1]!, 600)
  await phone.pressBack()
  await expectScreen(page, 'Gistion')
  await phone.pressBack()
  await expectPosition(ads[0]!, 300)
})

test('the back key returns to the ad that the user was editing when they tapped a notification and edited another', async ({
  page,
  platform,
}) => {
  const phone = await emulatePhone(page)
  const account = platform.world.accounts.find(({ kind }) => kind === practice.kind)?.id
  const ads = platform.world.ads.all.filter(({ kind }) => kind === 'DERIRIRIVERIV').slice(0, 2)
  for (const ad of ads) Object.assign(ad, { account, state: 'e', title: `Number ${ad.id}` })
  const [ad, otherAd] = ads.map(({ id }) => `DERIRIRIVERIV<@@>${id}`)
  await signIn(page, platform, { ...practice, session: { PAGE_TempValue: ad } })
  await open(page, 'HomeAplication_p4-DerirIriverivArticle_myarticle_EditTxt')
  const title = content(page).getByLabel('title')
  await expect(title).toHaveValue(ads[0]!.title)
  const ownAd = 'HomeAplication_p4-DerirIriverivArticle_myarticle_afiche'
  await phone.tapNotification({ extra: { target: ownAd, action: `SS<___>PAGE_TempValue<___>${otherAd}` } })
  await content(page).getByRole('button', { name: 'text' }).click()
  await expect(title).toHaveValue(ads[1]!.title)
  await phone.pressBack()
  await expectScreen(page, ownAd)
  await phone.pressBack()
  await expect(title).toHaveValue(ads[0]!.title)
})

test('the back key returns to where the user tapped a notification if its ad was deleted', async ({
  page,
  platform,
}) => {
  const phone = await emulatePhone(page)
  await signIn(page, platform, practice)
  const message = content(page).getByRole('dialog', { name: 'no longer available' })
  for (const [start, ...wayBack] of [
    ['HomeAplication_p2_Panier', 'HomeAplication_p7', 'HomeAplication_p2_Panier', 'HomeAplication_p2'],
    ['HomeAplication_p7', 'HomeAplication_p7', 'HomeAplication_plus'],
  ] as const) {
    await open(page, start)
    await expectScreen(page, start)
    await phone.tapNotification(notificationAbout(publicJobAd, '999'))
    await expect(message).toBeVisible()
    for (const screen of wayBack) {
      await phone.pressBack()
      await expect(message).toHaveCount(0)
      await expectScreen(page, screen)
    }
  }
})

test('a list keeps its scroll position if the user opens a deleted ad from the list or from a notification', async ({
  page,
  platform,
}) => {
  const phone = await emulatePhone(page)
  await signIn(page, platform, practice)
  await open(page, 'HomeAplication_p7')
  const html = content(page).locator('html')
  const expectMessageAtOldPosition = async () => {
    await expect(content(page).getByRole('dialog', { name: 'no longer available' })).toBeVisible()
    await expect.poll(() => html.evaluate(() => window.scrollY)).toBe(1500)
  }
  const card = content(page).locator('#afiche_607')
  await expect(card).toBeVisible()
  await html.evaluate(() => window.scrollTo(0, 1500))
  await phone.tapNotification(notificationAbout(publicJobAd, '999'))
  await expectMessageAtOldPosition()
  await phone.pressBack()
  const { all } = platform.world.ads
  all.splice(
    all.findIndex(({ id }) => id === '607'),
    1,
  )
  await card.click()
  await expectMessageAtOldPosition()
})

test('the back key leads home from a screen that an older version of the app has stored for it', async ({
  page,
  platform,
}) => {
  const phone = await emulatePhone(page)
  const session = { Historique_HomeAplication: 'HomeAplication_p7', PAGE_TempValue: 'NOTIFICATION<@@>601' }
  await signIn(page, platform, { ...practice, session })
  await open(page, 'Gistion')
  await expectScreen(page, 'Gistion')
  await phone.pressBack()
  await expectScreen(page, 'HomeAplication_p7')
  // Older versions kept the name of a screen after the user had returned to it.
  await page.evaluate(() => sessionStorage.setItem('mirvaleTOKEN_Historique_HomeAplication', 'HomeAplication_p7'))
  await page.reload()
  await expectScreen(page, 'HomeAplication_p7')
  await phone.pressBack()
  await expectScreen(page, 'HomeAplication_plus')
})
