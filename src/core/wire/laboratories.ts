// The requests for laboratories: their catalogues, photos and working hours.
import {
  type Codec,
  type Decoded,
  list,
  optional,
  outcome,
  pageOfLongList,
  paging,
  separatedFields,
  separatedTexts,
  text,
  textOrVide,
  yesNo,
} from './codec'
import { type ResponseOf, reads, writes, writesOnce } from './verb'

// ---- The laboratories of a city, and their catalogues ----

const laboratory = separatedFields('<_>', {
  id: text,
  name: text,
  picture: textOrVide,
  city: textOrVide,
  district: textOrVide,
  /** The laboratory's latitude and longitude, or '' if unknown. */
  position: text,
  manager: text,
  phone: textOrVide,
  whatsapp: textOrVide,
  /** Whether the laboratory has subscribed to a plan for managing orders. */
  star: yesNo,
})
export type Laboratory = Decoded<typeof laboratory>
export const laboratoryListCodec = list('<__>', laboratory)

/** The default laboratory of a city. */
export const defaultLaboratoryCodec = separatedFields('@', {
  id: text,
  name: text,
  hasPlan: yesNo,
  code: text,
  server: text,
})

export const catalogueClassesCodec = list('<__>', separatedTexts('<_>', 'id', 'name', 'photo'))
const product = separatedTexts('<_>', 'id', 'class', 'name', 'description', 'photo', 'price', 'discount')
export const catalogueProductsCodec = list('<__>', product)
export type CatalogueProduct = Decoded<typeof product>

/** Sent instead of a laboratory's id, to request the default laboratory of a city. */
export const defaultLaboratoryId = 'DIFOOLABO'
/** Sent instead of a laboratory's id, to request the list of all laboratories in a city. */
export const allLaboratoriesId = 'LSTELABO'

/**
 * The response code if the response only contains the laboratories of a city. If the code is `successCode`, the
 * response also contains the catalogue of a laboratory, which may be in another city.
 */
export const cityLaboratoriesCode = '1177'

export const fetchCatalogueOrLaboratoriesRequest = reads(
  'RD3',
  'Apps_DL__Dentiste=IDLABO_list_ClassProduits',
  { laboratory: text, city: text },
  {
    classes: catalogueClassesCodec,
    products: catalogueProductsCodec,
    laboratories: laboratoryListCodec,
    defaultLaboratory: optional(defaultLaboratoryCodec),
    laboratoriesWithoutProducts: laboratoryListCodec,
    /** Whether the practice is a client of the laboratory. */
    isClient: yesNo,
    /** Whether the practice has a parcel-box plan. */
    hasPlan: yesNo,
    parcels: text,
    /** When prices are displayed: "0" never, "1" always, "2" on request. */
    priceVisibility: text,
    /** Replaces `priceVisibility` for this practice, if the laboratory has made an exception. */
    privilege: textOrVide,
    /** The discount for this practice, in percent. */
    offer: textOrVide,
  },
)
export type LaboratoriesResponse = ResponseOf<typeof fetchCatalogueOrLaboratoriesRequest>

/** What the phone stores about a laboratory. */
export const contactDetailsCodec = separatedFields('<_>', {
  name: text,
  position: text,
  phone: text,
  manager: text,
  address: text,
  /** Whether the practice can follow how its orders are produced. This version of the app doesn't read it. */
  tracksProduction: yesNo,
})

// ---- Photos ----

export const photo = separatedTexts('<_>', 'id', 'address', 'time')
export type Photo = Decoded<typeof photo>

export const listLaboratoryPhotosRequest = reads(
  'RD3',
  'Apps_DL__Dentiste=IDLABO_list_gallery',
  { laboratory: text, ...paging },
  { rows: pageOfLongList(photo) },
)

export const listOwnLaboratoryPhotosRequest = reads(
  'RD3',
  'Apps_DL__Laboratoire=IDLABO_list_LABO_gallery_list',
  paging,
  { rows: pageOfLongList(photo) },
)

export const deleteLaboratoryPhotoRequest = writes('RD3', 'Apps_DL__Laboratoire=IDLABO_list_LABO_gallery_dell', {
  id: text,
})

export const addLaboratoryPhotoRequest = writesOnce(
  'RD3',
  'Apps_DL__Laboratoire=IDLABO_list_LABO_gallery_add',
  { account: text, name: text, base: text },
  outcome,
)

// ---- Working hours ----

/** The time that stands for a day or half-day without working hours. */
export const noTime = '00:00'
const time: Codec<string> = { read: value => value || noTime, write: text.write }
const range = separatedFields('-', { from: time, to: time })
const day = separatedFields('@', { morning: range, evening: range })
export type DayHours = Decoded<typeof day>
export const dayOff: DayHours = { morning: { from: noTime, to: noTime }, evening: { from: noTime, to: noTime } }

/** The working hours of seven days, beginning with Sunday. They follow two fields that the app doesn't use. */
const week: Codec<DayHours[]> = {
  read: text => {
    const days = text.split('<__>').slice(2)
    return Array.from({ length: 7 }, (_, index) => day.read(days[index] ?? ''))
  },
  write: days => ['1', 'laboratoire_dentaire', ...days.map(day.write)].join('<__>'),
}

const weekInCreation = 'AUTOCRIATION'
/** `making` if the servers are still creating the working hours. The app can then ask again later. */
const weekOrMaking: Codec<DayHours[] | 'making' | undefined> = {
  read: text => (text === weekInCreation ? 'making' : optional(week).read(text)),
  write: value => (value === 'making' ? weekInCreation : optional(week).write(value)),
}

/** The format for saving a week. There is a separator after each day, including the last. */
const savedWeek: Codec<DayHours[]> = {
  read: text => text.split('<_>').slice(0, 7).map(day.read),
  write: days => days.map(hours => `${day.write(hours)}<_>`).join(''),
}

export const fetchLaboratoryHoursRequest = reads(
  'RD3',
  'Apps_DL__Dentiste=IDLABO_list_worktime',
  { laboratory: text },
  { week: optional(week) },
)

export const fetchOwnLaboratoryHoursRequest = reads(
  'RD3',
  'Apps_DL__Laboratoire=IDLABO_list_LABO_worktime_list',
  {},
  { week: weekOrMaking },
)

export const changeLaboratoryHoursRequest = writes(
  'RD3',
  'Apps_DL__Laboratoire=IDLABO_list_LABO_worktime_edit',
  { week: savedWeek },
  outcome,
)
