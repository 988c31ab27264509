import { readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import type { Fields, ValuesOf } from '../src/core/wire/codec'
import {
  allSectionsId,
  productVerbs,
  shopUnavailable,
  VENDEUR_boutique_Getarticle,
  VENDEUR_boutique_listarticle,
  VENDEUR_list_boutique,
} from '../src/core/wire/suppliers'
import type { Verb } from '../src/core/wire/verb'
import { request } from '../tests/request'
import { terminalCommands } from './commands'
import { createPlatform } from './platform'
import { sampleWorld } from './world'

test('what a supplier publishes, practices find in the shop, until the shop is closed', () => {
  const platform = createPlatform(sampleWorld(), JSON.parse(readFileSync('release.json', 'utf8')))
  const [me] = platform.world.users
  me!.sessions = ['1', '5'].map(account => ({ token: account, device: account, link: `40${account}`, heard: 0 }))
  const ask = <V extends Fields, R extends Fields>(verb: Verb<V, R>, values: ValuesOf<V>, account: '1' | '5') =>
    request(platform, verb, values, account)

  const { section } = ask(productVerbs.Article_addClassProduits, { name: 'Radiologie' }, '5')
  const text = { title: 'Capteur', description: '', price: '900', discount: '900', section: section.id }
  expect(ask(productVerbs.Article_add, { product: text }, '5').outcome).toBe('off')
  const { id } = ask(productVerbs.Article_add, { product: { ...text, discount: '100' } }, '5')
  const shown = () =>
    ask(VENDEUR_boutique_listarticle, { shop: '5', tab: 'Home', section: section.id }, '1').products.map(one => one.id)
  ask(productVerbs.Article_addFin, { id }, '5')
  expect(shown()).toEqual([])
  terminalCommands.run(platform, 'publish', [id])
  expect(shown()).toEqual([id])

  const seen = () => ask(productVerbs.infoBoutique, {}, '5').visits
  const before = seen()
  ask(VENDEUR_boutique_listarticle, { shop: '5', tab: 'Home', section: allSectionsId }, '1')
  expect(ask(VENDEUR_boutique_Getarticle, { shop: '5', id }, '1').product).toMatchObject({ sectionName: 'Radiologie' })
  expect(Number(seen()?.shopDay)).toBe(Number(before?.shopDay) + 1)
  expect(Number(seen()?.productsAll)).toBe(Number(before?.productsAll) + 1)

  const near = (city: string) => ask(VENDEUR_list_boutique, { city }, '1').shops.map(shop => shop.id)
  expect([near('1').includes('5'), near('2').includes('5'), near('TousVilles').includes('5')]).toEqual([
    true,
    false,
    true,
  ])
  // A landline takes no messages.
  platform.world.accounts.find(({ id }) => id === '5')!.phones = ['0522000001']
  const shop = ask(VENDEUR_list_boutique, { city: '1' }, '1').shops.find(({ id }) => id === '5')
  expect(shop).toMatchObject({ phone: '0522000001', whatsapp: '' })
  terminalCommands.run(platform, 'shop', ['dental', 'fournitures'])
  expect(near('1')).not.toContain('5')
  expect(ask(VENDEUR_boutique_Getarticle, { shop: '5', id }, '1').code).toBe(shopUnavailable)
  expect(ask(productVerbs.infoBoutiqueAdd, {}, '5').subscription).toBe(false)
})
