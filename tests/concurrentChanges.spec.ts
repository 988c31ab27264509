// Several users can edit the same account at once. Saving a form keeps the changes that a colleague has saved meanwhile.
import type { Frame } from '@playwright/test'
import type { World } from '../server/world'
import { encodeHeldRights, readHeldRights } from '../src/core/wire/heldRights'
import { laboratoryLayout } from '../src/core/wire/rightsLayouts'
import type { ScreenName } from '../src/core/wire/screenNames'
import { expect, test } from './app'
import { visit } from './visits'

interface SharedForm {
  screen: ScreenName
  prepare?: (world: World) => unknown
  /** What the user changes in the form. */
  edit: (app: Frame) => Promise<unknown>
  /** What a colleague saves before the user saves the form. */
  colleagueSaves: (world: World) => unknown
  /** Returns what the servers have stored in the end. It must match `expected`. */
  stored: (world: World) => unknown
  expected: unknown[] | Record<string, unknown>
}

const rights = (...held: string[]) => encodeHeldRights(laboratoryLayout, new Set(held))
const colleague = ({ links }: World) => links.find(({ id }) => id === '303')!
const practice = ({ accounts }: World) => accounts.find(({ id }) => id === '1')!
const product = ({ catalogues }: World) => catalogues.products.find(({ id }) => id === '2-1')!
const week = ({ laboratories }: World) => laboratories.weeks['4']!
const practiceProfile = ({ appointments }: World) => appointments.accounts[0]!.information
const ad = ({ ads }: World) => ads.all.find(({ id }) => id === '1')!
const supplierProduct = ({ suppliers }: World) => suppliers.products.find(({ id }) => id === '2002')!

const forms: Record<string, SharedForm> = {
  'an account’s contact details': {
    screen: 'Gistion_page_G2_Info',
    edit: app => app.getByLabel('ward or district').fill('Anfa'),
    colleagueSaves: world => practice(world).phones.splice(0, 1, '0522000000'),
    stored: world => [practice(world).district, practice(world).phones[0]],
    expected: ['Anfa', '0522000000'],
  },
  'a colleague’s rights': {
    screen: 'HomeAplication_laboratoire_dentaire_p-Supervisors',
    prepare: world => Object.assign(colleague(world), { permissions: rights('spoplabo_ny', 'spopoffersoccasions_ny') }),
    edit: app => app.getByRole('switch', { name: /^job advertisements/ }).click(),
    colleagueSaves: world => Object.assign(colleague(world), { permissions: rights('spoplabo_ny') }),
    stored: world => [...readHeldRights(laboratoryLayout, colleague(world).permissions)],
    expected: ['spoplabo_ny', 'spopannoncesemploi_ny'],
  },
  'a laboratory’s product': {
    screen: 'HomeAplication_laboratoire_dentaire_p1_Menu-EditProduit',
    edit: app => app.getByLabel('Description').fill('Five days'),
    colleagueSaves: world => Object.assign(product(world), { price: '1000', discount: '70' }),
    stored: product,
    expected: { price: '1000', discount: '70', description: 'Five days' },
  },
  'a laboratory’s working hours': {
    screen: 'HomeAplication_laboratoire_dentaire_p1-WorktimeEdit',
    edit: app => app.locator('#S_min_days_2').fill('08:30'),
    colleagueSaves: world => Object.assign(week(world)[2]!, { evening: { from: '14:30', to: '17:00' } }),
    stored: world => [week(world)[1]!.morning.from, week(world)[2]!.evening.from],
    expected: ['08:30', '14:30'],
  },
  'a practice’s public profile': {
    screen: 'HomeAplication_p5-information',
    edit: async app => {
      await app.getByRole('button', { name: 'Contact information' }).click()
      await app.getByLabel('website').fill('atlas.ma')
    },
    colleagueSaves: world => Object.assign(practiceProfile(world), { phone: '0522000001' }),
    stored: practiceProfile,
    expected: { site: 'atlas.ma', phone: '0522000001' },
  },
  'a practice’s opening hours': {
    screen: 'HomeAplication_p5-information',
    edit: async app => {
      await app.getByRole('button', { name: 'Opening hours' }).click()
      await app.locator('#val_imput_Heuresouverture_1_s_min').selectOption('10:00')
    },
    colleagueSaves: world => practiceProfile(world).hours.splice(2, 1, { morning: undefined, afternoon: undefined }),
    stored: world => [practiceProfile(world).hours[1]!.morning?.from, practiceProfile(world).hours[2]!.morning],
    expected: ['10:00', undefined],
  },
  'an ad': {
    screen: 'HomeAplication_Anonnce_bonne_occasion_p1-myarticle_EditTxt',
    edit: app => app.getByLabel('Title').fill('Dental chair'),
    colleagueSaves: world => Object.assign(ad(world), { figure: '800', phone: '0662000000' }),
    stored: ad,
    expected: { title: 'Dental chair', figure: '800', phone: '0662000000' },
  },
  // Together, the new price and the colleague's discount would make the product nearly free.
  'a supplier’s price': {
    screen: 'HomeAplication_fournisseur_p1-myarticle_EditTxt',
    edit: app => app.getByLabel('Price').fill('60'),
    colleagueSaves: world => Object.assign(supplierProduct(world), { description: 'New', discount: '50' }),
    stored: supplierProduct,
    expected: { price: '60', discount: '0', description: 'New' },
  },
  'a supplier’s product': {
    screen: 'HomeAplication_fournisseur_p1-myarticle_EditTxt',
    edit: app => app.getByLabel('Title').fill('Dental lamp'),
    colleagueSaves: world => Object.assign(supplierProduct(world), { price: '800', discount: '80' }),
    stored: supplierProduct,
    expected: { title: 'Dental lamp', price: '800', discount: '80', section: '103' },
  },
}

