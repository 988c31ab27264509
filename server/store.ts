// The store: its classes and products, what each account has ordered, and how it pays.

import { notAllowedCode } from '../src/core/wire/responseCodes'
import { storeRights } from '../src/core/wire/rights'
import { storageEntryCodec } from '../src/core/wire/shell'
import {
  deliveryOutcomes,
  Mirvale_list_Stors,
  Mirvale_list_Stors_Article_Favorite,
  Mirvale_list_Stors_InfoListModPayementCompteGeneral,
  Mirvale_list_Stors_listProduits,
  Mirvale_list_Stors_listProduitsFavorite,
  Mirvale_list_Stors_listProduitsFavoriteDell,
  Mirvale_list_Stors_listProduitsPanier,
  Mirvale_list_Stors_Produit,
  Mirvale_list_Stors_Produit_commandProduit,
  Mirvale_list_Stors_Produit_ListcommandProduit,
  Mirvale_list_Stors_Produit_ListcommandProduitDELL,
  Mirvale_list_Stors_Produit_ListcommandProduitQR,
  noPaymentModesCodes,
  type PaymentMode,
  storedCart,
} from '../src/core/wire/store'
import { inLanguage, sampleAssortment, type Words } from './assortment'
import { terminalCommands } from './commands'
import { goodsImageUrl } from './goods'
import { fullName, newId } from './people'
import { type Context, denied, done, handle, type Member, nothingThere } from './platform'
import { isProfessionalWith, may } from './rights'
import { givePoints, notifyAuthor } from './shell'
import type { World } from './world'

type Product = ReturnType<typeof sampleAssortment>['products'][number]
type Option = Product['options'][number]

interface Order {
  id: string
  date: string
  account: string
  user: string
  product: string
  option: string
  quantity: number
  unitPrice: number
  mode: PaymentMode
  /** How many of the stages it has passed. */
  state: string
}

const stages: Record<string, Words> = {
  0: { fr: 'Commande reçue', ar: 'تم استلام الطلب', en: 'Order received' },
  1: { fr: 'Adresse à préciser', ar: 'العنوان غير واضح', en: 'Address unclear' },
  2: { fr: 'En préparation', ar: 'قيد التحضير', en: 'Being prepared' },
  3: { fr: 'En cours de livraison', ar: 'قيد التوصيل', en: 'Being delivered' },
  4: { fr: 'Livrée', ar: 'تم التسليم', en: 'Delivered' },
}

/** What an account may pay by. A credit without a limit has none. */
interface Payments {
  suspended?: boolean
  cash: boolean
  credit?: { limit?: number; used: number }
  cards?: boolean
}

export const sampleStore = () => {
  const { classes, products } = sampleAssortment()
  const states = ['0', '2', '3', '1', '4', '4']
  const orders = ['1', '2', '3', '4'].flatMap(account =>
    states.map((state, at): Order => {
      const product = products[Number(account) + at * 11] as Product
      return {
        id: `${800 + Number(account) * 10 - at}`,
        date: `${28 - at * 3}/09/2026 ${10 + at}:15`,
        account,
        user: '1',
        product: product.id,
        option: product.options[0]?.label ?? '',
        quantity: 1 + (at % 3),
        unitPrice: priceOf(product),
        mode: at % 2 ? 'Credit' : 'Especes',
        state,
      }
    }),
  )
  return {
    classes,
    products,
    orders,
    favourites: ['101', '112', '144'].map((product, at) => ({ id: `${at + 1}`, user: '1', product })),
    /** By the account's id; whoever isn't here has none. */
    payments: {
      '1': { cash: true, credit: { limit: 20_000, used: 7000 } },
      '2': { suspended: true, cash: true },
      '4': { cash: true, credit: { used: 0 }, cards: true },
    } as Record<string, Payments>,
  }
}

// ---- What is sold ----

const cents = (amount: number) => Math.round(amount * 100) / 100

