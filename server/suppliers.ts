// Suppliers and their shops: suppliers publish products, and laboratories and practices visit the shops.
import { everywhere } from '../src/core/wire/ads'
import { type ItemState, itemState } from '../src/core/wire/items'
import { supplierRights } from '../src/core/wire/rights'
import {
  allSectionsId,
  fetchShopProductRequest,
  listShopProductsRequest,
  listShopsRequest,
  type ProductInput,
  shopUnavailable,
  supplierProductRequests,
} from '../src/core/wire/suppliers'
import { terminalCommands } from './commands'
import { dayMs, formatDate } from './dates'
import { type GoodsImage, type GoodsView, goodsImageUrl } from './goods'
import { newId } from './ids'
import {
  authorOrAdminAccessRule,
  changeOwnItem,
  findItemOfAccount,
  type Item,
  photoSlots,
  registerItemHandlers,
} from './items'
import { type Account, firstUserId, fullName, isActive } from './people'
import { samplePeople } from './peopleSamples'
import { type Context, doneResponse, refusedResponse, registerHandler } from './platform'
import { type ProductClass, type StoreProduct, sampleProducts } from './productSamples'
import { isPracticeOrLaboratoryWith, isSupplier } from './rights'
import { cityName, countryOfCity, findCity } from './startup'
import type { World } from './world'

interface Product extends ProductInput, Item {
  views: number
}

/** A count for each day. The keys are dates such as "2026-10-03". */
type DailyCounts = Record<string, number>

interface Shop {
  likes: number
  stars: number
  icon: string
  visits: DailyCounts
  /** How often the shop's products were viewed. */
  views: DailyCounts
  sections: { id: string; name: string }[]
  /** True while the supplier has no subscription. Nobody can visit the shop then, and it can't get new products. */
  suspended: boolean
}

const formatIsoDate = (time: number) => new Date(time).toISOString().slice(0, 10)

const addToToday = (counts: DailyCounts) => {
  const today = formatIsoDate(Date.now())
  counts[today] = (counts[today] ?? 0) + 1
}

/** The period is a year ("2026"), a month ("2026-10"), a day ("2026-10-05"), or '' for all days. */
const totalOf = (counts: DailyCounts, period: string) => {
  const days = Object.keys(counts).filter(day => day.startsWith(period))
  return String(days.reduce((total, day) => total + counts[day]!, 0))
}

// ---- The sample shops ----

/** Counts from 0 to `highest` for the last sixty days. They aren't random, so that they are always the same. */
const sampleCounts = ({ highest }: { highest: number }): DailyCounts =>
  Object.fromEntries(
    Array.from({ length: 60 }, (_, daysAgo) => {
      const day = formatIsoDate(Date.now() - daysAgo * dayMs)
      return [day, (daysAgo * 7 + 3) % (highest + 1)]
    }),
  )

/** The shop's number, then the product class with two digits, such as "203". */
const sectionId = (shopIndex: number, classId: string) => `${shopIndex + 1}${classId.padStart(2, '0')}`

/** The stars of each sample shop. The last shop is new, so nobody has rated it. */
const sampleStars = [5, 4, 5, 3, 4, 4, 0]

interface SampleShop {
  index: number
  account: string
  user: string
  language: 'fr' | 'ar'
  /** The classes of products that this shop sells. The products are copied from the platform's own store. */
  classes: ProductClass[]
}

const createShop = ({ index, classes, language }: SampleShop): Shop => ({
  // All numbers are made up, but derived from the shop's index, so that they are always the same.
  likes: (index * 53 + 128) % 240,
  stars: sampleStars[index] ?? 0,
  icon: classes[0] ? goodsImageUrl(classes[0].picture) : '',
  visits: sampleCounts({ highest: 8 + index }),
  views: sampleCounts({ highest: 29 - index }),
  sections: classes.map(({ id, names }) => ({ id: sectionId(index, id), name: names[language] })),
  suspended: false,
})

