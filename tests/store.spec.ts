// The store, from finding a product to confirming its delivery.
import type { FrameLocator, Page } from '@playwright/test'
import type { Platform } from '../server/platform'
import { terminalCommands } from '../server/terminal'
import { successCode } from '../src/core/wire/responseCodes'
import { practiceLayout } from '../src/core/wire/rightsLayouts'
import { content, expect, expectScreen, findNetwork, loseNetwork, open, readStorage, signIn, test } from './app'
import { fakeCameraOptions, showToCamera } from './camera'
import { recordOpenedLinks } from './phone'
import { countRequests, createResponse, failRequests, holdRequests, holdResponses } from './servers'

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

test('sends a question about an offer by WhatsApp', async ({ page, platform }) => {
  const opened = await recordOpenedLinks(page)
  const app = await openStore(page, platform)
  await app.locator('.offers').getByRole('button').last().click()
  await app.getByRole('button', { name: 'WhatsApp' }).click()
  await expect.poll(() => opened.map(decodeURIComponent).join()).toContain('PRIX : \n80 DH')
})

test('loads a product’s video only when the user opens the video', async ({ page, platform }) => {
  await page.route('https://www.youtube.com/**', route => route.fulfill({ contentType: 'text/html', body: 'The film' }))
  const record = `on<@>${successCode}<@>103<_>1<_>Gloves<_>img/icon.svg<@>img/webp/nofoto.webp<@>film`
  platform.state.trouble = verb => (verb.endsWith('_Produit') ? createResponse(platform, record) : undefined)
  const events: string[] = []
  page.on('request', request => request.url().includes('/embed/') && events.push('video loads'))
  const app = await openStore(page, platform, { session: product('103') }, `${home}_produit`)
  const thumbnails = app.getByRole('button', { name: 'of 3' })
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

  const option = app.getByRole('combobox')
  const orderButton = app.getByRole('button', { name: 'Send the request' })
  const selectTwoLargePacks = async () => {
    await option.selectOption('1014')
    // The quantity can't be less than 1.
    await app.getByRole('button', { name: 'Less' }).click()
    await app.getByRole('button', { name: 'More' }).click()
    await expect(app.getByText('168 DH')).toBeVisible()
  }
  await selectTwoLargePacks()
  await selectPayment(app)
  // Cancelling the order also resets the selection.
  await app.getByRole('button', { name: 'Cancel' }).click()
  await expect(orderButton).toBeVisible()
  await expect(option).toHaveValue('1011')
  await selectTwoLargePacks()
  await app.getByRole('button', { name: 'Add to cart' }).click()
  const openCart = app.getByRole('button', { name: 'Waiting cart 1' })
  await expect(openCart).toBeVisible()
  await expect(option).toHaveValue('1014')
  await openCart.click()

  const cartLine = app.getByRole('button', { name: /^Nitrile gloves.* XL 2 × 84 DH 168 DH/ })
  await cartLine.click()
  await expect(option).toHaveValue('1014')
  // The product is already in the cart, so the cart opens instead.
  await app.getByRole('button', { name: 'Add to cart' }).click()
  await cartLine.click()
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
  const more = inCart('103,1,1031')
  const app = await openStore(page, platform, { session: product('103'), more }, `${home}_produit`)
  platform.state.trouble = verb => (verb.endsWith('_commandProduit') ? 'lost' : undefined)
  await orderAndPay(app)
  await expect(app.getByText('may not have gone through')).toBeVisible()
  await expect(app.getByRole('button', { name: /^Sterile surgical gloves/ })).toBeVisible()
  expect(countRequests(platform, '_commandProduit')).toBe(1)
  expect(await readStorage(page, 'STORS_PanierNBR')).toEqual(['1'])

  await app.getByRole('button', { name: 'Your favorites list' }).click()
  await expect(app.getByRole('heading', { name: 'Your favorites list' })).toBeVisible()
  await expect(app.getByText('may not have gone through')).toHaveCount(0)
})

