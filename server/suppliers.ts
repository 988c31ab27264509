// Suppliers' shops: what they sell, who visits them, and the directory in which others find them.
import { everywhere } from '../src/core/wire/ads'
import { supplierRights } from '../src/core/wire/rights'
import {
  allSectionsId,
  type ProductInput,
  productVerbs,
  shopUnavailable,
  VENDEUR_boutique_Getarticle,
  VENDEUR_boutique_listarticle,
  VENDEUR_list_boutique,
} from '../src/core/wire/suppliers'
import { sampleAssortment } from './assortment'
import { terminalCommands } from './commands'
import { goodsImageUrl } from './goods'
import { changeItem, emptyPhotoSlots, formatDate, handleItems, type Item, onlyAuthors, ownItem } from './items'
import { type Account, fullName, newId, samplePeople } from './people'
import { type Context, denied, done, handle } from './platform'
import { isProfessionalWith, isSupplier } from './rights'
import { cityOf, countryOfCity } from './startup'
import type { World } from './world'

interface Product extends ProductInput, Item {
  views: number
}

/** Counts by day: "2026-10-03". */
type Counts = Record<string, number>

interface Shop {
  likes: number
  stars: number
  icon: string
  visits: Counts
  views: Counts
  sections: { id: string; name: string }[]
  /** Nobody finds it, and it can't add anything. */
  suspended: boolean
}

const day = 86_400_000
const today = (at = Date.now()) => new Date(at).toISOString().slice(0, 10)

const count = (counts: Counts) => {
  counts[today()] = (counts[today()] ?? 0) + 1
}

/** The sum of all days that begin so. */
const sum = (counts: Counts, of = '') =>
  String(Object.entries(counts).reduce((all, [date, number]) => all + (date.startsWith(of) ? number : 0), 0))

/** Some sixty days that differ a little. */
const someDays = (most: number): Counts =>
  Object.fromEntries(Array.from({ length: 60 }, (_, ago) => [today(Date.now() - ago * day), (ago * 7 + 3) % most]))

export const sampleSuppliers = () => {
  const { accounts, links } = samplePeople()
  const { classes, products: assortment } = sampleAssortment()
  const shops: Record<string, Shop> = {}
  const products = accounts
    .filter(({ kind }) => kind === 'fournisseur')
    .flatMap(({ id: account, name }, place): Product[] => {
      const language = /[a-z]/i.test(name) ? 'fr' : 'ar'
      const user = links.find(link => link.account === account)?.user ?? ''
      // The last one has just opened.
      const chosen = classes.filter(({ id }) => place < 6 && (Number(id) + place) % 3 === 0)
      shops[account] = {
        likes: (place * 53 + 128) % 240,
        stars: [5, 4, 5, 3, 4, 4, 0][place] ?? 0,
        icon: chosen[0] ? goodsImageUrl(chosen[0].picture) : '',
        visits: someDays(9 + place),
        views: someDays(30 - place),
        sections: chosen.map(({ id, names }) => ({ id: `${place + 1}${id.padStart(2, '0')}`, name: names[language] })),
        suspended: false,
      }
      return assortment
        .filter(product => chosen.some(({ id }) => id === product.class))
        .map((product, at) => ({
          id: `${2000 + place * 100 + at}`,
          account,
          user,
          title: product.names[language],
          description: at % 4 === 3 ? '' : (classes[Number(product.class) - 1]?.about[language] ?? ''),
          // Nobody asks quite the same, and some only tell when they are asked.
          price: at % 9 === 8 ? '0' : String(Math.round(product.price * (0.94 + place * 0.02))),
          discount: at % 9 === 8 ? '0' : String(Math.round(at % 3 ? 0 : product.price * 0.1)),
          section: at % 7 === 6 ? '' : `${place + 1}${product.class.padStart(2, '0')}`,
          state: account === '5' ? (({ 2: 'e', 5: 'n', 8: 'e' } as const)[at] ?? 'y') : 'y',
          photos: emptyPhotoSlots().map((_, slot) =>
            at % 11 !== 10 && slot < 1 + (at % 3) ? goodsImageUrl(product.picture, (slot + 1) as 1 | 2 | 3) : '',
          ),
          at: Date.now() - at * 2 * day,
          views: (at * 29) % 180,
        }))
    })
  return { shops, products }
}