const priceOf = ({ price, discount }: Product, option?: Option) =>
  cents(price - discount + (option?.plus ?? 0) - (option?.minus ?? 0))

/** What is bought often earns nothing. */
const pointsOf = ({ price }: Product) => (price >= 500 ? Math.floor(price / 50) : 0)

const classOf = ({ store }: World, { class: id }: Product) => store.classes.find(one => one.id === id)!

const card = (product: Product, { world, language }: Context) => ({
  id: product.id,
  class: product.class,
  name: inLanguage(product.names, language),
  photo: goodsImageUrl(product.picture),
  price: String(product.price),
  discount: String(product.discount),
  brand: product.brand,
  stock: String(product.stock),
  className: inLanguage(classOf(world, product).names, language),
  // Whoever buys equipment talks to an adviser first.
  whatsapp: product.class === '9' ? '+212661000011' : '',
  points: String(pointsOf(product)),
})

const enters = isProfessionalWith(storeRights.enter)
/** A notification shows a product to people who have no store, and they may like it. */
const looks = isProfessionalWith()
const buys = isProfessionalWith(storeRights.buy)
const history = [storeRights.buy, storeRights.seeCurrentOrders, storeRights.seeAllOrders] as const
const follows = isProfessionalWith(...history)

handle(Mirvale_list_Stors, enters, (_, context) => {
  const { world, language } = context
  const { classes, products } = world.store
  return {
    classes: classes.map(({ id, names, picture }) => ({
      id,
      name: inLanguage(names, language),
      photo: goodsImageUrl(picture),
      count: String(products.filter(product => product.class === id).length),
    })),
    offers: products.filter(({ discount }) => discount).map(product => card(product, context)),
  }
})

const pageLength = 6

handle(Mirvale_list_Stors_listProduits, enters, ({ class: id, offset, anchor }, context) => {
  const inClass = context.world.store.products.filter(product => product.class === id).reverse()
  // What came after the first page was shown would move all others on.
  const known = anchor === '0' ? inClass : inClass.filter(({ added }) => added <= anchor)
  const shown = known.slice(Number(offset) || 0).slice(0, pageLength)
  return { products: shown.map(product => ({ ...card(product, context), added: product.added })) }
})

handle(Mirvale_list_Stors_Produit, looks, ({ id, option: asked }, context) => {
  const { world, language } = context
  const product = world.store.products.find(one => one.id === id)
  if (!product) return {}
  const option = product.options.find(one => one.id === asked)
  const places = Array.from({ length: 9 }, (_, at) => (at < 2 ? goodsImageUrl(product.picture, at ? 3 : 2) : ''))
  return {
    product: {
      ...card(product, context),
      description: inLanguage(classOf(world, product).about, language),
      option: option ? [option.id, option.label, option.plus, option.minus].join() : 'vide',
    },
    photos: places,
    options: product.options.map(({ plus, minus, ...of }) => ({
      ...of,
      plus: String(plus),
      minus: String(minus),
      photo: '',
    })),
  }
})

// ---- Favourites and the cart ----

const ownFavourites = ({ world, asker }: Context) => world.store.favourites.filter(({ user }) => user === asker.user.id)

const keptCard = (product: Product, context: Context, option?: Option) => ({
  ...card(product, context),
  unitPrice: String(priceOf(product, option)),
  favouriteId: ownFavourites(context).find(one => one.product === product.id)?.id ?? '',
})

handle(
  Mirvale_list_Stors_Article_Favorite,
  looks,
  ({ id }, context) => {
    const { world, asker } = context
    if (!world.store.products.some(product => product.id === id)) return nothingThere
    if (!ownFavourites(context).some(({ product }) => product === id))
      world.store.favourites.push({ id: newId(world), user: asker.user.id, product: id })
    return { ...done, count: String(ownFavourites(context).length) }
  },
  { guests: true },
)

handle(Mirvale_list_Stors_listProduitsFavorite, enters, (_, context) => {
  const products = ownFavourites(context).flatMap(({ product: id }) =>
    context.world.store.products.filter(product => product.id === id),
  )
  return { favourites: products.map(product => keptCard(product, context)).reverse(), count: String(products.length) }
})

