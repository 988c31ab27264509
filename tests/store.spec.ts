// A practice buys in the store: from the shelf to the door.
import type { FrameLocator, Page } from '@playwright/test'
import { terminalCommands } from '../server/commands'
import type { Platform } from '../server/platform'
import { encrypted_replace_b64 } from '../src/core/wire/envelope'
import { practiceLayout } from '../src/core/wire/rights'
import {
  content,
  expect,
  expectScreen,
  findNetwork,
  loseNetwork,
  open,
  readStorage,
  signIn,
  suspendAppUntil,
  test,
} from './app'
import { fakeCameraOptions, showToCamera } from './camera'
import { recordOpenedLinks } from './phone'

test.use(fakeCameraOptions)

const hub = 'HomeAplication_p2'

const begin = async (page: Page, platform: Platform, of: Parameters<typeof signIn>[2] = {}, screen = hub) => {
  await signIn(page, platform, { kind: 'dentiste', language: 'en', ...of })
  await open(page, screen)
  return content(page)
}

/** As a list or a notification opens it. */
const product = (id: string) => ({ PAGE_TempValue: `NOTIFICATION<@@>${id}` })
const inCart = (...lines: string[]) => ({ STORS_Panier: lines.join('<@@>'), STORS_PanierNBR: String(lines.length) })

const asked = ({ log }: Platform, ending: string) => log.filter(verb => verb.endsWith(ending)).length
const ordersOf = ({ world }: Platform, id: string) =>
  world.store.orders.filter(({ account, product }) => account === '1' && product === id)

const choosePayment = async (app: FrameLocator, mode = 'pay cash') => {
  await app.getByRole('button', { name: 'Send the request' }).click()
  await app.getByRole('button', { name: mode }).click()
}

const orderAndPay = async (app: FrameLocator, mode?: string) => {
  await choosePayment(app, mode)
  await app.getByRole('button', { name: 'Confirmation' }).click()
}

test('an offer that somebody swiped to is in sight again when they come back', async ({ page, platform }) => {
  const opened = await recordOpenedLinks(page)
  const app = await begin(page, platform)
  const offer = app.locator('.offers').getByRole('button').last()
  await offer.click()
  await app.getByRole('button', { name: 'WhatsApp' }).click()
  await expect.poll(() => opened.map(decodeURIComponent).join()).toContain('PRIX : \n80 DH')
  await app.getByRole('button', { name: 'Back' }).click()
  await expect(offer).toBeInViewport()
})

/** A product that has a film, and one picture or none. */
const beginWithFilm = async (page: Page, platform: Platform, picture: string) => {
  await page.route('https://www.youtube.com/**', route => route.fulfill({ contentType: 'text/html', body: 'The film' }))
  const record = `on<@>1174<@>103<_>1<_>Gloves<_>${picture}<@>vide<@>film`
  const ajx = encrypted_replace_b64(platform.release.Divor_CodInstallID, record)
  platform.state.trouble = verb =>
    verb.endsWith('_Produit') ? { ajx, ajxER: 'vide', ...platform.tokens(platform.askerOf('session')) } : undefined
  const more = { LSL_GISTION__CompteUserSersocketIo: 'y<_>1' }
  return begin(page, platform, { session: product('103'), more }, `${hub}_produit`)
}

test('a product’s film loads when somebody chooses it, each time, and ends when they leave it', async ({
  page,
  platform,
}) => {
  const story: string[] = []
  page.on('request', request => request.url().includes('/embed/') && story.push('loads'))
  const app = await beginWithFilm(page, platform, 'img/icon.svg')
  const choices = app.getByRole('button', { name: 'Gloves', exact: true })
  for (const _ of ['first', 'again']) {
    await choices.first().click()
    await expect(app.locator('iframe')).toBeHidden()
    story.push('chosen')
    await choices.last().click()
    await expect(app.frameLocator('iframe').getByText('The film')).toBeVisible()
  }
  expect(story).toEqual(['chosen', 'loads', 'chosen', 'loads'])
})

