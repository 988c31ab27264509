// The trades that maintain a practice, such as plumbing, and the tradespeople in each city.
import { tradeRights } from '../src/core/wire/rights'
import { BRICOLAGE_list, BRICOLAGE_list_listPersons, tradeChoicesCodec } from '../src/core/wire/trades'
import { handle } from './platform'
import { portraitUrl } from './portraits'
import { isProfessionalWith } from './rights'
import { findCity } from './startup'
import { type Translations, translate } from './translations'

/** The names of the trades, by the file name of their picture. */
const tradeNames: Record<string, Translations> = {
  'service-fauteuil-dentaire': { fr: 'Fauteuils dentaires', ar: 'كراسي الأسنان', en: 'Dental chairs' },
  electricite: { fr: 'Électricité', ar: 'الكهرباء', en: 'Electricity' },
  plomberie: { fr: 'Plomberie', ar: 'السباكة', en: 'Plumbing' },
  'clim-froid': { fr: 'Climatisation et froid', ar: 'التكييف والتبريد', en: 'Cooling' },
  electronique: { fr: 'Électronique', ar: 'الإلكترونيات', en: 'Electronics' },
  menuiserie: { fr: 'Menuiserie', ar: 'النجارة', en: 'Carpentry' },
  serrurerie: { fr: 'Serrurerie', ar: 'الأقفال', en: 'Locksmiths' },
  peinture: { fr: 'Peinture', ar: 'الصباغة', en: 'Painting' },
  nettoyage: { fr: 'Nettoyage', ar: 'التنظيف', en: 'Cleaning' },
  'surveillance-alarmes': { fr: 'Surveillance et alarmes', ar: 'المراقبة والإنذار', en: 'Cameras and alarms' },
  'vitrerie-aluminium': { fr: 'Vitrerie et aluminium', ar: 'الزجاج والألمنيوم', en: 'Glass and aluminium' },
  ascenseurs: { fr: 'Ascenseurs', ar: 'المصاعد', en: 'Lifts' },
  maconnerie: { fr: 'Maçonnerie', ar: 'البناء', en: 'Masonry' },
  'marbre-ceramique': { fr: 'Marbre et céramique', ar: 'الرخام والسيراميك', en: 'Marble and tiles' },
  platrier: { fr: 'Plâtrerie', ar: 'الجبس', en: 'Plastering' },
  ferronnerie: { fr: 'Ferronnerie', ar: 'الحدادة', en: 'Ironwork' },
  tapisserie: { fr: 'Tapisserie', ar: 'التنجيد', en: 'Upholstery' },
  parabole: { fr: 'Antennes paraboliques', ar: 'الصحون اللاقطة', en: 'Satellite dishes' },
  jardinier: { fr: 'Jardinage', ar: 'البستنة', en: 'Gardening' },
  piscine: { fr: 'Piscines', ar: 'المسابح', en: 'Pools' },
  mecanique: { fr: 'Mécanique', ar: 'الميكانيك', en: 'Mechanics' },
  pneumatiques: { fr: 'Pneus', ar: 'العجلات', en: 'Tyres' },
  'electricite-auto': { fr: 'Électricité auto', ar: 'كهرباء السيارات', en: 'Car electrics' },
  'depannage-auto': { fr: 'Dépannage auto', ar: 'إغاثة السيارات', en: 'Breakdown service' },
}

/** Identifies the trades in the data. The first one is the repair of dental chairs. */
const trades = Object.keys(tradeNames)

interface Tradesperson {
  id: string
  trade: string
  name: string
  /** The address of the photo, or '' for workshops. */
  photo: string
  phones: string[]
  city: string
  district: string
  votes: number
}

// ---- The sample tradespeople ----

