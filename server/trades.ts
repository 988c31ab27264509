// The trades that help a practice along, and who works in them, city by city.
import { tradeRights } from '../src/core/wire/rights'
import { BRICOLAGE_list, BRICOLAGE_list_listPersons, tradeChoicesCodec } from '../src/core/wire/trades'
import { handle } from './platform'
import { portraitUrl } from './portraits'
import { isProfessionalWith } from './rights'
import { cityOf } from './startup'

/** Each by its picture. What only a practice has to have repaired comes first. */
const trades: Record<string, Record<string, string>> = {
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

const pictures = Object.keys(trades)

interface Person {
  id: string
  trade: string
  name: string
  photo: string
  phones: string[]
  city: string
  district: string
  votes: number
}

const firstNames = ['Abdellah', 'Saïd', 'Mustapha', 'Driss', 'Larbi', 'Hicham', 'Khalid', 'Noureddine', 'Aziz', 'Samir']
const names = [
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

/** Some trades are rare, and the large cities have them all. */
const peopleIn = (city: string, trade: number) => {
  if (trade === 0) return 3 + (Number(city) % 3)
  const turn = trade * 7 + Number(city) * 3
  if (city === '1' || city === '21') return 1 + (turn % 4)
  return trade < 12 ? turn % 4 : 0
}

/** Most people vote for somebody whom many know. */
const votes = [4, 61, 18, 9, 0]

const samplePerson = (city: string, trade: number, at: number): Omit<Person, 'id'> => {
  const turn = Number(city) * 31 + trade * 7 + at * 3
  const person = `${firstNames[turn % firstNames.length]} ${names[turn % names.length]}`
  const number = `06${String(10_000_000 + turn * 7919 + at * 104_729).slice(-8)}`
  return {
    trade: pictures[trade] ?? '',
    name: at === 1 ? `Atelier ${names[turn % names.length]}` : person,
    // A workshop has no face.
    photo: at === 1 ? '' : portraitUrl('M', turn, 'work'),
    phones: at === 2 ? ['', number] : [number],
    city,
    district: districts[turn % districts.length] ?? '',
    votes: votes[(trade + at) % votes.length] ?? 0,
  }
}

/** Every city of both countries has somebody who repairs a dental chair. */
export const sampleTradespeople = () => {
  const cities = [...Array.from({ length: 7 }, (_, at) => `${at + 1}`), '21', '22', '23', '24', '25']
  const people = cities.flatMap(city =>
    pictures.flatMap((_, trade) =>
      Array.from({ length: peopleIn(city, trade) }, (_, at) => samplePerson(city, trade, at)),
    ),
  )
  return { people: people.map((person, at): Person => ({ ...person, id: `${at + 1}` })) }
}

const reads = isProfessionalWith(tradeRights.enter)

/** A trade is told with its city, so that its people are those whom the person chose among. */
const tradeId = (city: string, trade: string) => `${city}-${trade}`

handle(BRICOLAGE_list, reads, ({ city }, { world, language }) => {
  const rows = pictures.map(picture => ({
    id: tradeId(city, picture),
    name: trades[picture]?.[language] ?? trades[picture]?.fr ?? '',
    picture: `photo/bricolage/${picture}.webp`,
    people: world.trades.people.filter(person => person.city === city && person.trade === picture).length,
  }))
  return {
    offered: world.shell.home.BRICOLAGE,
    trades: rows,
    choices: tradeChoicesCodec.write(rows.filter(({ people }) => people)),
  }
})

handle(BRICOLAGE_list_listPersons, reads, ({ trade: id }, { world }) => {
  const people = world.trades.people.filter(({ city, trade }) => tradeId(city, trade) === id)
  return {
    people: people.map(({ phones: [phone = '', phone2 = ''], ...person }) => ({
      ...person,
      trade: id,
      phone,
      phone2,
      city: cityOf(world, person.city)?.label ?? '',
    })),
    votes: { people: people.length, all: people.reduce((sum, { votes }) => sum + votes, 0) },
  }
})