test('returns to the list of orders if the network is lost while an order is sent', async ({ page, platform }) => {
  const app = await openStore(page, platform, { session: product('103') }, `${home}_produit`)
  await selectPayment(app)
  const releaseResponses = await holdResponses(page)
  await app.getByRole('button', { name: 'Confirmation' }).click()
  await expect.poll(() => ordersOf(platform, '103')).toHaveLength(1)
  await loseNetwork(page)
  await expectScreen(page, 'PageEvents_ConnectionInternet')
  releaseResponses()
  await findNetwork(page)
  await expectScreen(page, `${home}_HistoryListCommand`)
})

test('retries an order that the servers haven’t processed, and says if it still fails', async ({ page, platform }) => {
  const app = await openStore(page, platform, { session: product('103') }, `${home}_produit`)
  const tokens = { TVG: 'g1', TVU: 'u1', TVC: 'c1', TVCU: 'l401' }
  const isUnprocessed = (verb: string) => verb.endsWith('_commandProduit') && countRequests(platform, verb) !== 3
  platform.state.trouble = verb => (isUnprocessed(verb) ? { ajx: 'vide', ajxER: 'vide200', ...tokens } : undefined)
  await orderAndPay(app, 'credit account')
  await expect(app.getByRole('heading', { name: 'List of requests sent' })).toBeVisible()
  await expect(app.getByText('may not have gone through')).toHaveCount(0)
  expect(ordersOf(platform, '103')).toHaveLength(1)

  await open(page, `${home}_produit`)
  await orderAndPay(app, 'credit account')
  await expect(app.getByText('may not have gone through')).toBeVisible()
  expect(ordersOf(platform, '103')).toHaveLength(1)
})

test('keeps the cart and the selection when an order is refused', async ({ page, platform }) => {
  const more = inCart('104,3,vide')
  const app = await openStore(page, platform, { session: product('104'), more }, `${home}_produit`)
  await app.getByRole('button', { name: 'More' }).click()
  platform.world.store.products.find(({ id }) => id === '104')!.stock = 1
  await orderAndPay(app)
  await expect(app.getByRole('img', { name: 'Refused' })).toBeVisible()
  await expect(app.getByRole('button', { name: 'Send the request' })).toBeVisible()
  await expect(app.getByText('79.8 DH')).toBeVisible()
  expect(ordersOf(platform, '104')).toEqual([])
  expect(await readStorage(page, 'STORS_PanierNBR')).toEqual(['1'])
})

test('lets the user order a product only once its options have loaded', async ({ page, platform }) => {
  const session = { STORS_info_classproduit: 'Gloves<@>1' }
  const app = await openStore(page, platform, { session }, `${home}_class`)
  const gloves = app.getByRole('button', { name: 'Nitrile gloves' })
  await gloves.waitFor()
  const releaseRequests = await holdRequests(page)
  await gloves.click()
  await expectScreen(page, `${home}_produit`)
  const addToCart = app.getByRole('button', { name: 'Add to cart' })
  await expect(addToCart).toHaveCount(0)
  releaseRequests()
  await addToCart.click()
  await expect(app.getByRole('button', { name: 'Waiting cart 1' })).toBeVisible()
  expect(await readStorage(page, 'STORS_Panier')).toEqual(['101,1,1011'])
})

test('neither requests the payment methods again nor sends the order after a double tap', async ({
  page,
  platform,
}) => {
  const app = await openStore(page, platform, { session: product('103') }, `${home}_produit`)
  const order = app.getByRole('button', { name: 'Send the request' })
  await order.waitFor()
  const releaseResponses = await holdResponses(page)
  await order.click()
  await order.click()
  releaseResponses()
  await app.getByRole('button', { name: 'credit account' }).dblclick()
  await expect(app.getByRole('button', { name: 'Confirmation' })).toBeVisible()
  expect(countRequests(platform, '_InfoListModPayementCompteGeneral')).toBe(1)
  expect(countRequests(platform, '_commandProduit')).toBe(0)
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
  await expect(app.getByRole('button', { name: 'Visa Card' })).toBeDisabled()
  await app.getByRole('button', { name: 'credit account' }).click()
  await expect(app.getByText('100%')).toBeVisible()

  // The practice has used more than its credit.
  payments['1'] = { cash: true, credit: { limit: 100, used: 101 } }
  const withoutCredit = await openPayment('dentiste')
  await expect(withoutCredit.getByRole('button', { name: 'pay cash' })).toBeVisible()
  await expect(withoutCredit.getByRole('button', { name: 'credit account' })).toHaveCount(0)
})