test('a practice finds gloves, keeps them in its cart, and orders them', async ({ page, platform }) => {
  test.slow()
  const app = await begin(page, platform, {}, 'HomeAplication_plus')
  await app.getByRole('button', { name: 'Store' }).click()
  await app.getByRole('button', { name: 'Hygiene and protection' }).click()
  await expect(app.getByText('out of stock')).toBeVisible()
  await expect(app.getByRole('button', { name: 'FFP2 masks' })).toHaveCount(0)
  await app.getByRole('button', { name: 'Nitrile gloves' }).click()

  await app.getByRole('combobox').selectOption('1014')
  // One is the least that can be ordered.
  await app.getByRole('button', { name: 'Less' }).click()
  await app.getByRole('button', { name: 'More' }).click()
  await expect(app.getByText('168 DH')).toBeVisible()
  // Whoever thinks again about ordering at once finds the same choice, and what they were reading.
  const scrolled = () => app.locator('body').evaluate(() => window.scrollY)
  await app.locator('body').evaluate(() => window.scrollTo(0, 60))
  await app.getByRole('button', { name: 'Send the request' }).click()
  await app.getByRole('button', { name: 'pay cash' }).click()
  await expect(app.getByText('XL 2 × 84 DH = 168 DH pay cash')).toBeVisible()
  await app.getByRole('button', { name: 'Cancel' }).click()
  await expect(app.getByRole('button', { name: 'Send the request' })).toBeVisible()
  await expect(app.getByRole('combobox')).toHaveValue('1014')
  await expect(app.getByText('168 DH')).toBeVisible()
  await expect.poll(scrolled).toBeGreaterThan(0)
  await app.getByRole('button', { name: 'Add to cart' }).click()
  await app.getByRole('button', { name: 'Waiting cart 1' }).click()

  await expect(app.getByText('2 × 84 DH 168 DH')).toBeVisible()
  await app.getByRole('button', { name: 'Nitrile gloves', exact: false }).first().click()
  await expect(app.getByRole('combobox')).toHaveValue('1014')
  // It is in the cart already, which shows it; the way back leads here.
  await app.getByRole('button', { name: 'Add to cart' }).click()
  await expect(app.getByText('2 × 84 DH')).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(app.getByRole('combobox')).toHaveValue('1014')
  await orderAndPay(app)
  await app.getByRole('button', { name: 'Nitrile gloves, box of 100 XL Quantity : 2 168 DH (pay cash)' }).click()
  await expect(app.getByText('84 DH', { exact: true })).toBeVisible()
  expect(ordersOf(platform, '101')).toMatchObject([{ quantity: 2, unitPrice: 84, option: 'XL', mode: 'Especes' }])
  expect(platform.world.store.products.find(({ id }) => id === '101')?.stock).toBe(238)
  expect(await readStorage(page, 'STORS_Panier', 'STORS_PanierNBR')).toEqual(['', '0'])

  await app.getByRole('button', { name: 'Cancel' }).first().click()
  await expect(app.getByRole('button', { name: 'Nitrile gloves' })).toHaveCount(0)
  expect(platform.world.store.products.find(({ id }) => id === '101')?.stock).toBe(240)
})

test('an order whose answer got lost is never placed twice', async ({ page, platform }) => {
  const cart = inCart('103,1,1031')
  const app = await begin(page, platform, { session: product('103'), more: cart }, `${hub}_produit`)
  platform.state.trouble = verb => {
    if (verb.endsWith('_commandProduit')) return 'lost'
    // The list of orders fails at first.
    if (verb.endsWith('_ListcommandProduit') && asked(platform, '_ListcommandProduit') < 5) return 503
  }
  await orderAndPay(app)
  await expect(app.getByText('We got no answer')).toBeVisible()
  await expect(app.getByRole('button', { name: /^Sterile surgical gloves/ })).toBeVisible()
  expect(asked(platform, '_commandProduit')).toBe(1)
  // The list shows it, so the cart doesn't offer it once more.
  expect(await readStorage(page, 'STORS_Panier', 'STORS_PanierNBR')).toEqual(['', '0'])

  await app.getByRole('button', { name: 'Your favorites list' }).click()
  await expect(app.getByRole('heading', { name: 'Your favorites list' })).toBeVisible()
  await app.getByRole('button', { name: 'List of requests sent' }).click()
  await expect(app.getByRole('button', { name: /^Sterile surgical gloves/ })).toBeVisible()
  await expect(app.getByText('We got no answer')).toHaveCount(0)
})

