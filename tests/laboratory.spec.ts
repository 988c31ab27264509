// A laboratory at work on its catalogue, and on what single dentists get of it.
import type { FrameLocator, Page } from '@playwright/test'
import type { Platform } from '../server/platform'
import { encrypted_replace_b64 } from '../src/core/wire/envelope'
import { laboratoryLayout, type RightName } from '../src/core/wire/rights'
import { content, expect, open, type SignInOptions, signIn, test } from './app'

const main = 'HomeAplication_laboratoire_dentaire_p1'

/** Opens a screen in the shell. Its clock stands still until a test lets it run. */
const begin = async (page: Page, platform: Platform, of: SignInOptions = {}, screen = main) => {
  await page.clock.install()
  await signIn(page, platform, { language: 'en', ...of })
  await open(page, screen)
  const app = content(page)
  await expect(app.locator('#AllPage')).toBeVisible()
  await page.clock.pauseAt(Date.now() + 5000)
  return app
}

const add = (app: FrameLocator, what: 'Categories' | 'Products') =>
  app.getByRole('button', { name: new RegExp(`${what} \\d+ Add`) })

test('a new laboratory fills its catalogue from nothing', async ({ page, platform }) => {
  const { world, log } = platform
  Object.assign(world.menus, { classes: [], products: [] })
  const app = await begin(page, platform)
  await expect(app.getByText('There is no category or product')).toBeVisible()
  await expect(add(app, 'Products')).toBeDisabled()

  await add(app, 'Categories').click()
  await app.getByRole('button', { name: 'GOUTTIERE' }).dblclick()
  await expect(app.getByRole('switch', { name: 'GOUTTIERE' })).toBeChecked()
  expect(log.filter(verb => verb.endsWith('aficheclass_add'))).toHaveLength(1)

  await add(app, 'Products').click()
  await app.getByRole('button', { name: 'GOUTTIERE' }).click()
  await page.clock.runFor(200)
  await app.getByRole('button', { name: 'Add, Gouttière occlusale' }).dblclick()
  await expect(app.getByRole('img', { name: 'Done' })).toBeVisible()
  await page.clock.runFor(700)

  await expect(app.getByLabel('Selling price')).toHaveValue('0 DH')
  await app.getByLabel('Price', { exact: true }).fill('1250000')
  await expect(app.getByLabel('Selling price')).toHaveValue('1250000')
  const discount = app.getByLabel('Discount')
  await discount.fill('1250000')
  await expect(discount).toHaveAccessibleDescription('Must be below the price.')
  await app.getByLabel('Price', { exact: true }).fill('')
  await expect(discount).toHaveAccessibleDescription('')
  await app.getByLabel('Price', { exact: true }).pressSequentially('250')
  await discount.pressSequentially('50')
  await expect(app.getByLabel('Selling price')).toHaveValue('200')
  await app.getByLabel('Description').pressSequentially("Très souple, <_>d'")
  // A phone's keyboard puts the word together before it hands it over.
  const keyboard = await page.context().newCDPSession(page)
  for (const text of ['e', 'e_', 'es', 'ess', 'essai'])
    await keyboard.send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length })
  await keyboard.send('Input.insertText', { text: 'essai' })
  await app.getByRole('switch').click()
  await expect(app.getByRole('img', { name: 'Done' })).toBeVisible()
  await page.clock.runFor(500)
  await expect(app.getByRole('switch')).toBeChecked()
  await app.getByRole('button', { name: 'Save' }).click()
  await expect(app.getByRole('img', { name: 'Done' })).toBeVisible()
  await page.clock.runFor(500)

  await expect(app.getByRole('button', { name: 'Gouttière occlusale' })).toContainText('Discount 50')
  await expect(app.getByText('200 DH')).toBeVisible()
  expect(world.menus.products).toMatchObject([
    { name: 'Gouttière occlusale', price: '250', discount: '50', description: 'Très souple, _d’essai', shown: true },
  ])

  // Nobody sees what a hidden class holds.
  await app.getByRole('switch', { name: 'GOUTTIERE' }).click()
  await expect(app.getByRole('img', { name: 'Done' })).toBeVisible()
  await page.clock.runFor(500)
  await expect(app.getByRole('img', { name: 'Hidden' })).toBeVisible()
})

