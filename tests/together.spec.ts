// Staff share accounts: whoever saves a form saves what they changed, and what a colleague has changed meanwhile stands.
import type { Frame } from '@playwright/test'
import type { World } from '../server/world'
import { encodeHeldRights, readHeldRights } from '../src/core/wire/heldRights'
import { laboratoryLayout } from '../src/core/wire/rights'
import type { ScreenName } from '../src/core/wire/screenNames'
import { content, expect, expectScreen, test } from './app'
import { givePhoto } from './phone'
import { visit } from './visits'

interface Form {
  screen: ScreenName
  before?: (world: World) => unknown
  /** What this person changes in the form, and what a colleague changes before it is saved. */
  mine: (app: Frame) => Promise<unknown>
  theirs: (world: World) => unknown
  /** What the servers hold in the end. */
  stored: (world: World) => unknown
  both: unknown[] | Record<string, unknown>
}

const rights = (...held: string[]) => encodeHeldRights(laboratoryLayout, new Set(held))
const colleague = ({ links }: World) => links.find(({ id }) => id === '303')!
const practice = ({ accounts }: World) => accounts.find(({ id }) => id === '1')!
const product = ({ menus }: World) => menus.products.find(({ id }) => id === '21')!
const week = ({ laboratories }: World) => laboratories.weeks['4']!
const page = ({ appointments }: World) => appointments.accounts[0]!.information
const ad = ({ ads }: World) => ads.all.find(({ id }) => id === '1')!
const goods = ({ suppliers }: World) => suppliers.products.find(({ id }) => id === '2002')!