for (const picture of ['img/icon.svg', 'vide'])
  test(`no advertisement opens over a film, picture ${picture}`, async ({ page, platform }) => {
    const line = page.waitForEvent('websocket')
    await page.clock.install()
    const app = await beginWithFilm(page, platform, picture)
    await line
    if (picture !== 'vide') await app.getByRole('button', { name: 'Gloves', exact: true }).last().click()
    await expect(app.frameLocator('iframe').getByText('The film')).toBeVisible()
    terminalCommands.run(platform, 'ad', ['popup', 'Congress'])
    platform.changed()
    await expect.poll(() => platform.log).toContain('ADS')
    await page.clock.runFor(5000)
    await expect(page.getByRole('dialog')).toBeHidden()
    await app.getByRole('button', { name: 'Back' }).click()
    await expect(page.getByRole('dialog')).toContainText('Congress')
  })

test('whoever loses the network right behind an order finds it among their orders', async ({ page, platform }) => {
  const app = await begin(page, platform, { session: product('103') }, `${hub}_produit`)
  await orderAndPay(app)
  await expect(app.getByText('Done')).toBeVisible()
  await loseNetwork(page)
  await expectScreen(page, 'PageEvents_ConnectionInternet')
  await findNetwork(page)
  await expectScreen(page, `${hub}_HistoryListCommand`)
})

test('no advertisement opens before somebody has read what became of their order', async ({ page, platform }) => {
  const line = page.waitForEvent('websocket')
  const more = { LSL_GISTION__CompteUserSersocketIo: 'y<_>1' }
  await page.clock.install()
  const app = await begin(page, platform, { session: product('103'), more }, `${hub}_produit`)
  await line
  await orderAndPay(app)
  await page.clock.pauseAt(Date.now() + 1000)
  terminalCommands.run(platform, 'ad', ['page', 'Congress'])
  platform.changed()
  await expect.poll(() => platform.log).toContain('ADS')
  const order = app.getByRole('button', { name: /^Sterile surgical gloves/ })
  await expect(async () => {
    await page.clock.runFor(500)
    expect(await order.isVisible()).toBe(true)
  }).toPass()
  await page.clock.runFor(1000)
  expect(await readStorage(page, 'LS_CompteUser_ADStous_ListeIDADS')).toEqual([null])
  await page.clock.resume()
  await expect(app.getByRole('heading', { name: 'Congress' })).toBeVisible()
  await app.getByRole('button', { name: 'Back' }).click()
  await expect(order).toBeVisible()
})

test('no advertisement opens while somebody decides on an order, reads that it got no answer, or waits for a list', async ({
  page,
  platform,
}) => {
  const line = page.waitForEvent('websocket')
  await page.clock.install()
  const more = { LSL_GISTION__CompteUserSersocketIo: 'y<_>1' }
  const app = await begin(page, platform, { session: product('103'), more }, `${hub}_produit`)
  platform.state.trouble = verb => (verb.endsWith('_commandProduit') ? 'lost' : undefined)
  /** Keeps all answers back until what it gives is called. */
  const holdAnswers = async () => {
    let release = () => {}
    const released = new Promise<void>(resolve => {
      release = resolve
    })
    await page.route('**/Apps.php*', route => released.then(() => route.fallback()))
    return release
  }
  const noneOpens = async () => {
    await page.clock.runFor(5000)
    await expect(page.getByRole('dialog')).toBeHidden()
  }
  await line
  terminalCommands.run(platform, 'ad', ['popup', 'Congress'])
  platform.changed()
  await expect.poll(() => platform.log).toContain('ADS')
  const releasePayment = await holdAnswers()
  await app.getByRole('button', { name: 'Send the request' }).click()
  await noneOpens()
  releasePayment()
  await app.getByRole('button', { name: 'pay cash' }).click()
  await noneOpens()
  await app.getByRole('button', { name: 'Confirmation' }).click()
  await expect(app.getByText('We got no answer')).toBeVisible()
  await expect(app.getByRole('button', { name: /^Sterile surgical gloves/ })).toBeVisible()
  await noneOpens()

  const releaseOrders = await holdAnswers()
  await app.getByRole('button', { name: 'Your favorites list' }).click()
  await expect(app.getByText('Loading')).toBeVisible()
  await noneOpens()
  releaseOrders()
  await expect(page.getByRole('dialog')).toContainText('Congress')
})

