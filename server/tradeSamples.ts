// The trades that a practice may need, such as plumbing, and sample tradespeople in each city.
import { sampleCountries } from './countries'
import { addIds } from './ids'
import { portraitUrl } from './portraits'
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

/** The ids of Casablanca and Tunis. */
const largestCities = ['1', '21']

/** Some trades only exist in the largest cities, but every city has somebody who repairs dental chairs, the first trade. */
const countInCity = (city: string, tradeIndex: number) => {
  const isAlwaysAvailable = largestCities.includes(city) || tradeIndex === 0
  return ((Number(city) * 3 + tradeIndex) % 4) + (isAlwaysAvailable ? 1 : 0)
}

const createTradesperson = (city: string, tradeIndex: number, index: number): Omit<Tradesperson, 'id'> => {
  // All details follow from this number, so that they are the same at each start.
  const seed = Number(city) * 31 + tradeIndex * 7 + index * 3
  const lastName = lastNames[seed % lastNames.length]
  const number = `06${10_000_000 + seed * 7919}`
  // Make the second and the third person special cases, so that developers can see in the app how such people are displayed.
  const isWorkshop = index === 1
  const hasOnlySecondNumber = index === 2
  return {
    trade: trades[tradeIndex]!,
    name: isWorkshop ? `Atelier ${lastName}` : `${firstNames[seed % firstNames.length]} ${lastName}`,
    photo: isWorkshop ? '' : portraitUrl('M', seed, 'work'),
    phones: hasOnlySecondNumber ? ['', number] : [number],
    city,
    district: districts[seed % districts.length]!,
    votes: (seed * 13) % 70,
  }
}

export const sampleTradespeople = () => {
  const cities = sampleCountries().flatMap(country => country.cities)
  const people = cities.flatMap(({ key: city }) =>
    trades.flatMap((_, tradeIndex) =>
      Array.from({ length: countInCity(city, tradeIndex) }, (_, index) => createTradesperson(city, tradeIndex, index)),
    ),
  )
  return { people: addIds(people, 1) }
}
