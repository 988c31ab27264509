// A laboratory's catalogue: categories, products and prices, the rights of staff, and privileges and special offers for
// single dentists.
import type { FrameLocator, Page } from '@playwright/test'
import type { Platform } from '../server/platform'
import { laboratoryLayout, type RightName } from '../src/core/wire/rightsLayouts'
import { content, expect, open, type SignInOptions, signIn, test } from './app'
import { countRequests, createResponse, failRequests, holdRequests } from './servers'

const catalogueScreen = 'HomeAplication_laboratoire_dentaire_p1'

/** Signs in to a laboratory, opens a screen and pauses the clock. Tests advance the time themselves. */
const openAndPauseClock = async (
  page: Page,
  platform: Platform,
  screen = catalogueScreen,
  options: SignInOptions = {},
) => {
  await page.clock.install()
  await signIn(page, platform, { language: 'en', ...options })
  await open(page, screen)
  const app = content(page)
  await expect(app.locator('#AllPage')).toBeVisible()
  await page.clock.pauseAt(Date.now() + 5000)
  return app
}

test('lets a new laboratory create a category and a product with its price', async ({ page, platform }) => {
  const { world } = platform
  Object.assign(world.catalogues, { classes: [], products: [] })
  const app = await openAndPauseClock(page, platform)
  await expect(app.getByText('There is no category or product')).toBeVisible()

  await app.getByLabel('Categories').selectOption('GOUTTIERE')
  await expect(app.getByRole('switch', { name: 'GOUTTIERE' })).toBeChecked()

  await app.getByLabel('Products').selectOption('GOUTTIERE')
  await page.clock.runFor(200)
  await app.getByRole('button', { name: 'Add, Gouttière occlusale' }).dblclick()
  await expect(app.getByRole('img', { name: 'Done' })).toBeVisible()
  await page.clock.runFor(700)

  await expect(app.getByLabel('Selling price')).toHaveValue('0 DH')
  const price = app.getByLabel('Price', { exact: true })
  const discount = app.getByLabel('Discount')
  await price.fill('150')
  await discount.fill('50')
  await expect(app.getByLabel('Selling price')).toHaveValue('100 DH')
  // A price that isn't above the discount resets it.
  await price.fill('15')
  await expect(discount).toHaveValue('0')
  await price.fill('250')
  await expect(app.getByLabel('Selling price')).toHaveValue('250 DH')
  await discount.fill('250')
  await expect(app.getByLabel('Selling price')).toHaveValue('250 DH')
  await discount.fill('50')
  await app.getByLabel('Description').pressSequentially("Très souple, <_>d'")
  // Phone keyboards compose a word before they insert it.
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
  expect(world.catalogues.products).toMatchObject([
    { name: 'Gouttière occlusale', price: '250', discount: '50', description: 'Très souple, _d’essai', shown: true },
  ])
})

test('adds no category while a keyboard user is still choosing one', async ({ page, platform }) => {
  await signIn(page, platform, { language: 'en' })
  await open(page, catalogueScreen)
  const categories = content(page).getByLabel('Categories')
  for (const key of ['ArrowDown', 'End', 'R']) await categories.press(key)
  await categories.selectOption('RESINE')
  await expect(content(page).getByRole('switch', { name: 'RESINE' })).toBeVisible()
  expect(countRequests(platform, 'aficheclass_add')).toBe(1)
})

test('ignores other buttons while it adds a product', async ({ page, platform }) => {
  const { catalogues } = platform.world
  const selectedCategory = { PAGE_TempValue: '2<@>CERAMO-CERAMIQUE' }
  const app = await openAndPauseClock(page, platform, `${catalogueScreen}_Menu-AddProduit`, {
    session: selectedCategory,
  })
  const sendRequests = await holdRequests(page)
  for (const name of ['Inlay', 'Onlay']) await app.getByRole('button', { name: `Add, ${name}` }).click()
  sendRequests()
  await expect(app.getByRole('img', { name: 'Done' })).toBeVisible()
  await page.clock.runFor(700)
  await expect(app.getByLabel('Selling price')).toBeVisible()
  expect(catalogues.products.filter(product => product.class === '2').map(({ name }) => name)).toEqual([
    'Facette',
    'Inlay',
  ])
})

