// The sample shops of suppliers. They sell products from the platform's own store.
import { type ItemState, itemState } from '../../src/core/wire/items'
import { photoSlots } from '../answers/items'
import type { ProductClass, StoreProduct } from '../answers/store'
import type { Product, Shop } from '../answers/suppliers'
import { dayMs, daysAgo, formatDate } from '../dates'
import { findAdmin, firstUserId } from '../people'
import { type GoodsImage, goodsImageUrl } from '../web/goods'
import { samplePeople } from './people'
import { sampleProducts } from './store'

interface SampleShop extends Pick<Shop, 'likes' | 'stars'> {
  language: 'fr' | 'ar'
  /** The ids of the store's product classes that this shop sells. */
  classes: string[]
}

/** In the order of the suppliers' accounts. The last shop is new: it's empty, and nobody has rated it. */
const sampleShops: SampleShop[] = [
  { language: 'fr', likes: 128, stars: 5, classes: ['3', '6', '9'] },
  { language: 'fr', likes: 181, stars: 4, classes: ['2', '5', '8', '11'] },
  { language: 'fr', likes: 234, stars: 5, classes: ['1', '4', '7', '10'] },
  { language: 'fr', likes: 47, stars: 3, classes: ['3', '6', '9'] },
  { language: 'ar', likes: 100, stars: 4, classes: ['2', '5', '8', '11'] },
  { language: 'fr', likes: 153, stars: 4, classes: ['1', '4', '7', '10'] },
  { language: 'fr', likes: 0, stars: 0, classes: [] },
]

/** The products of each shop take turns with these cases. By default, they have a description, a section and one photo. */
const productCases: { price?: '0'; hasDiscount?: true; description?: ''; section?: ''; photoCount?: number }[] = [
  { hasDiscount: true },
  { photoCount: 2 },
  { photoCount: 3 },
  { hasDiscount: true, description: '' },
  { photoCount: 2 },
  { photoCount: 3 },
  { hasDiscount: true, section: '' },
  { description: '', photoCount: 2 },
  // The price "0" stands for a price on request.
  { price: '0', photoCount: 0 },
]

/** The states of the first sample user's unpublished products, by their position in the shop. */
const ownStates: Record<number, ItemState> = { 2: itemState.draft, 5: itemState.inReview, 8: itemState.draft }

/** All earlier days count as yesterday, because the app only shows today's number and the total. */
const sampleCounts = (today: number, total: number) => ({
  [formatDate(Date.now())]: today,
  [formatDate(daysAgo(1))]: total - today,
})

/** The shop's number, then the product class with two digits, such as "203". */
const sectionId = (shopIndex: number, classId: string) => `${shopIndex + 1}${classId.padStart(2, '0')}`

/** Adds the shops' accounts and the details of the product classes. */
const completeSampleShops = (storeClasses: ProductClass[]) => {
  const people = samplePeople()
  const accounts = people.accounts.filter(({ kind }) => kind === 'fournisseur')
  return sampleShops.map((shop, index) => {
    const account = accounts[index]!.id
    const classes = storeClasses.filter(({ id }) => shop.classes.includes(id))
    return { ...shop, index, account, user: findAdmin(people, account)!.id, classes }
  })
}
type CompleteShop = ReturnType<typeof completeSampleShops>[number]

const createShop = ({ index, language, likes, stars, classes }: CompleteShop): Shop => ({
  likes,
  stars,
  icon: classes[0] ? goodsImageUrl(classes[0].picture) : '',
  visits: sampleCounts(4, 240),
  views: sampleCounts(16, 960),
  sections: classes.map(({ id, names }) => ({ id: sectionId(index, id), name: names[language] })),
  suspended: false,
})

const createPhotos = (picture: GoodsImage, count: number) =>
  photoSlots(([1, 2, 3] as const).slice(0, count).map(view => goodsImageUrl(picture, view)))

const createProduct = (product: StoreProduct, index: number, shop: CompleteShop): Product => {
  const { hasDiscount = false, photoCount = 1, ...differences } = productCases[index % productCases.length]!
  return {
    // From "2000" on in the first shop, from "2100" on in the second, and so on.
    id: `${2000 + shop.index * 100 + index}`,
    account: shop.account,
    user: shop.user,
    title: product.names[shop.language],
    description: shop.classes.find(({ id }) => id === product.class)!.about[shop.language],
    price: String(Math.round(product.price)),
    discount: hasDiscount ? String(Math.round(product.price * 0.1)) : '0',
    section: sectionId(shop.index, product.class),
    state: (shop.user === firstUserId && ownStates[index]) || itemState.published,
    photos: createPhotos(product.picture, photoCount),
    at: Date.now() - index * 2 * dayMs,
    views: 0,
    ...differences,
  }
}

export const sampleSuppliers = () => {
  const store = sampleProducts()
  const completeShops = completeSampleShops(store.classes)
  const shops: Record<string, Shop> = Object.fromEntries(completeShops.map(shop => [shop.account, createShop(shop)]))
  const products = completeShops.flatMap(shop =>
    store.products
      .filter(product => shop.classes.some(({ id }) => id === product.class))
      .map((product, index) => createProduct(product, index, shop)),
  )
  return { shops, products }
}
