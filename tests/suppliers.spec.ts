// Suppliers manage their shops, and practices browse them.
import { terminalCommands } from '../server/terminal'
import { supplierProductRequests } from '../src/core/wire/suppliers'
import { content, expect, expectScreen, open, pullDown, signIn, test } from './app'
import { givePhoto, recordOpenedLinks } from './phone'
import { countRequests, holdRequests } from './servers'

const kind = 'fournisseur'
const home = 'HomeAplication_fournisseur_p1'

test('lets a supplier submit a new product in a new section for review', async ({ page, platform }) => {
  await signIn(page, platform, { kind, language: 'en' })
  await open(page, home)
  const app = content(page)
  await app.getByRole('button', { name: '0522000001' }).click()
  await expectScreen(page, 'Gistion_page_G2_Info')
  await open(page, home)
  await app.getByRole('button', { name: 'Products' }).click()
  const openSections = app.getByRole('button', { name: 'Sections' })
  await openSections.click()
  const name = app.getByLabel('Section name')
  const add = app.getByRole('button', { name: 'Add a new section' })
  await name.fill('Ra')
  await expect(add).toBeDisabled()
  // Three characters are too few, although the button can be tapped.
  await name.fill('Rad')
  await expect(app.getByText('Click to save modifications')).toBeVisible()
  await add.click()
  await expect(add).toBeDisabled()
  // The servers refuse a name that is taken.
  await name.fill('Empreinte')
  await add.click()
  await expect(app.getByRole('img', { name: 'Refused' })).toBeVisible()
  await expect(app.getByRole('img', { name: 'Refused' })).toBeHidden()
  await name.fill('@Radio_logie')
  await add.dblclick()
  await expect(app.getByText('. Radiologie')).toBeVisible()
  expect(countRequests(platform, supplierProductRequests.addSection.name)).toBe(2)

  await app.getByRole('button', { name: 'Back' }).click()
  await expect(openSections).toBeVisible()
  await app.getByRole('button', { name: 'Products' }).last().click()
  await app.getByLabel('Product name').fill('Capteur n° 2')
  await app.getByLabel('Product section').selectOption('Radiologie')
  const about = 'Câble de trois mètres, logiciel en français. '.repeat(13).trim()
  await app.getByLabel('Description').fill(about)
  const [price, reduction] = [app.getByLabel('Price'), app.getByLabel('Reduction')]
  await price.fill('0090')
  await expect(price).toHaveValue('90')
  await reduction.fill('90')
  await expect(reduction).toHaveValue('0')
  await price.fill('9000000')
  await expect(price).toHaveValue('900000')
  await price.fill('900')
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

test('lets a practice browse a shop and ask about its products', async ({ page, platform }) => {
  const opened = await recordOpenedLinks(page)
  const supplier = platform.world.accounts.find(({ name }) => name === 'Dental Fournitures')!
  supplier.phones = ['0522000001', '0661000002']
  await signIn(page, platform, { kind: 'dentiste', language: 'en' })
  await open(page, 'HomeAplication_p8')
  const app = content(page)
  await app.getByRole('button', { name: 'Dental Fournitures' }).click()
  await app.getByLabel('Sections', { exact: true }).selectOption('Empreinte')
  const shelf = app.locator('#VENDEUR_list_div')
  await expect(shelf.getByRole('button')).toHaveCount(5)
  const product = shelf.getByRole('button', { name: 'Porte-empreintes perforés' })
  // With a slow connection, the user can leave a product before it has loaded.
  const releaseRequests = await holdRequests(page)
  await product.click()
  await expect(product).toBeHidden()
  await page.keyboard.press('Escape')
  await expect(product).toBeVisible()
  releaseRequests()
  await product.click()
  await expect(app.getByRole('heading', { name: 'N° : ' })).toBeVisible()
  await expect(product).toBeHidden()
  await app.getByRole('button', { name: 'WhatsApp' }).click()
  await expect.poll(() => opened.map(decodeURIComponent).join()).toContain('*Porte-empreintes perforés - ')
  expect(opened.join()).toContain('wa.me/+212661000002')

  // The back key closes the product. Pulling down reloads the list.
  const listRequests = () => countRequests(platform, 'VENDEUR_boutique_listarticle')
  const before = listRequests()
  await page.keyboard.press('Escape')
  await expect(product).toBeVisible()
  expect(listRequests()).toBe(before)
  await pullDown(app)
  await expect.poll(listRequests).toBe(before + 1)

  await app.getByRole('radio', { name: 'Offers' }).check()
  await expect(app.getByRole('heading', { name: 'Offers and discounts' })).toBeVisible()
  await expect(app.locator('s').first()).toBeVisible()
  await app.getByRole('radio', { name: 'View by sections' }).check()
  await expect(app.getByLabel('Sections', { exact: true }).locator(':checked')).toHaveText('Empreinte')

  // While the user is in the shop, a product is taken off sale, and then the whole shop closes.
  platform.world.suppliers.products.find(({ title }) => title.startsWith('Alginate chromatique'))!.state = 'e'
  await shelf.getByRole('button', { name: 'Alginate chromatique' }).click()
  await expect(product).toBeVisible()
  terminalCommands.run(platform, 'shop', ['dental', 'fournitures'])
  await product.click()
  await expectScreen(page, 'HomeAplication_p8')
  await expect(app.getByRole('button', { name: 'Dental Fournitures' })).toBeHidden()
})

test('restores an unfinished section name after a reload, until the supplier closes the list of sections', async ({
  page,
  platform,
}) => {
  await signIn(page, platform, { kind, language: 'en' })
  await open(page, `${home}-myarticle_yne`)
  const app = content(page)
  const name = app.getByLabel('Section name')
  const openSections = app.getByRole('button', { name: 'Sections' })
  await openSections.click()
  await name.fill('Radio')
  await page.reload()
  await openSections.click()
  await expect(name).toHaveValue('Radio')
  await app.getByRole('button', { name: 'Back' }).click()
  await openSections.click()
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
