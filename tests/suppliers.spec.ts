// Suppliers manage their shops, and practices browse them.
import type { Route } from '@playwright/test'
import { terminalCommands } from '../server/terminal'
import { everywhere } from '../src/core/wire/ads'
import { successCode } from '../src/core/wire/responseCodes'
import { supplierProductRequests } from '../src/core/wire/suppliers'
import { content, expect, expectScreen, open, pullDown, signIn, test } from './app'
import { givePhoto, recordOpenedLinks } from './phone'
import { countRequests, createResponse } from './servers'

const kind = 'fournisseur'
const home = 'HomeAplication_fournisseur_p1'

test('lets a supplier submit a new product in a new section for review', async ({ page, platform }) => {
  const { state, world } = platform
  await signIn(page, platform, { kind, language: 'en' })
  await open(page, home)
  const app = content(page)
  await app.getByRole('button', { name: '0522000001' }).click()
  await expectScreen(page, 'Gistion_page_G2_Info')
  await page.keyboard.press('Escape')
  await app.getByRole('button', { name: 'Products' }).click()
  // Going back from a product leads to the list of products, and from there to the supplier's home.
  await app.locator('#VENDEUR_list_div button').first().click()
  await expectScreen(page, `${home}-myarticle_afiche`)
  await page.keyboard.press('Escape')
  await expectScreen(page, `${home}-myarticle_yne`)
  await page.keyboard.press('Escape')
  await expect(app.getByText('0522000001')).toBeVisible()
  await app.getByRole('button', { name: 'Products' }).click()
  await expectScreen(page, `${home}-myarticle_yne`)

  await app.getByRole('button', { name: 'Sections' }).click()
  const name = app.getByLabel('Section name')
  const add = app.getByRole('button', { name: 'Add a new section' })
  await name.fill('    ')
  await expect(add).toBeDisabled()
  await name.fill('Rad')
  await expect(app.getByText('Click to save modifications')).toBeVisible()
  await add.click()
  await expect(add).toBeDisabled()
  await expect(app.getByText('Type at least four characters.')).toBeVisible()
  await name.fill('Empreinte ')
  await add.click()
  await expect(app.getByText('This section already exists.')).toBeVisible()
  // A colleague has added this section meanwhile.
  for (const shop of Object.values(world.suppliers.shops)) shop.sections.push({ id: '99', name: 'Imagerie' })
  await name.fill('Imagerie')
  await add.click()
  await expect(app.getByText('This section already exists.')).toBeVisible()
  await expect(app.getByText('. Imagerie')).toBeVisible()
  // The servers refuse the next section.
  const addSection = supplierProductRequests.addSection.name
  const refusal = createResponse(platform, `on<@>${successCode}<@>off`)
  state.trouble = verb => (verb === addSection ? refusal : undefined)
  await name.fill('Divers')
  await add.click()
  const mark = app.getByRole('img', { name: 'Refused' })
  await expect(mark).toBeVisible()
  await expect(app.getByText('This section already exists.')).toBeHidden()
  await expect(mark).toBeHidden()
  state.trouble = undefined
  await name.fill('@Radio_logie')
  await add.dblclick()
  await expect(app.getByText('. Radiologie')).toBeVisible()
  expect(countRequests(platform, addSection)).toBe(4)

  await app.getByRole('button', { name: 'Back' }).click()
  const addProduct = app.getByRole('button', { name: 'Products' }).last()
  await addProduct.click()
  await expectScreen(page, `${home}-add`)
  await app.getByRole('button', { name: 'Back' }).click()
  await expectScreen(page, `${home}-myarticle_yne`)
  await addProduct.click()
  await app.getByLabel('Product name').fill('Capteur n° 2')
  await app.getByLabel('Product section').selectOption('Radiologie')
  const about = 'Câble de trois mètres, logiciel en français. '.repeat(13).trim()
  await app.getByLabel('Description').fill(about)
  const [price, reduction] = [app.getByLabel('Price'), app.getByLabel('Reduction')]
  await price.fill('0090')
  await reduction.fill('150')
  await expect(reduction).toHaveValue('')
  await expect(reduction).toHaveAccessibleDescription('Must be below the price.')
  await price.fill('0900')
  await expect(reduction).toHaveAccessibleDescription('')
  await reduction.fill('150')
  await expect(app.getByText('750 DH')).toBeVisible()
  await app.getByRole('button', { name: 'Next' }).click()

  // Besides its first photo, a product can have four more.
  await expectScreen(page, `${home}-addFoto`)
  await expect(app.getByRole('button', { name: 'additional photos' })).toHaveCount(4)
  await app.getByRole('button', { name: 'image by default' }).click()
  await app.getByRole('button', { name: 'Choose a photo' }).click()
  await givePhoto(page, page.getByRole('button', { name: 'Choose a photo' }))
  await expectScreen(page, `${home}-addFoto`)
  await expect(app.locator('#div_Foto_1 img')).toHaveAttribute('src', /RESIZE/)
  await app.getByRole('button', { name: 'Save' }).click()
  await expectScreen(page, `${home}-myarticle_n`)
  await app.getByRole('button', { name: 'Capteur n° 2' }).click()
  await expect(app.getByText('Radiologie')).toBeVisible()
  await expect(app.getByText(about)).toBeVisible()
  await expect(app.getByRole('button', { name: 'Publish this' })).toBeHidden()
  await expect(app.getByRole('button', { name: 'Delete product' })).toBeVisible()
})

