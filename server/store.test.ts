// Tests that the store never sells what it doesn't have, and that orders are paid and rewarded once.
import { readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { createAccountRequest } from '../src/core/wire/accounts'
import { outcomes } from '../src/core/wire/codec'
import { writeFailedCode } from '../src/core/wire/responseCodes'
import {
  cancelOrderRequest,
  confirmDeliveryRequest,
  deliveryOutcomes,
  orderStates,
  type PaymentMode,
  placeOrderRequest,
} from '../src/core/wire/store'
import { request } from '../tests/request'
import { createPlatform } from './platform'
import { sampleWorld } from './world'

const noOption = { id: '', label: '' }

const start = () => {
  const platform = createPlatform(sampleWorld(), JSON.parse(readFileSync('release.json', 'utf8')))
  const { users, links, store } = platform.world
  /** Signs a user in to an account, or to none. The user's id is also the token of the session. */
  const signIn = (userId: string, accountId?: string) => {
    const link = links.find(({ user, account }) => user === userId && account === accountId)
    const session = { token: userId, device: 'd', link: link?.id ?? '', heard: 0 }
    users.find(({ id }) => id === userId)!.sessions = [session]
    return { session, link }
  }
  /** A product without options, and expensive enough to earn loyalty points. */
  const product = store.products.find(({ options, price, stock }) => !options.length && price > 500 && stock > 5)!
  const unitPrice = product.price - product.discount
  const order = (userId: string, quantity: number, mode: PaymentMode, option = noOption) => {
    const values = { id: product.id, quantity: `${quantity}`, unitPrice: `${unitPrice}`, mode, option }
    return request(platform, placeOrderRequest, values, userId).outcome
  }
  return { platform, signIn, order, product, unitPrice }
}

test('accepts orders up to the credit limit, and restores the credit when an order is cancelled', () => {
  const { platform, signIn, order, unitPrice } = start()
  const { payments, orders } = platform.world.store
  const credit = { limit: 3 * unitPrice, used: 0 }
  payments['1'] = { cash: false, credit }
  signIn('1', '1')
  expect([order('1', 2, 'Credit'), order('1', 3, 'Credit')]).toEqual([outcomes.done, outcomes.refused])
  expect(credit.used).toBe(2 * unitPrice)

  request(platform, cancelOrderRequest, { id: orders.at(-1)!.id }, '1')
  expect(credit.used).toBe(0)
  expect(order('1', 3, 'Credit')).toBe(outcomes.done)
})

test('refuses an order with a payment method that isn’t available to the account', () => {
  const { platform, signIn, order } = start()
  platform.world.store.payments['1'] = { cash: false, credit: { used: 0 } }
  signIn('1', '1')
  expect(order('1', 1, 'Especes')).toBe(outcomes.refused)
})

test('refuses an order for a product option that is no longer sold', () => {
  const { signIn, order } = start()
  signIn('1', '1')
  expect(order('1', 1, 'Especes', { id: '9', label: 'M' })).toBe(outcomes.refused)
})

test('doesn’t add loyalty points again when a delivery is confirmed twice', () => {
  const { platform, signIn, order, product } = start()
  const { shell, store } = platform.world
  const { link } = signIn('204', '1')
  link!.permissions = 'n@y,y,y,y'
  expect([order('204', 2, 'Especes'), order('204', 1, 'Especes')]).toEqual([outcomes.done, outcomes.done])
  const orders = store.orders.slice(-2)
  for (const item of orders) item.state = orderStates.inDelivery

  // The points belong to the staff member who ordered, not to the administrator who confirms the delivery.
  const adminPoints = shell.loyalty['1']?.Solde_actuel
  signIn('1', '1')
  // The second confirmation of each order must not add points again.
  for (const { id } of [...orders, ...orders]) {
    const { outcome } = request(platform, confirmDeliveryRequest, { id }, '1')
    expect(outcome).toBe(deliveryOutcomes.confirmed)
  }
  expect(shell.loyalty['204']?.Solde_actuel).toBe(String(3 * Math.floor(product.price / 50)))
  expect(shell.loyalty['1']?.Solde_actuel).toBe(adminPoints)
})

test('accepts an order from a practice account that was just created', () => {
  const { platform, signIn, order } = start()
  platform.world.signIn.mostAccounts = 100
  const emptyFields = {
    icon: '',
    logo: '',
    tele2: '',
    paypal: '',
    visa: '',
    bank: '',
    formesjuridiques: '',
    InfoRC: '',
  }
  const address = { InfoIF: '', city: '1', district: '', position: '' }
  const description = { ...emptyFields, ...address, name: 'Neuf', kind: 'dentiste', tele1: '0522000000' }
  const openPractice = (user: string) => {
    const values = { device: 'd', user, language: 'fr', description, patient: '' }
    return request(platform, createAccountRequest, values).code
  }
  const accountOpenedCode = '1160'
  const { session } = signIn('1')
  signIn('100', '100')
  // User 100 is a guest, and guests can't create accounts.
  expect([openPractice('1'), openPractice('100')]).toEqual([accountOpenedCode, writeFailedCode])
  expect(session.link).not.toBe('')
  expect(order('1', 1, 'Especes')).toBe(outcomes.done)
})