test('a product that was just hidden says so when the app comes back', async ({ page, platform }) => {
  await signIn(page, platform, { language: 'en' })
  await open(page, main)
  await content(page).getByRole('button', { name: 'Facette' }).click()
  const shown = content(page).getByRole('switch', { name: 'activation' })
  await shown.click()
  await expect(shown).not.toBeChecked()
  await page.reload()
  await expect(shown).not.toBeChecked()
})

test('the back key leads from a product to where it stands in the menu', async ({ page, platform }) => {
  await page.setViewportSize({ width: 390, height: 500 })
  await signIn(page, platform, { language: 'en' })
  await open(page, main)
  await content(page).getByRole('button', { name: 'Facette' }).click()
  await expect(content(page).getByLabel('Selling price')).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(content(page).getByRole('button', { name: 'Facette' })).toBeInViewport()
})

test('a product that is added opens, and another tap adds no second one on the way', async ({ page, platform }) => {
  const { menus } = platform.world
  const handOver = { PAGE_TempValue: '2<@>CERAMO-CERAMIQUE' }
  const app = await begin(page, platform, { session: handOver }, `${main}_Menu-AddProduit`)
  await app.getByRole('button', { name: 'Add, Inlay' }).click()
  await expect(app.getByRole('img', { name: 'Done' })).toBeVisible()
  await page.clock.runFor(500)
  await app.getByRole('button', { name: 'Add, Onlay' }).press('Enter')
  await page.clock.runFor(200)
  await expect(app.getByLabel('Selling price')).toBeVisible()
  expect(menus.products.filter(product => product.class === '2').map(({ name }) => name)).toEqual(['Facette', 'Inlay'])
})

for (const guest of [false, true])
  test(`each kind of client has its menu and prices${guest ? ', which a guest only looks at' : ''}`, async ({
    page,
    platform,
  }) => {
    // Servers may write amounts as people do, and say "vide" for none.
    Object.assign(platform.world.menus.products[1]!, { price: '1 700', discount: 'vide' })
    Object.assign(platform.world.menus.products[2]!, { price: 'vide' })
    // Another kind of account keeps a laboratory in the same place.
    const session = { PAGE_AUTOLODING: '12@Laboratoire Atlas' }
    const app = await begin(page, platform, { session, more: { LS_GUEST_MODE: guest ? '2' : '1' } })
    const shows = (...prices: string[]) =>
      expect(app.locator('.row:has(.net_price)')).toHaveText(prices, { useInnerText: true })
    await shows(
      'Couronne céramo-métallique Price 600 Discount 50 550 DH',
      'Bridge trois éléments Price 1700 1700 DH',
      'Facette Price 0 0 DH',
    )
    await app.getByLabel('Orthodontist').check()
    await page.clock.runFor(200)
    await shows('Appareil amovible Price 750 Discount 100 650 DH')

    await expect(app.getByRole('button', { name: 'create an account' })).toBeVisible({ visible: guest })
    await expect(app.getByRole('button', { name: 'Save' })).toBeVisible({ visible: !guest })
    await expect(app.getByRole('button', { name: 'Privileges' })).toBeVisible({ visible: !guest })
    await expect(add(app, 'Categories')).toBeVisible({ visible: !guest })
    if (guest) return
    await app.getByLabel('Public display').selectOption('Request price button')
    await app.getByRole('button', { name: 'Save' }).click()
    await expect(app.getByRole('img', { name: 'Done' })).toBeVisible()
    const { modes } = platform.world.menus
    expect([modes['4 orthodontiste'], modes['4 chirurgien_dentiste']]).toEqual(['2', undefined])
  })

// ---- Staff ----

const staffWith = (...flags: RightName[]) =>
  laboratoryLayout
    .map(items =>
      items
        .map(names =>
          names.map((name, part) => (flags.includes(name) ? ['y', '1'] : ['n', '0'])[part ? 1 : 0]).join('-'),
        )
        .join(),
    )
    .join('@')

