import { notAllowedCode } from '../src/core/wire/responseCodes'
import { content, expect, open, signIn, test } from './app'
import { createResponse } from './servers'

const staffWithoutRights = { kind: 'dentiste', permissions: 'n@n,n,n,n@n@n@n@n@n@n@n', language: 'en' } as const

test('hides the order buttons from staff without access to the store', async ({ page, platform }) => {
  await signIn(page, platform, { ...staffWithoutRights, session: { PAGE_TempValue: 'NOTIFICATION<@@>101' } })
  await open(page, 'HomeAplication_p2_produit')
  const app = content(page)
  await expect(app.getByRole('heading', { level: 2 })).toBeVisible()
  await expect(app.getByText('Stocker').or(app.getByText('Stock'))).toBeVisible()
  await expect(app.getByRole('button', { name: /Cart|order|request/i })).toHaveCount(0)
})

test('shows staff all products of their shop, but lets them delete only their own', async ({ page, platform }) => {
  const { products } = platform.world.suppliers
  const [colleagues, own] = products.filter(({ account, state }) => account === '5' && state === 'y')
  Object.assign(colleagues!, { user: '204' })
  const session = { PAGE_TempValue: `VENDEUR<@@>${colleagues!.id}` }
  await signIn(page, platform, { kind: 'fournisseur', permissions: 'vide', language: 'en', session })
  await open(page, 'HomeAplication_fournisseur_p1-myarticle_y')
  const app = content(page)
  await expect(app.getByText(colleagues!.title)).toBeVisible()
  await app.getByText(own!.title).click()
  await expect(app.getByRole('button', { name: 'Delete' })).toBeVisible()
  await open(page, 'HomeAplication_fournisseur_p1-myarticle_y')
  await app.getByText(colleagues!.title).click()
  await expect(app.getByRole('heading', { name: colleagues!.title })).toBeVisible()
  await expect(app.getByRole('button', { name: 'Delete' })).toHaveCount(0)
})

test('doesn’t sign staff out if they open an ad that they have no right to see', async ({ page, platform }) => {
  await signIn(page, platform, { ...staffWithoutRights, session: { PAGE_TempValue: 'NOTIFICATION<@@>501' } })
  await open(page, 'HomeAplication_p4-DerirIriverivArticle_afiche')
  await expect(content(page).getByText('You do not have all the permissions.')).toBeVisible()
  expect(platform.log).not.toContain('CompteUser_Login')
})

test('tells the user that access was refused', async ({ page, platform }) => {
  const { world, state } = platform
  await signIn(page, platform, { kind: 'dentiste', language: 'en' })
  const refusal = createResponse(platform, `on<@>${notAllowedCode}`, world.users[0]?.sessions[0]?.token)
  state.trouble = verb => (verb.endsWith('DERIRIRIVERIV_list') ? refusal : undefined)
  await open(page, 'HomeAplication_p4')
  await expect(content(page).getByText('You do not have all the permissions.')).toBeVisible()
})

test('tells the user that a change was refused', async ({ page, platform }) => {
  const { world } = platform
  await signIn(page, platform, { kind: 'laboratoire_dentaire', language: 'en' })
  await open(page, 'HomeAplication_laboratoire_dentaire_p1')
  const app = content(page)
  const category = app.getByRole('switch').first()
  await expect(category).toBeChecked()
  // An administrator has just taken away the user's rights, and the phone doesn't know yet.
  Object.assign(world.links.find(({ id }) => id === '404')!, { permissions: 'y,y-0-0' })
  await category.click()
  await expect(app.getByText('You do not have all the permissions.')).toBeVisible()
  expect(world.catalogues.classes[0]?.shown).toBe(true)
})
