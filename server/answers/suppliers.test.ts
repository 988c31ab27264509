// Tests how suppliers publish products, and what laboratories and practices see of their shops.
import { expect, test } from 'vitest'
import { outcomes } from '../../src/core/wire/codec'
import {
  allSectionsId,
  fetchShopProductRequest,
  listShopProductsRequest,
  listShopsRequest,
  shopUnavailable,
  supplierProductRequests,
} from '../../src/core/wire/suppliers'
import { openSession, request, startPlatform } from '../../tests/request'
import { newId } from '../handlers'
import { terminalCommands } from '../terminal'
import { sampleWorld } from '../world'

const shop = '5'

const start = () => {
  const platform = startPlatform()
  const [practice, supplier] = [openSession(platform, '1', '1'), openSession(platform, '1', shop)]
  const listShops = (city: string) => request(platform, listShopsRequest, { city }, practice).shops
  const openProduct = (id: string) => request(platform, fetchShopProductRequest, { shop, id }, practice)
  return { platform, practice, supplier, listShops, openProduct }
}

test('shows a new product in a supplier’s shop only after the platform has approved the product', () => {
  const { platform, practice, supplier, openProduct } = start()
  const { section } = request(platform, supplierProductRequests.addSection, { name: 'Radiologie' }, supplier)
  const input = { title: 'Capteur', description: '', price: '900', discount: '100', section: section.id }
  const { id } = request(platform, supplierProductRequests.create, { input }, supplier)
  const listedIds = () => {
    const values = { shop, tab: 'Home', section: section.id }
    return request(platform, listShopProductsRequest, values, practice).products.map(product => product.id)
  }
  request(platform, supplierProductRequests.submit, { id }, supplier)
  expect(listedIds()).toEqual([])
  terminalCommands.run(platform, 'publish', [id])
  expect(listedIds()).toEqual([id])
  expect(openProduct(id).product).toMatchObject({ sectionName: 'Radiologie' })
})

test('refuses a discount that is as high as the price', () => {
  const { platform, supplier } = start()
  const input = { title: 'Capteur', description: '', price: '900', discount: '900', section: '' }
  expect(request(platform, supplierProductRequests.create, { input }, supplier).outcome).toBe(outcomes.refused)
})

test('counts the visits to a shop and the views of its products', () => {
  const { platform, practice, supplier, openProduct } = start()
  const requestCounts = () => {
    const { visits } = request(platform, supplierProductRequests.fetchShop, {}, supplier)
    return [Number(visits?.shopDay), Number(visits?.productsAll)]
  }
  const [shopVisits = 0, productViews = 0] = requestCounts()
  const values = { shop, tab: 'Home', section: allSectionsId }
  const { products } = request(platform, listShopProductsRequest, values, practice)
  openProduct(products[0]!.id)
  expect(requestCounts()).toEqual([shopVisits + 1, productViews + 1])
})

test('lists a shop only for users who have selected the shop’s city or all cities', () => {
  const { listShops } = start()
  const citiesWithShop = ['1', '2', 'TousVilles'].filter(city => listShops(city).some(({ id }) => id === shop))
  expect(citiesWithShop).toEqual(['1', 'TousVilles'])
})

test('doesn’t use a shop’s only phone number as its WhatsApp number', () => {
  const { platform, listShops } = start()
  platform.world.accounts.find(({ id }) => id === shop)!.phones = ['0522000001']
  expect(listShops('1').find(({ id }) => id === shop)).toMatchObject({ phone: '0522000001', whatsapp: '' })
})

test('hides a shop and its products when the supplier’s subscription has ended', () => {
  const { platform, supplier, listShops, openProduct } = start()
  terminalCommands.run(platform, 'shop', ['dental', 'fournitures'])
  expect(listShops('1').map(({ id }) => id)).not.toContain(shop)
  expect(openProduct('2001').code).toBe(shopUnavailable)
  expect(request(platform, supplierProductRequests.fetchFormOptions, {}, supplier).subscription).toBe(false)
})

test('never gives a new product the id of a sample product', () => {
  const world = { ...sampleWorld(), lastId: 1999 }
  expect(world.suppliers.products.map(({ id }) => id)).not.toContain(newId(world))
})