test('restores the scroll position in a shop when the user returns from a product', async ({ page, platform }) => {
  const opened = await recordOpenedLinks(page)
  const supplier = platform.world.accounts.find(({ name }) => name === 'Dental Fournitures')!
  supplier.phones = ['0522000001', '0661000002']
  await signIn(page, platform, { kind: 'dentiste', language: 'en' })
  await open(page, 'HomeAplication_p8')
  const app = content(page)
  await app.getByRole('button', { name: 'Dental Fournitures' }).click()
  await app.getByLabel('Sections', { exact: true }).selectOption('Empreinte')
  // On a small phone, the product is further down the list.
  await page.setViewportSize({ width: 320, height: 480 })
  const shelf = app.locator('#VENDEUR_list_div')
  await expect(shelf.getByRole('button')).toHaveCount(5)
  const product = shelf.getByRole('button', { name: 'Porte-empreintes perforés' })
  await product.click()
  await expect(app.getByRole('heading', { name: 'N° : ' })).toBeVisible()
  await expect(product).toBeHidden()
  await app.getByRole('button', { name: 'WhatsApp' }).click()
  await expect.poll(() => opened.map(decodeURIComponent).join()).toContain('*Porte-empreintes perforés - ')
  expect(opened.join()).toContain('wa.me/+212661000002')

  // Pulling down reloads the list of products. While a photo is enlarged, it only moves the photo.
  const listRequests = () => countRequests(platform, 'VENDEUR_boutique_listarticle')
  const before = listRequests()
  await app.getByRole('button', { name: 'Enlarge' }).first().click()
  await pullDown(app)
  await app.getByRole('dialog').getByRole('button', { name: 'Close' }).click()
  await page.keyboard.press('Escape')
  await expect(product).toBeInViewport()
  expect(listRequests()).toBe(before)
  await pullDown(app)
  await expect.poll(listRequests).toBe(before + 1)

  // This time the product doesn't load, and the user goes back without waiting for it.
  let attempts = 0
  const lastAttempt = new Promise<Route>(resolve => {
    void page.route('**/Apps.php?*', route => {
      attempts++
      return attempts < 5 ? route.abort() : resolve(route)
    })
  })
  await product.click()
  const request = await lastAttempt
  await app.getByRole('button', { name: 'Back' }).first().click()
  await expect(product).toBeInViewport()
  await request.abort()
  await page.unroute('**/Apps.php?*')
  await product.click()
  await expect(app.getByRole('heading', { name: 'N° : ' })).toBeVisible()
  await page.keyboard.press('Escape')
  expect(platform.log.filter(verb => verb.includes('checkConnection'))).toEqual([])

  await app.getByRole('radio', { name: 'Offers' }).check()
  await expect(app.getByRole('heading', { name: 'Offers and discounts' })).toBeVisible()
  await expect(app.locator('s').first()).toBeVisible()
  await app.getByRole('radio', { name: 'View by sections' }).check()
  await expect(app.getByLabel('Sections', { exact: true }).locator(':checked')).toHaveText('Empreinte')

  // While the user is in the shop, a product is taken off sale, and then the whole shop closes.
  const gone = shelf.getByRole('button', { name: 'Alginate chromatique' })
  platform.world.suppliers.products.find(({ title }) => title.startsWith('Alginate chromatique'))!.state = 'e'
  await gone.click()
  const isGone = app.getByText('no longer available')
  await expect(isGone).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(gone).toHaveCount(0)
  await expect(product).toBeInViewport()
  terminalCommands.run(platform, 'shop', ['dental', 'fournitures'])
  await product.click()
  await expectScreen(page, 'HomeAplication_p8')
  await expect(isGone).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(app.getByRole('button', { name: 'Dental Fournitures' })).toBeHidden()
  await page.keyboard.press('Escape')
  await expectScreen(page, 'HomeAplication_plus')
})

