// The store, from finding a product to confirming its delivery.
import type { FrameLocator, Page } from '@playwright/test'
import type { Platform } from '../server/platform'
import { terminalCommands } from '../server/terminal'
import { successCode, writeFailedCode } from '../src/core/wire/responseCodes'
import { practiceLayout } from '../src/core/wire/rightsLayouts'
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
import { countRequests, createDeferred, createResponse, failRequests, holdRequests, holdResponses } from './servers'

test.use(fakeCameraOptions)

const home = 'HomeAplication_p2'

const openStore = async (page: Page, platform: Platform, user: Parameters<typeof signIn>[2] = {}, screen = home) => {
  await signIn(page, platform, { kind: 'dentiste', language: 'en', ...user })
  await open(page, screen)
  return content(page)
}

/** Returns the stored values with which the product's page opens that product, as from a notification. */
const product = (id: string) => ({ PAGE_TempValue: `NOTIFICATION<@@>${id}` })
const inCart = (...lines: string[]) => ({ STORS_Panier: lines.join('<@@>'), STORS_PanierNBR: String(lines.length) })

/** Returns the practice's orders of a product. */
const ordersOf = ({ world }: Platform, id: string) =>
  world.store.orders.filter(({ account, product }) => account === '1' && product === id)

const selectPayment = async (app: FrameLocator, mode = 'pay cash') => {
  await app.getByRole('button', { name: 'Send the request' }).click()
  await app.getByRole('button', { name: mode }).click()
}

const orderAndPay = async (app: FrameLocator, mode?: string) => {
  await selectPayment(app, mode)
  await app.getByRole('button', { name: 'Confirmation' }).click()
}

test('restores the store’s scroll position when the user returns from an offer', async ({ page, platform }) => {
  const opened = await recordOpenedLinks(page)
  const app = await openStore(page, platform)
  const offer = app.locator('.offers').getByRole('button').last()
  await offer.click()
  await app.getByRole('button', { name: 'WhatsApp' }).click()
  await expect.poll(() => opened.map(decodeURIComponent).join()).toContain('PRIX : \n80 DH')
  await app.getByRole('button', { name: 'Back' }).click()
  await expect(offer).toBeInViewport()
})

/** Opens a product that has a video, and one picture or none ("vide"). */
const openProductWithVideo = async (page: Page, platform: Platform, picture: string) => {
  await page.route('https://www.youtube.com/**', route => route.fulfill({ contentType: 'text/html', body: 'The film' }))
  const record = `on<@>${successCode}<@>103<_>1<_>Gloves<_>${picture}<@>vide<@>film`
  platform.state.trouble = verb => (verb.endsWith('_Produit') ? createResponse(platform, record) : undefined)
  const more = { LSL_GISTION__CompteUserSersocketIo: 'y<_>1' }
  return openStore(page, platform, { session: product('103'), more }, `${home}_produit`)
}

test('loads a product’s video only when the user opens the video', async ({ page, platform }) => {
  const events: string[] = []
  page.on('request', request => request.url().includes('/embed/') && events.push('video loads'))
  const app = await openProductWithVideo(page, platform, 'img/icon.svg')
  const thumbnails = app.getByRole('button', { name: 'Gloves', exact: true })
  for (const _ of ['first time', 'second time']) {
    await thumbnails.first().click()
    await expect(app.locator('iframe')).toBeHidden()
    events.push('video selected')
    await thumbnails.last().click()
    await expect(app.frameLocator('iframe').getByText('The film')).toBeVisible()
  }
  expect(events).toEqual(['video selected', 'video loads', 'video selected', 'video loads'])
})