// ---- The supplier's own shop ----

const extraPhotos = '4'

/** A shop opens with its account. */
const shopOf = ({ suppliers: { shops } }: World, account: string) => {
  shops[account] ??= { likes: 0, stars: 0, icon: '', visits: {}, views: {}, sections: [], suspended: false }
  return shops[account]
}

const cityLabel = (world: World, { city }: Account) => (city === everywhere ? city : (cityOf(world, city)?.label ?? ''))

const rowOf = (product: Product) => ({ ...product, photo: product.photos[0] ?? '' })

const describe = (world: World, product: Product) => {
  const { users, accounts } = world
  const author = users.find(({ id }) => id === product.user)
  const { sections } = shopOf(world, product.account)
  return {
    ...rowOf(product),
    date: formatDate(product.at),
    shop: accounts.find(({ id }) => id === product.account)?.name ?? '',
    author: fullName(author),
    views: String(product.views),
    photos: product.photos.slice(1),
    ownerAccount: product.account,
    ownerUser: product.user,
    refused: product.refused,
    sectionName: sections.find(({ id }) => id === product.section)?.name ?? allSectionsId,
  }
}

const productsOf = ({ suppliers }: World) => suppliers.products

const isIn = (section: string) => (product: Product) => section === allSectionsId || product.section === section
const isReduced = ({ discount }: Product) => Number(discount) > 0

handleItems(productVerbs, {
  publishes: isSupplier,
  itemsOf: productsOf,
  remove: ({ suppliers }, product) => {
    suppliers.products = suppliers.products.filter(other => other !== product)
  },
  word: 'VENDEUR',
  ownPage: () => 'HomeAplication_fournisseur_p1-myarticle_afiche',
})

handle(productVerbs.infoBoutique, isSupplier, (_, { world, asker: { account } }) => {
  const { likes, stars, icon, visits, views, suspended } = shopOf(world, account.id)
  const [phone = '', whatsapp = ''] = account.phones
  const published = productsOf(world).filter(product => product.account === account.id && product.state === 'y')
  return {
    shop: {
      ...account,
      likes: String(likes),
      stars: String(stars),
      icon: account.icon || icon,
      city: cityLabel(world, account),
      phone,
      whatsapp,
      place: account.position,
    },
    visits: {
      shopDay: sum(visits, today()),
      shopMonth: sum(visits, today().slice(0, 7)),
      shopYear: sum(visits, today().slice(0, 4)),
      shopAll: sum(visits),
      productsDay: sum(views, today()),
      productsMonth: sum(views, today().slice(0, 7)),
      productsYear: sum(views, today().slice(0, 4)),
      productsAll: sum(views),
      published: String(published.length),
    },
    subscription: !suspended,
  }
})

handle(productVerbs.infoBoutiqueAdd, isSupplier, (_, { world, asker }) => {
  const { sections, suspended } = shopOf(world, asker.account.id)
  return { sections, subscription: !suspended, service: '+212661000012', morePhotos: extraPhotos }
})

const isWhole = ({ world, asker }: Context, { title, price, discount, section }: ProductInput) =>
  title !== '' &&
  [price, discount].every(amount => /^\d{1,6}$/.test(amount)) &&
  (Number(discount) === 0 || Number(discount) < Number(price)) &&
  (section === '' || shopOf(world, asker.account.id).sections.some(({ id }) => id === section))

handle(productVerbs.Article_add, isSupplier, ({ product }, context) => {
  const { world, asker } = context
  const { user, account } = asker
  if (!isWhole(context, product) || shopOf(world, account.id).suspended) return denied
  const id = newId(world)
  const rest = { user: user.id, account: account.id, photos: emptyPhotoSlots(), at: Date.now(), views: 0 }
  productsOf(world).unshift({ ...product, ...rest, id, state: 'e' })
  return { ...done, id }
})