const controls = {
  'the catalogue': (app: FrameLocator) => app.getByText('CERAMO-METALIQUE'),
  'its products': (app: FrameLocator) => app.getByRole('button', { name: 'Facette' }),
  'its classes': (app: FrameLocator) => app.getByRole('switch', { name: 'CERAMO-METALIQUE' }),
  'more products': (app: FrameLocator) => add(app, 'Products'),
  'how prices show': (app: FrameLocator) => app.getByRole('button', { name: 'Save' }),
  'special offers': (app: FrameLocator) => app.getByRole('button', { name: 'Special offers' }),
  'the gallery': (app: FrameLocator) => app.getByRole('button', { name: 'Gallery' }),
  'the work times': (app: FrameLocator) => app.getByRole('button', { name: 'Worktime' }),
  'the parcel box': (app: FrameLocator) => app.getByRole('button', { name: 'Box' }),
  'its clients': (app: FrameLocator) => app.getByRole('button', { name: 'your clients' }),
  'a refusal': (app: FrameLocator) => app.getByText('You do not have all the permissions.'),
}

const staff: [RightName[], (keyof typeof controls)[]][] = [
  [[], ['a refusal']],
  [['spoplabo_ny'], ['a refusal']],
  [['spoplabo_ny', 'spoplaboGalerie_ny'], ['the gallery']],
  [['spoplabo_ny', 'spoplaboHoraire_ny'], ['the work times']],
  [['spoplabo_ny', 'spoplaboMenuproduits_ny'], ['the catalogue']],
  [
    ['spoplabo_ny', 'spoplaboMenuproduits_ny', 'spoplaboMenuproduits_editinfo'],
    ['the catalogue', 'its products'],
  ],
  [
    ['spoplabo_ny', 'spoplaboMenuproduits_ny', 'spoplaboMenuproduits_disableaddproclas'],
    ['the catalogue', 'its classes', 'more products', 'how prices show', 'special offers'],
  ],
  [
    ['spoplabo_ny', 'spoplaboAbonn_ny', 'spoplaboAbonn_Menuafichinfoclient'],
    ['its clients', 'a refusal'],
  ],
]

for (const [flags, seen] of staff)
  test(`staff with ${flags.at(-1) ?? 'no right'} alone`, async ({ page, platform }) => {
    platform.world.menus.plans['4'] = { options: 'colis', parcels: '3' }
    const app = await begin(page, platform, { permissions: staffWith(...flags) })
    const visible = async () => {
      const found = await Promise.all(
        Object.entries(controls).map(async ([name, find]) => ((await find(app).isVisible()) ? [name] : [])),
      )
      return found.flat()
    }
    await expect.poll(visible).toEqual(seen)
    expect(platform.log.some(verb => verb.endsWith('lab_list_ClassProduits'))).toBe(flags.length > 0)
  })

test('staff who lost the right to a screen signs in again and finds what is left', async ({ page, platform }) => {
  const app = await begin(page, platform, { permissions: 'y,y@y' }, 'HomeAplication_plus')
  const link = platform.world.links.find(({ permissions }) => permissions === 'y,y@y')!
  Object.assign(link, { permissions: 'n@y', token: 'changed' })
  platform.changed()
  await expect(app.getByRole('alertdialog')).toContainText('Checked for')
  await page.clock.runFor(3000)
  await page.clock.resume()
  await expect(app.locator('#hub').getByRole('button')).toHaveText(['Store', 'Loyalty points'])
})

test('a plan leads to the parcel box, which says that it is not there', async ({ page, platform }) => {
  platform.world.menus.plans['4'] = { options: 'colis', parcels: '3' }
  const notice = 'Not available yet'
  const app = await begin(page, platform)
  await app.getByRole('button', { name: 'Box 3' }).click()
  await expect(app.getByText(notice)).toBeVisible()
  await app.getByRole('button', { name: 'Subscription' }).click()
  await expect(app.getByText(notice)).toBeVisible()

  const practice = { kind: 'dentiste', session: { HOSTLAB_PACKABONNMENT: 'y' } }
  await signIn(page, platform, { language: 'en', ...practice })
  await open(page, 'HomeAplication_p1_AbonnementColisBOITE')
  await expect(app.getByRole('navigation', { name: 'Subscription' })).toContainText('Practice')
  await app.getByRole('button', { name: 'your clients' }).click()
  await expect(app.getByText(notice)).toBeVisible()
})

// ---- Single dentists ----