handle(Mirvale_list_Stors_listProduitsFavoriteDell, enters, ({ favouriteId }, context) => {
  const { store } = context.world
  const found = ownFavourites(context).find(({ id }) => id === favouriteId)
  store.favourites = store.favourites.filter(one => one !== found)
  return found ? done : nothingThere
})

handle(Mirvale_list_Stors_listProduitsPanier, buys, ({ cart }, context) => {
  const lines = storedCart.read(cart).flatMap(line => {
    const product = context.world.store.products.find(({ id }) => id === line.product)
    const option = product?.options.find(({ id }) => id === line.option)
    // What is no longer sold leaves the cart.
    if (!product || (line.option && !option)) return []
    const quantity = Math.max(1, Math.floor(Number(line.quantity)) || 1)
    const total = cents(quantity * priceOf(product, option))
    return [{ line: { ...line, quantity: String(quantity) }, product, option, total }]
  })
  return {
    lines: lines.map(({ line, product, option, total }) => ({
      ...keptCard(product, context, option),
      quantity: line.quantity,
      total: String(total),
      optionLabel: option?.label ?? '',
      option: line.option,
    })),
    count: String(lines.length),
    total: String(cents(lines.reduce((sum, { total }) => sum + total, 0))),
    cart: storedCart.write(lines.map(({ line }) => line)) || undefined,
  }
})

// ---- Orders ----

const percent = ({ limit, used }: NonNullable<Payments['credit']>) => (limit ? cents((used / limit) * 100) : 0)

handle(Mirvale_list_Stors_InfoListModPayementCompteGeneral, buys, (_, context) => {
  const payments = context.world.store.payments[context.asker.account.id]
  if (!payments) return { code: noPaymentModesCodes.none }
  if (payments.suspended) return { code: noPaymentModesCodes.suspended }
  const { cash, credit, cards } = payments
  return {
    cash,
    credit: credit && { limited: credit.limit ? 'y' : 'n', used: String(percent(credit)) },
    paypal: cards ? 'y' : '',
    visa: cards ? 'y' : '',
  }
})

/** Pays, or tells that the account can't pay so. */
const pays = (payments: Payments | undefined, mode: string, total: number) => {
  if (!payments || payments.suspended) return false
  if (mode === 'Especes') return payments.cash
  if (mode !== 'Credit' || !payments.credit) return false
  const used = cents(payments.credit.used + total)
  if (payments.credit.limit !== undefined && used > payments.credit.limit) return false
  payments.credit.used = used
  return true
}

const now = () => new Date().toLocaleString('fr', { dateStyle: 'short', timeStyle: 'short' })

handle(
  Mirvale_list_Stors_Produit_commandProduit,
  buys,
  ({ id, quantity, unitPrice, mode, option: chosen }, context) => {
    const { world, asker } = context
    const { products, payments, orders } = world.store
    const product = products.find(one => one.id === id)
    if (!product) return nothingThere
    const option = product.options.find(one => one.id === chosen.id)
    const count = Number(quantity)
    const price = priceOf(product, option)
    const available = Number.isInteger(count) && count > 0 && count <= product.stock
    // Nobody pays another price than the one that they saw.
    if (!available || ((product.options.length || chosen.id) && !option) || Number(unitPrice) !== price) return denied
    const account = asker.account.id
    if (!pays(payments[account], mode, count * price)) return denied
    product.stock -= count
    orders.push({
      id: newId(world),
      date: now(),
      account,
      user: asker.user.id,
      product: id,
      option: option?.label ?? '',
      quantity: count,
      unitPrice: price,
      mode: mode as PaymentMode,
      state: '0',
    })
    return done
  },
)

