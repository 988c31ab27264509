// The store of dental goods: what it sells, what an account has ordered there, and how it pays.
import {
  type Codec,
  type Decoded,
  lazyCodec,
  list,
  listPage,
  optional,
  optionalText,
  rawText,
  record,
  text,
  textOrVide,
  uriEncodedText,
  writeOutcome,
  yesNo,
} from './codec'
import { reads, setsHeart, writes, writesOnce } from './verb'

const name = <Ending extends string>(ending: Ending) => `Apps_DL__VazuzozoDuv=Mirvale_list_Stors${ending}` as const

// ---- Products ----

/** What every record of a product begins with. */
export const productFields = {
  id: text,
  class: text,
  name: text,
  photo: optionalText,
  price: text,
  /** An amount that is taken off the price. */
  discount: text,
  brand: optionalText,
  stock: text,
  className: text,
}

/** What every list of products says of one. The lists differ in their order, and in what stands between. */
export type ProductSummary = Record<keyof typeof productFields | 'whatsapp', string>

const offer = record('<_>', {
  ...productFields,
  whatsapp: optionalText,
  points: text,
})

/** A class, and how many products it has. */
const storeClass = record('<_>', { id: text, name: text, photo: optionalText, count: text })

export const Mirvale_list_Stors = reads(
  'RD3',
  name(''),
  {},
  { classes: list('<__>', storeClass), offers: list('<__>', offer) },
)

export const listedProduct = record('<_>', {
  ...productFields,
  /** When it came into the store; it marks the place of the pages that follow. */
  added: text,
  whatsapp: optionalText,
  points: text,
})

export const Mirvale_list_Stors_listProduits = reads(
  'RD3',
  name('_listProduits'),
  { class: text, offset: text, anchor: text },
  { products: listPage(listedProduct) },
)

/** What an option adds to the price, and what it takes off. */
const productOption = record('<_>', { id: text, label: text, plus: optionalText, minus: optionalText, photo: text })
export type ProductOption = Decoded<typeof productOption>

const product = record('<_>', {
  ...productFields,
  whatsapp: optionalText,
  description: uriEncodedText,
  /** The option that was asked for, with its amounts. The list of options tells them better. */
  option: rawText,
})

export const Mirvale_list_Stors_Produit = reads(
  'RD3',
  name('_Produit'),
  { id: text, option: textOrVide },
  {
    product: optional(product),
    /** The places of the photos 2 to 10; a place may be empty. */
    photos: list('<__>', text),
    /** The id of a film on YouTube. */
    video: textOrVide,
    options: list('<__>', productOption),
  },
)

// ---- Favourites ----

/** Favourites and lines of the cart begin alike. */
const base = {
  id: text,
  name: text,
  /** What one costs now. */
  unitPrice: text,
  photo: optionalText,
  favouriteId: text,
  className: text,
  class: text,
  price: text,
  discount: text,
  brand: optionalText,
  stock: text,
  whatsapp: optionalText,
}
const favourite = record('<_>', base)
export type Favourite = Decoded<typeof favourite>

/** Marks a product, and tells how it stands then. */
export const Mirvale_list_Stors_Article_Favorite = setsHeart(
  'RD3',
  name('_Article_Favorite'),
  { id: text },
  { outcome: writeOutcome, count: text },
)

export const Mirvale_list_Stors_listProduitsFavorite = reads(
  'RD3',
  name('_listProduitsFavorite'),
  {},
  { favourites: list('<__>', favourite), count: text },
)

export const Mirvale_list_Stors_listProduitsFavoriteDell = setsHeart(
  'RD3',
  name('_listProduitsFavoriteDell'),
  { favouriteId: text },
  { outcome: writeOutcome },
)

// ---- The cart ----

/** A product is in the cart once for each of its options. */
const cartLine = record(',', { product: text, quantity: text, option: textOrVide })
export type CartLine = Decoded<typeof cartLine>

