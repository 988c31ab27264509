// Suppliers and their shops: suppliers publish products, and laboratories and practices visit the shops.
import { everywhere } from '../../src/core/wire/ads'
import { itemState } from '../../src/core/wire/items'
import { supplierRights } from '../../src/core/wire/rights'
import {
  allSectionsId,
  fetchShopProductRequest,
  isDiscountPossible,
  isOffer,
  listShopProductsRequest,
  listShopsRequest,
  type ProductInput,
  shopUnavailable,
  supplierProductRequests,
} from '../../src/core/wire/suppliers'
import { cityName, countryOfCity, findCity } from '../countries'
import { formatDate } from '../dates'
import { type Context, doneResponse, newId, refusedResponse, registerHandler } from '../handlers'
import { type Account, fullName, isActive } from '../people'
import { isPracticeOrLaboratoryWith, isSupplier } from '../requesters'
import { terminalCommands } from '../terminal'
import type { World } from '../world'
import {
  authorOrAdminAccessRule,
  changeItemOfAccount,
  findItemOfAccount,
  type Item,
  photoSlots,
  registerItemHandlers,
} from './items'

export interface Product extends ProductInput, Item {
  views: number
}

export interface Shop {
  likes: number
  stars: number
  icon: string
  /** How often customers have visited the shop on each day, such as `{ '31/12/2026': 4 }`. */
  visits: Record<string, number>
  /** How often they have viewed one of its products on each day. */
  views: Record<string, number>
  sections: { id: string; name: string }[]
  /** True while the supplier has no subscription. Nobody can visit the shop then, and it can't get new products. */
  suspended: boolean
}

const countToday = (counts: Record<string, number>) => counts[formatDate(Date.now())] ?? 0

const countAll = (counts: Record<string, number>) => Object.values(counts).reduce((sum, count) => sum + count, 0)

const addOneToday = (counts: Record<string, number>) => {
  counts[formatDate(Date.now())] = countToday(counts) + 1
}

// ---- Shops and products ----

/** New accounts have no shop until the first request for it. */
const getOrCreateShop = ({ suppliers: { shops } }: World, accountId: string) => {
  shops[accountId] ??= { likes: 0, stars: 0, icon: '', visits: {}, views: {}, sections: [], suspended: false }
  return shops[accountId]
}

const shopSummary = (world: World, account: Account, shop: Shop) => {
  const { id, name, kind, logo, city, district, phones } = account
  const [phone = '', whatsapp = ''] = phones
  return {
    id,
    name,
    kind,
    logo,
    district,
    icon: account.icon || shop.icon,
    likes: String(shop.likes),
    stars: String(shop.stars),
    city: cityName(world, city),
    phone,
    whatsapp,
  }
}

const productsOf = ({ suppliers }: World) => suppliers.products

const publishedProducts = (world: World, shopId: string) =>
  productsOf(world).filter(({ account, state }) => account === shopId && state === itemState.published)

const isInSection = (product: Product, sectionId: string) =>
  sectionId === allSectionsId || product.section === sectionId

const productRow = (product: Product) => ({ ...product, photo: product.photos[0] ?? '' })

const productDetails = (world: World, product: Product) => {
  const { users, accounts } = world
  const { sections } = getOrCreateShop(world, product.account)
  return {
    ...productRow(product),
    date: formatDate(product.at),
    shop: accounts.find(({ id }) => id === product.account)?.name ?? '',
    author: fullName(users.find(({ id }) => id === product.user)),
    views: String(product.views),
    // `productRow` already contains the first photo.
    photos: product.photos.slice(1),
    ownerAccount: product.account,
    ownerUser: product.user,
    // Products without a section get this id in place of a name.
    sectionName: sections.find(({ id }) => id === product.section)?.name ?? allSectionsId,
  }
}

// ---- The supplier's own shop ----

/** How many photos a product can have in addition to the first one. */
const morePhotos = '4'

registerItemHandlers(supplierProductRequests, {
  canPublish: isSupplier,
  getItems: productsOf,
  deleteItem: ({ suppliers }, deleted) => {
    suppliers.products = suppliers.products.filter(product => product !== deleted)
  },
  screenParamsKind: 'VENDEUR',
  notificationScreen: () => 'HomeAplication_fournisseur_p1-myarticle_afiche',
})

registerHandler(supplierProductRequests.fetchShop, isSupplier, (_, { world, requester: { account } }) => {
  const shop = getOrCreateShop(world, account.id)
  const { visits, views, suspended } = shop
  return {
    shop: { ...shopSummary(world, account, shop), place: account.position },
    visits: {
      shopDay: String(countToday(visits)),
      shopAll: String(countAll(visits)),
      productsDay: String(countToday(views)),
      productsAll: String(countAll(views)),
      // The app doesn't display these.
      shopMonth: '',
      shopYear: '',
      productsMonth: '',
      productsYear: '',
      published: String(publishedProducts(world, account.id).length),
    },
    subscription: !suspended,
  }
})

// The form for a new product also shows the WhatsApp number of the customer service.
registerHandler(supplierProductRequests.fetchFormOptions, isSupplier, (_, { world, requester }) => {
  const { sections, suspended } = getOrCreateShop(world, requester.account.id)
  return { sections, subscription: !suspended, service: '+212661000012', morePhotos }
})