const forms: Record<string, Form> = {
  'the account’s numbers': {
    screen: 'Gistion_page_G2_Info',
    mine: app => app.getByLabel('ward or district').fill('Anfa'),
    theirs: world => practice(world).phones.splice(0, 1, '0522000000'),
    stored: world => [practice(world).district, practice(world).phones[0]],
    both: ['Anfa', '0522000000'],
  },
  'a person, on two phones': {
    screen: 'Gistion_page_G1_PersonalInfo',
    mine: app => app.getByLabel('ward or district').fill('Anfa'),
    theirs: ({ users }) => Object.assign(users[0]!, { name: 'Alami', birth: ['1', '2', '1990'] }),
    stored: ({ users }) => users[0],
    both: { district: 'Anfa', name: 'Alami', birth: ['1', '2', '1990'] },
  },
  'the rights of a colleague': {
    screen: 'HomeAplication_laboratoire_dentaire_p-Supervisors',
    before: world => Object.assign(colleague(world), { permissions: rights('spoplabo_ny', 'spopoffersoccasions_ny') }),
    mine: app => app.getByRole('switch', { name: /^job advertisements/ }).click(),
    theirs: world => Object.assign(colleague(world), { permissions: rights('spoplabo_ny') }),
    stored: world => [...readHeldRights(laboratoryLayout, colleague(world).permissions)],
    both: ['spoplabo_ny', 'spopannoncesemploi_ny'],
  },
  'a laboratory’s product, which the list showed with another price': {
    screen: 'HomeAplication_laboratoire_dentaire_p1_Menu-EditProduit',
    before: world => Object.assign(product(world), { price: '950', discount: '0' }),
    mine: async app => {
      await expect(app.getByLabel('Price', { exact: true })).toHaveValue('950')
      await app.getByLabel('Description').fill('Five days')
    },
    theirs: world => Object.assign(product(world), { price: '1000', discount: '70' }),
    stored: product,
    both: { price: '1000', discount: '70', description: 'Five days' },
  },
  'a laboratory’s week': {
    screen: 'HomeAplication_laboratoire_dentaire_p1-WorktimeEdit',
    mine: app => app.locator('#S_min_days_2').fill('08:30'),
    theirs: world => Object.assign(week(world)[2]!, { evening: { from: '14:30', to: '17:00' } }),
    stored: world => [week(world)[1]!.morning.from, week(world)[2]!.evening.from],
    both: ['08:30', '14:30'],
  },
  'the hours on a practice’s page': {
    screen: 'HomeAplication_p5-information',
    mine: async app => {
      await app.locator('#btn_Heuresouverture').click()
      await app.locator('#val_imput_Heuresouverture_1_s_off').check()
    },
    theirs: world => Object.assign(page(world).hours[2]!, { morning: undefined }),
    stored: world => page(world).hours.slice(1, 3),
    both: [{ morning: undefined }, { morning: undefined }],
  },
  'hours on a practice’s page that nobody had set, saved as they are shown': {
    screen: 'HomeAplication_p5-information',
    before: world => Object.assign(page(world), { hours: [] }),
    mine: app => app.locator('#btn_Heuresouverture').click(),
    theirs: world => Object.assign(page(world), { site: 'atlas.ma' }),
    stored: page,
    both: {
      site: 'atlas.ma',
      hours: Array(7).fill({ morning: { from: '9:00', to: '12:00' }, afternoon: { from: '14:00', to: '18:00' } }),
    },
  },
  'a practice’s contact details, whose address was stored with a blank': {
    screen: 'HomeAplication_p5-information',
    before: world => Object.assign(page(world), { mail: 'atlas@example.com ' }),
    mine: async app => {
      await app.locator('#btn_Contactinformation').click()
      await app.getByLabel('website').fill('atlas.ma')
    },
    theirs: world => Object.assign(page(world), { phone: '0522000001' }),
    stored: page,
    both: { mail: 'atlas@example.com ', site: 'atlas.ma', phone: '0522000001' },
  },
  'the diplomas on a practice’s page': {
    screen: 'HomeAplication_p5-information',
    before: world => Object.assign(page(world), { diplomas: ['Casablanca 2010', 'Rabat 2012'] }),
    mine: async app => {
      await app.locator('#btn_Diplomeformation').click()
      await app.locator('#val_imput_Diplomeformation_2').fill('Paris 2015')
    },
    theirs: world => Object.assign(page(world), { diplomas: ['Rabat 2012', 'Lyon 2020'] }),
    stored: page,
    both: { diplomas: ['Rabat 2012', 'Lyon 2020', 'Paris 2015'] },
  },
  'an ad': {
    screen: 'HomeAplication_Anonnce_bonne_occasion_p1-myarticle_EditTxt',
    mine: app => app.getByLabel('Title').fill('Dental chair'),
    theirs: world => Object.assign(ad(world), { figure: '800', phone: '0662000000' }),
    stored: ad,
    both: { title: 'Dental chair', figure: '800', phone: '0662000000' },
  },
  'an ad, whose last number nobody takes away': {
    screen: 'HomeAplication_Anonnce_bonne_occasion_p1-myarticle_EditTxt',
    before: ({ ads }) => ads.all.map(one => Object.assign(one, { phone: '0661000000', whatsapp: '+212661000000' })),
    mine: app => app.getByRole('switch', { name: 'WhatsApp' }).click(),
    theirs: world => Object.assign(ad(world), { phone: '' }),
    stored: ad,
    both: { phone: '0661000000', whatsapp: '' },
  },
  'a supplier’s product': {
    screen: 'HomeAplication_fournisseur_p1-myarticle_EditTxt',
    mine: app => app.getByLabel('Title').fill('Dental lamp'),
    theirs: world => Object.assign(goods(world), { price: '800', discount: '80' }),
    stored: goods,
    both: { title: 'Dental lamp', price: '800', discount: '80', section: '103' },
  },
}

for (const [name, form] of Object.entries(forms))
  test(`both changes stand: ${name}`, async ({ page, platform }) => {
    form.before?.(platform.world)
    const app = (await visit(page, platform, form.screen, { language: 'en' })).at(-1) as Frame
    await form.mine(app)
    form.theirs(platform.world)
    await app.getByRole('button', { name: /^Save/ }).click()
    await expect.poll(() => form.stored(platform.world)).toMatchObject(form.both)
  })

