// The requests for the dental store: products, favourites, the cart and orders.
import {
  type Codec,
  type Decoded,
  list,
  optional,
  outcome,
  outcomes,
  pageOfLongList,
  paging,
  rawText,
  separatedFields,
  separatedTexts,
  text,
  textOrVide,
  uriEncodedText,
  type WriteOutcome,
  yesNo,
  yesUnlessNo,
} from './codec'
import { reads, writes, writesOnce } from './verb'

// ---- Products ----

/** The fields that each product record begins with. */
export const productFields = {
  id: text,
  class: text,
  name: text,
  photo: text,
  price: text,
  /** The amount that is subtracted from the price. */
  discount: text,
  brand: text,
  stock: text,
  className: text,
}

export type ProductSummary = Record<keyof typeof productFields | 'whatsapp', string>

const offer = separatedFields('<_>', { ...productFields, whatsapp: text, points: text })

/** `count` is the number of products in the class. */
const storeClass = separatedTexts('<_>', 'id', 'name', 'photo', 'count')

export const listStoreClassesAndOffersRequest = reads(
  'RD3',
  'Apps_DL__VazuzozoDuv=Mirvale_list_Stors',
  {},
  { classes: list('<__>', storeClass), offers: list('<__>', offer) },
)

export const listedProduct = separatedFields('<_>', {
  ...productFields,
  /** When the product was added. To request further pages, the app sends the first product's time as the anchor. */
  added: text,
  whatsapp: text,
  points: text,
})

export const listStoreProductsRequest = reads(
  'RD3',
  'Apps_DL__VazuzozoDuv=Mirvale_list_Stors_listProduits',
  { class: text, ...paging },
  { rows: pageOfLongList(listedProduct) },
)

/** An option of a product, such as a size. `plus` is added to the price, and `minus` is subtracted. */
const productOption = separatedTexts('<_>', 'id', 'label', 'plus', 'minus', 'photo')
export type ProductOption = Decoded<typeof productOption>

const product = separatedFields('<_>', {
  ...productFields,
  whatsapp: text,
  description: uriEncodedText,
  /** The requested option. The app ignores it, because it finds the selected option in `options`. */
  option: rawText,
})

export const fetchStoreProductRequest = reads(
  'RD3',
  'Apps_DL__VazuzozoDuv=Mirvale_list_Stors_Produit',
  { id: text, option: textOrVide },
  {
    product: optional(product),
    /** Photos 2 to 10. Some entries may be empty. The first photo is part of `product`. */
    morePhotos: list('<__>', text),
    /** On YouTube. */
    videoId: textOrVide,
    options: list('<__>', productOption),
  },
)

// ---- Favourites ----

/** The fields that favourites and products in the cart have in common. */
const savedProductFields = {
  id: text,
  name: text,
  /** The current price of one piece. */
  unitPrice: text,
  photo: text,
  favouriteId: text,
  className: text,
  class: text,
  price: text,
  discount: text,
  brand: text,
  stock: text,
  whatsapp: text,
}
const favourite = separatedFields('<_>', savedProductFields)
export type Favourite = Decoded<typeof favourite>

export const addFavouriteRequest = writes(
  'RD3',
  'Apps_DL__VazuzozoDuv=Mirvale_list_Stors_Article_Favorite',
  { id: text },
  { ...outcome, count: text },
  { keepsCachedLists: true },
)

export const listFavouritesRequest = reads(
  'RD3',
  'Apps_DL__VazuzozoDuv=Mirvale_list_Stors_listProduitsFavorite',
  {},
  { favourites: list('<__>', favourite), count: text },
)

export const removeFavouriteRequest = writes(
  'RD3',
  'Apps_DL__VazuzozoDuv=Mirvale_list_Stors_listProduitsFavoriteDell',
  { favouriteId: text },
  outcome,
  { keepsCachedLists: true },
)

// ---- The cart ----

/** A line of the cart. Each option of a product has its own line. */
const cartLine = separatedFields(',', { product: text, quantity: text, option: textOrVide })
export type CartLine = Decoded<typeof cartLine>