test('lets a practice order a product from the cart and cancel the order', async ({ page, platform }) => {
  test.slow()
  const app = await openStore(page, platform, {}, 'HomeAplication_plus')
  await app.getByRole('button', { name: 'Store' }).click()
  await app.getByRole('button', { name: 'Hygiene and protection' }).click()
  await expect(app.getByText('out of stock')).toBeVisible()
  await expect(app.getByRole('button', { name: 'FFP2 masks' })).toHaveCount(0)
  await app.getByRole('button', { name: 'Nitrile gloves' }).click()

  await app.getByRole('combobox').selectOption('1014')
  // The quantity can't be less than 1.
  await app.getByRole('button', { name: 'Less' }).click()
  await app.getByRole('button', { name: 'More' }).click()
  await expect(app.getByText('168 DH')).toBeVisible()
  // Cancelling the checkout keeps the user's choice and the scroll position.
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
  // The product is already in the cart, so the cart opens instead. The back key returns to the product.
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

test('doesn’t place an order twice if the response is lost', async ({ page, platform }) => {
  const cart = inCart('103,1,1031')
  const app = await openStore(page, platform, { session: product('103'), more: cart }, `${home}_produit`)
  platform.state.trouble = verb => {
    if (verb.endsWith('_commandProduit')) return 'lost'
    // The list of orders fails at first.
    if (verb.endsWith('_ListcommandProduit') && countRequests(platform, '_ListcommandProduit') < 5) return 503
  }
  await orderAndPay(app)
  await expect(app.getByText('may not have gone through')).toBeVisible()
  await expect(app.getByRole('button', { name: /^Sterile surgical gloves/ })).toBeVisible()
  expect(countRequests(platform, '_commandProduit')).toBe(1)
  // The order is in the list, so its line was removed from the cart.
  expect(await readStorage(page, 'STORS_Panier', 'STORS_PanierNBR')).toEqual(['', '0'])

  await app.getByRole('button', { name: 'Your favorites list' }).click()
  await expect(app.getByRole('heading', { name: 'Your favorites list' })).toBeVisible()
  await app.getByRole('button', { name: 'List of requests sent' }).click()
  await expect(app.getByRole('button', { name: /^Sterile surgical gloves/ })).toBeVisible()
  await expect(app.getByText('may not have gone through')).toHaveCount(0)
})

test('sends no second order for a cart line if the servers process the first one late', async ({ page, platform }) => {
  const { orders } = platform.world.store
  const cart = inCart('103,1,1031', '104,1,vide')
  const app = await openStore(page, platform, { session: product('103'), more: cart }, `${home}_produit`)
  const failsFirst = (verb: string) => verb.endsWith('_commandProduit') && countRequests(platform, verb) === 1
  platform.state.trouble = verb => (failsFirst(verb) ? 504 : undefined)
  await orderAndPay(app)
  await expect(app.getByRole('heading', { name: 'List of requests sent' })).toBeVisible()
  await expect(app.getByRole('button', { name: 'Cancel' })).toBeVisible()
  await expect(app.getByRole('button', { name: /^Sterile surgical gloves/ })).toHaveCount(0)
  // The app still remembers the order after the user has ordered another product.
  await app.getByRole('button', { name: 'Waiting cart 2' }).click()
  await app.getByRole('button', { name: /^Surgical masks/ }).click()
  await orderAndPay(app)
  await expect(app.getByRole('heading', { name: 'List of requests sent' })).toBeVisible()
  // The user orders the gloves again, but by then, the servers have processed the first order.
  await app.getByRole('button', { name: 'Waiting cart 1' }).click()
  await app.getByRole('button', { name: /^Sterile surgical gloves/ }).click()
  await selectPayment(app)
  orders.push({ ...orders[0]!, id: '900', account: '1', product: '103', option: 'S' })
  await app.getByRole('button', { name: 'Confirmation' }).click()
  await expect(app.getByRole('heading', { name: 'List of requests sent' })).toBeVisible()
  await expect(app.getByRole('button', { name: /^Sterile surgical gloves/ })).toBeVisible()
  await expect(app.getByRole('button', { name: 'Waiting cart' })).toHaveAccessibleName('Waiting cart')
  // The user may have ordered another quantity this time.
  await expect(app.getByText('Check before you do it again')).toBeVisible()
  await expect(app.getByRole('dialog')).toHaveCount(0)
  expect(countRequests(platform, '_commandProduit')).toBe(2)
})

test('says that nothing was changed if the user leaves before an order is sent, even if the next screen loads slowly', async ({
  page,
  platform,
}) => {
  await page.clock.install()
  const more = inCart('103,1,1031')
  const app = await openStore(page, platform, { session: product('103'), more }, `${home}_produit`)
  await selectPayment(app)
  const releaseList = await holdResponses(page)
  await app.getByRole('button', { name: 'Confirmation' }).click()
  const releaseScreen = await holdRequests(page, { url: `**/?${home}` })
  // After 15 seconds, the app would send the order without the list.
  await page.clock.runFor(12_000)
  await app.getByRole('button', { name: 'Back' }).click()
  await page.waitForTimeout(3500)
  releaseScreen()
  releaseList()
  await expect(app.getByRole('dialog', { name: 'nothing was changed' })).toBeVisible()
  expect(countRequests(platform, '_commandProduit')).toBe(0)
})

for (const [earlierOrders, earlierIds] of [
  ['no earlier order', []],
  ['an earlier order of the same product', ['900']],
] as const)
  test(`recognises an order without a response, even if the list with ${earlierOrders} arrived while it was being sent`, async ({
    page,
    platform,
  }) => {
    await page.clock.install()
    const { orders } = platform.world.store
    for (const id of earlierIds) orders.push({ ...orders[0]!, id, account: '1', product: '103', option: 'S' })
    const more = inCart('103,1,1031')
    const app = await openStore(page, platform, { session: product('103'), more }, `${home}_produit`)
    const expectOrder = () => expect.poll(() => ordersOf(platform, '103').length).toBe(earlierIds.length + 1)
    await page.route('**/Apps.php?*', async route => {
      const response = await route.fetch()
      const verb = platform.log.at(-1) ?? ''
      if (verb.endsWith('_commandProduit')) return
      if (verb.endsWith('_ListcommandProduit')) await expectOrder()
      await route.fulfill({ response })
    })
    await orderAndPay(app)
    await expect.poll(() => countRequests(platform, '_ListcommandProduit')).toBe(1)
    await page.clock.runFor(16_000)
    await expectOrder()
    // The list has arrived.
    await expect.poll(() => readStorage(page, 'orderSent')).not.toEqual(['unknown<_>103<_>1031<_>S'])
    await page.clock.runFor(61_000)
    await expect(app.getByText('may not have gone through')).toBeVisible()
    await expect(app.getByRole('button', { name: /^Sterile surgical gloves/ })).toHaveCount(earlierIds.length + 1)
    expect(await readStorage(page, 'STORS_Panier')).toEqual([''])
  })

test('sends an order again without a check if it has certainly failed', async ({ page, platform }) => {
  const { orders } = platform.world.store
  orders.push({ ...orders[0]!, id: '900', account: '1', product: '103', option: 'S' })
  const more = inCart('103,1,1031')
  const app = await openStore(page, platform, { session: product('103'), more }, `${home}_produit`)
  const notSaved = createResponse(platform, `on<@>${writeFailedCode}<@>vide`)
  platform.state.trouble = verb => {
    if (verb.endsWith('_ListcommandProduit')) return 503
    if (verb.endsWith('_commandProduit')) return notSaved
  }
  await orderAndPay(app)
  await app.getByRole('dialog', { name: 'nothing was changed' }).getByRole('button', { name: 'Close' }).click()
  platform.state.trouble = undefined
  await orderAndPay(app)
  await expect(app.getByText('Done')).toBeVisible()
  expect(ordersOf(platform, '103')).toHaveLength(2)
})

for (const problem of ['fails to load', 'arrives late and already contains the new one'])
  test(`lets the user check an order without a response before they repeat it if the list of earlier orders ${problem}`, async ({
    page,
    platform,
  }) => {
    await page.clock.install()
    const more = inCart('103,1,1031')
    const app = await openStore(page, platform, { session: product('103'), more }, `${home}_produit`)
    const isOrdered = () => ordersOf(platform, '103').length > 0
    await selectPayment(app)
    if (problem === 'fails to load') {
      platform.state.trouble = verb => {
        if (verb.endsWith('_commandProduit')) return 'lost'
        if (!isOrdered()) return 503
      }
      await app.getByRole('button', { name: 'Confirmation' }).click()
    } else {
      let requestCount = 0
      const listArrived = createDeferred()
      await page.route('**/Apps.php?*', async (route, request) => {
        if (!request.frame().url().endsWith('_produit')) return route.continue()
        requestCount++
        if (requestCount === 1) {
          // The list contains the new order.
          await expect.poll(isOrdered).toBe(true)
          await route.fulfill({ response: await route.fetch() })
          listArrived.resolve()
        } else if (requestCount === 2) {
          // The response to the order is lost.
          await route.fetch()
          await listArrived.promise
          await route.abort()
        } else await route.continue()
      })
      await app.getByRole('button', { name: 'Confirmation' }).click()
      await expect.poll(() => requestCount).toBe(1)
      await page.clock.runFor(16_000)
    }
    await expect(app.getByText('may not have gone through')).toBeVisible()
    await expect(app.getByRole('button', { name: /^Sterile surgical gloves/ })).toBeVisible()
    platform.state.trouble = undefined

    const orderAgain = async () => {
      await app.getByRole('button', { name: 'Waiting cart 1' }).click()
      await expect(app.getByRole('button', { name: 'Empty shopping cart' })).toBeVisible()
      await app.getByRole('button', { name: /^Sterile surgical gloves/ }).click()
      await orderAndPay(app)
      await expect(app.getByRole('heading', { name: 'List of requests sent' })).toBeVisible()
    }
    await orderAgain()
    await expect(app.getByText('Check before you do it again')).toBeVisible()
    expect(ordersOf(platform, '103')).toHaveLength(1)
    await orderAgain()
    expect(ordersOf(platform, '103')).toHaveLength(2)
  })

test('forgets a refused order, even if the list of earlier orders arrives only afterwards', async ({
  page,
  platform,
}) => {
  await page.clock.install()
  const more = inCart('103,1,1031')
  const app = await openStore(page, platform, { session: product('103'), more }, `${home}_produit`)
  await selectPayment(app)
  platform.world.store.products.find(({ id }) => id === '103')!.stock = 0
  let hasListArrived = false
  await page.route('**/Apps.php?*', async route => {
    const response = await route.fetch()
    const isList = platform.log.at(-1)?.endsWith('_ListcommandProduit')
    if (isList) await expect(app.getByText('The order wasn’t accepted')).toBeVisible()
    await route.fulfill({ response })
    hasListArrived ||= isList === true
  })
  await app.getByRole('button', { name: 'Confirmation' }).click()
  await expect.poll(() => countRequests(platform, '_ListcommandProduit')).toBe(1)
  await page.clock.runFor(16_000)
  await expect.poll(() => hasListArrived).toBe(true)
  await page.clock.runFor(1000)
  expect(await readStorage(page, 'orderSent')).toEqual([''])
})

test('sends a second order for a cart line only when the list of orders shows that the first one wasn’t placed', async ({
  page,
  platform,
}) => {
  await page.clock.install()
  const more = { ...inCart('103,1,1031'), orderSent: '<_>103<_>1031<_>S' }
  const app = await openStore(page, platform, { session: product('103'), more }, `${home}_produit`)
  platform.state.trouble = verb => (verb.endsWith('_ListcommandProduit') ? 503 : undefined)
  await orderAndPay(app)
  const message = app.getByRole('dialog', { name: 'nothing was changed' })
  await message.getByRole('button', { name: 'Close' }).click()
  platform.state.trouble = undefined

  // The list loads slowly.
  await selectPayment(app)
  const releaseList = await holdResponses(page)
  await app.getByRole('button', { name: 'Confirmation' }).click()
  await page.clock.runFor(16_000)
  expect(countRequests(platform, '_commandProduit')).toBe(0)
  releaseList()
  await expect(app.getByRole('heading', { name: 'List of requests sent' })).toBeVisible()
  expect(countRequests(platform, '_commandProduit')).toBe(1)
})

for (const [video, picture] of [
  ['a selected product video', 'img/icon.svg'],
  ['the video of a product without pictures', 'vide'],
] as const)
  test(`doesn’t cover ${video} with an advertisement`, async ({ page, platform }) => {
    const connection = page.waitForEvent('websocket')
    await page.clock.install()
    const app = await openProductWithVideo(page, platform, picture)
    await connection
    if (picture !== 'vide') await app.getByRole('button', { name: 'Gloves', exact: true }).last().click()
    await expect(app.frameLocator('iframe').getByText('The film')).toBeVisible()
    terminalCommands.run(platform, 'ad', ['popup', 'Congress'])
    platform.notifyListeners()
    await expect.poll(() => platform.log).toContain('ADS')
    await page.clock.runFor(5000)
    await expect(page.getByRole('dialog')).toBeHidden()
    await app.getByRole('button', { name: 'Back' }).click()
    await expect(page.getByRole('dialog')).toContainText('Congress')
  })

test('opens the list of orders after reconnecting if the network was lost right after an order', async ({
  page,
  platform,
}) => {
  const app = await openStore(page, platform, { session: product('103') }, `${home}_produit`)
  await orderAndPay(app)
  await expect(app.getByText('Done')).toBeVisible()
  await loseNetwork(page)
  await expectScreen(page, 'PageEvents_ConnectionInternet')
  await findNetwork(page)
  await expectScreen(page, `${home}_HistoryListCommand`)
})

test('delays an advertisement until the user has seen that the order was placed', async ({ page, platform }) => {
  const connection = page.waitForEvent('websocket')
  const more = { LSL_GISTION__CompteUserSersocketIo: 'y<_>1' }
  await page.clock.install()
  const app = await openStore(page, platform, { session: product('103'), more }, `${home}_produit`)
  await connection
  await orderAndPay(app)
  await page.clock.pauseAt(Date.now() + 1000)
  terminalCommands.run(platform, 'ad', ['page', 'Congress'])
  platform.notifyListeners()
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

test('opens no advertisement during the checkout, while an order has no response, or while a list is loading', async ({
  page,
  platform,
}) => {
  const connection = page.waitForEvent('websocket')
  await page.clock.install()
  const more = { LSL_GISTION__CompteUserSersocketIo: 'y<_>1' }
  const app = await openStore(page, platform, { session: product('103'), more }, `${home}_produit`)
  platform.state.trouble = verb => (verb.endsWith('_commandProduit') ? 'lost' : undefined)
  const expectNoAdvertisement = async () => {
    await page.clock.runFor(5000)
    await expect(page.getByRole('dialog')).toBeHidden()
  }
  await connection
  terminalCommands.run(platform, 'ad', ['popup', 'Congress'])
  platform.notifyListeners()
  await expect.poll(() => platform.log).toContain('ADS')
  const releasePayment = await holdRequests(page)
  await app.getByRole('button', { name: 'Send the request' }).click()
  await expectNoAdvertisement()
  releasePayment()
  await app.getByRole('button', { name: 'pay cash' }).click()
  await expectNoAdvertisement()
  await app.getByRole('button', { name: 'Confirmation' }).click()
  await expect(app.getByText('may not have gone through')).toBeVisible()
  await expect(app.getByRole('button', { name: /^Sterile surgical gloves/ })).toBeVisible()
  await expectNoAdvertisement()

  const releaseFavourites = await holdRequests(page)
  await app.getByRole('button', { name: 'Your favorites list' }).click()
  await expect(app.getByText('Loading')).toBeVisible()
  await expectNoAdvertisement()
  releaseFavourites()
  await expect(page.getByRole('dialog')).toContainText('Congress')
})

test('opens the list of orders if the user leaves before the response to an order arrives', async ({
  page,
  platform,
}) => {
  const app = await openStore(page, platform, { session: product('103') }, `${home}_produit`)
  let releaseResponse = () => {}
  const released = new Promise<void>(resolve => {
    releaseResponse = resolve
  })
  await page.route('**/Apps.php?*', async route => {
    const response = await route.fetch()
    if (platform.log.at(-1)?.endsWith('_commandProduit')) await released
    // This fails once the user has left the page.
    await route.fulfill({ response }).catch(() => {})
  })
  await orderAndPay(app)
  await expect.poll(() => ordersOf(platform, '103')).toHaveLength(1)
  await app.getByRole('button', { name: 'Back' }).click()
  await expect(app.getByText('may not have gone through')).toBeVisible()
  await expect(app.getByRole('button', { name: /^Sterile surgical gloves/ })).toBeVisible()
  releaseResponse()

  // Now that the user has seen the orders, the rest of the store opens again.
  await app.getByRole('button', { name: 'Your favorites list' }).click()
  await expect(app.getByRole('heading', { name: 'Your favorites list' })).toBeVisible()
  await expect(app.getByText('may not have gone through')).toHaveCount(0)
})

test('automatically retries an order that the servers haven’t processed', async ({ page, platform }) => {
  const app = await openStore(page, platform, { session: product('103') }, `${home}_produit`)
  const tokens = { TVG: 'g1', TVU: 'u1', TVC: 'c1', TVCU: 'l401' }
  platform.state.trouble = verb =>
    verb.endsWith('_commandProduit') && countRequests(platform, '_commandProduit') < 3
      ? { ajx: 'vide', ajxER: 'vide200', ...tokens }
      : undefined
  await orderAndPay(app, 'credit account')
  await expect(app.getByRole('heading', { name: 'List of requests sent' })).toBeVisible()
  expect(ordersOf(platform, '103')).toHaveLength(1)
  // An order that isn't in the cart is sent without fetching the list of orders first.
  const verbs = platform.log.filter(verb => verb.endsWith('commandProduit'))
  expect(verbs.findIndex(verb => verb.includes('_List'))).not.toBe(0)
})

for (const problem of ['fails to load', 'never arrives'])
  test(`sends an order from the cart even if the list of earlier orders ${problem}`, async ({ page, platform }) => {
    await page.clock.install()
    const app = await openStore(
      page,
      platform,
      { session: product('103'), more: inCart('103,1,1031') },
      `${home}_produit`,
    )
    const isOrdered = () => ordersOf(platform, '103').length > 0
    let markListRequested = () => {}
    const listRequested = new Promise<void>(resolve => {
      markListRequested = resolve
    })
    let hasFailedOnce = false
    platform.state.trouble = verb => {
      // The first attempt to order fails. The second one must not wait for the list again.
      if (verb.endsWith('_commandProduit') && !hasFailedOnce) {
        hasFailedOnce = true
        return { ajx: 'vide', ajxER: 'vide200' }
      }
      if (!verb.endsWith('_ListcommandProduit') || isOrdered()) return
      markListRequested()
      return problem === 'fails to load' ? 503 : undefined
    }
    if (problem === 'never arrives')
      await page.route('**/Apps.php?*', async route => {
        const wasOrdered = isOrdered()
        const response = await route.fetch()
        const isList = platform.log.at(-1)?.endsWith('_ListcommandProduit')
        if (wasOrdered || !isList) await route.fulfill({ response }).catch(() => {})
      })
    await orderAndPay(app)
    await listRequested
    await page.clock.pauseAt(Date.now() + 16_000)
    await expect.poll(isOrdered).toBe(true)
    await page.clock.resume()
    await expect(app.getByRole('heading', { name: 'List of requests sent' })).toBeVisible()
    expect(ordersOf(platform, '103')).toHaveLength(1)
    expect(await readStorage(page, 'STORS_Panier', 'STORS_PanierNBR')).toEqual(['', '0'])
  })

test('keeps the cart and says what has changed when an order is refused', async ({ page, platform }) => {
  const more = inCart('104,3,vide')
  const app = await openStore(page, platform, { session: product('104'), more }, `${home}_produit`)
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

test('says that an order was refused if the user leaves before the product has loaded again', async ({
  page,
  platform,
}) => {
  const app = await openStore(page, platform, { session: product('104') }, `${home}_produit`)
  await selectPayment(app)
  platform.world.store.products.find(({ id }) => id === '104')!.stock = 0
  const isLoadingAgain = failRequests(platform, '_Produit', 503)
  await app.getByRole('button', { name: 'Confirmation' }).click()
  await isLoadingAgain
  await page.keyboard.press('Escape')
  await expect(app.getByRole('dialog', { name: 'This wasn’t done' })).toBeVisible()
})

test('going back from the cart keeps the quantity that the user changed while the cart was opening', async ({
  page,
  platform,
}) => {
  const app = await openStore(page, platform, { session: product('101') }, `${home}_produit`)
  const quantity = app.getByRole('status').filter({ hasText: /^\d+$/ })
  await expect(quantity).toHaveText('1')
  await app.getByRole('button', { name: 'More' }).evaluate((more: HTMLElement) => {
    const cart = document.getElementById('idPanier') as HTMLElement
    for (const button of [cart, more, cart]) button.click()
  })
  await expectScreen(page, `${home}_Panier`)
  await page.keyboard.press('Escape')
  await expect(quantity).toHaveText('2')
})

test('doesn’t select another product option if the selected option is no longer sold', async ({ page, platform }) => {
  const gloves = platform.world.store.products.find(({ id }) => id === '101')!
  const withdraw = (size: string) => {
    gloves.options = gloves.options.filter(({ label }) => label !== size)
  }
  const gone = 'The option you chose is no longer available.'
  const orderButtons = { name: /Send the request|Add to cart|More/ }
  // The first option is preselected.
  const app = await openStore(page, platform, { session: product('101') }, `${home}_produit`)
  await expect(app.getByRole('combobox')).toHaveValue('1011')
  for (const _quantity of [2, 3]) await app.getByRole('button', { name: 'More' }).click()
  withdraw('S')
  gloves.stock = 2
  await orderAndPay(app)
  await expect(app.getByRole('alert')).toHaveText(`The order wasn’t accepted. ${gone} Still available: 2.`)
  await expect(app.getByRole('button', orderButtons)).toHaveCount(0)
  await app.getByRole('combobox').selectOption('L')
  await app.getByRole('button', { name: 'Less' }).click()
  await orderAndPay(app)
  await expect.poll(() => ordersOf(platform, '101')).toMatchObject([{ option: 'L', quantity: 2 }])

  gloves.stock = 5
  const cart = await openStore(page, platform, { more: inCart('101,5,1014') }, `${home}_Panier`)
  const line = cart.getByRole('button', { name: /^Nitrile gloves.* XL/ })
  await line.waitFor()
  withdraw('XL')
  await line.click()
  await expect(cart.getByText(gone)).toBeVisible()
  await expect(cart.getByRole('button', orderButtons)).toHaveCount(0)
  // When no options are left, the product can be ordered without one. The page still says that the chosen one is gone.
  gloves.options = []
  await page.reload()
  await expect(cart.getByRole('button', orderButtons)).toHaveCount(3)
  await expect(cart.getByText(gone)).toBeVisible()
  // A product that is no longer sold can't be ordered.
  platform.world.store.products = platform.world.store.products.filter(other => other !== gloves)
  await page.reload()
  await expect(cart.getByText('out of stock')).toBeVisible()
  await expect(cart.getByText(gone)).toHaveCount(0)
  await expect(cart.getByRole('button', orderButtons)).toHaveCount(0)
  // A product that was opened from a list can be ordered with what the list knew about it.
  const list = await openStore(page, platform)
  const offer = list.locator('.offers').getByRole('button').first()
  await offer.waitFor()
  platform.world.store.products = []
  await offer.click()
  await expect(list.getByRole('button', orderButtons)).toHaveCount(3)
})

test('doesn’t request the payment methods again when the order button is tapped twice', async ({ page, platform }) => {
  const app = await openStore(page, platform, { session: product('103') }, `${home}_produit`)
  const order = app.getByRole('button', { name: 'Send the request' })
  await order.waitFor()
  const releaseResponses = await holdResponses(page)
  await order.click()
  await order.click()
  releaseResponses()
  await expect(app.getByRole('button', { name: 'pay cash' })).toBeVisible()
  expect(countRequests(platform, '_InfoListModPayementCompteGeneral')).toBe(1)
})

test('offers only the payment methods that are available to the account', async ({ page, platform }) => {
  const { payments } = platform.world.store
  const openPayment = async (kind: string) => {
    const app = await openStore(page, platform, { kind, session: product('104') }, `${home}_produit`)
    await app.getByRole('button', { name: 'Send the request' }).click()
    return app
  }
  const disabled = await openPayment('chirurgien_dentiste')
  await expect(disabled.getByText('Your payment methods have been disabled')).toBeVisible()
  const unspecified = await openPayment('orthodontiste')
  await expect(unspecified.getByText('Payment methods are not specified')).toBeVisible()

  payments['1'] = { cash: false, credit: { limit: 100, used: 100 }, cards: true }
  const app = await openPayment('dentiste')
  await expect(app.getByRole('button', { name: 'pay cash' })).toHaveCount(0)
  await app.getByRole('button', { name: 'Visa Card' }).click()
  await expect(app.getByText('Visa Card : Not available yet')).toBeVisible()
  await app.getByRole('button', { name: 'credit account' }).click()
  await expect(app.getByText('100%')).toBeVisible()

  // The practice has used more than its credit.
  payments['1'] = { cash: true, credit: { limit: 100, used: 101 } }
  const withoutCredit = await openPayment('dentiste')
  await expect(withoutCredit.getByRole('button', { name: 'pay cash' })).toBeVisible()
  await expect(withoutCredit.getByRole('button', { name: 'credit account' })).toHaveCount(0)

  // Some servers send a decimal comma, or no percentage.
  for (const used of ['12,345', 'vide']) {
    const response = createResponse(platform, `on<@>${successCode}<@>y<@>y<_>${used}<@>vide<@>vide`)
    platform.state.trouble = verb => (verb.endsWith('_InfoListModPayementCompteGeneral') ? response : undefined)
    const withCredit = await openPayment('dentiste')
    await withCredit.getByRole('button', { name: 'credit account' }).click()
    await expect(withCredit.getByText('Confirmation')).toBeVisible()
    await expect(withCredit.getByText('%')).toHaveText(used === 'vide' ? [] : ['12.345%'])
  }
})

test('keeps an emptied cart empty when an earlier response arrives late', async ({ page, platform }) => {
  const more = inCart('101,2,1012', '199,1,vide', '104,1,vide')
  const app = await openStore(page, platform, { more }, `${home}_Panier`)
  await expect(app.getByText(/197\.90?\sDH/)).toBeVisible()
  await expect(app.getByText('Products that are no longer sold have been removed from your cart.')).toBeVisible()
  expect(await readStorage(page, 'STORS_Panier')).toEqual(['101,2,1012<@@>104,1,vide'])

  const releaseResponses = await holdResponses(page)
  await app.getByRole('button', { name: 'Delete : Nitrile gloves' }).click()
  await expect(app.getByText('Nitrile gloves')).toHaveCount(0)
  await expect(app.getByText(/197\.90?\sDH/)).toHaveCount(0)
  await expect(app.getByRole('button', { name: 'Surgical masks' })).not.toHaveCount(0)
  expect(await readStorage(page, 'STORS_Panier')).toEqual(['104,1,vide'])
  await app.getByRole('button', { name: 'Empty shopping cart' }).click()
  releaseResponses()
  await expect(app.getByText('The cart is empty')).toBeVisible()
  await page.unrouteAll({ behavior: 'wait' })
  await expect(app.getByText('The cart is empty')).toBeVisible()
  expect(await readStorage(page, 'STORS_Panier', 'STORS_PanierNBR')).toEqual(['', '0'])
})

test('requests the prices of the cart only once after each deletion', async ({ page, platform }) => {
  const more = inCart('101,2,1012', '104,1,vide', '102,1,vide')
  const app = await openStore(page, platform, { more }, `${home}_Panier`)
  const deleteButtons = app.getByRole('button', { name: 'Delete : ' })
  await expect(deleteButtons).toHaveCount(3)
  const releaseResponses = await holdResponses(page)
  await deleteButtons.first().click()
  await deleteButtons.first().click()
  releaseResponses()
  await expect(app.locator('.cart_sums')).not.toContainText('…')
  await page.unrouteAll({ behavior: 'wait' })
  expect(countRequests(platform, '_listProduitsPanier')).toBe(3)
})

test('stays in the empty cart if the prices of deleted products can’t be loaded', async ({ page, platform }) => {
  await page.clock.install()
  const app = await openStore(page, platform, { more: inCart('101,2,1012', '104,1,vide') }, `${home}_Panier`)
  const deleteButtons = app.getByRole('button', { name: 'Delete : ' })
  await expect(deleteButtons).toHaveCount(2)
  void failRequests(platform, '_listProduitsPanier', 503)
  const releaseResponses = await holdResponses(page)
  await deleteButtons.first().click()
  await deleteButtons.first().click()
  const screens: string[] = []
  page.on('framenavigated', frame => screens.push(frame.url()))
  releaseResponses()
  // In this time, all attempts would fail, and the app would then test the connection.
  for (let second = 0; second < 90; second++) await page.clock.runFor(1000)
  await expect(app.getByText('The cart is empty')).toBeVisible()
  expect(screens).toEqual([])
})

test('shows the current cart, even if another window changes it while the prices are loading', async ({
  page,
  platform,
}) => {
  await page.route('**/Apps.php?*', async route => {
    const response = await route.fetch()
    const hasPrices = platform.log.at(-1)?.endsWith('_listProduitsPanier')
    if (hasPrices) await page.evaluate(() => localStorage.setItem('mirvaleTOKEN_STORS_Panier', '104,2,vide'))
    await route.fulfill({ response })
  })
  const app = await openStore(page, platform, { more: inCart('104,1,vide') }, `${home}_Panier`)
  await expect(app.getByRole('button', { name: /^Surgical masks.* 2 ×/ })).toBeVisible()
})

test('doesn’t say that a product is no longer sold while loading its price, if another window has just added it', async ({
  page,
  platform,
}) => {
  const app = await openStore(page, platform, { more: inCart('104,1,vide') }, `${home}_Panier`)
  const deleteMasks = app.getByRole('button', { name: 'Delete : Surgical masks' })
  await expect(deleteMasks).toBeVisible()
  await page.evaluate(() => {
    localStorage.setItem('mirvaleTOKEN_STORS_Panier', '104,1,vide<@@>101,2,1012')
    localStorage.setItem('mirvaleTOKEN_STORS_PanierNBR', '2')
  })
  const releaseRequests = await holdRequests(page)
  await deleteMasks.click()
  await expect(deleteMasks).toHaveCount(0)
  await expect(app.getByRole('button', { name: 'Empty shopping cart' })).toHaveCount(0)
  await expect(app.getByText('no longer sold')).toHaveCount(0)
  releaseRequests()
  await expect(app.getByRole('button', { name: /^Nitrile gloves/ })).toBeVisible()
})

test('stays in the cart if the user taps a product and then its bin at once', async ({ page, platform }) => {
  const app = await openStore(page, platform, { more: inCart('104,1,vide') }, `${home}_Panier`)
  const product = app.getByRole('button', { name: /^Surgical masks/ })
  // Both taps within 400 ms, before the product opens.
  await product.evaluate((button: HTMLElement) => {
    button.click()
    button.closest('.card')?.querySelector<HTMLElement>('.round')?.click()
  })
  await expect(app.getByText('The cart is empty')).toBeVisible()
  await page.waitForTimeout(1000)
  await expect(app.getByText('The cart is empty')).toBeVisible()
})

test('lets the user empty a cart of products that are no longer sold', async ({ page, platform }) => {
  const app = await openStore(page, platform, { more: inCart('199,1,vide') }, `${home}_Panier`)
  await expect(app.getByText('The products in your cart are no longer sold.')).toBeVisible()
  await app.getByRole('button', { name: 'Empty shopping cart' }).click()
  await expect(app.getByText('The cart is empty')).toBeVisible()
})

test('deletes a product from the favourites only after a confirmation', async ({ page, platform }) => {
  const app = await openStore(page, platform, { session: product('104') }, `${home}_produit`)
  await app.getByRole('button', { name: 'Add to your favorites' }).click()
  await expect(app.getByRole('img', { name: 'Your favorites list' })).toBeVisible()
  await app.getByRole('button', { name: 'Back' }).click()
  await app.getByRole('button', { name: 'Your favorites list' }).click()
  await expect(app.getByText('saved products : 4')).toBeVisible()
  await app.getByRole('button', { name: /^Surgical masks/ }).click()
  await expectScreen(page, `${home}_produit`)
  await page.keyboard.press('Escape')

  await app.getByRole('button', { name: 'Delete : Surgical masks' }).dblclick()
  await app.getByRole('button', { name: 'Cancel' }).click()
  await app.getByRole('button', { name: 'Delete : Surgical masks' }).click()
  const otherCard = app.locator('.kept_product').filter({ hasNotText: 'Surgical masks' }).first()
  await otherCard.getByRole('button', { name: 'Delete' }).click()
  const releaseDeletion = await holdRequests(page)
  await app.getByRole('button', { name: 'Delete : Surgical masks' }).click()
  await otherCard.getByRole('button', { name: 'Cancel' }).click()
  await expect(app.getByRole('button', { name: 'Cancel' })).toHaveCount(1)
  // The deletion was already sent, so it can't be cancelled any more.
  await app.getByRole('button', { name: 'Cancel' }).click()
  await expect(app.getByRole('img', { name: 'Loading…' })).toBeVisible()
  releaseDeletion()
  await expect(app.getByText('saved products : 3')).toBeVisible()
  await expect(app.getByText('Surgical masks')).toHaveCount(0)
  expect(platform.world.store.favourites.map(({ product }) => product)).not.toContain('104')
})

test('shows guests neither prices nor order buttons', async ({ page, platform }) => {
  const session = { STORS_info_classproduit: 'Gloves<@>1' }
  const app = await openStore(page, platform, { guest: true, session }, `${home}_class`)
  await expect(app.getByText('** DH').first()).toBeVisible()
  await expect(app.getByText(/\d DH/)).toHaveCount(0)
  await app.getByRole('button', { name: 'Protective glasses' }).click()
  await expect(app.getByRole('button', { name: 'create an account' })).toBeVisible()
  await expect(app.getByText('** DH')).toBeVisible()
  await expect(app.getByRole('button', { name: 'Send the request' })).toHaveCount(0)
})

test('shows staff only the orders that their access rights include', async ({ page, platform }) => {
  const { orders } = platform.world.store
  for (const order of orders.filter(({ account }) => account === '1').slice(1)) order.user = '201'
  const encodeRights = (...rights: string[]) =>
    practiceLayout.map(items => items.map(([name]) => (rights.includes(name) ? 'y' : 'n')).join()).join('@')
  const countOrders = async (...rights: string[]) => {
    const app = await openStore(page, platform, { permissions: encodeRights(...rights) }, `${home}_HistoryListCommand`)
    await expect(app.getByText(/^N° : |You do not have all/).first()).toBeVisible()
    return app.getByText(/^N° : /).count()
  }
  expect(await countOrders('spopvazuzozoduv_ny')).toBe(0)
  expect(await countOrders('spopvazuzozoduv_panier')).toBe(1)
  expect(await countOrders('spopvazuzozoduv_history_commandEncour')).toBe(4)
  expect(await countOrders('spopvazuzozoduv_history_commandLast')).toBe(6)
  // Staff can cancel only their own orders.
  for (const order of orders) order.state = '0'
  await page.reload()
  await expect(content(page).getByRole('button', { name: 'Cancel' })).toHaveCount(1)
})

test('says that an order wasn’t cancelled if the store is already preparing it', async ({ page, platform }) => {
  const app = await openStore(page, platform, {}, `${home}_HistoryListCommand`)
  const cancel = app.getByRole('button', { name: 'Cancel' })
  await expect(cancel.first()).toBeVisible()
  for (const order of platform.world.store.orders) if (order.state === '0') order.state = '2'
  await cancel.first().click()
  await expect(app.getByRole('dialog', { name: 'This wasn’t done' })).toBeVisible()
  await expect(cancel).toHaveCount(0)
})

test('cancels only the selected order, even if a colleague’s new order shifts the list', async ({ page, platform }) => {
  const { store } = platform.world
  await page.clock.install()
  const app = await openStore(page, platform, {}, `${home}_HistoryListCommand`)
  const cancel = app.getByRole('button', { name: 'Cancel' })
  await cancel.focus()
  await page.clock.pauseAt(Date.now() + 5000)
  /** Places an order as a colleague while the app is in the background. When the app resumes, it refreshes the list. */
  const orderWhileSuspended = async (id: string, resumeTime: string) => {
    store.orders.push({ ...store.orders[0]!, id })
    await suspendAppUntil(page, resumeTime)
  }
  await orderWhileSuspended('900', '2031-01-15T08:00:00')
  await expect(cancel).toHaveCount(2)
  await page.keyboard.press('Enter')

  // Holds back the refreshed list and the response to the cancellation, and then delivers them in this order.
  const heldResponses: (() => Promise<void>)[] = []
  await page.route('**/Apps.php*', route => {
    if (!route.request().frame().url().endsWith('HistoryListCommand')) return route.continue()
    const response = route.fetch()
    heldResponses.push(async () => route.fulfill({ response: await response }))
  })
  await orderWhileSuspended('901', '2031-01-16T08:00:00')
  await cancel.last().click()
  await expect.poll(() => heldResponses.length).toBe(2)
  for (const respond of heldResponses) await respond()
  await expect(app.getByRole('img', { name: 'Done' })).toBeVisible()
  expect(store.orders.filter(({ account, state }) => account === '1' && state === '0')).toMatchObject([
    { id: '900' },
    { id: '901' },
  ])
})

test('confirms a delivery only when that order’s code is scanned', async ({ page, platform, context }) => {
  const [, address = ''] = terminalCommands.run(platform, 'order', ['809']).match(/(\/site\/\S+)$/) ?? []
  const courier = await context.newPage()
  await courier.goto(address)
  await expect(courier.getByRole('heading', { name: 'N° 809' })).toBeVisible()

  showToCamera('809')
  const app = await openStore(page, platform, {}, `${home}_HistoryListCommand`)
  await app.getByRole('button', { name: 'Confirm the delivery' }).last().click()
  await expect(page.locator('img[src*="imgscan_last"]')).toBeVisible()
  const releaseRequests = await holdRequests(page)
  showToCamera('808')
  await expect(page.getByRole('heading')).toHaveText('Loading…')
  releaseRequests()
  await expect(page.locator('img[src*="imgscan_check"]')).toBeVisible()
  await expect(app.getByRole('button', { name: 'Confirm the delivery' })).toHaveCount(1)
  expect(platform.world.store.orders.find(({ id }) => id === '808')?.state).toBe('4')
})

test('opens the list of orders if a delivery may have been confirmed before the servers refuse it', async ({
  page,
  platform,
}) => {
  showToCamera('808')
  const app = await openStore(page, platform, {}, `${home}_HistoryListCommand`)
  const refusal = createResponse(platform, `on<@>${successCode}<@>OFF`)
  platform.state.trouble = verb => {
    if (verb.endsWith('_ListcommandProduitQR')) return countRequests(platform, verb) === 1 ? 'lost' : refusal
  }
  await app.getByRole('button', { name: 'Confirm the delivery' }).click()
  await expect.poll(() => countRequests(platform, '_ListcommandProduitQR')).toBe(2)
  await expect(app.getByRole('heading', { name: 'List of requests sent' })).toBeVisible()
  await expect(app.getByText('may not have gone through')).toBeVisible()
})