test('whoever leaves before an order is answered finds the orders next', async ({ page, platform }) => {
  const app = await begin(page, platform, { session: product('103') }, `${hub}_produit`)
  let releaseAnswer = () => {}
  const released = new Promise<void>(resolve => {
    releaseAnswer = resolve
  })
  await page.route('**/Apps.php?*', async route => {
    const response = await route.fetch()
    if (platform.log.at(-1)?.endsWith('_commandProduit')) await released
    await route.fulfill({ response }).catch(() => {})
  })
  await orderAndPay(app)
  await expect.poll(() => ordersOf(platform, '103')).toHaveLength(1)
  await app.getByRole('button', { name: 'Back' }).click()
  await expect(app.getByText('We got no answer')).toBeVisible()
  await expect(app.getByRole('button', { name: /^Sterile surgical gloves/ })).toBeVisible()
  releaseAnswer()

  // They have seen them: the store is open again.
  await app.getByRole('button', { name: 'Your favorites list' }).click()
  await expect(app.getByRole('heading', { name: 'Your favorites list' })).toBeVisible()
  await expect(app.getByText('We got no answer')).toHaveCount(0)
})

test('an order that certainly wasn’t placed is sent again by itself', async ({ page, platform }) => {
  const app = await begin(page, platform, { session: product('103') }, `${hub}_produit`)
  const tokens = { TVG: 'g1', TVU: 'u1', TVC: 'c1', TVCU: 'l401' }
  platform.state.trouble = verb =>
    verb.endsWith('_commandProduit') && asked(platform, '_commandProduit') < 3
      ? { ajx: 'vide', ajxER: 'vide200', ...tokens }
      : undefined
  await orderAndPay(app, 'credit account')
  await expect(app.getByRole('heading', { name: 'List of requests sent' })).toBeVisible()
  expect(ordersOf(platform, '103')).toHaveLength(1)
  // What isn't in the cart waits for no list of orders, which may be long.
  const verbs = platform.log.filter(verb => verb.endsWith('commandProduit'))
  expect(verbs.findIndex(verb => verb.includes('_List'))).not.toBe(0)
})

for (const how of ['fails', 'never comes'])
  test(`an order from the cart leaves although the list of orders ${how}`, async ({ page, platform }) => {
    await page.clock.install()
    const app = await begin(page, platform, { session: product('103'), more: inCart('103,1,1031') }, `${hub}_produit`)
    const isOrdered = () => ordersOf(platform, '103').length > 0
    let isAsked = () => {}
    const asked = new Promise<void>(resolve => {
      isAsked = resolve
    })
    let isRefused = false
    platform.state.trouble = verb => {
      // Another attempt waits no second time.
      if (verb.endsWith('_commandProduit') && !isRefused) {
        isRefused = true
        return { ajx: 'vide', ajxER: 'vide200' }
      }
      if (!verb.endsWith('_ListcommandProduit') || isOrdered()) return
      isAsked()
      return how === 'fails' ? 503 : undefined
    }
    await page.route('**/Apps.php?*', async route => {
      const before = isOrdered()
      const response = await route.fetch()
      const isList = platform.log.at(-1)?.endsWith('_ListcommandProduit')
      if (how === 'fails' || before || !isList) await route.fulfill({ response }).catch(() => {})
    })
    await orderAndPay(app)
    await asked
    await page.clock.pauseAt(Date.now() + 16_000)
    await expect.poll(isOrdered).toBe(true)
    await page.clock.resume()
    await expect(app.getByRole('heading', { name: 'List of requests sent' })).toBeVisible()
    expect(ordersOf(platform, '103')).toHaveLength(1)
    expect(await readStorage(page, 'STORS_Panier', 'STORS_PanierNBR')).toEqual(['', '0'])
  })

test('a refused order leaves everything as it was, and tells what has changed', async ({ page, platform }) => {
  const more = inCart('104,3,vide')
  const app = await begin(page, platform, { session: product('104'), more }, `${hub}_produit`)
  await app.getByRole('button', { name: 'More' }).click()
  const masks = platform.world.store.products.find(({ id }) => id === '104')!
  Object.assign(masks, { stock: 1, price: masks.price + 5 })
  await orderAndPay(app)
  await expect(app.getByRole('alert')).toContainText('It is now 44.9 DH. Still available: 1.')
  await expect(app.getByText('89.8 DH')).toBeVisible()
  expect(ordersOf(platform, '104')).toEqual([])
  expect(await readStorage(page, 'STORS_PanierNBR')).toEqual(['1'])

  platform.world.store.products = platform.world.store.products.filter(other => other !== masks)
  await orderAndPay(app)
  await expect(app.getByRole('alert')).toContainText('Out of stock.')
  await expect(app.getByRole('button', { name: 'Send the request' })).toHaveCount(0)
})

