import { readFileSync } from 'node:fs'
import { afterEach, expect, test, vi } from 'vitest'
import { CompteUser_NewCOPMTEGENERAL } from '../src/core/wire/accounts'
import {
  Mirvale_list_Stors_Produit_commandProduit,
  Mirvale_list_Stors_Produit_ListcommandProduitDELL,
  Mirvale_list_Stors_Produit_ListcommandProduitQR,
  type PaymentMode,
} from '../src/core/wire/store'
import { request } from '../tests/request'
import { createPlatform } from './platform'
import { sampleWorld } from './world'

afterEach(() => vi.useRealTimers())

const start = () => {
  const platform = createPlatform(sampleWorld(), JSON.parse(readFileSync('release.json', 'utf8')))
  const { users, store } = platform.world
  const enter = (user: string, link: string) => {
    const phone = { token: user, device: 'd', link, heard: 0 }
    users.find(({ id }) => id === user)!.sessions = [phone]
    return phone
  }
  /** Without options, and dear enough to earn points. */
  const product = store.products.find(({ options, price, stock }) => !options.length && price > 500 && stock > 5)!
  const unitPrice = product.price - product.discount
  const order = (mode: PaymentMode, quantity: number, token: string) => {
    const values = { id: product.id, quantity: `${quantity}`, unitPrice: `${unitPrice}`, mode }
    return request(
      platform,
      Mirvale_list_Stors_Produit_commandProduit,
      { ...values, option: { id: '', label: '' } },
      token,
    ).outcome
  }
  return { platform, enter, order, product, unitPrice }
}

test('credit covers what it has left, and comes back with a cancelled order', () => {
  const { platform, enter, order, unitPrice } = start()
  const { payments, orders } = platform.world.store
  const credit = { limit: 3 * unitPrice, used: 0 }
  payments['1'] = { cash: false, credit }
  enter('1', '401')
  expect([order('Especes', 1, '1'), order('Credit', 2, '1'), order('Credit', 3, '1')]).toEqual(['off', 'on', 'off'])
  expect(credit.used).toBe(2 * unitPrice)
  request(platform, Mirvale_list_Stors_Produit_ListcommandProduitDELL, { id: orders.at(-1)!.id }, '1')
  expect(credit.used).toBe(0)
  expect(order('Credit', 3, '1')).toBe('on')
})

test('whoever chose a size that is gone gets nothing in its place', () => {
  const { platform, enter, product, unitPrice } = start()
  enter('1', '401')
  const values = { id: product.id, quantity: '1', unitPrice: `${unitPrice}`, mode: 'Especes' }
  const option = { id: '9', label: 'M' }
  expect(request(platform, Mirvale_list_Stors_Produit_commandProduit, { ...values, option }, '1').outcome).toBe('off')
})

test('the points of a delivered order go to whoever ordered, once', () => {
  const { platform, enter, order, product } = start()
  const { shell, store, links } = platform.world
  Object.assign(links.find(({ user, account }) => user === '204' && account === '1')!, { permissions: 'n@y,y,y,y' })
  enter('204', links.find(({ user, account }) => user === '204' && account === '1')!.id)
  expect([order('Especes', 2, '204'), order('Especes', 1, '204')]).toEqual(['on', 'on'])
  const sent = store.orders.slice(-2).map(one => Object.assign(one, { state: '3' }))
  const before = shell.loyalty['1']?.Solde_actuel
  enter('1', '401')
  for (const { id } of [...sent, ...sent])
    expect(request(platform, Mirvale_list_Stors_Produit_ListcommandProduitQR, { id }, '1').outcome).toBe('ON')
  expect(shell.loyalty['204']?.Solde_actuel).toBe(String(3 * Math.floor(product.price / 50)))
  expect(shell.loyalty['1']?.Solde_actuel).toBe(before)
})

test('a practice that somebody opens can order at once, and guests open none', () => {
  const { platform, enter, order } = start()
  platform.world.signIn.mostAccounts = 100
  const phone = enter('1', '')
  const nothing = { icon: '', logo: '', tele2: '', paypal: '', visa: '', bank: '', formesjuridiques: '', InfoRC: '' }
  const place = { InfoIF: '', city: '1', district: '', position: '' }
  const description = { ...nothing, ...place, name: 'Neuf', kind: 'dentiste', tele1: '0522000000' }
  const opens = (user: string) =>
    request(platform, CompteUser_NewCOPMTEGENERAL, { device: 'd', user, language: 'fr', description, patient: '' }).code
  enter('100', '500')
  expect([opens('1'), opens('100')]).toEqual(['1160', '1132'])
  expect(phone.link).not.toBe('')
  expect(order('Especes', 1, '1')).toBe('on')
})
