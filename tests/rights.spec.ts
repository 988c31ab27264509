// What a person sees of a thing that they have no right to: a word about it, where they are, and their account stays open.
import { encrypted_replace_b64 } from '../src/core/wire/envelope'
import { content, expect, open, signIn, test } from './app'

const staff = { kind: 'dentiste', permissions: 'n@n,n,n,n@n@n@n@n@n@n@n', language: 'en' } as const

test('a notification shows a product to staff without the store, but no way to buy it', async ({ page, platform }) => {
  await signIn(page, platform, { ...staff, session: { PAGE_TempValue: 'NOTIFICATION<@@>101' } })
  await open(page, 'HomeAplication_p2_produit')
  const app = content(page)
  await expect(app.getByRole('heading', { level: 2 })).toBeVisible()
  await expect(app.getByText('Stocker').or(app.getByText('Stock'))).toBeVisible()
  await expect(app.getByRole('button', { name: /Cart|order|request/i })).toHaveCount(0)
})

test('staff of a shop sees all that it sells, and changes only its own', async ({ page, platform }) => {
  const { products } = platform.world.suppliers
  const [first, second] = products.filter(({ account, state }) => account === '5' && state === 'y')
  Object.assign(first!, { user: '204' })
  const session = { PAGE_TempValue: `VENDEUR<@@>${first!.id}` }
  await signIn(page, platform, { kind: 'fournisseur', permissions: 'vide', language: 'en', session })
  await open(page, 'HomeAplication_fournisseur_p1-myarticle_y')
  const app = content(page)
  await expect(app.getByText(first!.title)).toBeVisible()
  await app.getByText(second!.title).click()
  await expect(app.getByRole('button', { name: 'Delete' })).toBeVisible()
  await open(page, 'HomeAplication_fournisseur_p1-myarticle_y')
  await app.getByText(first!.title).click()
  await expect(app.getByRole('heading', { name: first!.title })).toBeVisible()
  await expect(app.getByRole('button', { name: 'Delete' })).toHaveCount(0)
})

test('whoever may not see something is told so, and stays', async ({ page, platform }) => {
  await signIn(page, platform, { ...staff, session: { PAGE_TempValue: 'NOTIFICATION<@@>501' } })
  await open(page, 'HomeAplication_p4-DerirIriverivArticle_afiche')
  await expect(content(page).getByText('You do not have all the permissions.')).toBeVisible()
  expect(platform.log).not.toContain('CompteUser_Login')
})

for (const guest of [false, true])
  test(`whom the servers no longer know ${guest ? 'as a guest has no other account' : 'may enter the account anew'}`, async ({
    page,
    platform,
  }) => {
    const { world, state, release } = platform
    await signIn(page, platform, { kind: 'dentiste', guest, language: 'en' })
    const { token = '' } =
      world.users.find(({ id }) => id === (guest ? world.startup.guest.user : '1'))?.sessions[0] ?? {}
    const reply = {
      ajx: encrypted_replace_b64(release.Divor_CodInstallID, 'on<@>1002'),
      ajxER: 'vide',
      ...platform.tokens(platform.findRequester(token)),
    }
    state.trouble = verb => (verb.endsWith('DERIRIRIVERIV_list') ? reply : undefined)
    await open(page, 'HomeAplication_p4')
    await expect(content(page).getByText('You do not have all the permissions.')).toBeVisible()
    await expect(content(page).getByRole('button', { name: 'Switch account' })).toHaveCount(guest ? 0 : 1)
  })

test('a change that was refused is undone on the screen as well', async ({ page, platform }) => {
  const { world } = platform
  await signIn(page, platform, { kind: 'laboratoire_dentaire', language: 'en' })
  await open(page, 'HomeAplication_laboratoire_dentaire_p1')
  const app = content(page)
  const group = app.getByRole('switch').first()
  await expect(group).toBeChecked()
  // The phone doesn't know yet.
  Object.assign(world.links.find(({ id }) => id === '404')!, { permissions: 'y,y-0-0' })
  await group.click()
  await app.getByRole('dialog').getByRole('button', { name: 'Close' }).click()
  await expect(group).toBeChecked()
  expect(world.menus.classes[0]?.shown).toBe(true)
})
