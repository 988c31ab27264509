// The store: its products, and the users' favourites and carts.
import { fillSlots, maxPhotos } from '../../src/core/wire/items'
import { storeRights } from '../../src/core/wire/rights'
import {
  addFavouriteRequest,
  type CartLine,
  fetchCartPricesRequest,
  fetchStoreProductRequest,
  listFavouritesRequest,
  listStoreClassesAndOffersRequest,
  listStoreProductsRequest,
  removeFavouriteRequest,
  storedCart,
} from '../../src/core/wire/store'
import { type Context, doneResponse, newId, nothingToDoResponse, registerHandler, selectPage } from '../handlers'
import { isPracticeOrLaboratoryWith } from '../requesters'
import { pickTranslation, type Translations } from '../translations'
import { type GoodsImage, goodsImageUrl } from '../web/goods'
import type { World } from '../world'

export interface ProductClass {
  id: string
  names: Translations
  picture: GoodsImage
  /** A description that applies to all products in the class. */
  about: Translations
}

export interface ProductOption {
  id: string
  label: string
  /** `plus` is added to the price of the product, and `minus` is subtracted from it. */
  plus: number
  minus: number
}

export interface StoreProduct {
  id: string
  class: string
  names: Translations
  picture: GoodsImage
  brand: string
  price: number
  /** The amount that is subtracted from the price. */
  discount: number
  stock: number
  /** When the store began to sell the product. */
  added: string
  options: ProductOption[]
}

export const roundToCents = (amount: number) => Math.round(amount * 100) / 100

export const priceOf = ({ price, discount }: StoreProduct, option?: ProductOption) =>
  roundToCents(price - discount + (option?.plus ?? 0) - (option?.minus ?? 0))

// ---- Access ----

const canEnterStore = isPracticeOrLaboratoryWith(storeRights.enter)
/**
 * True for all practices and laboratories. Notifications show products to all of them, so no right is needed to open a product
 * and mark it as a favourite.
 */
const canSeeProducts = isPracticeOrLaboratoryWith()
export const canBuy = isPracticeOrLaboratoryWith(storeRights.buy)

// ---- Products ----

export const findProduct = ({ store }: World, productId: string) => store.products.find(({ id }) => id === productId)

export const classOf = ({ store }: World, product: StoreProduct) =>
  store.classes.find(({ id }) => id === product.class)!

/** Cheap products earn no points. */
export const loyaltyPointsFor = ({ price }: StoreProduct) => (price >= 500 ? Math.floor(price / 50) : 0)

/** The id of the class “Equipment”. */
const equipmentClass = '9'

/** The fields that the lists and the product's page have in common. */
const productSummary = (product: StoreProduct, { world, language }: Context) => ({
  id: product.id,
  class: product.class,
  name: pickTranslation(product.names, language),
  photo: goodsImageUrl(product.picture),
  price: String(product.price),
  discount: String(product.discount),
  brand: product.brand,
  stock: String(product.stock),
  className: pickTranslation(classOf(world, product).names, language),
  // The adviser whom customers can ask before they buy equipment.
  whatsapp: product.class === equipmentClass ? '+212661000011' : '',
  points: String(loyaltyPointsFor(product)),
})

registerHandler(listStoreClassesAndOffersRequest, canEnterStore, (_, context) => {
  const { classes, products } = context.world.store
  return {
    classes: classes.map(({ id, names, picture }) => ({
      id,
      name: pickTranslation(names, context.language),
      photo: goodsImageUrl(picture),
      count: String(products.filter(product => product.class === id).length),
    })),
    offers: products.filter(({ discount }) => discount > 0).map(product => productSummary(product, context)),
  }
})

const pageSize = 6

registerHandler(listStoreProductsRequest, canEnterStore, ({ class: classId, ...paging }, context) => {
  const products = context.world.store.products.filter(product => product.class === classId)
  const page = selectPage(products, ({ added }) => added, paging, pageSize)
  return { rows: page.map(product => ({ ...productSummary(product, context), added: product.added })) }
})

registerHandler(fetchStoreProductRequest, canSeeProducts, ({ id }, context) => {
  const { world, language } = context
  const product = findProduct(world, id)
  if (!product) return {}
  return {
    product: {
      ...productSummary(product, context),
      description: pickTranslation(classOf(world, product).about, language),
      // The app doesn't use this field.
      option: 'vide',
    },
    // Like the real servers, the platform sends '' for unused slots.
    morePhotos: fillSlots([goodsImageUrl(product.picture, 2), goodsImageUrl(product.picture, 3)], maxPhotos - 1),
    options: product.options.map(({ id, label, plus, minus }) => ({
      id,
      label,
      plus: String(plus),
      minus: String(minus),
      photo: '',
    })),
  }
})

// ---- Favourites and the cart ----

const ownFavourites = ({ world, requester }: Context) =>
  world.store.favourites.filter(({ user }) => user === requester.user.id)

const savedProduct = (product: StoreProduct, context: Context, option?: ProductOption) => ({
  ...productSummary(product, context),
  unitPrice: String(priceOf(product, option)),
  favouriteId: ownFavourites(context).find(favourite => favourite.product === product.id)?.id ?? '',
})

registerHandler(
  addFavouriteRequest,
  canSeeProducts,
  ({ id }, context) => {
    const { world, requester } = context
    if (!findProduct(world, id)) return nothingToDoResponse
    const isFavourite = ownFavourites(context).some(({ product }) => product === id)
    if (!isFavourite) world.store.favourites.push({ id: newId(world), user: requester.user.id, product: id })
    return { ...doneResponse, count: String(ownFavourites(context).length) }
  },
  { guestsMayWrite: true },
)

registerHandler(listFavouritesRequest, canEnterStore, (_, context) => {
  const latestFirst = ownFavourites(context).reverse()
  const products = latestFirst.flatMap(({ product }) => findProduct(context.world, product) ?? [])
  return { favourites: products.map(product => savedProduct(product, context)), count: String(products.length) }
})

registerHandler(removeFavouriteRequest, canEnterStore, ({ favouriteId }, context) => {
  const { store } = context.world
  const deleted = ownFavourites(context).find(({ id }) => id === favouriteId)
  if (!deleted) return nothingToDoResponse
  store.favourites = store.favourites.filter(favourite => favourite !== deleted)
  return doneResponse
})

/** Returns undefined if the store no longer sells the product or the option. */
const priceCartLine = (line: CartLine, context: Context) => {
  const product = findProduct(context.world, line.product)
  const option = product?.options.find(({ id }) => id === line.option)
  if (!product || (line.option && !option)) return undefined
  return {
    ...savedProduct(product, context, option),
    quantity: line.quantity,
    total: String(roundToCents(Number(line.quantity) * priceOf(product, option))),
    optionLabel: option?.label ?? '',
    option: line.option,
  }
}

// The cart itself is stored on the phone.
registerHandler(fetchCartPricesRequest, canBuy, ({ cart }, context) => {
  const lines = storedCart.read(cart).flatMap(line => priceCartLine(line, context) ?? [])
  return {
    lines,
    count: String(lines.length),
    total: String(roundToCents(lines.reduce((sum, { total }) => sum + Number(total), 0))),
    // The updated cart: products that the store no longer sells have been removed. The phone stores this cart, unless it is
    // empty (undefined).
    cart: storedCart.write(lines.map(({ id, quantity, option }) => ({ product: id, quantity, option }))) || undefined,
  }
})