test('selects the general section of a shop if the last selected section no longer exists', async ({
  page,
  platform,
}) => {
  await signIn(page, platform, { kind, session: { AutoLoding_difoClassProduits: '77<_>Gone' } })
  await open(page, `${home}-myarticle_yne`)
  const app = content(page)
  await expect(app.locator('#VENDEUR_list_div button').first()).toBeVisible()
  await expect(app.getByLabel('Sections', { exact: true }).locator(':checked')).toHaveText('Section générale')
})

test('shows all products of a shop to a customer who had selected a section that no longer exists', async ({
  page,
  platform,
}) => {
  const { id } = platform.world.accounts.find(({ name }) => name === 'Dental Fournitures')!
  const shop = ['VENDEUR', id, 'Dental Fournitures', everywhere, '5', 'vide', 'vide', 'Home', '77', 'vide'].join('<@@>')
  const session = { 'PageTemp_HomeAplication_p8-fournisseur_Boutique': shop }
  await signIn(page, platform, { kind: 'dentiste', session })
  await open(page, 'HomeAplication_p8-fournisseur_Boutique')
  const app = content(page)
  await expect(app.locator('#VENDEUR_list_div button').first()).toBeVisible()
  await expect(app.getByLabel('Sections', { exact: true }).locator(':checked')).toHaveText('Section générale')
})

test('shows the products again after the supplier has closed the list of sections with an unfinished name', async ({
  page,
  platform,
}) => {
  await signIn(page, platform, { kind, language: 'en' })
  await open(page, `${home}-myarticle_yne`)
  const app = content(page)
  const name = app.getByLabel('Section name')
  await app.getByRole('button', { name: 'Sections' }).click()
  await name.fill('Radio')
  await app.getByRole('button', { name: 'Back' }).click()
  await app.getByRole('button', { name: 'Sections' }).click()
  // The list is open again, so a reload restores the name.
  await page.reload()
  await expect(name).toHaveValue('Radio')
  await app.getByRole('button', { name: 'Back' }).click()
  await app.getByLabel('Sections', { exact: true }).selectOption('Empreinte')
  await expect(app.locator('#VENDEUR_list_div button')).toHaveCount(5)
  await app.getByRole('button', { name: 'Porte-empreintes perforés' }).click()
  await expectScreen(page, `${home}-myarticle_afiche`)
  await page.keyboard.press('Escape')
  await expectScreen(page, `${home}-myarticle_yne`)
  await app.getByRole('button', { name: 'Sections' }).click()
  await expect(name).toHaveValue('')
})

test('tells the supplier of a closed shop that they can’t add products', async ({ page, platform }) => {
  const opened = await recordOpenedLinks(page)
  terminalCommands.run(platform, 'shop', ['dental', 'fournitures'])
  await signIn(page, platform, { kind, language: 'en', session: { PAGE_TempValue: 'VENDEUR<@@>new' } })
  await open(page, `${home}-add`)
  const app = content(page)
  await expect(app.getByText('You cannot add')).toBeVisible()
  await expect(app.getByRole('button', { name: 'Next' })).toBeHidden()
  await app.getByRole('button', { name: 'Customer service' }).click()
  await expect.poll(() => opened.join()).toContain('661000012')
})

test('loads no products while the supplier service is suspended', async ({ page, platform }) => {
  await signIn(page, platform, { kind, language: 'en', more: { VENDEUR_MENU: 'n' } })
  await open(page, `${home}-myarticle_offre`)
  await expect(content(page).getByText('This service is currently suspended.')).toBeVisible()
  expect(platform.log).not.toContain(supplierProductRequests.listOffers.name)
})

test('says in the user’s language that a shop is in all cities', async ({ page, platform }) => {
  platform.world.accounts.find(({ name }) => name === 'Dental Fournitures')!.city = everywhere
  await signIn(page, platform, { kind: 'dentiste', language: 'en' })
  await open(page, 'HomeAplication_p8')
  const app = content(page)
  await app.getByRole('button', { name: 'Dental Fournitures all cities' }).click()
  await expectScreen(page, 'HomeAplication_p8-fournisseur_Boutique')
  await expect(app.getByText('all cities')).toBeVisible()
})

test('hides the prices of a shop’s products from guests', async ({ page, platform }) => {
  const opened = await recordOpenedLinks(page)
  await signIn(page, platform, { guest: true, language: 'en' })
  await open(page, 'HomeAplication_p8')
  const app = content(page)
  await app.getByRole('button', { name: 'Dental Fournitures' }).click()
  await expect(app.getByText('** DH').first()).toBeVisible()
  await expect(app.getByText(/\d DH/)).toHaveCount(0)
  await app.locator('#VENDEUR_list_div button').first().click()
  await expect(app.locator('dl').getByRole('img', { name: 'Hidden' })).toHaveText(['** DH', '** DH'])
  await app.getByRole('button', { name: 'WhatsApp' }).click()
  await expect.poll(() => opened.map(decodeURIComponent).join()).toContain(' - ** DH*')
})