export const storedCart = list('<@@>', cartLine, '')

const pricedLine = separatedFields('<_>', {
  ...savedProductFields,
  quantity: text,
  total: text,
  optionLabel: textOrVide,
  option: textOrVide,
})
export type PricedCartLine = Decoded<typeof pricedLine>

export const fetchCartPricesRequest = reads(
  'RD3',
  'Apps_DL__VazuzozoDuv=Mirvale_list_Stors_listProduitsPanier',
  { cart: rawText },
  {
    lines: list('<__>', pricedLine),
    count: text,
    total: text,
    /** The cart after removing products that are no longer sold, or undefined if no products are left. */
    cart: optional(rawText),
  },
)

// ---- Orders ----

/** The payment methods for orders: cash on delivery, the account's credit, a card, or PayPal. */
export const paymentModes = ['Especes', 'Credit', 'Visa', 'Paypal'] as const
export type PaymentMode = (typeof paymentModes)[number]

/** The account's credit. `used` is the used part of the limit, in percent. */
const credit = separatedFields('<_>', { limited: yesUnlessNo, used: text })

export const noPaymentModesCodes = { suspended: '2201', none: '2202' }

export const listPaymentModesRequest = reads(
  'RD3',
  'Apps_DL__VazuzozoDuv=Mirvale_list_Stors_InfoListModPayementCompteGeneral',
  {},
  { cash: yesNo, credit: optional(credit), paypal: textOrVide, visa: textOrVide },
)

const option = separatedTexts('<@@>', 'id', 'label')
/** "vide" if no option is selected. */
const selectedOption: Codec<Decoded<typeof option>> = {
  read: text => option.read(textOrVide.read(text)),
  write: value => (value.id ? option.write(value) : 'vide'),
}

export const placeOrderRequest = writesOnce(
  'RD3',
  'Apps_DL__VazuzozoDuv=Mirvale_list_Stors_Produit_commandProduit',
  { id: text, quantity: text, unitPrice: text, mode: text, option: selectedOption },
  outcome,
  { keepsCachedLists: true },
)

/** The states of an order. Any other number means that the order is waiting. */
export const orderStates = { sent: '0', problem: '1', inDelivery: '3', delivered: '4' }

const order = separatedFields('<_>', {
  id: text,
  date: text,
  account: text,
  user: text,
  /** See `orderStates`. */
  state: text,
  /** The state in words that the user sees, such as "Being prepared". */
  stage: text,
  product: text,
  quantity: text,
  unitPrice: text,
  name: text,
  photo: text,
  className: text,
  userName: text,
  total: text,
  /** Whether the user can confirm the delivery. */
  canReceive: yesNo,
  mode: text,
  option: textOrVide,
})
export type StoreOrder = Decoded<typeof order>

/** `rights` is "admin", or the user's three rights: to buy, to see current orders, and to see all orders. */
export const listOrdersRequest = reads(
  'RD3',
  'Apps_DL__VazuzozoDuv=Mirvale_list_Stors_Produit_ListcommandProduit',
  { rights: text },
  { orders: list('<__>', order) },
)

export const cancelOrderRequest = writes(
  'RD3',
  'Apps_DL__VazuzozoDuv=Mirvale_list_Stors_Produit_ListcommandProduitDELL',
  { id: text },
  outcome,
)

/** This request has its own words for the outcomes. There is `nothingToDo` if the order doesn't exist. */
const deliveryWords = { [outcomes.done]: 'ON', [outcomes.refused]: 'OFF', [outcomes.nothingToDo]: 'ERROR' }
const deliveryOutcome: Codec<WriteOutcome> = {
  read: word => Object.values(outcomes).find(outcome => deliveryWords[outcome] === word) ?? outcomes.refused,
  write: outcome => deliveryWords[outcome],
}

export const confirmDeliveryRequest = writesOnce(
  'RD3',
  'Apps_DL__VazuzozoDuv=Mirvale_list_Stors_Produit_ListcommandProduitQR',
  { id: text },
  { outcome: deliveryOutcome },
)
