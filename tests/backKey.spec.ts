import { content, expect, expectScreen, open, signIn, test } from './app'
import { emulatePhone } from './phone'

const practice = { kind: 'dentiste', language: 'en' } as const

test('the back key closes an enlarged photo, then returns from a product to the screen that opened it', async ({
  page,
  platform,
}) => {
  const { pressBack } = await emulatePhone(page)
  await signIn(page, platform, { ...practice, more: { STORS_Panier: '101,1,vide', STORS_PanierNBR: '1' } })
  const app = content(page)
  for (const [name, screen] of [
    ['Hygiene and protection', 'HomeAplication_p2_class'],
    ['Waiting cart', 'HomeAplication_p2_Panier'],
  ] as const) {
    await open(page, 'HomeAplication_p2')
    await app.getByRole('button', { name }).click()
    await expectScreen(page, screen)
    await app.getByRole('button', { name: 'Nitrile gloves' }).first().click()
    await app.getByRole('button', { name: 'Enlarge' }).first().click()
    await expect(app.getByRole('dialog')).toBeVisible()
    await pressBack()
    await expect(app.getByRole('dialog')).toHaveCount(0)
    await pressBack()
    await expectScreen(page, screen)
    await pressBack()
    await expectScreen(page, 'HomeAplication_p2')
  }
})

test('going back from a new ad leads to the home screen or, once it is saved, to the draft and the list of drafts', async ({
  page,
  platform,
}) => {
  const { pressBack } = await emulatePhone(page)
  await signIn(page, platform, practice)
  const app = content(page)
  const openForm = async () => {
    await open(page, 'HomeAplication_p4')
    await app.getByRole('button', { name: 'Create an ad' }).click()
    await expect(app.getByLabel('title')).toBeVisible()
  }
  await openForm()
  await pressBack()
  await expectScreen(page, 'HomeAplication_plus')

  await openForm()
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

test('the back key leads from a draft to the advertiser’s drafts, then to the ads of everybody', async ({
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
  await expectScreen(page, 'HomeAplication_Anonnce_bonne_occasion_p1')
})

test('the back key returns from a product to the supplier’s offers', async ({ page, platform }) => {
  const { pressBack } = await emulatePhone(page)
  await signIn(page, platform, { kind: 'fournisseur', language: 'en' })
  await open(page, 'HomeAplication_fournisseur_p1-myarticle_offre')
  await content(page).locator('#VENDEUR_list_div button').first().click()
  await expect(content(page).getByRole('button', { name: 'Delete product' })).toBeVisible()
  await pressBack()
  await expectScreen(page, 'HomeAplication_fournisseur_p1-myarticle_offre')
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
