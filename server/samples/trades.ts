// The trades that a practice may need, such as plumbing, and sample tradespeople in each city.
import { sampleCountries } from '../countries'
import type { Translations } from '../translations'
import { portraitUrl } from '../web/portraits'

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

/** How many people work in the trades of a city. The trades take turns with these numbers. */
const peoplePerTrade = [4, 1, 2, 0]

/** `index` is the person's position in the list of the trade, and `number` their position in the list of all people. */
const createTradesperson = (city: string, trade: string, index: number, number: number): Tradesperson => {
  const lastName = lastNames[number % lastNames.length]
  const phone = `06${10_000_000 + number}`
  // Make the second and the third person special cases, so that developers can see in the app how such people are displayed.
  const isWorkshop = index === 1
  const hasOnlySecondNumber = index === 2
  return {
    id: `${number}`,
    trade,
    name: isWorkshop ? `Atelier ${lastName}` : `${firstNames[number % firstNames.length]} ${lastName}`,
    photo: isWorkshop ? '' : portraitUrl('M', number, 'work'),
    phones: hasOnlySecondNumber ? ['', phone] : [phone],
    city,
    district: districts[number % districts.length]!,
    votes: number % 70,
  }
}

export const sampleTradespeople = () => {
  const people: Tradesperson[] = []
  for (const { key: city } of sampleCountries().flatMap(({ cities }) => cities))
    for (const [tradeIndex, trade] of Object.keys(tradeNames).entries())
      for (let index = 0; index < peoplePerTrade[tradeIndex % peoplePerTrade.length]!; index++)
        people.push(createTradesperson(city, trade, index, people.length + 1))
  return { people }
}
