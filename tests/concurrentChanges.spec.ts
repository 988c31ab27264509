// Several users can edit the same account at once. Saving a form keeps the changes that a colleague has saved meanwhile.
import type { Frame } from '@playwright/test'
import type { World } from '../server/world'
import { encodeHeldRights, readHeldRights } from '../src/core/wire/heldRights'
import { laboratoryLayout } from '../src/core/wire/rightsLayouts'
import type { ScreenName } from '../src/core/wire/screenNames'
import { content, expect, test } from './app'
import { countRequests } from './servers'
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
const product = ({ menus }: World) => menus.products.find(({ id }) => id === '2-1')!
const week = ({ laboratories }: World) => laboratories.weeks['4']!
const practicePage = ({ appointments }: World) => appointments.accounts[0]!.information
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
  'personal information that is edited on two phones': {
    screen: 'Gistion_page_G1_PersonalInfo',
    edit: app => app.getByLabel('ward or district').fill('Anfa'),
    colleagueSaves: ({ users }) => Object.assign(users[0]!, { name: 'Alami', birth: ['1', '2', '1990'] }),
    stored: ({ users }) => users[0],
    expected: { district: 'Anfa', name: 'Alami', birth: ['1', '2', '1990'] },
  },
  'a colleague’s rights': {
    screen: 'HomeAplication_laboratoire_dentaire_p-Supervisors',
    prepare: world => Object.assign(colleague(world), { permissions: rights('spoplabo_ny', 'spopoffersoccasions_ny') }),
    edit: app => app.getByRole('switch', { name: /^job advertisements/ }).click(),
    colleagueSaves: world => Object.assign(colleague(world), { permissions: rights('spoplabo_ny') }),
    stored: world => [...readHeldRights(laboratoryLayout, colleague(world).permissions)],
    expected: ['spoplabo_ny', 'spopannoncesemploi_ny'],
  },
  'a laboratory’s product that the list showed with an outdated price': {
    screen: 'HomeAplication_laboratoire_dentaire_p1_Menu-EditProduit',
    prepare: world => Object.assign(product(world), { price: '950', discount: '0' }),
    edit: async app => {
      await expect(app.getByLabel('Price', { exact: true })).toHaveValue('950')
      await app.getByLabel('Description').fill('Five days')
    },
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
  'the opening hours on a practice’s page': {
    screen: 'HomeAplication_p5-information',
    edit: async app => {
      await app.locator('#btn_Heuresouverture').click()
      await app.locator('#val_imput_Heuresouverture_1_s_off').check()
    },
    colleagueSaves: world => Object.assign(practicePage(world).hours[2]!, { morning: undefined }),
    stored: world => practicePage(world).hours.slice(1, 3),
    expected: [{ morning: undefined }, { morning: undefined }],
  },
  'the opening hours on a practice’s page if the colleague opens a half-day': {
    screen: 'HomeAplication_p5-information',
    prepare: world => Object.assign(practicePage(world).hours[0]!, { afternoon: undefined }),
    edit: async app => {
      await app.locator('#btn_Heuresouverture').click()
      await app.locator('#val_imput_Heuresouverture_1_s_off').check()
    },
    colleagueSaves: world =>
      Object.assign(practicePage(world).hours[0]!, { afternoon: { from: '14:00', to: '18:00' } }),
    stored: world => practicePage(world).hours.slice(0, 2),
    expected: [{ afternoon: { from: '14:00', to: '18:00' } }, { morning: undefined }],
  },
  'a practice’s page when its default opening hours are saved for the first time': {
    screen: 'HomeAplication_p5-information',
    prepare: world => Object.assign(practicePage(world), { hours: [] }),
    edit: app => app.locator('#btn_Heuresouverture').click(),
    colleagueSaves: world => Object.assign(practicePage(world), { site: 'atlas.ma' }),
    stored: practicePage,
    expected: {
      site: 'atlas.ma',
      hours: Array(7).fill({ morning: { from: '9:00', to: '12:00' }, afternoon: { from: '14:00', to: '18:00' } }),
    },
  },
  'a practice’s contact details if the stored e-mail address ends with a space': {
    screen: 'HomeAplication_p5-information',
    prepare: world => Object.assign(practicePage(world), { mail: 'atlas@example.com ' }),
    edit: async app => {
      await app.locator('#btn_Contactinformation').click()
      await app.getByLabel('website').fill('atlas.ma')
    },
    colleagueSaves: world => Object.assign(practicePage(world), { phone: '0522000001' }),
    stored: practicePage,
    expected: { mail: 'atlas@example.com ', site: 'atlas.ma', phone: '0522000001' },
  },
  'the diplomas on a practice’s page': {
    screen: 'HomeAplication_p5-information',
    prepare: world => Object.assign(practicePage(world), { diplomas: ['Casablanca 2010', 'Rabat 2012'] }),
    edit: async app => {
      await app.locator('#btn_Diplomeformation').click()
      await app.locator('#val_imput_Diplomeformation_2').fill('Paris 2015')
    },
    colleagueSaves: world => Object.assign(practicePage(world), { diplomas: ['Rabat 2012', 'Lyon 2020'] }),
    stored: practicePage,
    expected: { diplomas: ['Rabat 2012', 'Lyon 2020', 'Paris 2015'] },
  },
  'an ad': {
    screen: 'HomeAplication_Anonnce_bonne_occasion_p1-myarticle_EditTxt',
    edit: app => app.getByLabel('Title').fill('Dental chair'),
    colleagueSaves: world => Object.assign(ad(world), { figure: '800', phone: '0662000000' }),
    stored: ad,
    expected: { title: 'Dental chair', figure: '800', phone: '0662000000' },
  },
  'an ad, except the deletion of its last phone number': {
    screen: 'HomeAplication_Anonnce_bonne_occasion_p1-myarticle_EditTxt',
    prepare: ({ ads }) => ads.all.map(ad => Object.assign(ad, { phone: '0661000000', whatsapp: '+212661000000' })),
    edit: app => app.getByRole('switch', { name: 'WhatsApp' }).click(),
    colleagueSaves: world => Object.assign(ad(world), { phone: '' }),
    stored: ad,
    expected: { phone: '0661000000', whatsapp: '' },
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

test('doesn’t withdraw a right that a colleague has granted since the user switched it on and off again', async ({
  page,
  platform,
}) => {
  const { world } = platform
  const screen = 'HomeAplication_laboratoire_dentaire_p-Supervisors'
  colleague(world).permissions = rights('spoplabo_ny')
  const right = (name: RegExp) => content(page).getByRole('switch', { name })
  await visit(page, platform, screen, { language: 'en' })
  for (const name of [/^Buy and Sell/, /^Buy and Sell/, /^job advertisements/]) await right(name).click()
  colleague(world).permissions = rights('spoplabo_ny', 'spopoffersoccasions_ny')
  await page.reload()
  await expect(right(/^job advertisements/)).toBeChecked()
  await content(page).getByRole('button', { name: 'Save Changes' }).click()
  await expect
    .poll(() => colleague(world).permissions)
    .toBe(rights('spoplabo_ny', 'spopoffersoccasions_ny', 'spopannoncesemploi_ny'))
})

test('doesn’t say that a right was granted if a colleague has withdrawn the right that it depends on', async ({
  page,
  platform,
}) => {
  const { world } = platform
  colleague(world).permissions = rights('spoplabo_ny', 'spoplaboMenuproduits_ny')
  const app = (await visit(page, platform, 'HomeAplication_laboratoire_dentaire_p-Supervisors', { language: 'en' })).at(
    -1,
  ) as Frame
  await app.getByRole('switch', { name: /^job advertisements/ }).click()
  await app.getByRole('button', { name: 'Laboratories' }).click()
  await app.getByRole('switch', { name: /^Product control/ }).click()
  colleague(world).permissions = rights('spoplabo_ny')
  await app.getByRole('button', { name: 'Save Changes' }).click()
  await expect(content(page).getByRole('dialog', { name: 'Not all permissions were given' })).toBeVisible()
  expect(colleague(world).permissions).toBe(rights('spoplabo_ny', 'spopannoncesemploi_ny'))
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
  await app.getByRole('dialog', { name: 'This draft has already been sent' }).getByRole('button').click()
  await expect(app.getByText('under review', { exact: true })).toBeVisible()
  expect(countRequests(platform, 'EditTxt')).toBe(0)
})

test('doesn’t say that a price was saved if the servers fail and a colleague has changed it in the meantime', async ({
  page,
  platform,
}) => {
  const { world, state } = platform
  const screen = 'HomeAplication_laboratoire_dentaire_p1_Menu-EditProduit'
  const app = (await visit(page, platform, screen, { language: 'en' })).at(-1) as Frame
  const price = app.getByLabel('Price', { exact: true })
  await price.fill('125')
  state.trouble = verb => {
    if (!verb.endsWith('aficheproduits_edit')) return
    product(world).price = '12.5'
    return 503
  }
  await app.getByRole('button', { name: 'Save' }).click()
  await expect(app.getByText('you typed \u2068125\u2069, but this has changed since')).toBeVisible()
  await expect(price).toHaveValue('12.5')
  expect(product(world).price).toBe('12.5')
})

test('keeps a product hidden when two users hide it at the same time', async ({ page, platform }) => {
  const { world } = platform
  const screen = 'HomeAplication_laboratoire_dentaire_p1_Menu-EditProduit'
  const app = (await visit(page, platform, screen, { language: 'en' })).at(-1) as Frame
  await expect(app.getByRole('switch')).toBeChecked()
  await app.getByLabel('Description').fill('Five days')
  product(world).shown = false
  await app.getByRole('switch').click()
  await expect(app.getByRole('switch')).not.toBeChecked()
  expect(product(world).shown).toBe(false)
  // This request toggles, so sending it would show the product again.
  expect(countRequests(platform, 'aficheproduits_yn')).toBe(0)
  await page.reload()
  await expect(page.frameLocator('#idHomeframe').getByLabel('Description')).toHaveValue('Five days')
})

for (const [change, part, control] of [
  ['hidden', 'EditProduit', (app: Frame) => app.getByRole('switch', { checked: true })],
  ['added', 'AddProduit', (app: Frame) => app.getByRole('button', { name: /^Add, / }).first()],
] as const)
  test(`says that nothing was changed if the user leaves while a product is still being ${change}`, async ({
    page,
    platform,
  }) => {
    const screen = `HomeAplication_laboratoire_dentaire_p1_Menu-${part}` as const
    const app = (await visit(page, platform, screen, { language: 'en' })).at(-1) as Frame
    await expect(control(app)).toBeVisible()
    const { products } = structuredClone(platform.world.menus)
    // Only this screen gets no responses. The header sends requests of its own.
    const requested = app.evaluate(
      () =>
        new Promise<void>(resolve => {
          window.fetch = () => {
            resolve()
            return new Promise(() => {})
          }
        }),
    )
    await control(app).click()
    await requested
    await page.keyboard.press('Escape')
    await expect(page.frameLocator('#idHomeframe').getByText('nothing was changed')).toBeVisible()
    expect(platform.world.menus.products).toEqual(products)
  })

test('doesn’t add a product or category again if a colleague has just added it', async ({ page, platform }) => {
  const { world, log } = platform
  const screen = 'HomeAplication_laboratoire_dentaire_p1_Menu-AddProduit'
  const app = (await visit(page, platform, screen, { language: 'en' })).at(-1) as Frame
  const add = app.getByRole('button', { name: /^Add, / }).first()
  const name = (await add.textContent())?.trim().replace('Add, ', '')
  const category = world.menus.classes.find(({ id }) => id === '2')!
  world.menus.products.push({ ...product(world), id: '77', class: category.id, name: name ?? '', price: '300' })
  await add.click()
  await expect(app.getByLabel('Price', { exact: true })).toHaveValue('300')

  await app.goto('/?HomeAplication_laboratoire_dentaire_p1')
  await app.getByRole('button', { name: /^Categories \d+ Add/ }).click()
  world.menus.classes.push({ ...category, id: '78', name: 'ODF' })
  await app.getByRole('button', { name: 'ODF' }).click()
  await expect(app.getByRole('switch', { name: 'ODF' })).toBeVisible()
  expect(log.filter(verb => /_add(OK)?$/.test(verb) && !verb.endsWith('aficheproduits_add'))).toEqual([])
})
