// The requests for suppliers' shops: to manage a shop, and to browse it as a customer.
import {
  type Codec,
  type Decoded,
  list,
  optional,
  outcome,
  separatedFields,
  separatedTexts,
  text,
  textOrVide,
  uriEncodedText,
} from './codec'
import { defineItemRequests, furtherPhotosCodec } from './items'
import { reads, writes, writesOnce } from './verb'

// ---- Products and sections ----

/**
 * Sent instead of a section's id to request the products of all sections. Products without a section also have this
 * value as their `sectionName`.
 */
export const allSectionsId = 'all'

const section = separatedTexts('<_>', 'id', 'name')
const sections = list('@___@', section, 'LISTVIDE')

const productRow = { id: text, title: text, discount: text, price: text, photo: text }

export interface ProductRow extends Record<keyof typeof productRow, string> {
  section?: string
}

const products: Codec<ProductRow[]> = list('<__>', separatedFields('<_>', { ...productRow, section: text }))

const product = separatedFields('<_>', {
  id: text,
  date: text,
  shop: text,
  author: text,
  views: text,
  title: text,
  description: uriEncodedText,
  price: text,
  photo: text,
  photos: furtherPhotosCodec,
  state: text,
  ownerAccount: text,
  ownerUser: text,
  /** The discount as an amount, not a percentage. */
  discount: text,
  sectionName: text,
  section: text,
})

const productText = separatedTexts('<_>', 'title', 'description', 'price', 'discount', 'section')

export type ShopSection = Decoded<typeof section>
export type Product = Decoded<typeof product>
export type ProductInput = Decoded<typeof productText>

/** Suppliers have no other offers than their products with a discount. */
export const isOffer = ({ discount }: Pick<Product, 'discount'>): boolean => Number(discount) > 0
export const isDiscountPossible = (price: string, discount: string): boolean => Number(discount) < Number(price)

// ---- The supplier's own shop ----

const name = 'Apps_fournisseur__P=VENDEUR'

const shop = separatedFields('<_>', {
  id: text,
  name: text,
  likes: text,
  stars: text,
  kind: text,
  icon: textOrVide,
  logo: textOrVide,
  /** The city's label, or "ALL" for all cities. */
  city: text,
  district: text,
  phone: text,
  whatsapp: text,
  place: text,
})

/** How often the shop and its products were viewed, and the number of published products. */
const visits = separatedTexts(
  '<_>',
  'shopDay',
  'shopMonth',
  'shopYear',
  'shopAll',
  'productsDay',
  'productsMonth',
  'productsYear',
  'productsAll',
  'published',
)

export type Shop = Decoded<typeof shop>
export type Visits = Decoded<typeof visits>

/** Whether the shop has an active subscription. Without a subscription, the supplier can't add products. */
const hasSubscription: Codec<boolean> = {
  read: text => text === 'AbonnementON',
  write: isActive => (isActive ? 'AbonnementON' : 'AbonnementOFF'),
}

/** The number of photos that a product can have besides the first photo. */
const morePhotos: Codec<string> = {
  read: count => (count === '' || count === 'vide' ? '1' : count),
  write: count => count,
}

export const supplierProductRequests = {
  ...defineItemRequests(name),
  fetchShop: reads(
    'RD3',
    `${name}_infoBoutique`,
    {},
    { shop: optional(shop), visits: optional(visits), subscription: hasSubscription },
  ),
  fetchFormOptions: reads(
    'RD3',
    `${name}_infoBoutiqueAdd`,
    {},
    /** `service` is the WhatsApp number for customer service. */
    { sections, subscription: hasSubscription, service: textOrVide, morePhotos },
  ),
  create: writesOnce('RD3', `${name}_Article_add`, { input: productText }, { ...outcome, id: text }),
  addSection: writesOnce('RD3', `${name}_Article_addClassProduits`, { name: text }, { ...outcome, section }),
  listOwn: reads('RD3', `${name}_list_myarticle`, { state: text, section: text }, { products, sections }),
  listOffers: reads(
    'RD3',
    `${name}_list_myarticleoffre`,
    {},
    { products: list<ProductRow>('<__>', separatedFields('<_>', productRow)) },
  ),
  fetchOwn: reads(
    'RD3',
    `${name}_myarticle_afiche`,
    { id: text },
    { product: optional(product), subscription: hasSubscription, morePhotos, sections },
  ),
  editText: writes('RD3', `${name}_myarticle_EditTxt`, { id: text, input: productText }, outcome),
}

// ---- Browsing the shops ----

const shopRow = separatedFields('<_>', {
  /** Not used by the app. */
  info: text,
  /** The id of the shop's account. */
  id: text,
  name: text,
  icon: textOrVide,
  phone: textOrVide,
  city: text,
  district: textOrVide,
  likes: text,
  stars: text,
  whatsapp: textOrVide,
})
export type ShopRow = Decoded<typeof shopRow>

/** The response code if the shop is closed to visitors. */
export const shopUnavailable = '1178'

export const listShopsRequest = reads(
  'RD3',
  'Apps_fournisseur__DL=VENDEUR_list_boutique',
  { city: text },
  { shops: list('<__>', shopRow) },
)

export const listShopProductsRequest = reads(
  'RD3',
  'Apps_fournisseur__DL=VENDEUR_boutique_listarticle',
  { shop: text, tab: text, section: text },
  { products, sections },
)

export const fetchShopProductRequest = reads(
  'RD3',
  'Apps_fournisseur__DL=VENDEUR_boutique_Getarticle',
  { shop: text, id: text },
  { product: optional(product) },
)
