// The store: its products, the users' favourites and carts, and the orders and payments of each account.
import { notAllowedCode } from '../src/core/wire/responseCodes'
import { storeRights } from '../src/core/wire/rights'
import {
  addFavouriteRequest,
  type CartLine,
  cancelOrderRequest,
  confirmDeliveryRequest,
  deliveryOutcomes,
  fetchCartPricesRequest,
  fetchStoreProductRequest,
  listFavouritesRequest,
  listOrdersRequest,
  listPaymentModesRequest,
  listStoreClassesAndOffersRequest,
  listStoreProductsRequest,
  noPaymentModesCodes,
  orderStates,
  type PaymentMode,
  placeOrderRequest,
  removeFavouriteRequest,
  storedCart,
} from '../src/core/wire/store'
import { terminalCommands } from './commands'
import { formatDateTime } from './dates'
import { goodsImageUrl } from './goods'
import { newId } from './ids'
import { selectPage } from './items'
import { notificationTapAction, notifyAuthor } from './notifications'
import { firstUserId, fullName } from './people'
import {
  type Context,
  doneResponse,
  type Member,
  nothingToDoResponse,
  refusedResponse,
  registerHandler,
} from './platform'
import { type ProductClass, type ProductOption, type StoreProduct, sampleProducts } from './productSamples'
import { hasAnyRight, isPracticeOrLaboratoryWith } from './rights'
import { addLoyaltyPoints } from './shell'
import { pickTranslation, type Translations } from './translations'
import type { World } from './world'

interface Order {
  id: string
  date: string
  account: string
  user: string
  product: string
  /** The label of the ordered product option, or '' if there is none. */
  option: string
  quantity: number
  unitPrice: number
  mode: PaymentMode
  /** The state of the order, which is a key of `stages`. */
  state: string
}

/**
 * The state of an order that is being prepared. Not in `orderStates`, because the app shows orders in any other state as
 * waiting.
 */
const preparingState = '2'

/** The text that users read for each state of an order. */
const stages: Record<string, Translations> = {
  [orderStates.sent]: { fr: 'Commande reçue', ar: 'تم استلام الطلب', en: 'Order received' },
  [orderStates.problem]: { fr: 'Adresse à préciser', ar: 'العنوان غير واضح', en: 'Address unclear' },
  [preparingState]: { fr: 'En préparation', ar: 'قيد التحضير', en: 'Being prepared' },
  [orderStates.inDelivery]: { fr: 'En cours de livraison', ar: 'قيد التوصيل', en: 'Being delivered' },
  [orderStates.delivered]: { fr: 'Livrée', ar: 'تم التسليم', en: 'Delivered' },
}

/** The payment methods of an account. */
interface Payments {
  suspended?: boolean
  cash: boolean
  /** The credit limit, if there is one, and how much credit has been used. */
  credit?: { limit?: number; used: number }
  cards?: boolean
}

const roundToCents = (amount: number) => Math.round(amount * 100) / 100

const priceOf = ({ price, discount }: StoreProduct, option?: ProductOption) =>
  roundToCents(price - discount + (option?.plus ?? 0) - (option?.minus ?? 0))

/** The states of an account's sample orders, the latest order first. */
const sampleOrderStates = [
  orderStates.sent,
  preparingState,
  orderStates.inDelivery,
  orderStates.problem,
  orderStates.delivered,
  orderStates.delivered,
]

/**
 * Selects the product of a sample order. The first account orders the products with the indexes 1, 12, 23 and so on, and the
 * second one those with 2, 13, 24 and so on. No two orders are for the same product, because the step of 11 is greater than the
 * number of accounts with orders.
 */
const selectOrderedProduct = (products: StoreProduct[], accountNumber: number, orderIndex: number) =>
  products[accountNumber + orderIndex * 11]!

const sampleOrders = (account: string, products: StoreProduct[]) => {
  const accountNumber = Number(account)
  const latestId = 800 + accountNumber * 10
  return sampleOrderStates.map((state, index): Order => {
    const product = selectOrderedProduct(products, accountNumber, index)
    return {
      id: `${latestId - index}`,
      date: `${28 - index * 3}/09/2026 ${10 + index}:15`,
      account,
      user: firstUserId,
      product: product.id,
      option: product.options[0]?.label ?? '',
      quantity: 1 + (index % 3),
      unitPrice: priceOf(product),
      mode: index % 2 === 0 ? 'Especes' : 'Credit',
      state,
    }
  })
}

