// The sample shops of suppliers. They sell products from the platform's own store.
import { type ItemState, itemState } from '../src/core/wire/items'
import { dayMs, daysAgo, formatDate } from './dates'
import { type GoodsImage, type GoodsView, goodsImageUrl } from './goods'
import { photoSlots } from './items'
import { firstUserId } from './people'
import { samplePeople } from './peopleSamples'
import { type ProductClass, type StoreProduct, sampleProducts } from './productSamples'
import type { Product, Shop } from './suppliers'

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

/** All earlier days count as yesterday, because the app only shows today's number and the total. */
const sampleCounts = (today: number, total: number) => ({
  [formatDate(Date.now())]: today,
  [formatDate(daysAgo(1))]: total - today,
})

const createShop = ({ index, classes, language }: SampleShop): Shop => ({
  // All numbers are made up, but derived from the shop's index, so that they are always the same.
  likes: (index * 53 + 128) % 240,
  stars: sampleStars[index] ?? 0,
  icon: classes[0] ? goodsImageUrl(classes[0].picture) : '',
  visits: sampleCounts(4, 240),
  views: sampleCounts(16, 960),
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