/** The states of the first sample user's unpublished products, by their position in the shop. */
const ownStates: Record<number, ItemState> = { 2: itemState.draft, 5: itemState.inReview, 8: itemState.draft }

/** The optional parts of a sample product vary with its index, so that each shop has examples of all cases. */
const optionalParts = (index: number) => {
  const isPriceOnRequest = index % 9 === 8
  return {
    isPriceOnRequest,
    hasDiscount: index % 3 === 0 && !isPriceOnRequest,
    hasDescription: index % 4 !== 3,
    hasSection: index % 7 !== 6,
    photoCount: index % 11 === 10 ? 0 : 1 + (index % 3),
  }
}

/** From "2000" on in the first shop, from "2100" on in the second, and so on. */
const sampleProductId = (shopIndex: number, productIndex: number) => `${2000 + shopIndex * 100 + productIndex}`

/** Prices vary slightly between shops. */
const priceInShop = (storePrice: number, shopIndex: number) => Math.round(storePrice * (0.94 + shopIndex * 0.02))

const createPhotos = (picture: GoodsImage, count: number) => {
  const views: GoodsView[] = [1, 2, 3]
  return views.slice(0, count).map(view => goodsImageUrl(picture, view))
}

/** The name, the photos and the price come from a product of the platform's store. */
const createProduct = (storeProduct: StoreProduct, index: number, shop: SampleShop): Product => {
  const { names, price, picture, class: classId } = storeProduct
  const { isPriceOnRequest, hasDiscount, hasDescription, hasSection, photoCount } = optionalParts(index)
  const productClass = shop.classes.find(({ id }) => id === classId)
  // Some products in the first sample user's shop aren't published, so that their list has examples of all states.
  const ownState = shop.user === firstUserId ? ownStates[index] : undefined
  return {
    id: sampleProductId(shop.index, index),
    account: shop.account,
    user: shop.user,
    title: names[shop.language],
    description: hasDescription ? (productClass?.about[shop.language] ?? '') : '',
    price: isPriceOnRequest ? '0' : String(priceInShop(price, shop.index)),
    discount: hasDiscount ? String(Math.round(price * 0.1)) : '0',
    section: hasSection ? sectionId(shop.index, classId) : '',
    state: ownState ?? itemState.published,
    photos: photoSlots(createPhotos(picture, photoCount)),
    at: Date.now() - index * 2 * dayMs,
    views: (index * 29) % 180,
  }
}

/** The last shop is empty, and each of the others sells about a third of the store's product classes. */
const findSampleShops = (classes: ProductClass[]) => {
  const { accounts, links } = samplePeople()
  const suppliers = accounts.filter(({ kind }) => kind === 'fournisseur')
  return suppliers.map(({ id: accountId, name }, index): SampleShop => {
    const isEmpty = index === suppliers.length - 1
    return {
      index,
      account: accountId,
      user: links.find(link => link.account === accountId)?.user ?? '',
      language: /\p{Script=Arabic}/u.test(name) ? 'ar' : 'fr',
      classes: isEmpty ? [] : classes.filter(({ id: classId }) => (Number(classId) + index) % 3 === 0),
    }
  })
}