for (const { terms, kept, change, first, enter, value } of [
  {
    terms: 'Privileges',
    kept: 'privileges',
    change: 'Edit privilege',
    first: '0',
    enter: (app: FrameLocator) =>
      app.getByRole('combobox', { name: 'Privileges' }).selectOption('Request price button'),
    value: '2',
  },
  {
    terms: 'Special offers',
    kept: 'specialOffers',
    change: 'Edit percentage',
    first: '',
    enter: (app: FrameLocator) => app.getByLabel('Discount percentage').fill('١٢،٥'),
    value: '12.5',
  },
] as const)
  test(`${terms}: a dentist is added, changed and removed`, async ({ page, platform }) => {
    const { menus } = platform.world
    const app = await begin(page, platform)
    const done = async () => {
      await expect(app.getByRole('img', { name: 'Done' })).toBeVisible()
      await page.clock.runFor(500)
    }
    await app.getByRole('button', { name: `${terms} 0` }).click()
    await expect(app.getByText('There is no customer in your private list')).toBeVisible()
    await app.getByRole('button', { name: 'New addition' }).click()
    await app.getByRole('button', { name: 'Add to list : Cabinet Berrada' }).click()
    await done()
    await expect(app.getByText('1. Cabinet Berrada')).toBeVisible()
    expect(menus[kept]).toMatchObject([{ laboratory: '4', account: '202', value: first }])
    await app.getByRole('button', { name: 'Back' }).click()
    await app.getByRole('button', { name: `${terms} 1` }).click()

    await enter(app)
    await app.getByRole('button', { name: change }).click()
    await done()
    expect(menus[kept]).toMatchObject([{ value }])

    await app.getByRole('button', { name: 'delete' }).click()
    await done()
    await expect(app.getByText('There is no customer in your private list')).toBeVisible()
    await app.getByRole('button', { name: 'Back' }).click()
    await expect(app.getByRole('button', { name: `${terms} 0` })).toBeVisible()
  })

const offer = { id: '9', laboratory: '4', account: '2', value: '10' }

test('a percentage of 99 or below 0 is never sent, not even when a change is repeated', async ({ page, platform }) => {
  const { world, log } = platform
  world.menus.specialOffers = [{ ...offer }]
  const app = await begin(page, platform, {}, `${main}_Menu-SpecialOffers-List`)
  const percentage = app.getByLabel('Discount percentage')
  const change = app.getByRole('button', { name: 'Edit percentage' })
  await percentage.fill('99')
  await change.click()
  await percentage.fill('-10')
  await change.click()
  await expect(app.getByText('Enter it without a minus sign.')).toBeVisible()
  await percentage.fill('7 %')
  await change.click()
  await expect(app.getByText('Enter a number alone, like 7.5.')).toBeVisible()

  let lost = 0
  await page.route('**/Apps.php*', async route => {
    if (lost++) return route.continue()
    await percentage.fill('150')
    await route.abort()
  })
  await percentage.fill('98.5')
  await expect(app.getByText('Enter a number alone, like 7.5.')).toBeHidden()
  await change.click()
  await expect(app.getByRole('img', { name: 'Done' })).toBeVisible()
  expect(world.menus.specialOffers).toEqual([{ ...offer, value: '98.5' }])
  expect(log.filter(verb => verb.endsWith('_edit'))).toHaveLength(1)
})

test('a percentage that was typed waits while other dentists’ are saved and deleted', async ({ page, platform }) => {
  const { menus } = platform.world
  menus.specialOffers = ['2', '202', '207'].map((account, at) => ({ ...offer, id: `${9 + at}`, account }))
  await signIn(page, platform, { language: 'en' })
  await open(page, `${main}_Menu-SpecialOffers-List`)
  const percentage = content(page).getByLabel('Discount percentage')
  await percentage.first().fill('20')
  await percentage.nth(1).fill('15')
  await content(page).getByRole('button', { name: 'Edit percentage' }).nth(1).click()
  await expect(content(page).getByRole('img', { name: 'Done' })).toBeVisible()
  await page.reload()
  const waits = async () => {
    await expect(percentage.first()).toHaveValue('20')
    await expect(content(page).getByText('but not saved yet')).toBeVisible()
  }
  await waits()
  expect(menus.specialOffers.map(({ value }) => value)).toEqual(['10', '15', '10'])

  for (const left of [2, 1]) {
    await content(page).getByRole('button', { name: 'delete' }).last().click()
    await expect(percentage).toHaveCount(left)
    await waits()
  }
  expect(menus.specialOffers.map(({ value }) => value)).toEqual(['10'])
})