interface StoreData {
  classes: ProductClass[]
  products: StoreProduct[]
  orders: Order[]
  favourites: { id: string; user: string; product: string }[]
  /** The payment methods of each account, by account id. Accounts without an entry have none. */
  payments: Record<string, Payments>
}

export const sampleProductsAndOrders = (): StoreData => {
  const { classes, products } = sampleProducts()
  return {
    classes,
    products,
    orders: ['1', '2', '3', '4'].flatMap(account => sampleOrders(account, products)),
    favourites: ['101', '112', '144'].map((product, index) => ({ id: `${index + 1}`, user: firstUserId, product })),
    payments: {
      '1': { cash: true, credit: { limit: 20_000, used: 7000 } },
      '2': { suspended: true, cash: true },
      '4': { cash: true, credit: { used: 0 }, cards: true },
    },
  }
}

// ---- Access ----

const canEnterStore = isPracticeOrLaboratoryWith(storeRights.enter)
/**
 * True for all practices and laboratories. Notifications show products to all of them, so no right is needed to open a product
 * and mark it as a favourite.
 */
const canSeeProducts = isPracticeOrLaboratoryWith()
const canBuy = isPracticeOrLaboratoryWith(storeRights.buy)
/** The rights to see orders: the user's own, those not delivered yet, or all orders of the account. */
const orderRights = [storeRights.buy, storeRights.seeCurrentOrders, storeRights.seeAllOrders] as const
const canSeeOrders = isPracticeOrLaboratoryWith(...orderRights)

// ---- Products ----

const findProduct = ({ store }: World, productId: string) => store.products.find(({ id }) => id === productId)

const classOf = ({ store }: World, product: StoreProduct) => store.classes.find(({ id }) => id === product.class)!

/** Cheap products earn no points. */
const loyaltyPointsFor = ({ price }: StoreProduct) => (price >= 500 ? Math.floor(price / 50) : 0)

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
  return { products: page.map(product => ({ ...productSummary(product, context), added: product.added })) }
})