handle(productVerbs.myarticle_afiche, isSupplier, ({ id }, { world, asker }) => {
  const product = ownItem(asker, productsOf(world), id)
  const { sections, suspended } = shopOf(world, asker.account.id)
  return {
    product: product && describe(world, product),
    subscription: !suspended,
    morePhotos: extraPhotos,
    sections,
  }
})

handle(productVerbs.myarticle_EditTxt, onlyAuthors(isSupplier, productsOf), ({ id, product: text }, context) =>
  isWhole(context, text)
    ? changeItem(context, productsOf(context.world), id, ['e'], product => Object.assign(product, text))
    : denied,
)

/** Everybody who works in a shop sees all of it; only its author, or the administrator, changes a product. */
const ownProducts = ({ world, asker }: Context) =>
  productsOf(world).filter(product => product.account === asker.account.id)

handle(productVerbs.list_myarticle, isSupplier, ({ state, section }, context) => {
  const { world, asker } = context
  const products = ownProducts(context).filter(product => product.state === state && isIn(section)(product))
  return { products: products.map(rowOf), sections: shopOf(world, asker.account.id).sections }
})

handle(productVerbs.list_myarticleoffre, isSupplier, (_, context) => ({
  products: ownProducts(context).filter(isReduced).map(rowOf),
}))

handle(productVerbs.Article_addClassProduits, isSupplier, ({ name }, { world, asker }) => {
  const { sections } = shopOf(world, asker.account.id)
  if (!name || sections.some(section => section.name === name)) return denied
  const section = { id: newId(world), name }
  sections.push(section)
  return { ...done, section }
})

// ---- Shops as others see them ----

const looksAround = isProfessionalWith(supplierRights.enter)

const openShops = (world: World) =>
  world.accounts.filter(
    ({ id, kind, state }) => kind === 'fournisseur' && state === '1' && !shopOf(world, id).suspended,
  )

handle(VENDEUR_list_boutique, looksAround, ({ city }, { world, asker }) => {
  const isNear = (account: Account) =>
    [city, everywhere].includes(account.city) ||
    (!cityOf(world, city) && countryOfCity(world, account.city) === countryOfCity(world, asker.user.city))
  return {
    shops: openShops(world)
      .filter(isNear)
      .map(account => {
        const { likes, stars, icon } = shopOf(world, account.id)
        const [phone = '', whatsapp = ''] = account.phones
        return {
          ...account,
          info: account.id,
          icon: account.icon || icon,
          phone,
          whatsapp,
          city: cityLabel(world, account),
          likes: String(likes),
          stars: String(stars),
        }
      })
      .sort((one, other) => Number(other.stars) - Number(one.stars)),
  }
})

const onShow = (world: World, shop: string) =>
  productsOf(world).filter(product => product.account === shop && product.state === 'y')

handle(VENDEUR_boutique_listarticle, looksAround, ({ shop: id, tab, section }, { world }) => {
  if (!openShops(world).some(account => account.id === id)) return { code: shopUnavailable }
  const shop = shopOf(world, id)
  if (tab === 'Home' && section === allSectionsId) count(shop.visits)
  return {
    products: onShow(world, id)
      .filter(tab === 'Offre' ? isReduced : isIn(section))
      .map(rowOf),
    sections: shop.sections,
  }
})

handle(VENDEUR_boutique_Getarticle, looksAround, ({ shop, id }, { world }) => {
  if (!openShops(world).some(account => account.id === shop)) return { code: shopUnavailable }
  const product = onShow(world, shop).find(product => product.id === id)
  if (!product) return {}
  product.views++
  count(shopOf(world, shop).views)
  return { product: describe(world, product) }
})

// ---- The terminal ----

terminalCommands.add(
  'shop',
  '[name] – closes a supplier’s shop, or opens it again; without a name, the first one',
  ({ world }, words) => {
    const name = words.join(' ').toLowerCase()
    const account = world.accounts.find(one => one.kind === 'fournisseur' && one.name.toLowerCase().includes(name))
    if (!account) return 'There is no such shop.'
    const shop = shopOf(world, account.id)
    shop.suspended = !shop.suspended
    return `${account.name} is ${shop.suspended ? 'closed' : 'open'}.`
  },
)
