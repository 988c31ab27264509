// What a laboratory offers to each kind of client, and on which terms.
import {
  type Codec,
  type Decoded,
  list,
  optionalText,
  rawText,
  record,
  text,
  textOrVide,
  writeOutcome,
  yesNo,
} from './codec'
import type { PracticeKind } from './professions'
import { type ResponseOf, reads, writes, writesOnce } from './verb'

/** A laboratory keeps a menu for each of them. The labels are the same in every language. */
export const practiceKindLabels: Record<PracticeKind, string> = {
  chirurgien_dentiste: 'Chirurgien Dentiste',
  orthodontiste: 'Orthodontiste',
  dentiste: 'Dentiste',
}

/** What dentists see in place of a price: "0" nothing, "1" the price, "2" a button that asks for it. */
const priceMode: Codec<string> = {
  read: mode => (mode === '' || mode === 'vide' ? '0' : mode),
  write: mode => mode || 'vide',
}

// ---- The menu ----

/** `shown` tells whether dentists see it. */
const menuClass = record('<_>', { id: text, name: text, shown: yesNo })

const menuProduct = record('<_>', {
  id: text,
  class: text,
  name: text,
  description: optionalText,
  price: text,
  discount: text,
  shown: yesNo,
})
export type MenuClass = Decoded<typeof menuClass>
export type MenuProduct = Decoded<typeof menuProduct>

export const lab_list_ClassProduits = reads(
  'RD3',
  'Apps_DL__Laboratoire=lab_list_ClassProduits',
  { client: text },
  {
    classes: list('<__>', menuClass),
    products: list('<__>', menuProduct),
    /** The names of all classes that a menu can have. */
    offered: list('<__>', text),
    /** "y" with an active parcel-box plan. */
    plan: text,
    parcels: text,
    planOptions: rawText,
    mode: priceMode,
    privileges: text,
    offers: text,
  },
)

export type Menu = ResponseOf<typeof lab_list_ClassProduits>

/** A flip doesn't say which state is wanted; the reply tells how it stands now. */
const flipped = { outcome: writeOutcome, shown: yesNo }

export const lab_list_ClassProduits_aficheclass_yn = writesOnce(
  'RD3',
  'Apps_DL__Laboratoire=lab_list_ClassProduits_aficheclass_yn',
  { id: text },
  flipped,
)

export const lab_list_ClassProduits_aficheclass_add = writesOnce(
  'RD3',
  'Apps_DL__Laboratoire=lab_list_ClassProduits_aficheclass_add',
  { name: text, client: text, count: text },
  { outcome: writeOutcome },
)

export const lab_list_ClassProduits_optionmenu_edit = writes(
  'RD3',
  'Apps_DL__Laboratoire=lab_list_ClassProduits_optionmenu_edit',
  { client: text, mode: text },
  { outcome: writeOutcome },
)

/** It adds nothing: it lists what can be added to a class. */
export const lab_list_ClassProduits_aficheproduits_add = reads(
  'RD3',
  'Apps_DL__Laboratoire=lab_list_ClassProduits_aficheproduits_add',
  { client: text, class: text, name: text },
  { products: list('<__>', record('<_>', 'id', 'name')) },
)

export const lab_list_ClassProduits_aficheproduits_addOK = writesOnce(
  'RD3',
  'Apps_DL__Laboratoire=lab_list_ClassProduits_aficheproduits_addOK',
  { product: record('<_>', 'class', 'name', 'price', 'discount', 'description', 'offered'), client: text },
  { outcome: writeOutcome, id: text },
)

export const lab_list_ClassProduits_aficheproduits_edit = writes(
  'RD3',
  'Apps_DL__Laboratoire=lab_list_ClassProduits_aficheproduits_edit',
  { product: record('<_>', 'id', 'price', 'discount', 'description') },
  { outcome: writeOutcome },
)

export const lab_list_ClassProduits_aficheproduits_yn = writesOnce(
  'RD3',
  'Apps_DL__Laboratoire=lab_list_ClassProduits_aficheproduits_yn',
  { id: text },
  flipped,
)

// ---- What single dentists get: a price mode of their own, or a percentage off ----

const termsVerbs = (kind: 'Privileges' | 'SpecialOffers') => {
  const name = `Apps_DL__Laboratoire=lab_list_ClassProduits_optionmenu_${kind}`
  const dentist = { id: text, name: text, kind: text, city: text, icon: textOrVide }
  return {
    List: reads(
      'RD3',
      `${name}_List`,
      { client: text },
      { dentists: list('<__>', record('<_>', { ...dentist, value: textOrVide })) },
    ),
    edit: writes('RD3', `${name}_edit`, { id: text, value: text }, { outcome: writeOutcome }),
    dell: writes('RD3', `${name}_dell`, { id: text }, { outcome: writeOutcome }),
    /** Whom the laboratory can add; their ids are those of their accounts. */
    ListAdd: reads('RD3', `${name}_ListAdd`, { client: text }, { dentists: list('<__>', record('<_>', dentist)) }),
    add: writesOnce('RD3', `${name}_add`, { account: text, kind: text }, { outcome: writeOutcome }),
  }
}

export const privilegeVerbs = termsVerbs('Privileges')
export const specialOfferVerbs = termsVerbs('SpecialOffers')