// ---- Writes that come to nothing ----

const product = 'CERAMO-CERAMIQUE<@>21<@>Facette<@>900<@>0<@>y<@>'

const writes: {
  what: string
  screen?: string
  handOver?: string
  act: (app: FrameLocator) => Promise<void>
  /** The button that was tapped is gone by then, and shows no refusal. */
  gone?: true
  /** Whether the screen stays, or is loaded anew and says why. */
  off: 'stays' | 'told'
  vide: 'stays' | 'told' | 'anew'
}[] = [
  { what: 'showing a class', act: app => app.getByRole('switch').first().click(), off: 'told', vide: 'told' },
  {
    what: 'the way prices show',
    act: app => app.getByRole('button', { name: 'Save' }).click(),
    off: 'stays',
    vide: 'stays',
  },
  {
    what: 'adding a class',
    act: async app => {
      await add(app, 'Categories').click()
      await app.getByRole('button', { name: 'GOUTTIERE' }).click()
    },
    gone: true,
    off: 'told',
    vide: 'anew',
  },
  {
    what: 'adding a product',
    screen: '_Menu-AddProduit',
    handOver: '2<@>CERAMO-CERAMIQUE',
    act: app => app.getByRole('button', { name: 'Add, Inlay' }).click(),
    off: 'stays',
    vide: 'stays',
  },
  {
    what: 'saving a product',
    screen: '_Menu-EditProduit',
    handOver: product,
    act: async app => {
      await app.getByLabel('Description').fill('Five days')
      await app.getByRole('button', { name: 'Save' }).click()
    },
    off: 'stays',
    vide: 'stays',
  },
  {
    what: 'showing a product',
    screen: '_Menu-EditProduit',
    handOver: product,
    act: app => app.getByRole('switch').click(),
    off: 'told',
    vide: 'told',
  },
  {
    what: 'changing an offer',
    screen: '_Menu-SpecialOffers-List',
    act: app => app.getByRole('button', { name: 'Edit percentage' }).click(),
    off: 'told',
    vide: 'told',
  },
  {
    what: 'removing an offer',
    screen: '_Menu-SpecialOffers-List',
    act: app => app.getByRole('button', { name: 'delete' }).click(),
    off: 'told',
    vide: 'anew',
  },
  {
    what: 'adding a privilege',
    screen: '_Menu-Privileges-Add',
    act: app => app.getByRole('button', { name: 'Add to list' }).first().click(),
    off: 'told',
    vide: 'anew',
  },
]

for (const { what, screen = '', handOver = '', act, gone, ...follows } of writes)
  test(`${what}: refused, or too late`, async ({ page, platform }) => {
    const { world, state, release } = platform
    world.menus.specialOffers = [{ ...offer }]
    const before = structuredClone(world.menus)
    const app = await begin(page, platform, { session: { PAGE_TempValue: handOver } }, `${main}${screen}`)
    const tokens = platform.tokens(platform.askerOf(world.users[0]?.sessions[0]?.token ?? ''))
    for (const outcome of ['off', 'vide'] as const) {
      const ajx = encrypted_replace_b64(release.Divor_CodInstallID, `on<@>1174<@>${outcome}`)
      state.trouble = verb => (/_(yn|edit|dell|add|addOK)$/.test(verb) ? { ajx, ajxER: 'vide', ...tokens } : undefined)
      await app.locator('body').evaluate(body => body.classList.add('same'))
      await act(app)
      if (outcome === 'vide') await expect(app.getByRole('img', { name: 'Loading…' })).toBeHidden()
      else if (!gone) await expect(app.getByRole('img', { name: 'Refused' })).toBeVisible()
      await page.clock.runFor(500)
      if (follows[outcome] === 'told')
        await app.getByRole('dialog', { name: 'wasn’t done' }).getByRole('button').click()
      await expect(app.locator('[aria-busy=true]')).toHaveCount(0)
      await expect(app.locator('body.same')).toHaveCount(follows[outcome] === 'stays' ? 1 : 0)
    }
    expect(world.menus).toEqual(before)
  })