const cartLines = list('<@@>', cartLine)
/** The cart as the phone keeps it; the empty cart is the empty text. */
export const storedCart: Codec<CartLine[]> = {
  read: cartLines.read,
  write: lines => (lines.length ? cartLines.write(lines) : ''),
}

const pricedLine = record('<_>', { ...base, quantity: text, total: text, optionLabel: textOrVide, option: textOrVide })
export type PricedCartLine = Decoded<typeof pricedLine>

export const Mirvale_list_Stors_listProduitsPanier = reads(
  'RD3',
  name('_listProduitsPanier'),
  { cart: rawText },
  {
    lines: list('<__>', pricedLine),
    count: text,
    total: text,
    /** The cart without the products that are no longer sold, or undefined when none is left. */
    cart: optional(rawText),
  },
)

// ---- Orders ----

/** How an order is paid: cash on delivery, the account's credit, a card, or PayPal. */
export const paymentModes = ['Especes', 'Credit', 'Visa', 'Paypal'] as const
export type PaymentMode = (typeof paymentModes)[number]

/** `limited` is "n" for credit without a limit. `used` is the used part of the limit, in percent. */
const credit = record('<_>', 'limited', 'used')

/** The response codes for an account that can't pay in any mode. */
export const noPaymentModesCodes = { suspended: '2201', none: '2202' }

/** The payment modes that the account can use. */
export const Mirvale_list_Stors_InfoListModPayementCompteGeneral = reads(
  'RD3',
  name('_InfoListModPayementCompteGeneral'),
  {},
  { cash: yesNo, credit: optional(credit), paypal: textOrVide, visa: textOrVide },
)

const option = record('<@@>', 'id', 'label')
/** Without an id there is none. */
const chosenOption: Codec<Decoded<typeof option>> = {
  read: text => option.read(textOrVide.read(text)),
  write: value => (value.id ? option.write(value) : 'vide'),
}

export const Mirvale_list_Stors_Produit_commandProduit = writesOnce(
  'RD3',
  name('_Produit_commandProduit'),
  { id: text, quantity: text, unitPrice: text, mode: text, option: chosenOption },
  { outcome: writeOutcome },
  { keepsCachedLists: true },
)

/** The states of an order. In any other state, the order is waiting. */
export const orderStates = { sent: '0', problem: '1', inDelivery: '3', delivered: '4' }

const order = record('<_>', {
  id: text,
  date: text,
  account: text,
  user: text,
  /** One of `orderStates`, or another number. */
  state: text,
  /** The state in words, such as "Being prepared". */
  stage: text,
  product: text,
  quantity: text,
  unitPrice: text,
  name: text,
  photo: optionalText,
  className: text,
  userName: text,
  total: text,
  /** True when the user may confirm the delivery. */
  canReceive: yesNo,
  mode: text,
  option: textOrVide,
})
export type StoreOrder = Decoded<typeof order>

/** `rights` is "admin", or the person's three flags: buying, current orders, all orders. */
export const Mirvale_list_Stors_Produit_ListcommandProduit = reads(
  'RD3',
  name('_Produit_ListcommandProduit'),
  { rights: text },
  { orders: list('<__>', lazyCodec(order)) },
)

/** Cancels an order. */
export const Mirvale_list_Stors_Produit_ListcommandProduitDELL = writes(
  'RD3',
  name('_Produit_ListcommandProduitDELL'),
  { id: text },
  { outcome: writeOutcome },
)

export const deliveryOutcomes = { confirmed: 'ON', refused: 'OFF', unknownOrder: 'ERROR' }

/** Confirms a delivery. The outcome is one of `deliveryOutcomes`. */
export const Mirvale_list_Stors_Produit_ListcommandProduitQR = writes(
  'RD3',
  name('_Produit_ListcommandProduitQR'),
  { id: text },
  { outcome: text },
)
