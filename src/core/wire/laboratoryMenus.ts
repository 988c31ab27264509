// The requests with which laboratories manage their own catalogues, and special prices for individual dentists.
import {
  type Codec,
  type Decoded,
  type Fields,
  list,
  optionalText,
  rawText,
  separatedFields,
  separatedTexts,
  text,
  textOrVide,
  writeOutcome,
  yesNo,
} from './codec'
import type { PracticeKind } from './professions'
import { type ResponseOf, reads, writes, writesOnce } from './verb'

/** The labels that are stored with the selected kind of practice. They aren't displayed, so they aren't translated. */
export const practiceKindLabels: Record<PracticeKind, string> = {
  chirurgien_dentiste: 'Chirurgien Dentiste',
  orthodontiste: 'Orthodontiste',
  dentiste: 'Dentiste',
}

/** When dentists see prices: never, always, or on request. */
export const priceVisibility = { hidden: '0', shown: '1', onRequest: '2' } as const

const priceVisibilityCodec: Codec<string> = {
  read: mode => (mode === '' || mode === 'vide' ? priceVisibility.hidden : mode),
  write: mode => mode || 'vide',
}

// ---- The catalogue ----

/** A class of products in the catalogue, such as resin. `shown` says whether dentists can see the class. */
const menuClass = separatedFields('<_>', { id: text, name: text, shown: yesNo })

const menuProduct = separatedFields('<_>', {
  id: text,
  class: text,
  name: text,
  description: optionalText,
  price: text,
  discount: text,
  shown: yesNo,
})
export type EditableClass = Decoded<typeof menuClass>
export type EditableProduct = Decoded<typeof menuProduct>

/** Fetches the laboratory's catalogue for one kind of practice. */
export const fetchOwnCatalogueRequest = reads(
  'RD3',
  'Apps_DL__Laboratoire=lab_list_ClassProduits',
  { practiceKind: text },
  {
    classes: list('<__>', menuClass),
    products: list('<__>', menuProduct),
    /** The names of all classes that a catalogue can have. */
    offered: list('<__>', text),
    /** "y" if the laboratory has an active parcel-box plan. */
    plan: text,
    parcels: text,
    planOptions: rawText,
    mode: priceVisibilityCodec,
    privileges: text,
    offers: text,
  },
)

export type OwnCatalogue = ResponseOf<typeof fetchOwnCatalogueRequest>

/** The response to a request that shows or hides something. `shown` is the new state. */
const toggled = { outcome: writeOutcome, shown: yesNo }

export const showOrHideProductClassRequest = writesOnce(
  'RD3',
  'Apps_DL__Laboratoire=lab_list_ClassProduits_aficheclass_yn',
  { id: text },
  toggled,
)

export const addProductClassRequest = writesOnce(
  'RD3',
  'Apps_DL__Laboratoire=lab_list_ClassProduits_aficheclass_add',
  { name: text, practiceKind: text, count: text },
  { outcome: writeOutcome },
)

export const changePriceVisibilityRequest = writes(
  'RD3',
  'Apps_DL__Laboratoire=lab_list_ClassProduits_optionmenu_edit',
  { practiceKind: text, mode: text },
  { outcome: writeOutcome },
)

/** Lists the products that can be added to a class. Despite its name, this request adds nothing. */
export const listAddableProductsRequest = reads(
  'RD3',
  'Apps_DL__Laboratoire=lab_list_ClassProduits_aficheproduits_add',
  { practiceKind: text, class: text, name: text },
  { products: list('<__>', separatedTexts('<_>', 'id', 'name')) },
)

export const addCatalogueProductRequest = writesOnce(
  'RD3',
  'Apps_DL__Laboratoire=lab_list_ClassProduits_aficheproduits_addOK',
  {
    product: separatedTexts('<_>', 'class', 'name', 'price', 'discount', 'description', 'offered'),
    practiceKind: text,
  },
  { outcome: writeOutcome, id: text },
)

export const changeCatalogueProductRequest = writes(
  'RD3',
  'Apps_DL__Laboratoire=lab_list_ClassProduits_aficheproduits_edit',
  { product: separatedTexts('<_>', 'id', 'price', 'discount', 'description') },
  { outcome: writeOutcome },
)

export const showOrHideProductRequest = writesOnce(
  'RD3',
  'Apps_DL__Laboratoire=lab_list_ClassProduits_aficheproduits_yn',
  { id: text },
  toggled,
)

// ---- Terms for single dentists: privileges (how a dentist sees the prices) and special offers (discounts) ----

/** Returns the codec for a list of dentists with these fields. */
const dentistList = <F extends Fields>(fields: F) => list('<__>', separatedFields('<_>', fields))

const dentistFields = { name: text, kind: text, city: text, icon: textOrVide }

/**
 * The dentists who have a privilege or special offer. `id` identifies the privilege or special offer, not the dentist.
 */
const dentistsWithTerms = { dentists: dentistList({ id: text, ...dentistFields, value: textOrVide }) }

/** The dentists who can still get a privilege or special offer. `id` is the id of the dentist's account. */
const dentistsWithoutTerms = { dentists: dentistList({ id: text, ...dentistFields }) }

/** The kind of practice, such as an orthodontist's. A laboratory has a catalogue for each kind. */
const practiceKind = { practiceKind: text }

const outcome = { outcome: writeOutcome }

/** Returns the requests for a laboratory's special terms for individual dentists: privileges or special offers. */
const defineTermsRequests = (kind: 'Privileges' | 'SpecialOffers') => {
  const name = `Apps_DL__Laboratoire=lab_list_ClassProduits_optionmenu_${kind}`
  // `RD3` marks requests that are sent with the user's session.
  return {
    list: reads('RD3', `${name}_List`, practiceKind, dentistsWithTerms),
    edit: writes('RD3', `${name}_edit`, { id: text, value: text }, outcome),
    delete: writes('RD3', `${name}_dell`, { id: text }, outcome),
    listOtherDentists: reads('RD3', `${name}_ListAdd`, practiceKind, dentistsWithoutTerms),
    // `writesOnce` marks changes that must not be sent twice.
    add: writesOnce('RD3', `${name}_add`, { account: text, kind: text }, outcome),
  }
}

export const privilegeRequests = defineTermsRequests('Privileges')
export const specialOfferRequests = defineTermsRequests('SpecialOffers')