test('nobody gets another size in place of the one that they chose', async ({ page, platform }) => {
  const gloves = platform.world.store.products.find(({ id }) => id === '101')!
  const withdraw = (size: string) => {
    gloves.options = gloves.options.filter(({ label }) => label !== size)
  }
  const gone = 'The option you chose is no longer available.'
  const ways = { name: /Send the request|Add to cart|More/ }
  // The first one stands chosen from the start.
  const app = await begin(page, platform, { session: product('101') }, `${hub}_produit`)
  await expect(app.getByRole('combobox')).toHaveValue('1011')
  for (const _ of ['two', 'three']) await app.getByRole('button', { name: 'More' }).click()
  withdraw('S')
  gloves.stock = 2
  await orderAndPay(app)
  await expect(app.getByRole('alert')).toHaveText(`The order wasn’t accepted. ${gone} Still available: 2.`)
  await expect(app.getByRole('button', ways)).toHaveCount(0)
  await app.getByRole('combobox').selectOption('L')
  await app.getByRole('button', { name: 'Less' }).click()
  await orderAndPay(app)
  await expect.poll(() => ordersOf(platform, '101')).toMatchObject([{ option: 'L', quantity: 2 }])

  gloves.stock = 5
  const cart = await begin(page, platform, { more: inCart('101,5,1014') }, `${hub}_Panier`)
  const line = cart.getByRole('button', { name: /^Nitrile gloves.* XL/ })
  await line.waitFor()
  withdraw('XL')
  await line.click()
  await expect(cart.getByText(gone)).toBeVisible()
  await expect(cart.getByRole('button', ways)).toHaveCount(0)
  // Without any sizes it can be ordered as it is, by whoever knows that.
  gloves.options = []
  await page.reload()
  await expect(cart.getByRole('button', ways)).toHaveCount(3)
  await expect(cart.getByText(gone)).toBeVisible()
  // What the store no longer sells at all can't be ordered.
  platform.world.store.products = platform.world.store.products.filter(other => other !== gloves)
  await page.reload()
  await expect(cart.getByText('out of stock')).toBeVisible()
  await expect(cart.getByText(gone)).toHaveCount(0)
  await expect(cart.getByRole('button', ways)).toHaveCount(0)
  // From a list it opens with what the list knew.
  const list = await begin(page, platform)
  const offer = list.locator('.offers').getByRole('button').first()
  await offer.waitFor()
  platform.world.store.products = []
  await offer.click()
  await expect(list.getByRole('button', ways)).toHaveCount(3)
})

test('whoever taps again while the ways to pay are looked up asks once', async ({ page, platform }) => {
  const app = await begin(page, platform, { session: product('103') }, `${hub}_produit`)
  const order = app.getByRole('button', { name: 'Send the request' })
  await order.waitFor()
  let answer = () => {}
  const answered = new Promise<void>(resolve => {
    answer = resolve
  })
  await page.route('**/Apps.php?*', async route => {
    const response = await route.fetch()
    await answered
    await route.fulfill({ response })
  })
  await order.click()
  await order.click()
  answer()
  await expect(app.getByRole('button', { name: 'pay cash' })).toBeVisible()
  expect(asked(platform, '_InfoListModPayementCompteGeneral')).toBe(1)
})

test('each account pays by the modes that it has', async ({ page, platform }) => {
  const { payments } = platform.world.store
  const offer = async (kind: string) => {
    const app = await begin(page, platform, { kind, session: product('104') }, `${hub}_produit`)
    await app.getByRole('button', { name: 'Send the request' }).click()
    return app
  }
  await expect((await offer('chirurgien_dentiste')).getByText('Your payment methods have been disabled')).toBeVisible()
  await expect((await offer('orthodontiste')).getByText('Payment methods are not specified')).toBeVisible()

  payments['1'] = { cash: false, credit: { limit: 100, used: 100 }, cards: true }
  const app = await offer('dentiste')
  await expect(app.getByRole('button', { name: 'pay cash' })).toHaveCount(0)
  await app.getByRole('button', { name: 'Visa Card' }).click()
  await expect(app.getByText('Visa Card : Not available yet')).toBeVisible()
  await app.getByRole('button', { name: 'credit account' }).click()
  await expect(app.getByText('100%')).toBeVisible()

  payments['1'] = { cash: true, credit: { limit: 100, used: 101 } }
  const over = await offer('dentiste')
  await expect(over.getByRole('button', { name: 'pay cash' })).toBeVisible()
  await expect(over.getByRole('button', { name: 'credit account' })).toHaveCount(0)
})