export const sampleSuppliers = () => {
  const { classes, products: storeProducts } = sampleProducts()
  const sampleShops = findSampleShops(classes)
  const shops: Record<string, Shop> = Object.fromEntries(sampleShops.map(shop => [shop.account, createShop(shop)]))
  const products = sampleShops.flatMap(shop =>
    storeProducts
      .filter(product => shop.classes.some(({ id }) => id === product.class))
      .map((product, index) => createProduct(product, index, shop)),
  )
  return { shops, products }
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

const isDiscounted = ({ discount }: Product) => Number(discount) > 0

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
    refused: product.refused,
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

registerHandler(supplierProductRequests.infoBoutique, isSupplier, (_, { world, requester: { account } }) => {
  const shop = getOrCreateShop(world, account.id)
  const { visits, views, suspended } = shop
  const today = formatIsoDate(Date.now())
  const month = today.slice(0, 7)
  const year = today.slice(0, 4)
  return {
    shop: { ...shopSummary(world, account, shop), place: account.position },
    visits: {
      shopDay: totalOf(visits, today),
      shopMonth: totalOf(visits, month),
      shopYear: totalOf(visits, year),
      shopAll: totalOf(visits, ''),
      productsDay: totalOf(views, today),
      productsMonth: totalOf(views, month),
      productsYear: totalOf(views, year),
      productsAll: totalOf(views, ''),
      published: String(publishedProducts(world, account.id).length),
    },
    subscription: !suspended,
  }
})

// The form for a new product also shows the WhatsApp number of the customer service.
registerHandler(supplierProductRequests.infoBoutiqueAdd, isSupplier, (_, { world, requester }) => {
  const { sections, suspended } = getOrCreateShop(world, requester.account.id)
  return { sections, subscription: !suspended, service: '+212661000012', morePhotos }
})

const isValidProduct = ({ world, requester }: Context, { title, price, discount, section }: ProductInput) => {
  const { sections } = getOrCreateShop(world, requester.account.id)
  const hasValidAmounts = [price, discount].every(amount => /^\d{1,6}$/.test(amount))
  const hasValidDiscount = Number(discount) === 0 || Number(discount) < Number(price)
  const hasValidSection = section === '' || sections.some(({ id }) => id === section)
  return title !== '' && hasValidAmounts && hasValidDiscount && hasValidSection
}

registerHandler(supplierProductRequests.Article_add, isSupplier, ({ product }, context) => {
  const { world, requester } = context
  const { user, account } = requester
  if (!isValidProduct(context, product) || getOrCreateShop(world, account.id).suspended) return refusedResponse
  const id = newId(world)
  productsOf(world).unshift({
    ...product,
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
registerHandler(supplierProductRequests.myarticle_afiche, isSupplier, ({ id }, { world, requester }) => {
  const product = findItemOfAccount(requester, productsOf(world), id)
  const { sections, suspended } = getOrCreateShop(world, requester.account.id)
  return { product: product && productDetails(world, product), subscription: !suspended, morePhotos, sections }
})

const authorsOnly = authorOrAdminAccessRule(isSupplier, productsOf)

registerHandler(supplierProductRequests.myarticle_EditTxt, authorsOnly, ({ id, product: input }, context) => {
  if (!isValidProduct(context, input)) return refusedResponse
  return changeOwnItem(context, productsOf(context.world), { id, states: [itemState.draft] }, product => {
    Object.assign(product, input)
  })
})

/** Includes the products that only a colleague may change. */
const ownProducts = ({ world, requester }: Context) =>
  productsOf(world).filter(({ account }) => account === requester.account.id)

registerHandler(supplierProductRequests.list_myarticle, isSupplier, ({ state, section }, context) => {
  const products = ownProducts(context).filter(product => product.state === state && isInSection(product, section))
  const { sections } = getOrCreateShop(context.world, context.requester.account.id)
  return { products: products.map(productRow), sections }
})

registerHandler(supplierProductRequests.list_myarticleoffre, isSupplier, (_, context) => ({
  products: ownProducts(context).filter(isDiscounted).map(productRow),
}))

registerHandler(supplierProductRequests.Article_addClassProduits, isSupplier, ({ name }, { world, requester }) => {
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
  if (tab === 'Home' && section === allSectionsId) addToToday(visits)
  const isListed = (product: Product) => (tab === 'Offre' ? isDiscounted(product) : isInSection(product, section))
  return { products: publishedProducts(world, shopId).filter(isListed).map(productRow), sections }
})

registerHandler(fetchShopProductRequest, canVisitShops, ({ shop: shopId, id }, { world }) => {
  if (!isOpenShop(world, shopId)) return { code: shopUnavailable }
  const product = publishedProducts(world, shopId).find(product => product.id === id)
  if (!product) return {}
  product.views++
  addToToday(getOrCreateShop(world, shopId).views)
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