test('saves the price for the displayed product after two products were added quickly', async ({ page, platform }) => {
  const session = { PAGE_TempValue: '2<@>CERAMO-CERAMIQUE' }
  const app = await openAndPauseClock(page, platform, `${catalogueScreen}_Menu-AddProduit`, { session })
  for (const [index, name] of ['Inlay', 'Onlay'].entries()) {
    await app.getByRole('button', { name: `Add, ${name}` }).click()
    await expect(app.getByRole('img', { name: 'Done' })).toHaveCount(index + 1)
    await page.clock.runFor(400)
  }
  await page.clock.resume()
  const displayedName = await app.getByLabel('Products').inputValue()
  await app.getByLabel('Price').first().fill('70')
  await app.getByRole('button', { name: 'Save' }).click()
  await expect
    .poll(() => platform.world.catalogues.products.find(({ price }) => price === '70')?.name)
    .toBe(displayedName)
})

for (const { viewer, viewOrEdit, guest } of [
  { viewer: 'a laboratory', viewOrEdit: 'edit', guest: false },
  { viewer: 'a guest', viewOrEdit: 'only view', guest: true },
])
  test(`lets ${viewer} ${viewOrEdit} the catalogue for each kind of client`, async ({ page, platform }) => {
    // Practices store the selected laboratory under the same key. Laboratories must ignore it.
    const session = { PAGE_AUTOLODING: '12@Laboratoire Atlas' }
    const app = await openAndPauseClock(page, platform, catalogueScreen, {
      session,
      more: { LS_GUEST_MODE: guest ? '2' : '1' },
    })
    const expectPrices = (...prices: string[]) =>
      expect(app.locator('.row:has(.net_price)')).toHaveText(prices, { useInnerText: true })
    await expectPrices(
      'Couronne céramo-métallique Price 600 Discount 50 550 DH',
      'Bridge trois éléments Price 1700 1700 DH',
      'Facette Price 900 900 DH',
    )
    await app.getByLabel('Orthodontist').check()
    await page.clock.runFor(200)
    await expectPrices('Appareil amovible Price 750 Discount 100 650 DH')

    await expect(app.getByRole('button', { name: 'create an account' })).toBeVisible({ visible: guest })
    await expect(app.getByRole('button', { name: 'Save' })).toBeVisible({ visible: !guest })
    await expect(app.getByRole('button', { name: 'Privileges' })).toBeVisible({ visible: !guest })
    await expect(app.getByLabel('Categories')).toBeVisible({ visible: !guest })
    if (guest) return
    await app.getByLabel('Public display').selectOption('Request price button')
    await app.getByRole('button', { name: 'Save' }).click()
    await expect(app.getByRole('img', { name: 'Done' })).toBeVisible()
    const { priceVisibilities } = platform.world.catalogues
    expect([priceVisibilities['4 orthodontiste'], priceVisibilities['4 chirurgien_dentiste']]).toEqual(['2', undefined])
  })

// ---- Staff ----

/** Returns the permissions of a staff member who has only these rights. */
const permissionsWith = (...rights: RightName[]) =>
  laboratoryLayout
    .map(items =>
      items
        .map(names =>
          names.map((name, part) => (rights.includes(name) ? ['y', '1'] : ['n', '0'])[part ? 1 : 0]).join('-'),
        )
        .join(),
    )
    .join('@')

