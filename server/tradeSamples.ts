// The trades that a practice may need, such as plumbing, and sample tradespeople in each city.
import { addIds } from './ids'
import { portraitUrl } from './portraits'
import { sampleInstallationData } from './startup'
import type { Translations } from './translations'

/** The names of the trades, by the file name of their picture. */
export const tradeNames: Record<string, Translations> = {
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

const trades = Object.keys(tradeNames)
const dentalChairRepair = 'service-fauteuil-dentaire'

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

/** The ids of Casablanca and Tunis. */
const largestCities = ['1', '21']

/** The trades that only exist in the largest cities: masonry and those that follow it in the list. */
const rareTrades = trades.slice(trades.indexOf('maconnerie'))

const countInCity = (city: string, trade: string) => {
  // Every city has at least three people who repair dental chairs.
  if (trade === dentalChairRepair) return 3 + (Number(city) % 3)
  // The factors have no meaning. They only make the number vary between trades and cities.
  const countFrom0To3 = (trades.indexOf(trade) * 7 + Number(city) * 3) % 4
  // The largest cities have at least one person for each trade, even for rare ones.
  if (largestCities.includes(city)) return 1 + countFrom0To3
  return rareTrades.includes(trade) ? 0 : countFrom0To3
}

/** The large primes make the numbers look random. */
const inventPhoneNumber = (seed: number, index: number) =>
  `06${String(10_000_000 + seed * 7919 + index * 104_729).slice(-8)}`

/** Determines a sample person's name, photo and district. It isn't random, so these details never change. */
const seedOf = (city: string, tradeIndex: number, index: number) => Number(city) * 31 + tradeIndex * 7 + index * 3

const createTradesperson = (city: string, trade: string, index: number): Omit<Tradesperson, 'id'> => {
  const tradeIndex = trades.indexOf(trade)
  const seed = seedOf(city, tradeIndex, index)
  const lastName = lastNames[seed % lastNames.length]
  const number = inventPhoneNumber(seed, index)
  // Make the second and the third person special cases, so that developers can see in the app how such people are displayed.
  const isWorkshop = index === 1
  const hasOnlySecondNumber = index === 2
  return {
    trade,
    name: isWorkshop ? `Atelier ${lastName}` : `${firstNames[seed % firstNames.length]} ${lastName}`,
    photo: isWorkshop ? '' : portraitUrl('M', seed, 'work'),
    phones: hasOnlySecondNumber ? ['', number] : [number],
    city,
    district: districts[seed % districts.length] ?? '',
    votes: voteCounts[(tradeIndex + index) % voteCounts.length] ?? 0,
  }
}

export const sampleTradespeople = () => {
  const cities = sampleInstallationData().countries.flatMap(country => country.cities)
  const people = cities.flatMap(({ key: city }) =>
    trades.flatMap(trade =>
      Array.from({ length: countInCity(city, trade) }, (_, index) => createTradesperson(city, trade, index)),
    ),
  )
  return { people: addIds(people, 1) }
}