test('a cart that was emptied stays empty, whatever the store still answers', async ({ page, platform }) => {
  const more = inCart('101,2,1012', '199,1,vide', '104,1,vide')
  const app = await begin(page, platform, { more }, `${hub}_Panier`)
  await expect(app.getByText(/197\.90?\sDH/)).toBeVisible()
  await expect(app.getByText('We removed from your cart what is no longer sold.')).toBeVisible()
  expect(await readStorage(page, 'STORS_Panier')).toEqual(['101,2,1012<@@>104,1,vide'])

  let releaseAnswers = () => {}
  const released = new Promise<void>(resolve => {
    releaseAnswers = resolve
  })
  await page.route('**/Apps.php?*', async route => {
    const response = await route.fetch()
    await released
    await route.fulfill({ response })
  })
  await app.getByRole('button', { name: 'Delete : Nitrile gloves' }).click()
  await expect(app.getByText('Nitrile gloves')).toHaveCount(0)
  await expect(app.getByText(/197\.90?\sDH/)).toHaveCount(0)
  await expect(app.getByRole('button', { name: 'Surgical masks' })).not.toHaveCount(0)
  expect(await readStorage(page, 'STORS_Panier')).toEqual(['104,1,vide'])
  await app.getByRole('button', { name: 'Empty shopping cart' }).click()
  releaseAnswers()
  await expect(app.getByText('The cart is empty')).toBeVisible()
  await page.unrouteAll({ behavior: 'wait' })
  await expect(app.getByText('The cart is empty')).toBeVisible()
  expect(await readStorage(page, 'STORS_Panier', 'STORS_PanierNBR')).toEqual(['', '0'])
})

test('a cart in which nothing is sold any more says so, and can be emptied', async ({ page, platform }) => {
  const app = await begin(page, platform, { more: inCart('199,1,vide') }, `${hub}_Panier`)
  await expect(app.getByText('What is in your cart is no longer sold.')).toBeVisible()
  await app.getByRole('button', { name: 'Empty shopping cart' }).click()
  await expect(app.getByText('The cart is empty')).toBeVisible()
})

test('a favourite is marked once, found again, and removed on second thought', async ({ page, platform }) => {
  const app = await begin(page, platform, { session: product('104') }, `${hub}_produit`)
  await app.getByRole('button', { name: 'Add to your favorites' }).click()
  await expect(app.getByRole('img', { name: 'Your favorites list' })).toBeVisible()
  await app.getByRole('button', { name: 'Back' }).click()
  await app.getByRole('button', { name: 'Your favorites list' }).click()
  await expect(app.getByText('saved products : 4')).toBeVisible()
  await app.getByRole('button', { name: /^Surgical masks/ }).click()
  await expectScreen(page, `${hub}_produit`)
  await page.keyboard.press('Escape')

  await app.getByRole('button', { name: 'Delete : Surgical masks' }).dblclick()
  await app.getByRole('button', { name: 'Cancel' }).click()
  await app.getByRole('button', { name: 'Delete : Surgical masks' }).click()
  await app.getByRole('button', { name: 'Delete : Surgical masks' }).click()
  await expect(app.getByText('saved products : 3')).toBeVisible()
  await expect(app.getByText('Surgical masks')).toHaveCount(0)
  expect(platform.world.store.favourites.map(({ product }) => product)).not.toContain('104')
})

test('a guest looks around without prices', async ({ page, platform }) => {
  const session = { STORS_info_classproduit: 'Gloves<@>1' }
  const app = await begin(page, platform, { guest: true, session }, `${hub}_class`)
  await expect(app.getByText('** DH').first()).toBeVisible()
  await expect(app.getByText(/\d DH/)).toHaveCount(0)
  await app.getByRole('button', { name: 'Protective glasses' }).click()
  await expect(app.getByRole('button', { name: 'create an account' })).toBeVisible()
  await expect(app.getByText('** DH')).toBeVisible()
  await expect(app.getByRole('button', { name: 'Send the request' })).toHaveCount(0)
})