/** Finds the parts of the catalogue screen that depend on rights. */
const parts = {
  'the catalogue': (app: FrameLocator) => app.getByText('Couronne céramo-métallique'),
  'its products': (app: FrameLocator) => app.getByRole('button', { name: 'Facette' }),
  'its categories': (app: FrameLocator) => app.getByRole('switch', { name: 'CERAMO-METALIQUE' }),
  'the list for adding products': (app: FrameLocator) => app.getByLabel('Products'),
  'the display of prices': (app: FrameLocator) => app.getByRole('button', { name: 'Save' }),
  'the special offers': (app: FrameLocator) => app.getByRole('button', { name: 'Special offers' }),
  'the gallery': (app: FrameLocator) => app.getByRole('button', { name: 'Gallery' }),
  'the working hours': (app: FrameLocator) => app.getByRole('button', { name: 'Worktime' }),
  'the parcel box': (app: FrameLocator) => app.getByRole('button', { name: 'Box' }),
  'the clients': (app: FrameLocator) => app.getByRole('button', { name: 'your clients' }),
  'a message about missing access rights': (app: FrameLocator) => app.getByText('You do not have all the permissions.'),
}

const staffMembers: { who: string; rights: RightName[]; sees: (keyof typeof parts)[] }[] = [
  { who: 'without access rights', rights: [], sees: ['a message about missing access rights'] },
  {
    who: 'with access to the laboratory alone',
    rights: ['spoplabo_ny'],
    sees: ['a message about missing access rights'],
  },
  {
    who: 'with access to the gallery',
    rights: ['spoplabo_ny', 'spoplaboGalerie_ny'],
    sees: ['the gallery'],
  },
  {
    who: 'with access to the working hours',
    rights: ['spoplabo_ny', 'spoplaboHoraire_ny'],
    sees: ['the working hours'],
  },
  {
    who: 'with access to the catalogue',
    rights: ['spoplabo_ny', 'spoplaboMenuproduits_ny'],
    sees: ['the catalogue'],
  },
  {
    who: 'with the access right to edit products',
    rights: ['spoplabo_ny', 'spoplaboMenuproduits_ny', 'spoplaboMenuproduits_editinfo'],
    sees: ['the catalogue', 'its products'],
  },
  {
    who: 'with the access right to add and hide products',
    rights: ['spoplabo_ny', 'spoplaboMenuproduits_ny', 'spoplaboMenuproduits_disableaddproclas'],
    sees: [
      'the catalogue',
      'its categories',
      'the list for adding products',
      'the display of prices',
      'the special offers',
    ],
  },
  {
    who: 'with access to the clients',
    rights: ['spoplabo_ny', 'spoplaboAbonn_ny', 'spoplaboAbonn_Menuafichinfoclient'],
    sees: ['the clients', 'a message about missing access rights'],
  },
]

for (const { who, rights, sees } of staffMembers)
  test(`a staff member ${who} sees only ${sees.join(', ')}`, async ({ page, platform }) => {
    platform.world.catalogues.plans['4'] = { options: 'colis', parcels: '3' }
    const app = await openAndPauseClock(page, platform, catalogueScreen, { permissions: permissionsWith(...rights) })
    const visibleParts = async () => {
      const names = await Promise.all(
        Object.entries(parts).map(async ([name, find]) => ((await find(app).isVisible()) ? [name] : [])),
      )
      return names.flat()
    }
    await expect.poll(visibleParts).toEqual(sees)
    expect(platform.log.some(verb => verb.endsWith('lab_list_ClassProduits'))).toBe(rights.length > 0)
  })

test('updates the menu when a staff member loses an access right', async ({ page, platform }) => {
  const app = await openAndPauseClock(page, platform, 'HomeAplication_plus', { permissions: 'y,y@y' })
  const link = platform.world.links.find(({ permissions }) => permissions === 'y,y@y')!
  Object.assign(link, { permissions: 'n@y', token: 'changed' })
  platform.notifyListeners()
  await expect(page.getByRole('alertdialog')).toContainText('Checked for')
  await page.clock.runFor(3000)
  await page.clock.resume()
  await expect(app.locator('#hub').getByRole('button')).toHaveText(['Store', 'Loyalty points'])
})

