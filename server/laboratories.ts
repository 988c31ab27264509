// What laboratories show of themselves, their photos and their week, and how practices see them.
import {
  allLaboratoriesId,
  cityLaboratoriesCode,
  type DayHours,
  dayOff,
  defaultLaboratoryId,
  IDLABO_list_ClassProduits,
  IDLABO_list_gallery,
  IDLABO_list_LABO_gallery_add,
  IDLABO_list_LABO_gallery_dell,
  IDLABO_list_LABO_gallery_list,
  IDLABO_list_LABO_worktime_edit,
  IDLABO_list_LABO_worktime_list,
  IDLABO_list_worktime,
  type Photo,
} from '../src/core/wire/laboratories'
import { isLaboratory } from '../src/core/wire/professions'
import { laboratoryRights } from '../src/core/wire/rights'
import { goodsImageUrl } from './goods'
import { priceModeOf } from './laboratoryMenus'
import { type Account, fullName, newId } from './people'
import { type Context, denied, done, handle, nothingThere } from './platform'
import { isLaboratoryWith, isPracticeWith, may } from './rights'
import { cityOf } from './startup'
import { pictureUrl } from './uploads'
import type { World } from './world'

interface OwnPhoto extends Photo {
  laboratory: string
  deleted?: true
}

const pictured = ['teeth-teal', 'wax-pink', 'tray-blue', 'teeth-violet', 'discs-orange', 'burs-olive'] as const

const open = (from: string, to: string) => ({ from, to })
const working: DayHours = { morning: open('08:30', '12:30'), evening: open('14:00', '18:30') }
const saturday: DayHours = { ...dayOff, morning: open('09:00', '13:00') }

export const sampleLaboratoryDetails = () => ({
  photos: ['4', '201', '206'].flatMap((laboratory, index) =>
    Array.from(
      { length: [23, 14, 3][index] ?? 0 },
      (_, at): OwnPhoto => ({
        id: `${laboratory}${String(at).padStart(2, '0')}`,
        laboratory,
        address: goodsImageUrl(pictured[(at + index) % pictured.length] ?? pictured[0], ((at % 3) + 1) as 1 | 2 | 3),
        time: String(1_766_000_000 - at * 3600),
      }),
    ),
  ),
  /** By the laboratory's id, Sunday first. */
  weeks: {
    '4': [dayOff, working, working, working, working, working, saturday],
    '201': [dayOff, working, working, working, working, working, dayOff],
  } as Record<string, DayHours[]>,
})

// ---- As practices see them ----

const laboratoriesOf = ({ accounts }: World, city: string) =>
  accounts.filter(account => isLaboratory(account.kind) && account.state === '1' && account.city === city)

const shownOf = ({ menus }: World, id: string, client: string) => {
  const classes = menus.classes.filter(item => item.laboratory === id && item.client === client && item.shown)
  const products = menus.products.filter(item => item.shown && classes.some(({ id }) => id === item.class))
  return { classes, products }
}

const cardOf = (
  world: World,
  { id, name, icon, city, district, position, phones: [phone = '', whatsapp = ''] }: Account,
) => {
  const { user } = world.links.find(({ account, role }) => account === id && role === 'admin') ?? {}
  return {
    id,
    name,
    picture: icon,
    city: cityOf(world, city)?.label ?? '',
    district,
    position,
    manager: fullName(world.users.find(person => person.id === user)),
    phone,
    whatsapp,
    star: world.menus.plans[id] !== undefined,
  }
}

const mayEnter = isPracticeWith(laboratoryRights.enter)