test('updates the cart with the store’s response, and lets the user delete its products', async ({
  page,
  platform,
}) => {
  const more = inCart('101,2,1012', '101,1,1014', '199,1,vide', '104,1,vide')
  const app = await openStore(page, platform, { more }, `${home}_Panier`)
  const deleteGloves = app.getByRole('button', { name: 'Delete : Nitrile gloves' })
  await expect(deleteGloves).toHaveCount(2)
  // The store no longer sells one of the products.
  expect(await readStorage(page, 'STORS_Panier')).toEqual(['101,2,1012<@@>101,1,1014<@@>104,1,vide'])
  await deleteGloves.first().click()
  await expect(deleteGloves).toHaveCount(1)
  expect(await readStorage(page, 'STORS_Panier')).toEqual(['101,1,1014<@@>104,1,vide'])
  await app.getByRole('button', { name: 'Empty shopping cart' }).click()
  await expect(app.getByText('The cart is empty')).toBeVisible()
  expect(await readStorage(page, 'STORS_Panier', 'STORS_PanierNBR')).toEqual(['', '0'])
  expect(countRequests(platform, '_listProduitsPanier')).toBe(2)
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

  const deleteButton = app.getByRole('button', { name: 'Delete : Surgical masks' })
  await deleteButton.dblclick()
  await app.getByRole('button', { name: 'Cancel' }).click()
  await expect(app.getByRole('button', { name: 'Cancel' })).toHaveCount(0)
  await deleteButton.click()
  await deleteButton.click()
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
    await expect(app.getByRole('heading', { name: 'List of requests sent' })).toBeVisible()
    await expect(app.getByRole('img', { name: 'Loading…' })).toHaveCount(0)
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

test('lets the user try again if the store refuses to cancel an order', async ({ page, platform }) => {
  const app = await openStore(page, platform, {}, `${home}_HistoryListCommand`)
  const cancel = app.getByRole('button', { name: 'Cancel' })
  await expect(cancel).toHaveCount(1)
  for (const order of platform.world.store.orders) if (order.state === '0') order.state = '2'
  await cancel.click()
  await expect(app.getByRole('img', { name: 'Refused' })).toBeVisible()
  await expect(app.getByRole('img', { name: 'Refused' })).toBeHidden()
  await expect(cancel).toBeVisible()
})

test('confirms a delivery only when that order’s code is scanned', async ({ page, platform, context }) => {
  const [, address = ''] = terminalCommands.run(platform, 'order', ['809']).match(/(\/site\/\S+)$/) ?? []
  const courier = await context.newPage()
  await courier.goto(address)
  await expect(courier.getByRole('heading', { name: 'N° 809' })).toBeVisible()

  showToCamera('809')
  const app = await openStore(page, platform, {}, `${home}_HistoryListCommand`)
  await app.getByRole('button', { name: 'Confirm the delivery' }).last().click()
  await expectScreen(page, 'HomeAplication_p2_HistoryListCommand_QR')
  // After the code of another order, the scanner starts again.
  await page.waitForEvent('load')
  expect(countRequests(platform, 'ListcommandProduitQR')).toBe(0)
  showToCamera('808')
  await expect(page.locator('img[src*="imgscan_check"]')).toBeVisible()
  await expect(app.getByRole('button', { name: 'Confirm the delivery' })).toHaveCount(1)
  expect(platform.world.store.orders.find(({ id }) => id === '808')?.state).toBe('4')
})

test('returns to the list of orders if the response to a confirmed delivery is lost', async ({ page, platform }) => {
  platform.world.store.orders.find(({ id }) => id === '808')!.state = '3'
  showToCamera('808')
  const app = await openStore(page, platform, {}, `${home}_HistoryListCommand`)
  void failRequests(platform, 'ListcommandProduitQR', 'lost')
  await app.getByRole('button', { name: 'Confirm the delivery' }).first().click()
  await expect(app.getByText('may not have gone through')).toBeVisible()
  await expect(app.locator('.order', { hasText: 'N° : 808' })).toContainText('Delivered')
  expect(countRequests(platform, 'ListcommandProduitQR')).toBe(1)
})