test('shows that the parcel box isn’t available yet', async ({ page, platform }) => {
  platform.world.catalogues.plans['4'] = { options: 'colis', parcels: '3' }
  const notice = 'Not available yet'
  const app = await openAndPauseClock(page, platform)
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

// ---- Privileges and special offers for single dentists ----

for (const { terms, list, changeButton, initialValue, enterValue, value } of [
  {
    terms: 'Privileges',
    list: 'privileges',
    changeButton: 'Edit privilege',
    initialValue: '0',
    enterValue: (app: FrameLocator) =>
      app.getByRole('combobox', { name: 'Privileges : Cabinet Berrada' }).selectOption('Request price button'),
    value: '2',
  },
  {
    terms: 'Special offers',
    list: 'specialOffers',
    changeButton: 'Edit percentage',
    initialValue: '',
    enterValue: (app: FrameLocator) => app.getByLabel(/Discount percentage.* : Cabinet Berrada/).fill('١٢،٥'),
    value: '12.5',
  },
] as const)
  test(`lets a laboratory add, change and delete ${terms.toLowerCase()} for a dentist`, async ({ page, platform }) => {
    const { catalogues } = platform.world
    const app = await openAndPauseClock(page, platform)
    const expectDone = async () => {
      await expect(app.getByRole('img', { name: 'Done' })).toBeVisible()
      await page.clock.runFor(500)
    }
    await app.getByRole('button', { name: `${terms} 0` }).click()
    await expect(app.getByText('There is no customer in your private list')).toBeVisible()
    await app.getByRole('button', { name: 'New addition' }).click()
    await app.getByRole('button', { name: 'Add to list : Cabinet Berrada' }).click()
    await expectDone()
    await expect(app.getByText('1. Cabinet Berrada')).toBeVisible()
    expect(catalogues[list]).toMatchObject([{ laboratory: '4', account: '202', value: initialValue }])
    await app.getByRole('button', { name: 'Back' }).click()
    await app.getByRole('button', { name: `${terms} 1` }).click()

    await enterValue(app)
    await app.getByRole('button', { name: changeButton }).click()
    await expectDone()
    expect(catalogues[list]).toMatchObject([{ value }])

    await app.getByRole('button', { name: 'delete' }).click()
    await expectDone()
    await expect(app.getByText('There is no customer in your private list')).toBeVisible()
    await app.getByRole('button', { name: 'Back' }).click()
    await expect(app.getByRole('button', { name: `${terms} 0` })).toBeVisible()
  })

const offer = { id: '9', laboratory: '4', account: '2', value: '10' }

test('never saves a discount percentage from 99 on', async ({ page, platform }) => {
  const { world } = platform
  world.catalogues.specialOffers = [{ ...offer }]
  const app = await openAndPauseClock(page, platform, `${catalogueScreen}_Menu-SpecialOffers-List`)
  const change = app.getByRole('button', { name: 'Edit percentage' })
  for (const percentage of ['99', '98.99']) {
    await app.getByLabel('Discount percentage').fill(percentage)
    await change.click()
  }
  await expect(app.getByRole('img', { name: 'Done' })).toBeVisible()
  expect(world.catalogues.specialOffers).toEqual([{ ...offer, value: '98.99' }])
  expect(countRequests(platform, '_edit')).toBe(1)
})

// ---- Changes that fail ----

/** What the catalogue stores before it opens a product. */
const selectedProduct = 'CERAMO-CERAMIQUE<@>2-1<@>Facette<@>900<@>0<@>y<@>'

const failingChanges: {
  action: string
  /** The end of the screen's name. */
  screen?: string
  selectedItem?: string
  change: (app: FrameLocator) => Promise<void>
  /** True by default. */
  hasStateIcon?: false
  /** Whether the screen reloads if the change is refused, and if its item no longer exists. */
  reloads: [whenRefused: boolean, whenItemIsMissing: boolean]
}[] = [
  {
    action: 'hiding a category',
    change: app => app.getByRole('switch').first().click(),
    reloads: [true, true],
  },
  {
    action: 'saving the display of prices',
    change: app => app.getByRole('button', { name: 'Save' }).click(),
    reloads: [false, false],
  },
  {
    action: 'adding a category',
    change: async app => {
      await app.getByLabel('Categories').selectOption('GOUTTIERE')
    },
    hasStateIcon: false,
    reloads: [true, true],
  },
  {
    action: 'adding a product',
    screen: '_Menu-AddProduit',
    selectedItem: '2<@>CERAMO-CERAMIQUE',
    change: app => app.getByRole('button', { name: 'Add, Inlay' }).click(),
    reloads: [false, false],
  },
  {
    action: 'saving a product',
    screen: '_Menu-EditProduit',
    selectedItem: selectedProduct,
    change: async app => {
      await app.getByLabel('Description').fill('Five days')
      await app.getByRole('button', { name: 'Save' }).click()
    },
    reloads: [false, false],
  },
  {
    action: 'hiding a product',
    screen: '_Menu-EditProduit',
    selectedItem: selectedProduct,
    change: app => app.getByRole('switch').click(),
    reloads: [true, true],
  },
  {
    action: 'changing a special offer',
    screen: '_Menu-SpecialOffers-List',
    change: app => app.getByRole('button', { name: 'Edit percentage' }).click(),
    reloads: [true, true],
  },
  {
    action: 'deleting a special offer',
    screen: '_Menu-SpecialOffers-List',
    change: app => app.getByRole('button', { name: 'delete' }).click(),
    reloads: [false, true],
  },
  {
    action: 'adding a privilege',
    screen: '_Menu-Privileges-Add',
    change: app => app.getByRole('button', { name: 'Add to list' }).first().click(),
    reloads: [false, true],
  },
]

test('shows whether dentists see a product if there is no response when the user hides it', async ({
  page,
  platform,
}) => {
  const session = { PAGE_TempValue: selectedProduct }
  await signIn(page, platform, { language: 'en', session })
  await open(page, `${catalogueScreen}_Menu-EditProduit`)
  void failRequests(platform, 'aficheproduits_yn', 'lost')
  await content(page).getByRole('switch').click()
  await expect(content(page).getByText('may not have gone through')).toBeVisible()
  await expect(content(page).locator('.row', { hasText: 'Facette' }).getByLabel('Hidden')).toBeVisible()
})

for (const { action, screen = '', selectedItem = '', change, hasStateIcon = true, reloads } of failingChanges)
  test(`the screen stays usable when ${action} is refused or the item no longer exists`, async ({ page, platform }) => {
    const { world, state } = platform
    world.catalogues.specialOffers = [{ ...offer }]
    const cataloguesBefore = structuredClone(world.catalogues)
    const session = { PAGE_TempValue: selectedItem }
    const app = await openAndPauseClock(page, platform, `${catalogueScreen}${screen}`, { session })
    for (const [index, outcome] of ['off', 'vide'].entries()) {
      const response = createResponse(platform, `on<@>1174<@>${outcome}`)
      state.trouble = verb => (/_(yn|edit|dell|add|addOK)$/.test(verb) ? response : undefined)
      await app.locator('body').evaluate(body => body.classList.add('before-reload'))
      await change(app)
      if (outcome === 'vide') await expect(app.getByRole('img', { name: 'Loading…' })).toBeHidden()
      else if (hasStateIcon) await expect(app.getByRole('img', { name: 'Refused' })).toBeVisible()
      await page.clock.runFor(500)
      await expect(app.locator('[aria-busy=true]')).toHaveCount(0)
      await expect(app.locator('body.before-reload')).toHaveCount(reloads[index] ? 0 : 1)
    }
    expect(world.catalogues).toEqual(cataloguesBefore)
  })
