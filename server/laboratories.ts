// What laboratories show of themselves, their photos and their week, and how practices see them.
import {
  allOfTheCity,
  type Day,
  dayOff,
  IDLABO_list_ClassProduits,
  IDLABO_list_gallery,
  IDLABO_list_LABO_gallery_add,
  IDLABO_list_LABO_gallery_dell,
  IDLABO_list_LABO_gallery_list,
  IDLABO_list_LABO_worktime_edit,
  IDLABO_list_LABO_worktime_list,
  IDLABO_list_worktime,
  type Photo,
  theDefault,
} from '../src/core/wire/laboratories'
import { goodsPicture } from './goods'
import { isLaboratory, modeOf } from './laboratory'
import { type Account, newId } from './people'
import { type Asker, answer, type Context, denied, done, nothingThere, refused } from './platform'
import { isPractice, may } from './rights'
import { cityOf } from './startup'
import { pictureAddress } from './uploads'
import type { World } from './world'

interface OwnPhoto extends Photo {
  laboratory: string
}

const pictured = ['teeth-teal', 'wax-pink', 'tray-blue', 'teeth-violet', 'discs-orange', 'burs-olive'] as const

const open = (from: string, to: string) => ({ from, to })
const working: Day = { morning: open('08:30', '12:30'), evening: open('14:00', '18:30') }
const saturday: Day = { ...dayOff, morning: open('09:00', '13:00') }

export const seedLaboratories = () => ({
  photos: ['4', '201', '206'].flatMap((laboratory, own) =>
    Array.from(
      { length: [23, 14, 3][own] ?? 0 },
      (_, at): OwnPhoto => ({
        id: `${laboratory}${String(at).padStart(2, '0')}`,
        laboratory,
        address: goodsPicture(pictured[(at + own) % pictured.length] ?? pictured[0], ((at % 3) + 1) as 1 | 2 | 3),
        time: String(1_766_000_000 - at * 3600),
      }),
    ),
  ),
  /** By the laboratory's id, Sunday first. */
  weeks: {
    '4': [dayOff, working, working, working, working, working, saturday],
    '201': [dayOff, working, working, working, working, working, dayOff],
  } as Record<string, Day[]>,
})

// ---- As practices see them ----

const laboratoriesOf = ({ accounts }: World, city: string) =>
  accounts.filter(account => isLaboratory({ account }) && account.state === '1' && account.city === city)

const shownOf = ({ laboratory }: World, id: string, client: string) => {
  const classes = laboratory.classes.filter(item => item.laboratory === id && item.client === client && item.shown)
  const products = laboratory.products.filter(item => item.shown && classes.some(own => own.id === item.class))
  return { classes, products }
}

const cardOf = (
  world: World,
  { id, name, icon, city, district, position, phones: [phone = '', whatsapp = ''] }: Account,
) => {
  const { user } = world.links.find(({ account, role }) => account === id && role === 'admin') ?? {}
  const { firstName = '', name: family = '' } = world.users.find(person => person.id === user) ?? {}
  return {
    id,
    name,
    picture: icon,
    city: cityOf(world, city)?.label ?? '',
    district,
    position,
    manager: `${firstName} ${family}`.trim(),
    phone,
    whatsapp,
    star: world.laboratory.plans[id] !== undefined,
  }
}