for (const [name, form] of Object.entries(forms))
  test(`merges two users’ changes to ${name}`, async ({ page, platform }) => {
    form.prepare?.(platform.world)
    const app = (await visit(page, platform, form.screen, { language: 'en' })).at(-1) as Frame
    await form.edit(app)
    form.colleagueSaves(platform.world)
    await app.getByRole('button', { name: /^Save/ }).click()
    await expect.poll(() => form.stored(platform.world)).toMatchObject(form.expected)
  })

test('shows the values that a colleague has changed after the user has saved the same form', async ({
  page,
  platform,
}) => {
  const app = (await visit(page, platform, 'Gistion_page_G2_Info', { language: 'en' })).at(-1) as Frame
  const district = app.getByLabel('ward or district')
  const before = await district.inputValue()
  await district.fill('Anfa')
  Object.assign(practice(platform.world), { phones: ['0522000000'], position: '34.0209,-6.8416' })
  await app.getByRole('button', { name: /^Save/ }).click()
  await expect(app.getByLabel('telephone number 1')).toHaveValue('0522000000')
  await district.fill(before)
  await app.getByRole('button', { name: /^Edit/ }).click()
  const stored = () => [practice(platform.world).district, practice(platform.world).phones[0]]
  await expect.poll(stored).toEqual([before, '0522000000'])
  await app.getByRole('button', { name: 'Map' }).click()
  await expect(app.frameLocator('#MAPSFrame').getByText('34.0209')).toBeVisible()
})

test('doesn’t save changes to an ad that a colleague has sent for review', async ({ page, platform }) => {
  const screen = 'HomeAplication_Anonnce_bonne_occasion_p1-myarticle_EditTxt'
  const app = (await visit(page, platform, screen, { language: 'en' })).at(-1) as Frame
  await app.getByLabel('Title').fill('Dental chair')
  ad(platform.world).state = 'n'
  await app.getByRole('button', { name: /^Save/ }).click()
  await expect(app.getByRole('img', { name: 'Refused' })).toBeVisible()
  expect(ad(platform.world).title).not.toBe('Dental chair')
})