const firstNames = ['Abdellah', 'Saïd', 'Mustapha', 'Driss', 'Larbi', 'Hicham', 'Khalid', 'Noureddine', 'Aziz', 'Samir']
const lastNames = [
  'El Amri',
  'Bouazza',
  'Naciri',
  'Haddad',
  'Sabri',
  'Fathi',
  'Zerouali',
  'Chafik',
  'Belkadi',
  'Jabri',
  'Sahli',
]
const districts = ['Centre-ville', 'Gare', 'Port', 'Marché central', 'Zone industrielle']
const voteCounts = [4, 61, 18, 9, 0]

/** How many people have a trade in a city. Each city has some who repair dental chairs, and the largest have all trades. */
const countInCity = (city: string, tradeIndex: number) => {
  if (tradeIndex === 0) return 3 + (Number(city) % 3)
  // A number from 0 to 3 that differs between trades and cities.
  const variation = (tradeIndex * 7 + Number(city) * 3) % 4
  const isLargestCity = city === '1' || city === '21'
  if (isLargestCity) return 1 + variation
  return tradeIndex < 12 ? variation : 0
}

/** Creates a person from fixed lists of names and places. The second in each city and trade is a workshop. */
const createTradesperson = (city: string, tradeIndex: number, index: number): Omit<Tradesperson, 'id'> => {
  const seed = Number(city) * 31 + tradeIndex * 7 + index * 3
  const firstName = firstNames[seed % firstNames.length]
  const lastName = lastNames[seed % lastNames.length]
  // Multiplied by large primes, so that the phone numbers look random.
  const number = `06${String(10_000_000 + seed * 7919 + index * 104_729).slice(-8)}`
  const isWorkshop = index === 1
  return {
    trade: trades[tradeIndex] ?? '',
    name: isWorkshop ? `Atelier ${lastName}` : `${firstName} ${lastName}`,
    photo: isWorkshop ? '' : portraitUrl('M', seed, 'work'),
    // Some have only a second number.
    phones: index === 2 ? ['', number] : [number],
    city,
    district: districts[seed % districts.length] ?? '',
    votes: voteCounts[(tradeIndex + index) % voteCounts.length] ?? 0,
  }
}

/** The sample tradespeople of all cities. */
export const sampleTradespeople = () => {
  const cities = ['1', '2', '3', '4', '5', '6', '7', '21', '22', '23', '24', '25']
  const people = cities.flatMap(city =>
    trades.flatMap((_, tradeIndex) =>
      Array.from({ length: countInCity(city, tradeIndex) }, (_, index) => createTradesperson(city, tradeIndex, index)),
    ),
  )
  return { people: people.map((person, index): Tradesperson => ({ ...person, id: `${index + 1}` })) }
}

// ---- The verbs ----

const canSeeTrades = isProfessionalWith(tradeRights.enter)

/** The id of a trade contains the city, because the request for its people names no city. */
const tradeId = (city: string, trade: string) => `${city}-${trade}`

// Lists all trades, with the number of people who have them in a city. `choices` leaves out the trades that nobody has there.
handle(BRICOLAGE_list, canSeeTrades, ({ city }, { world, language }) => {
  const countPeople = (trade: string) =>
    world.trades.people.filter(person => person.city === city && person.trade === trade).length
  const rows = Object.entries(tradeNames).map(([trade, names]) => ({
    id: tradeId(city, trade),
    name: translate(names, language),
    picture: `photo/bricolage/${trade}.webp`,
    people: countPeople(trade),
  }))
  return {
    offered: world.shell.home.BRICOLAGE,
    trades: rows,
    choices: tradeChoicesCodec.write(rows.filter(({ people }) => people > 0)),
  }
})

// Lists the people who have a trade in a city.
handle(BRICOLAGE_list_listPersons, canSeeTrades, ({ trade: id }, { world }) => {
  const people = world.trades.people.filter(({ city, trade }) => tradeId(city, trade) === id)
  return {
    people: people.map(({ phones: [phone = '', phone2 = ''], ...person }) => ({
      ...person,
      trade: id,
      phone,
      phone2,
      city: findCity(world, person.city)?.label ?? '',
    })),
    votes: { people: people.length, all: people.reduce((total, { votes }) => total + votes, 0) },
  }
})
