// Who hears a screen instead of seeing it learns what a tap has done, and hears each text in its own language.
import { content, expect, open, signIn, test } from './app'

test('a question that takes the place of its button is read', async ({ page, platform }) => {
  await signIn(page, platform, { kind: 'dentiste' })
  await open(page, 'HomeAplication_p2_Favorite')
  const app = content(page)
  await app
    .getByRole('button', { name: /^Supprimer/ })
    .first()
    .press('Enter')
  await expect(app.getByText('Voulez-vous vraiment supprimer')).toBeFocused()
})

test('a deletion is told, though its screen leaves at once', async ({ page, platform }) => {
  await signIn(page, platform, { kind: 'dentiste' })
  await open(page, 'HomeAplication_p4-DerirIriverivArticle_myarticle_n')
  const app = content(page)
  await app.getByRole('button', { name: /DH/ }).first().click()
  await app.getByRole('button', { name: 'Supprimer cette annonce' }).click()
  const told = page.getByText('Terminé')
  await expect(told).toBeVisible()
  await expect(told, 'nobody comes across it later').toBeHidden()
})

for (const [language, text, lang] of [
  ['fr', 'كرسي أسنان', 'ar'],
  ['ar', 'Four à céramique', 'fr'],
] as const)
  test(`on a screen in "${language}", other texts are in "${lang}"`, async ({ page, platform }) => {
    await signIn(page, platform, { kind: 'dentiste', language })
    await open(page, 'HomeAplication_p4')
    await expect(content(page).getByText(text)).toHaveAttribute('lang', lang)
  })