test('after a save a form shows a colleague’s part, too, and what was saved can be changed back', async ({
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

test('an ad that a colleague has sent on is no longer changed, and its page says why', async ({ page, platform }) => {
  const screen = 'HomeAplication_Anonnce_bonne_occasion_p1-myarticle_EditTxt'
  const app = (await visit(page, platform, screen, { language: 'en' })).at(-1) as Frame
  await app.getByLabel('Title').fill('Dental chair')
  ad(platform.world).state = 'n'
  await app.getByRole('button', { name: /^Save/ }).click()
  await app.getByRole('dialog', { name: 'This draft has already been sent' }).getByRole('button').click()
  await expect(app.getByText('under review', { exact: true })).toBeVisible()
  expect(platform.log.filter(verb => verb.endsWith('EditTxt'))).toEqual([])
})

test('doesn’t call an ad sent when a colleague has deleted it while a change was being saved', async ({
  page,
  platform,
}) => {
  const { state, world } = platform
  const screen = 'HomeAplication_Anonnce_bonne_occasion_p1-myarticle_EditTxt'
  const app = (await visit(page, platform, screen, { language: 'en' })).at(-1) as Frame
  await app.getByLabel('Title').fill('Dental chair')
  state.trouble = verb => {
    if (!verb.endsWith('EditTxt')) return
    world.ads.all = world.ads.all.filter(({ id }) => id !== '1')
    return 'lost'
  }
  await app.getByRole('button', { name: /^Save/ }).click()
  await expect(app.getByText('may not have gone through')).toBeVisible()
  await app.getByRole('button', { name: 'Autoclave' }).first().click()
  await expectScreen(page, 'HomeAplication_Anonnce_bonne_occasion_p1-afiche')
})

test('whoever hides a product that a colleague has hidden doesn’t show it again, nor loses what they typed', async ({
  page,
  platform,
}) => {
  const { world, log } = platform
  const screen = 'HomeAplication_laboratoire_dentaire_p1_Menu-EditProduit'
  const app = (await visit(page, platform, screen, { language: 'en' })).at(-1) as Frame
  await expect(app.getByRole('switch')).toBeChecked()
  await app.getByLabel('Description').fill('Five days')
  product(world).shown = false
  await app.getByRole('switch').click()
  await expect(app.getByRole('switch')).not.toBeChecked()
  expect([product(world).shown, log.filter(verb => verb.endsWith('aficheproduits_yn'))]).toEqual([false, []])
  await page.reload()
  await expect(page.frameLocator('#idHomeframe').getByLabel('Description')).toHaveValue('Five days')
})

for (const [change, part, control] of [
  ['hidden', 'EditProduit', (app: Frame) => app.getByRole('switch', { checked: true })],
  ['added', 'AddProduit', (app: Frame) => app.getByRole('button', { name: /^Add, / }).first()],
] as const)
  test(`whoever leaves before a product is ${change} learns that it isn’t`, async ({ page, platform }) => {
    const screen = `HomeAplication_laboratoire_dentaire_p1_Menu-${part}` as const
    const app = (await visit(page, platform, screen, { language: 'en' })).at(-1) as Frame
    await expect(control(app)).toBeVisible()
    const { products } = structuredClone(platform.world.menus)
    // No answer comes to this screen alone: the header around it asks for news whenever it likes.
    const asked = app.evaluate(
      () =>
        new Promise<void>(resolve => {
          window.fetch = () => {
            resolve()
            return new Promise(() => {})
          }
        }),
    )
    await control(app).click()
    await asked
    await page.keyboard.press('Escape')
    await expect(page.frameLocator('#idHomeframe').getByText('nothing was changed')).toBeVisible()
    expect(platform.world.menus.products).toEqual(products)
  })

test('what a colleague has added meanwhile is not added again', async ({ page, platform }) => {
  const { world, log } = platform
  const screen = 'HomeAplication_laboratoire_dentaire_p1_Menu-AddProduit'
  const app = (await visit(page, platform, screen, { language: 'en' })).at(-1) as Frame
  const add = app.getByRole('button', { name: /^Add, / }).first()
  const name = (await add.textContent())?.trim().replace('Add, ', '')
  const group = world.menus.classes.find(({ id }) => id === '2')!
  world.menus.products.push({ ...product(world), id: '77', class: group.id, name: name ?? '', price: '300' })
  await add.click()
  await expect(app.getByLabel('Price', { exact: true })).toHaveValue('300')

  await app.goto('/?HomeAplication_laboratoire_dentaire_p1')
  await app.getByRole('button', { name: /^Categories \d+ Add/ }).click()
  const added = { ...group, id: '78', name: 'ODF' }
  world.menus.classes.push(added)
  await app.getByRole('button', { name: 'ODF' }).click()
  await expect(app.getByRole('switch', { name: 'ODF' })).toBeVisible()
  expect(log.filter(verb => /_add(OK)?$/.test(verb) && !verb.endsWith('aficheproduits_add'))).toEqual([])
})

/** An ad without a photo, which can still be changed. */
const draft = ({ accounts, ads }: World) => {
  const item = ads.all.find(({ kind }) => kind === 'DERIRIRIVERIV')!
  const account = accounts.find(({ kind }) => kind === 'bonne_occasion')!.id
  return Object.assign(item, { id: '1', account, user: '1', state: 'e', photos: Array(10).fill('') })
}
const announcement = ({ unions }: World) =>
  Object.assign(unions.news.find(({ id }) => id === '703')!, { photos: Array(4).fill('') })

const ofAd = 'HomeAplication_Anonnce_bonne_occasion_p1-'
const theirs = '/people/m-coat-0.svg'

for (const [what, screen, itemOf, place] of [
  ['an ad', `${ofAd}addFotoUPP`, draft, 0],
  ['an announcement', 'HomeAplication_SyndicatsDL_p2-Anonnce_addFotoUPP', announcement, 1],
] as const)
  test(`a photo of ${what} goes to another place when a colleague has filled its own`, async ({ page, platform }) => {
    const item = itemOf(platform.world)
    await visit(page, platform, screen, { language: 'en' })
    item.photos[place] = theirs
    await givePhoto(page, page.getByRole('button', { name: 'Choose a photo' }))
    await expect.poll(() => item.photos.filter(Boolean)).toHaveLength(2)
    expect(item.photos[place]).toBe(theirs)
  })

for (const [what, change, next, why] of [
  ['has filled the last place', { photos: Array(10).fill(theirs) }, `${ofAd}myarticle_EditFoto`, 'This wasn’t done'],
  ['has sent the ad to review', { state: 'n' }, `${ofAd}myarticle_afiche`, 'can no longer be changed'],
] as const)
  test(`a photo changes nothing when a colleague ${what}`, async ({ page, platform }) => {
    await visit(page, platform, `${ofAd}myarticle_EditFoto`, { language: 'en' })
    await content(page).getByRole('button', { name: 'image by default' }).click()
    await content(page).getByRole('button', { name: 'Choose a photo' }).click()
    await expectScreen(page, `${ofAd}addFotoUPP`)
    Object.assign(ad(platform.world), change)
    const photos = [...ad(platform.world).photos]
    await givePhoto(page, page.getByRole('button', { name: 'Choose a photo' }))
    await expect(content(page).getByRole('dialog', { name: why })).toBeVisible()
    await expectScreen(page, next)
    expect(ad(platform.world).photos).toEqual(photos)
    expect(platform.log.filter(verb => verb.endsWith('_addFoto_up'))).toEqual([])
  })
