// Laboratories as practices see them, and the laboratories' own gallery and working hours.
import { dayOff } from '../src/core/wire/laboratories'
import { content, expect, loseNetwork, open, signIn, test } from './app'
import { givePhoto, recordOpenedLinks } from './phone'
import { failRequests } from './servers'

test('lets a practice find a laboratory and request a price', async ({ page, platform }) => {
  const opened = await recordOpenedLinks(page)
  for (const product of platform.world.catalogues.products) product.description = 'Sur mesure\nCinq jours'
  // The laboratory can be called even without a position.
  platform.world.accounts.find(({ id }) => id === '233')!.position = ''
  platform.world.accounts.find(({ id }) => id === '201')!.name = 'Laboratoire Atlas @Casa'
  await signIn(page, platform, { kind: 'chirurgien_dentiste', language: 'en' })
  await open(page, 'HomeAplication_p1')
  const screen = content(page)
  await expect(screen.getByText('No products found')).toBeVisible()
  await screen.getByRole('button', { name: 'Laboratoire Atlas' }).click()
  await expect(screen.getByText('Youssef Alami')).toBeVisible()
  await expect(screen.getByLabel('Laboratories')).toContainText('Laboratoire Atlas @Casa')
  await expect(screen.locator('.row', { hasText: 'Facette' })).toContainText('950 DH')
  await expect(screen.locator('.row', { hasText: 'Facette' })).toContainText('850 DH')
  await expect(screen.locator('.row', { hasText: 'Facette' }).locator('br')).toHaveCount(1)

  await screen.getByLabel('Laboratories').selectOption('Céramique Anfa')
  await expect(screen.getByText('Sofia Marrakchi')).toBeVisible()
  await screen.locator('.row', { hasText: 'Onlay' }).getByRole('button', { name: 'Request a price' }).click()
  await expect.poll(() => opened.length).toBe(1)
  await screen.getByRole('button', { name: 'Telephone' }).click()
  await expect.poll(() => opened[1]).toBe('tel:0661200233')
  expect(opened[0]).toContain('tel:')

  // If the laboratory has a second number, the request is sent there by WhatsApp.
  platform.world.accounts.find(({ id }) => id === '233')!.phones.push('0611223344')
  await page.reload()
  await screen.locator('.row', { hasText: 'Onlay' }).getByRole('button', { name: 'Request a price' }).click()
  await expect.poll(() => opened[2]).toContain('https://wa.me/+212611223344')
  expect(new URL(opened[2] ?? '').searchParams.get('text')).toContain('\nCERAMO-CERAMIQUE:Onlay')

  // Prices on request stay hidden without a network.
  await loseNetwork(page)
  await expect(page.locator('.row', { hasText: 'Onlay' })).toContainText('****')
})

test('begins with the catalogue of the city’s default laboratory, unless the city has none', async ({
  page,
  platform,
}) => {
  const openLaboratories = async (defaultLaboratory: string) => {
    const more = { HOSTLAB_MENU: defaultLaboratory }
    await signIn(page, platform, { kind: 'chirurgien_dentiste', language: 'en', more })
    await open(page, 'HomeAplication_p1')
  }
  // Any word except "n" stands for a default laboratory.
  await openLaboratories('x')
  await expect(content(page).getByLabel('Laboratories')).toContainText('Laboratoire du Centre')
  await openLaboratories('n')
  await expect(content(page).getByRole('button', { name: 'Laboratoire Atlas' })).toBeVisible()
})

test('the map button opens only the map, even if a laboratory’s location contains a malicious web address', async ({
  page,
  platform,
}) => {
  const opened = await recordOpenedLinks(page)
  const laboratory = platform.world.accounts.find(({ id }) => id === '201')!
  laboratory.position = '../../url?q=https://other.example/'
  await signIn(page, platform, {
    kind: 'chirurgien_dentiste',
    language: 'en',
    session: { PAGE_AUTOLODING: `201@${laboratory.name}` },
  })
  await open(page, 'HomeAplication_p1')
  await content(page).getByRole('button', { name: 'Map' }).click()
  await expect.poll(() => opened.map(address => new URL(address).pathname)).toEqual([expect.stringMatching('^/maps/')])
})

test('shows a practice a laboratory’s prices with the practice’s own discount', async ({ page, platform }) => {
  const { specialOffers } = platform.world.catalogues
  // The first offer belongs to another laboratory and must be ignored.
  specialOffers.push({ id: '2', laboratory: '206', account: '2', value: '10' })
  specialOffers.push({ id: '1', laboratory: '201', account: '2', value: '50' })
  const selectedLaboratory = { PAGE_AUTOLODING: '201@Laboratoire Atlas' }
  await signIn(page, platform, { kind: 'chirurgien_dentiste', language: 'en', session: selectedLaboratory })
  await open(page, 'HomeAplication_p1')
  await expect(content(page).locator('.row', { hasText: 'Facette' })).toContainText('475 DH')
})