registerHandler(fetchStoreProductRequest, canSeeProducts, ({ id, option: optionId }, context) => {
  const { world, language } = context
  const product = findProduct(world, id)
  if (!product) return {}
  const option = product.options.find(({ id }) => id === optionId)
  const morePhotos = [goodsImageUrl(product.picture, 2), goodsImageUrl(product.picture, 3)]
  return {
    product: {
      ...productSummary(product, context),
      description: pickTranslation(classOf(world, product).about, language),
      // The requested option, with its values joined by commas.
      option: option ? [option.id, option.label, option.plus, option.minus].join() : 'vide',
    },
    // The app expects nine addresses in addition to the first photo, so the unused slots are filled with ''.
    photos: Array.from({ length: 9 }, (_, slot) => morePhotos[slot] ?? ''),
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

/** Turns the quantity that the phone has stored for a cart line into a whole number above 0. */
const toValidQuantity = (quantity: string) => Math.max(1, Math.floor(Number(quantity)) || 1)

/** Returns undefined if the store no longer sells the product or the option. */
const priceCartLine = (line: CartLine, { world }: Context) => {
  const product = findProduct(world, line.product)
  const option = product?.options.find(({ id }) => id === line.option)
  if (!product || (line.option && !option)) return undefined
  const quantity = toValidQuantity(line.quantity)
  return { product, option, quantity, total: roundToCents(quantity * priceOf(product, option)) }
}

// The cart itself is stored on the phone.
registerHandler(fetchCartPricesRequest, canBuy, ({ cart }, context) => {
  const lines = storedCart.read(cart).flatMap(line => priceCartLine(line, context) ?? [])
  const updatedCart = lines.map(({ product, quantity, option }) => ({
    product: product.id,
    quantity: String(quantity),
    option: option?.id ?? '',
  }))
  return {
    lines: lines.map(({ product, option, quantity, total }) => ({
      ...savedProduct(product, context, option),
      quantity: String(quantity),
      total: String(total),
      optionLabel: option?.label ?? '',
      option: option?.id ?? '',
    })),
    count: String(lines.length),
    total: String(roundToCents(lines.reduce((sum, { total }) => sum + total, 0))),
    // The updated cart: products that the store no longer sells have been removed. The phone stores this cart, unless it is
    // empty (undefined).
    cart: storedCart.write(updatedCart) || undefined,
  }
})

// ---- Payment ----

registerHandler(listPaymentModesRequest, canBuy, (_, { world, requester }) => {
  const payments = world.store.payments[requester.account.id]
  if (!payments) return { code: noPaymentModesCodes.none }
  if (payments.suspended) return { code: noPaymentModesCodes.suspended }
  const { cash, credit, cards } = payments
  const usedPercentage = credit?.limit ? roundToCents((credit.used / credit.limit) * 100) : 0
  return {
    cash,
    credit: credit && { limited: credit.limit ? 'y' : 'n', used: String(usedPercentage) },
    paypal: cards ? 'y' : '',
    visa: cards ? 'y' : '',
  }
})

/** Credit is charged at once, and cash is paid on delivery. Returns false if the account can't pay with this method. */
const payOrder = (payments: Payments | undefined, mode: string, total: number) => {
  if (!payments || payments.suspended) return false
  const { cash, credit } = payments
  if (mode === 'Especes') return cash
  if (mode !== 'Credit' || !credit) return false
  const used = roundToCents(credit.used + total)
  if (credit.limit !== undefined && used > credit.limit) return false
  credit.used = used
  return true
}

// ---- Orders ----

registerHandler(placeOrderRequest, canBuy, (request, { world, requester }) => {
  const product = findProduct(world, request.id)
  if (!product) return nothingToDoResponse

  const quantity = Number(request.quantity)
  if (!Number.isInteger(quantity) || quantity < 1 || quantity > product.stock) return refusedResponse

  const option = product.options.find(({ id }) => id === request.option.id)
  const needsOption = product.options.length > 0 || request.option.id !== ''
  if (needsOption && !option) return refusedResponse

  // The price may have changed since the user saw it.
  const unitPrice = priceOf(product, option)
  if (Number(request.unitPrice) !== unitPrice) return refusedResponse

  const accountId = requester.account.id
  if (!payOrder(world.store.payments[accountId], request.mode, quantity * unitPrice)) return refusedResponse
  product.stock -= quantity
  world.store.orders.push({
    id: newId(world),
    date: formatDateTime(new Date()),
    account: accountId,
    user: requester.user.id,
    product: product.id,
    option: option?.label ?? '',
    quantity,
    unitPrice,
    mode: request.mode as PaymentMode,
    state: orderStates.sent,
  })
  return doneResponse
})

/** Depending on their rights, users see all orders of the account, those not delivered yet, or only their own. */
const canSeeOrder = ({ account, user, state }: Order, requester: Member) => {
  if (account !== requester.account.id) return false
  if (hasAnyRight(requester, storeRights.seeAllOrders)) return true
  if (state !== orderStates.delivered && hasAnyRight(requester, storeRights.seeCurrentOrders)) return true
  return user === requester.user.id && hasAnyRight(requester, storeRights.buy)
}

const canReceiveOrder = (order: Order, requester: Member) => {
  const isResponsible = order.user === requester.user.id || hasAnyRight(requester, storeRights.seeCurrentOrders)
  return isResponsible && canSeeOrder(order, requester)
}

const findVisibleOrder = ({ store }: World, requester: Member, orderId: string) =>
  store.orders.find(order => order.id === orderId && canSeeOrder(order, requester))

/** The loyalty points belong to the user who placed the order. */
const deliverOrder = (world: World, order: Order) => {
  order.state = orderStates.delivered
  const product = findProduct(world, order.product)
  if (product) addLoyaltyPoints(world, order.user, order.quantity * loyaltyPointsFor(product))
}

/** Later orders have greater ids. The sample orders aren't stored in this order. */
const ordersLatestFirst = ({ store }: World) => [...store.orders].sort((a, b) => Number(b.id) - Number(a.id))

/** The requester's rights to see orders, as the app sends them: "admin", or a "y" or "n" for each right. */
const orderFlags = (requester: Member) => {
  if (requester.link.permissions === 'admin') return 'admin'
  return orderRights.map(right => (hasAnyRight(requester, right) ? 'y' : 'n')).join()
}

registerHandler(listOrdersRequest, canSeeOrders, ({ rights }, context) => {
  const { world, requester, language } = context
  // The app sends the rights that it has stored. They differ if an administrator has changed them since.
  if (rights !== orderFlags(requester)) return { code: notAllowedCode }
  const orders = ordersLatestFirst(world).filter(order => canSeeOrder(order, requester))
  return {
    // The codec expects a function for each order, because the app only decodes an order when it uses the order.
    orders: orders.map(order => () => {
      const product = findProduct(world, order.product)!
      const user = world.users.find(({ id }) => id === order.user)
      return {
        ...order,
        stage: pickTranslation(stages[order.state]!, language),
        quantity: String(order.quantity),
        unitPrice: String(order.unitPrice),
        name: pickTranslation(product.names, language),
        photo: goodsImageUrl(product.picture),
        className: pickTranslation(classOf(world, product).names, language),
        userName: fullName(user),
        total: String(roundToCents(order.quantity * order.unitPrice)),
        canReceive: canReceiveOrder(order, requester),
      }
    }),
  }
})

// Only orders that the store hasn't begun to process can be cancelled.
registerHandler(cancelOrderRequest, canSeeOrders, ({ id }, { world, requester }) => {
  const { store } = world
  const order = findVisibleOrder(world, requester, id)
  if (!order) return nothingToDoResponse
  const canCancel = order.user === requester.user.id || requester.link.role === 'admin'
  if (order.state !== orderStates.sent || !canCancel) return refusedResponse

  store.orders = store.orders.filter(other => other !== order)
  const product = findProduct(world, order.product)
  if (product) product.stock += order.quantity
  const credit = store.payments[order.account]?.credit
  if (credit && order.mode === 'Credit') credit.used -= order.quantity * order.unitPrice
  return doneResponse
})

// The app sends this request after the user has scanned the courier's QR code.
registerHandler(confirmDeliveryRequest, canSeeOrders, ({ id }, { world, requester }) => {
  const order = findVisibleOrder(world, requester, id)
  if (!order) return { outcome: deliveryOutcomes.unknownOrder }
  if (order.state === orderStates.inDelivery && canReceiveOrder(order, requester)) deliverOrder(world, order)
  return {
    outcome: order.state === orderStates.delivered ? deliveryOutcomes.confirmed : deliveryOutcomes.refused,
  }
})

// ---- The terminal ----

/** The next state of an order, by its current state. Once an address problem is solved, the order is prepared. */
const nextStates: Record<string, string> = {
  [orderStates.sent]: preparingState,
  [orderStates.problem]: preparingState,
  [preparingState]: orderStates.inDelivery,
  [orderStates.inDelivery]: orderStates.delivered,
}

terminalCommands.add(
  'order [number]',
  'moves an order to its next stage, by default the latest one that isn’t in delivery yet',
  ({ world }, [number]) => {
    const isWaiting = ({ state }: Order) => state !== orderStates.inDelivery && state !== orderStates.delivered
    const order = ordersLatestFirst(world).find(order => (number ? order.id === number : isWaiting(order)))
    if (!order) return 'No such order.'
    const nextState = nextStates[order.state]
    if (!nextState) return 'It was delivered.'
    if (nextState === orderStates.delivered) deliverOrder(world, order)
    else order.state = nextState

    const stage = stages[order.state]!
    notifyAuthor(world, order, {
      title: `N° ${order.id}`,
      text: stage,
      target: 'HomeAplication_p2_HistoryListCommand.html',
      action: notificationTapAction('NOTIFICATION', order.id),
    })
    const isInDelivery = order.state === orderStates.inDelivery
    const codeHint = isInDelivery ? ` Its courier shows the code at /site/courier.html?${order.id}` : ''
    return `${order.id}: ${stage.en}.${codeHint}`
  },
)
