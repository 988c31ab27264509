// The requests with which laboratories manage their own catalogues, and special prices for individual dentists.
import {
  type Codec,
  type Decoded,
  list,
  outcome,
  rawText,
  separatedFields,
  separatedTexts,
  text,
  textOrVide,
  yesNo,
} from './codec'
import { type ResponseOf, reads, writes, writesOnce } from './verb'

export const priceVisibility = { hidden: '0', shown: '1', onRequest: '2' } as const

const priceVisibilityCodec: Codec<string> = {
  read: mode => (mode === '' || mode === 'vide' ? priceVisibility.hidden : mode),
  write: mode => mode || 'vide',
}

// ---- The catalogue ----

/** A class of products, such as resin. `shown` says whether dentists can see it. */
const editableClass = separatedFields('<_>', { id: text, name: text, shown: yesNo })

const editableProduct = separatedFields('<_>', {
  id: text,
  class: text,
  name: text,
  description: text,
  price: text,
  discount: text,
  shown: yesNo,
})
export type EditableClass = Decoded<typeof editableClass>
export type EditableProduct = Decoded<typeof editableProduct>

/** A laboratory has a catalogue for each kind of practice. */
export const fetchOwnCatalogueRequest = reads(
  'RD3',
  'Apps_DL__Laboratoire=lab_list_ClassProduits',
  { practiceKind: text },
  {
    classes: list('<__>', editableClass),
    products: list('<__>', editableProduct),
    /** The names of all classes that a catalogue can have. */
    offered: list('<__>', text),
    /** Whether the laboratory has an active parcel-box plan. */
    hasPlan: yesNo,
    parcels: text,
    planOptions: rawText,
    priceVisibility: priceVisibilityCodec,
    // How many dentists have a privilege, and how many have a special offer.
    privileges: text,
    offers: text,
  },
)

export type OwnCatalogue = ResponseOf<typeof fetchOwnCatalogueRequest>

/** `shown` is the new state. */
const toggled = { ...outcome, shown: yesNo }

export const showOrHideProductClassRequest = writesOnce(
  'RD3',
  'Apps_DL__Laboratoire=lab_list_ClassProduits_aficheclass_yn',
  { id: text },
  toggled,
)

export const addProductClassRequest = writesOnce(
  'RD3',
  'Apps_DL__Laboratoire=lab_list_ClassProduits_aficheclass_add',
  // `count` is the number of classes after the addition.
  { name: text, practiceKind: text, count: text },
  outcome,
)

export const changePriceVisibilityRequest = writes(
  'RD3',
  'Apps_DL__Laboratoire=lab_list_ClassProduits_optionmenu_edit',
  { practiceKind: text, priceVisibility: text },
  outcome,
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
  { ...outcome, id: text },
)

export const changeCatalogueProductRequest = writes(
  'RD3',
  'Apps_DL__Laboratoire=lab_list_ClassProduits_aficheproduits_edit',
  { product: separatedTexts('<_>', 'id', 'price', 'discount', 'description') },
  outcome,
)

export const showOrHideProductRequest = writesOnce(
  'RD3',
  'Apps_DL__Laboratoire=lab_list_ClassProduits_aficheproduits_yn',
  { id: text },
  toggled,
  { keepsUnsavedInput: true },
)

// ---- Terms for single dentists: privileges (how a dentist sees the prices) and special offers (discounts) ----

const dentist = { id: text, name: text, kind: text, city: text, icon: textOrVide }

/** `id` identifies the privilege or special offer, not the dentist. */
const dentistsWithTerms = list('<__>', separatedFields('<_>', { ...dentist, value: textOrVide }))

/** The dentists who can still get a privilege or special offer. `id` is the id of the dentist's account. */
const dentistsWithoutTerms = list('<__>', separatedFields('<_>', dentist))

const defineTermsRequests = (kind: 'Privileges' | 'SpecialOffers') => {
  const name = `Apps_DL__Laboratoire=lab_list_ClassProduits_optionmenu_${kind}`
  return {
    list: reads('RD3', `${name}_List`, { practiceKind: text }, { dentists: dentistsWithTerms }),
    edit: writes('RD3', `${name}_edit`, { id: text, value: text }, outcome),
    delete: writes('RD3', `${name}_dell`, { id: text }, outcome, { keepsUnsavedInput: true }),
    listOtherDentists: reads('RD3', `${name}_ListAdd`, { practiceKind: text }, { dentists: dentistsWithoutTerms }),
    add: writesOnce('RD3', `${name}_add`, { account: text, kind: text }, outcome),
  }
}

export const privilegeRequests = defineTermsRequests('Privileges')
export const specialOfferRequests = defineTermsRequests('SpecialOffers')