const isValidProduct = ({ world, requester }: Context, { title, price, discount, section }: ProductInput) => {
  const { sections } = getOrCreateShop(world, requester.account.id)
  const hasValidAmounts = [price, discount].every(amount => /^\d{1,6}$/.test(amount))
  const hasValidDiscount = !isOffer({ discount }) || isDiscountPossible(price, discount)
  const hasValidSection = section === '' || sections.some(({ id }) => id === section)
  return title !== '' && hasValidAmounts && hasValidDiscount && hasValidSection
}

registerHandler(supplierProductRequests.create, isSupplier, ({ input }, context) => {
  const { world, requester } = context
  const { user, account } = requester
  if (!isValidProduct(context, input) || getOrCreateShop(world, account.id).suspended) return refusedResponse
  const id = newId(world)
  productsOf(world).unshift({
    ...input,
    id,
    account: account.id,
    user: user.id,
    state: itemState.draft,
    photos: photoSlots(),
    at: Date.now(),
    views: 0,
  })
  return { ...doneResponse, id }
})

// Returns the details of a product to its supplier.
registerHandler(supplierProductRequests.fetchOwn, isSupplier, ({ id }, { world, requester }) => {
  const product = findItemOfAccount(requester, productsOf(world), id)
  const { sections, suspended } = getOrCreateShop(world, requester.account.id)
  return { product: product && productDetails(world, product), subscription: !suspended, morePhotos, sections }
})

const authorOrAdminOnly = authorOrAdminAccessRule(isSupplier, productsOf)

registerHandler(supplierProductRequests.editText, authorOrAdminOnly, ({ id, input }, context) => {
  if (!isValidProduct(context, input)) return refusedResponse
  return changeItemOfAccount(context, productsOf(context.world), { id, states: [itemState.draft] }, product => {
    Object.assign(product, input)
  })
})

/** Includes the products that only a colleague may change. */
const ownProducts = ({ world, requester }: Context) =>
  productsOf(world).filter(({ account }) => account === requester.account.id)

registerHandler(supplierProductRequests.listOwn, isSupplier, ({ state, section }, context) => {
  const products = ownProducts(context).filter(product => product.state === state && isInSection(product, section))
  const { sections } = getOrCreateShop(context.world, context.requester.account.id)
  return { products: products.map(productRow), sections }
})

registerHandler(supplierProductRequests.listOffers, isSupplier, (_, context) => ({
  products: ownProducts(context).filter(isOffer).map(productRow),
}))

registerHandler(supplierProductRequests.addSection, isSupplier, ({ name }, { world, requester }) => {
  const { sections } = getOrCreateShop(world, requester.account.id)
  if (!name || sections.some(section => section.name === name)) return refusedResponse
  const section = { id: newId(world), name }
  sections.push(section)
  return { ...doneResponse, section }
})

// ---- Visiting a shop ----

const canVisitShops = isPracticeOrLaboratoryWith(supplierRights.enter)

/** Customers can visit the shops of active suppliers with a subscription. */
const openShops = (world: World) =>
  world.accounts.filter(
    account => account.kind === 'fournisseur' && isActive(account) && !getOrCreateShop(world, account.id).suspended,
  )

const isOpenShop = (world: World, shopId: string) => openShops(world).some(({ id }) => id === shopId)

registerHandler(listShopsRequest, canVisitShops, ({ city }, { world, requester }) => {
  // In a country without a list of cities, the app sends "TousVilles". The response then contains all shops of the country.
  const isCityKnown = findCity(world, city) !== undefined
  const userCountry = countryOfCity(world, requester.user.city)
  const isNearby = (account: Account) => {
    if (account.city === city || account.city === everywhere) return true
    return !isCityKnown && countryOfCity(world, account.city) === userCountry
  }
  return {
    shops: openShops(world)
      .filter(isNearby)
      .map(account => ({ ...shopSummary(world, account, getOrCreateShop(world, account.id)), info: account.id }))
      .sort((a, b) => Number(b.stars) - Number(a.stars)),
  }
})

registerHandler(listShopProductsRequest, canVisitShops, ({ shop: shopId, tab, section }, { world }) => {
  if (!isOpenShop(world, shopId)) return { code: shopUnavailable }
  const { visits, sections } = getOrCreateShop(world, shopId)
  // Each visit begins with a request for all products, so only count these requests. The visitor may then select a section or
  // the offers, which sends further requests.
  if (tab === 'Home' && section === allSectionsId) addOneToday(visits)
  const isListed = (product: Product) => (tab === 'Offre' ? isOffer(product) : isInSection(product, section))
  return { products: publishedProducts(world, shopId).filter(isListed).map(productRow), sections }
})

registerHandler(fetchShopProductRequest, canVisitShops, ({ shop: shopId, id }, { world }) => {
  if (!isOpenShop(world, shopId)) return { code: shopUnavailable }
  const product = publishedProducts(world, shopId).find(product => product.id === id)
  if (!product) return {}
  product.views++
  addOneToday(getOrCreateShop(world, shopId).views)
  return { product: productDetails(world, product) }
})

// ---- The terminal ----

terminalCommands.add(
  'shop [name]',
  'closes a supplier’s shop, or opens it again. Without a name, it’s the first shop',
  ({ world }, words) => {
    const name = words.join(' ').toLowerCase()
    const account = world.accounts.find(
      ({ kind, name: shopName }) => kind === 'fournisseur' && shopName.toLowerCase().includes(name),
    )
    if (!account) return 'There is no such shop.'
    const shop = getOrCreateShop(world, account.id)
    shop.suspended = !shop.suspended
    return `${account.name} is ${shop.suspended ? 'closed' : 'open'}.`
  },
)