handle(IDLABO_list_ClassProduits, mayEnter, ({ laboratory, city: asked }, { world, asker }) => {
  const { account, user } = asker
  const plans = world.menus.plans
  const planned = { subscribed: plans[account.id] !== undefined, parcels: plans[account.id]?.parcels ?? '0' }
  if (!may(asker, laboratoryRights.seeCatalogue)) return planned
  const everywhere = may(asker, laboratoryRights.seeAllCities)
  const city = everywhere ? asked : user.city
  const selling = ({ id }: Account) => shownOf(world, id, account.kind).products.length > 0
  const all = laboratoriesOf(world, city)
  const listed = all.filter(selling)
  const [first] = listed
  const cards = (of: Account[]) => {
    const known = of.map(one => cardOf(world, one))
    if (may(asker, laboratoryRights.seeDetails)) return known
    return known.map(card => ({ ...card, phone: '', whatsapp: '', position: '' }))
  }
  const common = {
    ...planned,
    laboratories: cards(listed),
    bare: cards(all.filter(one => !selling(one))),
    first: first && { id: first.id, name: first.name, plan: plans[first.id] ? 'y' : 'n', code: '', server: '' },
  }
  if (laboratory === allLaboratoriesId) return { code: cityLaboratoriesCode, ...common }
  const id = laboratory === defaultLaboratoryId ? (first?.id ?? '') : laboratory
  const valueIn = (terms: { laboratory: string; account: string; value: string }[]) =>
    terms.find(term => term.laboratory === id && term.account === account.id)?.value ?? ''
  const isNear = everywhere || all.some(one => one.id === id)
  const { classes, products } = shownOf(world, isNear ? id : '', account.kind)
  const seesPrices = may(asker, laboratoryRights.seePrices)
  return {
    ...common,
    classes: classes.map(({ id, name }) => ({ id, name, photo: 'vide' })),
    products: products.map(product => ({ ...product, photo: 'vide', ...(!seesPrices && { price: '', discount: '' }) })),
    client: plans[id] !== undefined && plans[account.id] !== undefined,
    mode: priceModeOf(world, id, account.kind),
    privilege: valueIn(world.menus.privileges),
    offer: valueIn(world.menus.specialOffers),
  }
})

const looksAt = isPracticeWith(laboratoryRights.seeDetails)

const photosFrom = (
  { laboratories }: World,
  laboratory: string,
  { offset, anchor }: { offset: string; anchor: string },
) => {
  const first = Number(offset) || 0
  // Whoever goes on in a list also counts what was deleted since it began.
  if (!first) laboratories.photos = laboratories.photos.filter(({ deleted }) => !deleted)
  const isKnown = ({ time }: Photo) => !first || Number(time) <= Number(anchor)
  const known = laboratories.photos.filter(photo => photo.laboratory === laboratory && isKnown(photo))
  return { photos: known.slice(first, first + 10).filter(({ deleted }) => !deleted) }
}

handle(IDLABO_list_gallery, looksAt, ({ laboratory, ...paging }, { world }) => photosFrom(world, laboratory, paging))

handle(IDLABO_list_worktime, looksAt, ({ laboratory }, { world: { laboratories } }) => ({
  week: Object.hasOwn(laboratories.weeks, laboratory) ? laboratories.weeks[laboratory] : undefined,
}))

// ---- Their own ----

const keepsGallery = isLaboratoryWith(laboratoryRights.editGallery)
const keepsWeek = isLaboratoryWith(laboratoryRights.editWorkingHours)
const idOf = ({ asker }: Context) => asker.account.id

handle(IDLABO_list_LABO_gallery_list, keepsGallery, (paging, context) =>
  photosFrom(context.world, idOf(context), paging),
)

handle(IDLABO_list_LABO_gallery_dell, keepsGallery, ({ id }, context) => {
  const { photos } = context.world.laboratories
  const photo = photos.find(photo => photo.id === id && photo.laboratory === idOf(context))
  if (photo) photo.deleted = true
  return {}
})

handle(IDLABO_list_LABO_gallery_add, keepsGallery, ({ account, name, base }, context) => {
  const address = pictureUrl({ name, base })
  if (account !== idOf(context) || !address) return denied
  const { photos } = context.world.laboratories
  // The app sends it again when the reply was lost.
  if (photos.some(photo => photo.address === address)) return done
  const time = String(Math.floor(Date.now() / 1000))
  photos.unshift({ id: newId(context.world), laboratory: account, address, time })
  return done
})

handle(IDLABO_list_LABO_worktime_list, keepsWeek, (_, context) => {
  const { weeks } = context.world.laboratories
  const week = weeks[idOf(context)]
  if (week) return { week }
  weeks[idOf(context)] = Array.from({ length: 7 }, () => dayOff)
  return { week: 'making' as const }
})

const time = /^([01]\d|2[0-3]):[0-5]\d$/

handle(IDLABO_list_LABO_worktime_edit, keepsWeek, ({ week }, context) => {
  const { weeks } = context.world.laboratories
  if (!weeks[idOf(context)]) return nothingThere
  const times = week.flatMap(({ morning, evening }) => [morning.from, morning.to, evening.from, evening.to])
  if (week.length !== 7 || !times.every(text => time.test(text))) return denied
  weeks[idOf(context)] = week
  return done
})