test('hides laboratories’ prices and phone numbers from staff without the access right', async ({ page, platform }) => {
  const selectedLaboratory = { PAGE_AUTOLODING: '201@Laboratoire Atlas' }
  const dentistStaff = { kind: 'chirurgien_dentiste', language: 'en', session: selectedLaboratory } as const
  await signIn(page, platform, { ...dentistStaff, permissions: 'y,y-1-0-0,n,n,n,n@n' })
  await open(page, 'HomeAplication_p1')
  await expect(content(page).locator('.row', { hasText: 'Facette' })).toContainText('****')
  await expect(content(page).getByText('Youssef Alami')).toBeVisible()
  await expect(content(page).getByLabel('City')).toHaveCount(0)

  platform.log.length = 0

  await signIn(page, platform, { ...dentistStaff, permissions: 'n,n-0-0-0,n,n,n,n@n' })
  await open(page, 'HomeAplication_p1')
  await expect(content(page).getByText('You do not have all the permissions.')).toBeVisible()
  expect(platform.log.filter(verb => verb.includes('IDLABO'))).toHaveLength(0)
})

test('lets a laboratory add and delete photos in its gallery', async ({ page, platform }) => {
  await signIn(page, platform, { language: 'en' })
  await open(page, 'HomeAplication_laboratoire_dentaire_p1-GalleryEdit')
  const photos = content(page).getByRole('img', { name: /^Photo/ })
  await expect(photos).toHaveCount(10)
  await content(page).getByRole('button', { name: /1$/ }).first().click()
  await expect(photos).toHaveCount(9)
  await photos.last().scrollIntoViewIfNeeded()
  await expect(photos.nth(15)).toBeAttached()
  await photos.last().scrollIntoViewIfNeeded()
  // Deleting a photo doesn't make the next page skip one.
  await expect(photos).toHaveCount(22)
  await content(page).getByRole('button', { name: /1$/ }).first().click()
  await expect(photos).toHaveCount(21)
  await expect(content(page).locator('.gallery_photo [aria-busy]')).toHaveCount(0)

  await content(page).getByRole('button', { name: 'Choose a photo' }).click()
  await givePhoto(page, page.getByRole('button', { name: 'Choose a photo' }))
  await expect(photos.first()).toHaveAttribute('src', /\/upload\/.+_RESIZE\.jpg$/)
  const ownPhotos = () => platform.world.laboratories.photos.filter(({ laboratory }) => laboratory === '4')
  expect(ownPhotos()).toHaveLength(22)

  // Without a response, the app doesn't add the photo again, but asks the laboratory to check.
  void failRequests(platform, 'gallery_add', 'lost')
  await content(page).getByRole('button', { name: 'Choose a photo' }).click()
  await givePhoto(page, page.getByRole('button', { name: 'Choose a photo' }))
  await expect(content(page).getByText('Something you did may not have gone through.')).toBeVisible()
  expect(ownPhotos()).toHaveLength(23)
})

test('shows a laboratory’s saved working hours to practices', async ({ page, platform }) => {
  delete platform.world.laboratories.weeks['4']
  await signIn(page, platform, { language: 'en' })
  await open(page, 'HomeAplication_laboratoire_dentaire_p1-WorktimeEdit')
  const screen = content(page)
  // The platform creates the missing week, and the app requests it again.
  await screen.getByLabel('Monday, the morning, from').fill('08:15')
  await screen.getByLabel('Monday, the morning, to').fill('12:45')
  await screen.getByRole('button', { name: 'Save' }).click()
  const monday = { ...dayOff, morning: { from: '08:15', to: '12:45' } }
  await expect.poll(() => platform.world.laboratories.weeks['4']?.slice(0, 3)).toEqual([dayOff, monday, dayOff])

  await signIn(page, platform, { kind: 'dentiste', language: 'en', more: { ActionForCompteGeneral_id: '4' } })
  await page.clock.setFixedTime('2025-03-03T12:00')
  await open(page, 'HomeAplication_p1_worktime')
  const mondaySection = content(page).locator('section', { hasText: 'Monday' })
  await expect(mondaySection).toContainText('08:15')
  await expect(mondaySection.locator('.cader2_divtxt_time_exixt_active')).toHaveText(['08:15', '12:45'])
})
