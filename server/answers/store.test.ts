// Tests that the store never sells what it doesn't have, and that orders are paid and rewarded once.
import { expect, test } from 'vitest'
import { accountCreatedCode, createAccountRequest } from '../../src/core/wire/accounts'
import { outcomes } from '../../src/core/wire/codec'
import { writeFailedCode } from '../../src/core/wire/responseCodes'
import {
  cancelOrderRequest,
  confirmDeliveryRequest,
  orderStates,
  type PaymentMode,
  placeOrderRequest,
} from '../../src/core/wire/store'
import { openSession, request, startPlatform } from '../../tests/request'
import { terminalCommands } from '../terminal'

const noOption = { id: '', label: '' }

const start = () => {
  const platform = startPlatform()
  /** A product without options, and expensive enough to earn loyalty points. */
  const product = platform.world.store.products.find(
    ({ options, price, stock }) => !options.length && price > 500 && stock > 5,
  )!
  const unitPrice = product.price - product.discount
  const order = (token: string, quantity: number, mode: PaymentMode, option = noOption) => {
    const values = { id: product.id, quantity: `${quantity}`, unitPrice: `${unitPrice}`, mode, option }
    return request(platform, placeOrderRequest, values, token).outcome
  }
  return { platform, token: openSession(platform, '1', '1'), order, product, unitPrice }
}

test('accepts orders up to the credit limit, and restores the credit when an order is cancelled', () => {
  const { platform, token, order, unitPrice } = start()
  const { payments, orders } = platform.world.store
  const credit = { limit: 3 * unitPrice + 0.1, used: 0.1 }
  payments['1'] = { cash: false, credit }
  expect([order(token, 2, 'Credit'), order(token, 3, 'Credit')]).toEqual([outcomes.done, outcomes.refused])
  expect(credit.used).toBe(2 * unitPrice + 0.1)

  request(platform, cancelOrderRequest, { id: orders.at(-1)!.id }, token)
  expect(credit.used).toBe(0.1)
  expect(order(token, 3, 'Credit')).toBe(outcomes.done)
})

test('refuses an order with a payment method that isn’t available to the account', () => {
  const { platform, token, order } = start()
  platform.world.store.payments['1'] = { cash: false, credit: { used: 0 } }
  expect(order(token, 1, 'Especes')).toBe(outcomes.refused)
})

test('refuses an order for a product option that is no longer sold', () => {
  const { token, order } = start()
  expect(order(token, 1, 'Especes', { id: '9', label: 'M' })).toBe(outcomes.refused)
})

test('doesn’t add loyalty points again when a delivery is confirmed twice', () => {
  const { platform, token, order, product } = start()
  const { loyalty, store, links } = platform.world
  const staffMember = openSession(platform, '204', '1')
  links.find(({ user, account }) => user === '204' && account === '1')!.permissions = 'n@y,y,y,y'
  expect([order(staffMember, 2, 'Especes'), order(staffMember, 1, 'Especes')]).toEqual([outcomes.done, outcomes.done])
  const orders = store.orders.slice(-2)
  for (const item of orders) item.state = orderStates.inDelivery

  // The points belong to the staff member who ordered, not to the administrator who confirms the delivery.
  const adminPoints = loyalty['1']?.current
  // The second confirmation of each order must not add points again.
  for (const { id } of [...orders, ...orders]) {
    const { outcome } = request(platform, confirmDeliveryRequest, { id }, token)
    expect(outcome).toBe(outcomes.done)
  }
  expect(loyalty['204']?.current).toBe(String(3 * Math.floor(product.price / 50)))
  expect(loyalty['1']?.current).toBe(adminPoints)
})

test('accepts an order from a practice account that was just created', () => {
  const { platform, token, order } = start()
  const { signIn, store, accounts } = platform.world
  signIn.mostAccounts = 100
  const description = createAccountRequest.requestFields.description.read('Neuf<@@>dentiste')
  const openPractice = (user: string, device: string) =>
    request(platform, createAccountRequest, { device, user, language: 'fr', description, patient: '' }).code
  // User 100 is a guest, and guests can't create accounts.
  expect(openPractice('100', openSession(platform, '100', '100'))).toBe(writeFailedCode)
  expect(openPractice('1', token)).toBe(accountCreatedCode)
  expect(order(token, 1, 'Especes')).toBe(outcomes.done)
  expect(store.orders.at(-1)?.account).toBe(accounts.at(-1)?.id)
})

test('the terminal command `order` moves the latest order until it is in delivery, and then the one before', () => {
  const { platform, token, order } = start()
  const moveOrder = () => terminalCommands.run(platform, 'order', [])
  const latestSampleOrder = '840'
  expect(moveOrder()).toBe(`${latestSampleOrder}: Being prepared.`)
  order(token, 1, 'Especes')
  const { id } = platform.world.store.orders.at(-1)!
  expect([moveOrder(), moveOrder(), moveOrder()]).toEqual([
    `${id}: Being prepared.`,
    expect.stringContaining(`${id}: Being delivered.`),
    expect.stringContaining(`${latestSampleOrder}: Being delivered.`),
  ])
})