/** Whose orders a person sees: all, those under way, or their own. */
const sees = ({ account, user, state }: Order, asker: Member) =>
  account === asker.account.id &&
  (may(asker, storeRights.seeAllOrders) ||
    (may(asker, storeRights.seeCurrentOrders) && state !== '4') ||
    (may(asker, storeRights.buy) && user === asker.user.id))

/** Its points go to whoever ordered it. */
const deliver = (world: World, order: Order) => {
  order.state = '4'
  const product = world.store.products.find(({ id }) => id === order.product)
  if (product) givePoints(world, order.user, order.quantity * pointsOf(product))
}

const receives = (order: Order, asker: Member) =>
  sees(order, asker) && (order.user === asker.user.id || may(asker, storeRights.seeCurrentOrders))

handle(Mirvale_list_Stors_Produit_ListcommandProduit, follows, ({ rights }, context) => {
  const { world, asker, language } = context
  const flags =
    asker.link.permissions === 'admin' ? 'admin' : history.map(flag => (may(asker, flag) ? 'y' : 'n')).join()
  if (rights !== flags) return { code: notAllowedCode }
  const orders = world.store.orders
    .filter(order => sees(order, asker))
    .sort((one, other) => Number(other.id) - Number(one.id))
  return {
    orders: orders.map(order => () => {
      const product = world.store.products.find(({ id }) => id === order.product)!
      const user = world.users.find(({ id }) => id === order.user)
      return {
        ...order,
        stage: inLanguage(stages[order.state]!, language),
        quantity: String(order.quantity),
        unitPrice: String(order.unitPrice),
        name: inLanguage(product.names, language),
        photo: goodsImageUrl(product.picture),
        className: inLanguage(classOf(world, product).names, language),
        userName: fullName(user),
        total: String(cents(order.quantity * order.unitPrice)),
        canReceive: receives(order, asker),
      }
    }),
  }
})

handle(Mirvale_list_Stors_Produit_ListcommandProduitDELL, follows, ({ id }, { world, asker }) => {
  const { store } = world
  const order = store.orders.find(one => one.id === id && sees(one, asker))
  if (!order) return nothingThere
  if (order.state !== '0' || (order.user !== asker.user.id && asker.link.role !== 'admin')) return denied
  store.orders = store.orders.filter(one => one !== order)
  const product = store.products.find(one => one.id === order.product)
  if (product) product.stock += order.quantity
  const credit = store.payments[order.account]?.credit
  if (credit && order.mode === 'Credit') credit.used -= order.quantity * order.unitPrice
  return done
})

handle(Mirvale_list_Stors_Produit_ListcommandProduitQR, follows, ({ id }, { world, asker }) => {
  const order = world.store.orders.find(one => one.id === id && sees(one, asker))
  if (!order) return { outcome: deliveryOutcomes.unknownOrder }
  if (order.state === '3' && receives(order, asker)) deliver(world, order)
  return { outcome: order.state === '4' ? deliveryOutcomes.confirmed : deliveryOutcomes.refused }
})

terminalCommands.add(
  'order',
  '[number] – moves an order on, the newest under way unless stated',
  ({ world }, [number]) => {
    const { orders } = world.store
    const order = number
      ? orders.find(({ id }) => id === number)
      : orders.filter(({ state }) => Number(state) < 3).at(-1)
    if (!order) return 'No such order.'
    if (order.state === '4') return 'It was delivered.'
    // A problem is no stage of its own: once it is solved, the order is prepared.
    if (order.state === '3') deliver(world, order)
    else order.state = order.state === '0' ? '2' : String(Number(order.state) + 1)
    const stage = stages[order.state]!
    notifyAuthor(world, order, {
      title: `N° ${order.id}`,
      text: stage,
      target: 'HomeAplication_p2_HistoryListCommand.html',
      action: storageEntryCodec.write({ store: 'SS', key: 'PAGE_TempValue', value: `NOTIFICATION<@@>${order.id}` }),
    })
    const code = order.state === '3' ? ` Its courier shows the code at /site/courier.html?${order.id}` : ''
    return `${order.id}: ${stage.en}.${code}`
  },
)