test('staff sees the orders that it may see', async ({ page, platform }) => {
  const { orders } = platform.world.store
  for (const order of orders.filter(({ account }) => account === '1').slice(1)) order.user = '201'
  const withFlags = (...flags: string[]) =>
    practiceLayout.map(items => items.map(([name]) => (flags.includes(name) ? 'y' : 'n')).join()).join('@')
  const seen = async (...flags: string[]) => {
    const app = await begin(page, platform, { permissions: withFlags(...flags) }, `${hub}_HistoryListCommand`)
    await expect(app.getByText(/^N° : |You do not have all/).first()).toBeVisible()
    return app.getByText(/^N° : /).count()
  }
  expect(await seen('spopvazuzozoduv_ny')).toBe(0)
  expect(await seen('spopvazuzozoduv_panier')).toBe(1)
  expect(await seen('spopvazuzozoduv_history_commandEncour')).toBe(4)
  expect(await seen('spopvazuzozoduv_history_commandLast')).toBe(6)
  // Only their own can be cancelled.
  for (const order of orders) order.state = '0'
  await page.reload()
  await expect(content(page).getByRole('button', { name: 'Cancel' })).toHaveCount(1)
})

test('an order that has moved on meanwhile isn’t cancelled, and a word says so', async ({ page, platform }) => {
  const app = await begin(page, platform, {}, `${hub}_HistoryListCommand`)
  const cancel = app.getByRole('button', { name: 'Cancel' })
  await expect(cancel.first()).toBeVisible()
  for (const order of platform.world.store.orders) if (order.state === '0') order.state = '2'
  await cancel.first().click()
  await expect(app.getByRole('dialog', { name: 'This wasn’t done' })).toBeVisible()
  await expect(cancel).toHaveCount(0)
})

test('nobody cancels an order that has taken the place of theirs, or one twice', async ({ page, platform }) => {
  const { store } = platform.world
  await page.clock.install()
  const app = await begin(page, platform, {}, `${hub}_HistoryListCommand`)
  const cancel = app.getByRole('button', { name: 'Cancel' })
  await cancel.focus()
  await page.clock.pauseAt(Date.now() + 5000)
  const takeUpBehindColleague = async (id: string, time: string) => {
    store.orders.push({ ...store.orders[0]!, id })
    await suspendAppUntil(page, time)
  }
  await takeUpBehindColleague('900', '2031-01-15T08:00:00')
  await expect(cancel).toHaveCount(2)
  // What has moved takes no tap for a moment.
  await expect.poll(() => app.locator('body').evaluate(() => document.getAnimations().length)).toBe(0)
  await page.keyboard.press('Enter')

  const waiting: (() => Promise<void>)[] = []
  await page.route('**/Apps.php*', async route => {
    if (!route.request().frame().url().endsWith('HistoryListCommand')) return route.continue()
    const response = await route.fetch()
    waiting.push(() => route.fulfill({ response }))
  })
  await takeUpBehindColleague('901', '2031-01-16T08:00:00')
  await cancel.last().click()
  await expect.poll(() => waiting.length).toBe(2)
  for (const arrive of waiting) await arrive()
  await expect(app.getByRole('img', { name: 'Done' })).toBeVisible()
  expect(store.orders.filter(({ account, state }) => account === '1' && state === '0')).toMatchObject([
    { id: '900' },
    { id: '901' },
  ])
})

test('the courier’s code confirms the delivery, and no other', async ({ page, platform, context }) => {
  const [, address = ''] = terminalCommands.run(platform, 'order', ['809']).match(/(\/site\/\S+)$/) ?? []
  const courier = await context.newPage()
  await courier.goto(address)
  await expect(courier.getByRole('heading', { name: 'N° 809' })).toBeVisible()

  showToCamera('809')
  const app = await begin(page, platform, {}, `${hub}_HistoryListCommand`)
  await app.getByRole('button', { name: 'Confirm the delivery' }).last().click()
  await expect(page.locator('img[src*="imgscan_last"]')).toBeVisible()
  let goOn = () => {}
  const mayGoOn = new Promise<void>(resolve => {
    goOn = resolve
  })
  await page.route('**/Apps.php?*', route => mayGoOn.then(() => route.continue()))
  showToCamera('808')
  await expect(page.getByRole('heading')).toHaveText('Loading…')
  goOn()
  await expect(page.locator('img[src*="imgscan_check"]')).toBeVisible()
  await expect(app.getByRole('button', { name: 'Confirm the delivery' })).toHaveCount(1)
  expect(platform.world.store.orders.find(({ id }) => id === '808')?.state).toBe('4')
})