answer(IDLABO_list_ClassProduits, ({ laboratory, city }, { world, asker }) => {
  const { account } = asker
  if (!account || !isPractice(asker) || !may(asker, 'spoplabo_ny')) return refused
  const selling = ({ id }: Account) => shownOf(world, id, account.kind).products.length > 0
  const all = laboratoriesOf(world, city)
  const listed = all.filter(selling)
  const plans = world.laboratory.plans
  const [first] = listed
  const common = {
    laboratories: listed.map(own => cardOf(world, own)),
    bare: all.filter(own => !selling(own)).map(own => cardOf(world, own)),
    first: first && { id: first.id, name: first.name, plan: plans[first.id] ? 'y' : 'n', code: '', server: '' },
    subscribed: plans[account.id] !== undefined,
    parcels: plans[account.id]?.parcels ?? '0',
  }
  if (laboratory === allOfTheCity) return { code: '1177', ...common }
  const id = laboratory === theDefault ? (first?.id ?? '') : laboratory
  const own = (terms: { laboratory: string; account: string; value: string }[]) =>
    terms.find(term => term.laboratory === id && term.account === account.id)?.value ?? ''
  const { classes, products } = shownOf(world, id, account.kind)
  return {
    ...common,
    classes: classes.map(({ id, name }) => ({ id, name, photo: 'vide' })),
    products: products.map(product => ({ ...product, photo: 'vide' })),
    client: plans[id] !== undefined && plans[account.id] !== undefined,
    mode: modeOf(world, id, account.kind),
    privilege: own(world.laboratory.privileges),
    offer: own(world.laboratory.specialOffers),
  }
})

const looksAt = (asker: Asker) => isPractice(asker) && may(asker, 'spoplaboMenuproduits_afichinfo')

const photosFrom = ({ laboratories }: World, laboratory: string, offset: string) => {
  const first = Number(offset) || 0
  return { photos: laboratories.photos.filter(photo => photo.laboratory === laboratory).slice(first, first + 10) }
}

answer(IDLABO_list_gallery, ({ laboratory, offset }, { world, asker }) =>
  looksAt(asker) ? photosFrom(world, laboratory, offset) : refused,
)

answer(IDLABO_list_worktime, ({ laboratory }, { world, asker }) =>
  looksAt(asker) ? { week: world.laboratories.weeks[laboratory] } : refused,
)

// ---- Their own ----

const keepsGallery = (asker: Asker) => isLaboratory(asker) && may(asker, 'spoplaboGalerie_ny')
const keepsWeek = (asker: Asker) => isLaboratory(asker) && may(asker, 'spoplaboHoraire_ny')
const idOf = ({ asker }: Context) => asker.account?.id ?? ''

answer(IDLABO_list_LABO_gallery_list, ({ offset }, context) =>
  keepsGallery(context.asker) ? photosFrom(context.world, idOf(context), offset) : refused,
)

answer(IDLABO_list_LABO_gallery_dell, ({ id }, context) => {
  if (!keepsGallery(context.asker)) return refused
  const { laboratories } = context.world
  laboratories.photos = laboratories.photos.filter(photo => photo.id !== id || photo.laboratory !== idOf(context))
  return {}
})

answer(IDLABO_list_LABO_gallery_add, ({ account, name, base }, context) => {
  const address = pictureAddress({ name, base })
  if (!keepsGallery(context.asker) || account !== idOf(context) || !address) return denied
  const { photos } = context.world.laboratories
  // The app sends it again when the reply was lost.
  if (photos.some(photo => photo.address === address)) return done
  const time = String(Math.floor(Date.now() / 1000))
  photos.unshift({ id: newId(context.world), laboratory: account, address, time })
  return done
})

answer(IDLABO_list_LABO_worktime_list, (_, context) => {
  if (!keepsWeek(context.asker)) return refused
  const { weeks } = context.world.laboratories
  const week = weeks[idOf(context)]
  if (week) return { week }
  weeks[idOf(context)] = Array.from({ length: 7 }, () => dayOff)
  return { week: 'making' as const }
})

const time = /^([01]\d|2[0-3]):[0-5]\d$/

answer(IDLABO_list_LABO_worktime_edit, ({ week }, context) => {
  const { weeks } = context.world.laboratories
  if (!weeks[idOf(context)]) return nothingThere
  const times = week.flatMap(({ morning, evening }) => [morning.from, morning.to, evening.from, evening.to])
  if (!keepsWeek(context.asker) || week.length !== 7 || !times.every(text => time.test(text))) return denied
  weeks[idOf(context)] = week
  return done
})
