// Stories that lead through several areas of the app, often with two users on their own phones.
import type { Page } from '@playwright/test'
import { terminalCommands } from '../server/terminal'
import { content, expect, expectScreen, open, restart, signIn, test } from './app'
import { fakeCameraOptions, showToCamera } from './camera'
import { givePhoto, recordOpenedLinks } from './phone'

test.use(fakeCameraOptions)

const tap = (page: Page, name: string | RegExp) => content(page).getByRole('button', { name }).first().click()

test('shows a laboratory’s job ad to dentists after its review', async ({ page, otherPhone, platform }) => {
  await signIn(page, platform, { language: 'en' })
  await open(page, 'HomeAplication')
  await tap(page, 'job advertisements')
  await tap(page, 'Create an ad')
  const form = content(page)
  await form.getByLabel('title').selectOption('Job')
  await form.getByLabel('description').fill('Ceramist wanted, five days a week')
  await form.getByRole('switch', { name: 'phone' }).check()
  await form.getByRole('textbox', { name: 'phone' }).fill('0522 00 00 01')
  await tap(page, 'Next')
  await tap(page, 'Save')
  await expect(content(page).getByText('Ceramist wanted')).toBeVisible()

  // The ad isn't visible to others before its review.
  const opened = await recordOpenedLinks(otherPhone)
  await signIn(otherPhone, platform, { user: '202', kind: 'chirurgien_dentiste', language: 'en' })
  await open(otherPhone, 'HomeAplication')
  await tap(otherPhone, 'job advertisements')
  const ad = content(otherPhone).getByText('Ceramist wanted')
  await expect(content(otherPhone).locator('.item_tap').first()).toBeVisible()
  await expect(ad).toHaveCount(0)

  terminalCommands.run(platform, 'publish', [])
  await otherPhone.frameLocator('#idHomeconfig').getByRole('button', { name: 'Home' }).click()
  await expectScreen(otherPhone, 'HomeAplication_plus')
  await tap(otherPhone, 'job advertisements')
  await ad.click()
  await tap(otherPhone, 'Call')
  await expect.poll(() => opened).toEqual(['tel:0522000001'])
  await tap(otherPhone, 'Report')
  await content(otherPhone).getByLabel('Report').selectOption('1')
  await tap(otherPhone, 'Send')
  await expect(content(otherPhone).getByText('sent successfully')).toBeVisible()
  expect(platform.messages.at(-1)).toContain('“Job”')
})

test('lets a dentist ask about a supplier’s new product on WhatsApp', async ({ page, otherPhone, platform }) => {
  await signIn(page, platform, { kind: 'fournisseur', language: 'en' })
  await open(page, 'HomeAplication')
  await tap(page, 'Products')
  await tap(page, 'Sections')
  await content(page).getByLabel('Section name').fill('Lasers')
  await tap(page, 'Add a new section')
  await expect(content(page).getByText('Lasers')).toBeVisible()
  await tap(page, 'Back')
  await expect(content(page).getByRole('button', { name: 'Sections' })).toBeVisible()
  await content(page).getByRole('button', { name: 'Products' }).last().click()
  await content(page).getByLabel('Product name').fill('Diode laser')
  await content(page).getByLabel('Product section').selectOption('Lasers')
  await content(page).getByLabel('Price').fill('9000')
  await tap(page, 'Next')
  await tap(page, 'Save')
  await expect(content(page).getByRole('button', { name: 'Diode laser' })).toBeVisible()
  terminalCommands.run(platform, 'publish', [])

  const opened = await recordOpenedLinks(otherPhone)
  await signIn(otherPhone, platform, { user: '202', kind: 'chirurgien_dentiste', language: 'en' })
  await open(otherPhone, 'HomeAplication')
  await tap(otherPhone, 'VENDORS')
  await tap(otherPhone, 'Dental Fournitures')
  await tap(otherPhone, 'Diode laser')
  await tap(otherPhone, 'Send a request via WhatsApp')
  await expect.poll(() => opened.map(decodeURIComponent).join()).toContain('Diode laser')
})

test('lets a practice order a product and confirm its delivery with the courier’s code', async ({ page, platform }) => {
  await signIn(page, platform, { kind: 'dentiste', language: 'en' })
  await open(page, 'HomeAplication')
  await tap(page, 'Store')
  await tap(page, 'Hygiene and protection')
  await tap(page, 'Surgical masks')
  for (const step of ['Send the request', 'pay cash', 'Confirmation']) await tap(page, step)
  const order = content(page).locator('.order', { hasText: 'Surgical masks' }).first()
  await expect(order).toContainText('Placed')

  const { id } = platform.world.store.orders.at(-1)!
  // Each command moves the order to its next state, until the courier is on the way.
  while (!terminalCommands.run(platform, 'order', [id]).includes('courier'));
  showToCamera(id)
  await page.frameLocator('#idHomeconfig').getByRole('button', { name: 'Home' }).click()
  await expectScreen(page, 'HomeAplication_plus')
  for (const step of ['Store', 'List of requests sent', 'Confirm the delivery']) await tap(page, step)
  await expect(order).toContainText('Delivered')
})

test('keeps the user’s language, theme and profile picture after a restart', async ({ page, platform }) => {
  await signIn(page, platform, { kind: 'dentiste', language: 'en' })
  await open(page, 'Gistion')
  const app = content(page)
  await tap(page, 'Personal information')
  await expect(app.getByLabel('ward or district')).toBeVisible()
  await tap(page, 'profile picture')
  await tap(page, 'Edit')
  await givePhoto(page, page.getByRole('button', { name: 'Take a photo' }))
  await expect(app.getByLabel('ward or district')).toBeVisible()
  await open(page, 'Gistion_page_G3')
  await app.getByLabel('Language').selectOption('العربية')
  await app.getByRole('switch', { name: 'الوضع الليلي' }).click()
  await expect(app.locator('[data-theme=black]')).toBeVisible()

  await restart(page)
  await tap(page, 'المتجر')
  await expect(app.locator('[data-theme=black]')).toBeVisible()
  await page.frameLocator('#idHomeconfig').getByRole('button', { name: 'الإعدادات' }).click()
  await expect(app.locator(`img[src="${platform.world.users[0]!.avatar}"]`)).toBeVisible()
})

test('shows users who share a phone only their own cart and orders', async ({ page, platform }) => {
  platform.world.users.find(({ id }) => id === '202')!.devices = ['*']
  await signIn(page, platform, { kind: 'dentiste', language: 'en' })
  await open(page, 'HomeAplication')
  for (const step of ['Store', 'Hygiene and protection', 'Surgical masks', 'Add to cart']) await tap(page, step)
  await expect(content(page).getByRole('button', { name: 'Waiting cart 1' })).toBeVisible()
  await open(page, 'Gistion')
  await tap(page, 'Logout')

  await page.getByRole('button', { name: 'Nadia Berrada' }).click()
  await tap(page, 'Store')
  await tap(page, 'Waiting cart')
  await expect(content(page).getByText('The cart is empty')).toBeVisible()
  await tap(page, 'List of requests sent')
  await expect(content(page).getByText('N° : ')).toHaveCount(0)
  await open(page, 'Gistion')
  await tap(page, 'Logout')

  await page.getByRole('button', { name: 'Salma Benali' }).click()
  await expect(content(page).getByRole('button', { name: 'Store' })).toBeVisible()
  await restart(page)
  await expect(content(page).getByRole('button', { name: 'Store' })).toBeVisible()
})
