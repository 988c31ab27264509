// The phone's back key and the arrow in a title lead the same way. That they come home from every screen stands in
// tests/access.spec.ts.
import { content, expect, expectScreen, open, signIn, test } from './app'
import { emulatePhone } from './phone'

const practice = { kind: 'dentiste', language: 'en' } as const

test('what lies on top closes first, and settings lead to where they were opened', async ({ page, platform }) => {
  const { pressBack } = await emulatePhone(page)
  await signIn(page, platform, practice)
  await open(page, 'HomeAplication_p2')
  const app = content(page)
  const tap = (name: string) => app.getByRole('button', { name }).first().click()
  for (const step of ['Hygiene and protection', 'Surgical masks']) await tap(step)

  const order = app.getByRole('button', { name: 'Send the request' })
  await tap('Enlarge')
  await expect(app.getByRole('dialog')).toBeVisible()
  await pressBack()
  await expect(app.getByRole('dialog')).toHaveCount(0)
  await order.click()
  await tap('pay cash')
  await expect(app.getByRole('button', { name: 'Confirmation' })).toBeVisible()
  await pressBack()
  await expect(order).toBeVisible()

  await page.frameLocator('#idHomeconfig').getByRole('button', { name: 'Settings' }).click()
  await tap('Personal information')
  await expectScreen(page, 'Gistion_page_G1_PersonalInfo')
  await tap('Back')
  await expectScreen(page, 'Gistion')
  // With the same product.
  await pressBack()
  await expect(app.getByRole('heading', { name: 'Surgical masks', level: 2 })).toBeVisible()
  await pressBack()
  await expectScreen(page, 'HomeAplication_p2_class')
})

test('an open part of the practice’s page closes before the page', async ({ page, platform }) => {
  const { pressBack } = await emulatePhone(page)
  await signIn(page, platform, { ...practice, session: { PAGE_TempValue: 'RENDEZVOUS<@@>71' } })
  await open(page, 'HomeAplication_p5-information')
  const app = content(page)
  await app.getByRole('button', { name: 'Contact information' }).click()
  await expect(app.getByRole('heading', { name: 'Contact information' })).toBeVisible()
  await pressBack()
  await expect(app.getByRole('button', { name: 'Contact information' })).toBeVisible()
})

test('a laboratory’s photos and work times lead back to it, and it leads to the others', async ({ page, platform }) => {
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
  // From there to the city's laboratories.
  await pressBack()
  await app.getByRole('button', { name: 'Céramique Anfa' }).click()
  await app.getByRole('button', { name: 'Back' }).click()
  await expect(app.getByRole('button', { name: 'Céramique Anfa' })).toBeVisible()
})

test('the second step of a new ad leads back to its draft, and a changed ad to the drafts', async ({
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

test('an advertiser comes back from an own ad to all of theirs', async ({ page, platform }) => {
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

test('a notification’s ad leads back, whatever state the platform knows for it', async ({ page, platform }) => {
  const { pressBack } = await emulatePhone(page)
  const ad = platform.world.ads.all.find(({ id }) => id === '601')
  Object.assign(ad!, { state: 'paused', account: platform.world.accounts.find(({ kind }) => kind === 'dentiste')?.id })
  await signIn(page, platform, { ...practice, session: { PAGE_TempValue: 'NOTIFICATION<@@>601' } })
  await open(page, 'HomeAplication_p7-JobeStageArticle_myarticle_afiche')
  await expect(content(page).getByRole('button', { name: 'Delete this ad' })).toBeVisible()
  await pressBack()
  await expectScreen(page, 'HomeAplication_p7')
})
