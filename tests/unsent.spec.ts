// A save can fail while everything else goes on. Nobody should have to type it all again.
import type { FrameLocator, Page } from '@playwright/test'
import type { Platform } from '../server/platform'
import { content, expect, open, signIn, test } from './app'

/** Opens a screen, and lets every save fail until the person was told. */
const tryInVain = async (
  page: Page,
  platform: Platform,
  screen: string,
  of: Parameters<typeof signIn>[2],
  fill: (app: FrameLocator) => Promise<unknown>,
) => {
  await signIn(page, platform, { language: 'en', ...of })
  await open(page, screen)
  const app = content(page)
  await fill(app)
  // A locator searches anew on each use, so this one also finds the button for the second click,
  // whether the form calls it Save or Next.
  const save = app.getByRole('button', { name: /Save|Next/ })
  // Verbs that end in neither _add nor _edit get undefined, so only saving is answered with 503.
  platform.state.trouble = verb => (/_(add|edit)$/.test(verb) ? 503 : undefined)
  await save.click()
  await expect(app.getByText('Saving did not work')).toContainText('still here')
  // This must come before the second click, or that save would fail too. Nothing is filled in
  // again, so the values that the tests find afterwards are the ones the form has kept.
  platform.state.trouble = undefined
  await app.getByRole('button', { name: 'Close' }).click()
  await save.click()
  return app
}

test('an ad that could not be sent is still there', async ({ page, platform }) => {
  const of = { kind: 'chirurgien_dentiste', session: { PAGE_TempValue: 'DERIRIRIVERIV<@@>new' } }
  const app = await tryInVain(page, platform, 'HomeAplication_p4-DerirIriverivArticle_add', of, async app => {
    await app.getByLabel('title').fill('Chair and lamp')
    await app.getByRole('switch', { name: 'whatsapp' }).check()
    await app.getByRole('textbox', { name: 'whatsapp' }).fill('0612345678')
    await app.getByLabel('City').selectOption('all cities')
  })
  // The check below reads the ads once and doesn't retry, so the test has to wait here for the
  // second step.
  await expect(app.getByText('2/2')).toBeVisible()
  expect(platform.world.ads.all.at(-1)).toMatchObject({
    title: 'Chair and lamp',
    whatsapp: '+212612345678',
    city: 'ALL',
  })
})

test('so is what a laboratory says about a product', async ({ page, platform }) => {
  const product = platform.world.laboratory.products.find(({ id }) => id === '21')
  const of = { session: { PAGE_TempValue: 'CERAMO-CERAMIQUE<@>21<@>Facette<@>900<@>50<@>y<@>' } }
  await tryInVain(page, platform, 'HomeAplication_laboratoire_dentaire_p1_Menu-EditProduit', of, async app => {
    await app.getByLabel('Price', { exact: true }).fill('950')
    await app.getByLabel('Description').fill('Très fine')
  })
  // No next step shows that the save has arrived, so the product is read again until it has both
  // new values.
  await expect.poll(() => product).toMatchObject({ price: '950', description: 'Très fine' })
})
