// Laboratories as practices see them, and what a laboratory shows of itself: its photos and its week.
import {
  type Codec,
  type Decoded,
  list,
  listPage,
  optional,
  optionalText,
  record,
  text,
  textOrVide,
  writeOutcome,
  yesNo,
} from './codec'
import { type ResponseOf, reads, writes } from './verb'

// ---- The laboratories of a city, or one of them with its catalogue ----

const laboratory = record('<_>', {
  id: text,
  name: text,
  picture: textOrVide,
  city: textOrVide,
  district: textOrVide,
  /** Latitude and longitude, or nothing. */
  position: optionalText,
  manager: optionalText,
  phone: textOrVide,
  whatsapp: textOrVide,
  /** It has the plan by which it runs its orders. */
  star: yesNo,
})
export type Laboratory = Decoded<typeof laboratory>
export const laboratoryListCodec = list('<__>', laboratory)

/** The one that a city shows first; its plan is "y" when active. */
export const cityLaboratoryCodec = record('@', 'id', 'name', 'plan', 'code', 'server')

export const catalogueClassesCodec = list('<__>', record('<_>', 'id', 'name', 'photo'))
const product = record('<_>', {
  id: text,
  class: text,
  name: text,
  description: optionalText,
  photo: text,
  price: text,
  discount: text,
})
export const catalogueProductsCodec = list('<__>', product)
export type CatalogueProduct = Decoded<typeof product>

/** Asks for one laboratory by its id, for the city's first one, or for all of them. */
export const defaultLaboratoryId = 'DIFOOLABO'
export const allLaboratoriesId = 'LSTELABO'

/** The response contains the laboratories of a city. With `successCode`, it contains one of them with its catalogue. */
export const cityLaboratoriesCode = '1177'

export const IDLABO_list_ClassProduits = reads(
  'RD3',
  'Apps_DL__Dentiste=IDLABO_list_ClassProduits',
  { laboratory: text, city: text },
  {
    classes: catalogueClassesCodec,
    products: catalogueProductsCodec,
    laboratories: laboratoryListCodec,
    first: optional(cityLaboratoryCodec),
    /** Those that have no products yet. */
    bare: laboratoryListCodec,
    /** The dentist is among the laboratory's own clients. */
    client: yesNo,
    subscribed: yesNo,
    parcels: text,
    /** How it shows its prices: "0" not, "1" as they are, "2" when asked. */
    mode: text,
    /** The same for this dentist alone, and a percentage that goes off. */
    privilege: textOrVide,
    offer: textOrVide,
  },
)
export type Catalogue = ResponseOf<typeof IDLABO_list_ClassProduits>

/** What a laboratory's own pages show of it. */
export const laboratoryCard = record('<_>', 'name', 'position', 'phone', 'manager', 'address', 'plan')

// ---- Photos ----

export const photo = record('<_>', 'id', 'address', 'time')
export type Photo = Decoded<typeof photo>

const paging = { offset: text, anchor: text }

export const IDLABO_list_gallery = reads(
  'RD3',
  'Apps_DL__Dentiste=IDLABO_list_gallery',
  { laboratory: text, ...paging },
  { photos: listPage(photo) },
)

export const IDLABO_list_LABO_gallery_list = reads(
  'RD3',
  'Apps_DL__Laboratoire=IDLABO_list_LABO_gallery_list',
  paging,
  {
    photos: listPage(photo),
  },
)

export const IDLABO_list_LABO_gallery_dell = writes('RD3', 'Apps_DL__Laboratoire=IDLABO_list_LABO_gallery_dell', {
  id: text,
})

export const IDLABO_list_LABO_gallery_add = writes(
  'RD3',
  'Apps_DL__Laboratoire=IDLABO_list_LABO_gallery_add',
  { account: text, name: text, base: text },
  { outcome: writeOutcome },
)

// ---- The week ----

const range = record('-', 'from', 'to')
const day = record('@', { morning: range, evening: range })
export type DayHours = Decoded<typeof day>

/** Stands for a time that isn't set. */
export const noTime = '00:00'
export const dayOff: DayHours = { morning: { from: noTime, to: noTime }, evening: { from: noTime, to: noTime } }

/** Seven days, Sunday first. */
const week: Codec<DayHours[]> = {
  read: text => text.split('<__>').slice(2, 9).map(day.read),
  write: days => ['1', 'laboratoire_dentaire', ...days.map(day.write)].join('<__>'),
}

/** "AUTOCRIATION" says that a week is being made: it can be asked for again. */
const making = 'AUTOCRIATION'
const weekOrMaking: Codec<DayHours[] | 'making' | undefined> = {
  read: text => (text === making ? 'making' : optional(week).read(text)),
  write: value => (value === 'making' ? making : optional(week).write(value)),
}

/** On its way to the server each day is closed by itself. */
const savedWeek: Codec<DayHours[]> = {
  read: text => text.split('<_>').slice(0, 7).map(day.read),
  write: days => days.map(one => `${day.write(one)}<_>`).join(''),
}

export const IDLABO_list_worktime = reads(
  'RD3',
  'Apps_DL__Dentiste=IDLABO_list_worktime',
  { laboratory: text },
  { week: weekOrMaking },
)

export const IDLABO_list_LABO_worktime_list = reads(
  'RD3',
  'Apps_DL__Laboratoire=IDLABO_list_LABO_worktime_list',
  {},
  { week: weekOrMaking },
)

export const IDLABO_list_LABO_worktime_edit = writes(
  'RD3',
  'Apps_DL__Laboratoire=IDLABO_list_LABO_worktime_edit',
  { week: savedWeek },
  { outcome: writeOutcome },
)
