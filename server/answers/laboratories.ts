// Laboratories: their photos and working hours, and the catalogues and contact details that practices see.
import type { Paging } from '../../src/core/wire/codec'
import {
  addLaboratoryPhotoRequest,
  allLaboratoriesId,
  changeLaboratoryHoursRequest,
  cityLaboratoriesCode,
  dayOff,
  defaultLaboratoryId,
  deleteLaboratoryPhotoRequest,
  fetchCatalogueOrLaboratoriesRequest,
  fetchLaboratoryHoursRequest,
  fetchOwnLaboratoryHoursRequest,
  listLaboratoryPhotosRequest,
  listOwnLaboratoryPhotosRequest,
  type Photo,
} from '../../src/core/wire/laboratories'
import { isLaboratory } from '../../src/core/wire/professions'
import { laboratoryRights } from '../../src/core/wire/rights'
import { cityName } from '../countries'
import {
  type Context,
  doneResponse,
  newId,
  nothingToDoResponse,
  refusedResponse,
  registerHandler,
  selectPage,
} from '../handlers'
import { type Account, findAdmin, fullName, isActive } from '../people'
import { hasAnyRight, isLaboratoryWith, isPracticeWith } from '../requesters'
import { uploadedPictureUrl } from '../web/uploads'
import type { World } from '../world'
import { cataloguePriceVisibility, type DentistTerm } from './catalogues'

export interface StoredPhoto extends Photo {
  laboratory: string
  deleted?: true
}

// ---- Laboratories and their catalogues, for practices ----

const laboratoriesInCity = ({ accounts }: World, city: string) =>
  accounts.filter(account => isLaboratory(account.kind) && isActive(account) && account.city === city)

const visibleCatalogue = ({ catalogues }: World, laboratoryId: string, practiceKind: string) => {
  const classes = catalogues.classes.filter(
    item => item.laboratory === laboratoryId && item.practiceKind === practiceKind && item.shown,
  )
  const products = catalogues.products.filter(
    product => product.shown && classes.some(({ id }) => id === product.class),
  )
  return { classes, products }
}

const laboratorySummary = (account: Account, { world, requester }: Context) => {
  const canSeeDetails = hasAnyRight(requester, laboratoryRights.seeDetails)
  const [phone = '', whatsapp = ''] = account.phones
  return {
    id: account.id,
    name: account.name,
    picture: account.icon,
    city: cityName(world, account.city),
    district: account.district,
    manager: fullName(findAdmin(world, account.id)),
    // The app marks laboratories with a star if they manage their orders with a parcel-box plan.
    star: world.catalogues.plans[account.id] !== undefined,
    phone: canSeeDetails ? phone : '',
    whatsapp: canSeeDetails ? whatsapp : '',
    position: canSeeDetails ? account.position : '',
  }
}

/** The value that the app gets in place of a photo's address. */
const noPhoto = 'vide'

const catalogueForPractice = ({ world, requester }: Context, laboratoryId: string) => {
  const { classes, products } = visibleCatalogue(world, laboratoryId, requester.account.kind)
  const canSeePrices = hasAnyRight(requester, laboratoryRights.seePrices)
  return {
    classes: classes.map(({ id, name }) => ({ id, name, photo: noPhoto })),
    products: products.map(product => ({
      ...product,
      photo: noPhoto,
      price: canSeePrices ? product.price : '',
      discount: canSeePrices ? product.discount : '',
    })),
  }
}

const termsForPractice = ({ world, requester: { account } }: Context, laboratoryId: string) => {
  const { plans, privileges, specialOffers } = world.catalogues
  const valueForPractice = (terms: DentistTerm[]) =>
    terms.find(term => term.laboratory === laboratoryId && term.account === account.id)?.value ?? ''
  return {
    // Parcel-box plans on both sides make the practice a client.
    isClient: plans[laboratoryId] !== undefined && plans[account.id] !== undefined,
    // Whether practices of this kind see the prices.
    priceVisibility: cataloguePriceVisibility(world, laboratoryId, account.kind),
    // The laboratory's exception from `priceVisibility` for this practice, or '' if there is none.
    privilege: valueForPractice(privileges),
    // The practice's own discount in percent, or '' if it has none.
    offer: valueForPractice(specialOffers),
  }
}

/** The city's laboratories, with and without products for this practice. The first one with products is the default. */
const cityLaboratories = (context: Context, accounts: Account[]) => {
  const { world, requester } = context
  const hasProducts = ({ id }: Account) => visibleCatalogue(world, id, requester.account.kind).products.length > 0
  const withProducts = accounts.filter(hasProducts)
  const withoutProducts = accounts.filter(account => !hasProducts(account))
  const [defaultLaboratory] = withProducts
  return {
    laboratories: withProducts.map(account => laboratorySummary(account, context)),
    laboratoriesWithoutProducts: withoutProducts.map(account => laboratorySummary(account, context)),
    defaultLaboratory: defaultLaboratory && {
      id: defaultLaboratory.id,
      name: defaultLaboratory.name,
      hasPlan: world.catalogues.plans[defaultLaboratory.id] !== undefined,
      code: '',
      server: '',
    },
  }
}

const canSeeLaboratories = isPracticeWith(laboratoryRights.enter)

// Returns the laboratories of a city and, if requested, the catalogue of one laboratory.
registerHandler(fetchCatalogueOrLaboratoriesRequest, canSeeLaboratories, ({ laboratory, city }, context) => {
  const { world, requester } = context
  const ownPlan = world.catalogues.plans[requester.account.id]
  const subscription = { hasPlan: ownPlan !== undefined, parcels: ownPlan?.parcels ?? '0' }
  if (!hasAnyRight(requester, laboratoryRights.seeCatalogue)) return subscription

  const canSeeAllCities = hasAnyRight(requester, laboratoryRights.seeAllCities)
  const accounts = laboratoriesInCity(world, canSeeAllCities ? city : requester.user.city)
  const laboratories = cityLaboratories(context, accounts)
  if (laboratory === allLaboratoriesId) return { code: cityLaboratoriesCode, ...subscription, ...laboratories }

  const laboratoryId = laboratory === defaultLaboratoryId ? (laboratories.defaultLaboratory?.id ?? '') : laboratory
  const canSeeLaboratory = canSeeAllCities || accounts.some(({ id }) => id === laboratoryId)
  const catalogue = canSeeLaboratory ? catalogueForPractice(context, laboratoryId) : { classes: [], products: [] }
  return { ...subscription, ...laboratories, ...catalogue, ...termsForPractice(context, laboratoryId) }
})

// ---- Photos and working hours, for practices ----

const canSeeDetails = isPracticeWith(laboratoryRights.seeDetails)

const photosPerPage = 10

const removeDeletedPhotos = ({ laboratories }: World, laboratoryId: string) => {
  laboratories.photos = laboratories.photos.filter(({ laboratory, deleted }) => laboratory !== laboratoryId || !deleted)
}

const photoPage = (world: World, laboratoryId: string, paging: Paging) => {
  // Deleted photos keep their places until the first page is requested again. Otherwise, the next page would skip some photos.
  const isFirstPage = paging.anchor === '0'
  if (isFirstPage) removeDeletedPhotos(world, laboratoryId)
  const photos = world.laboratories.photos.filter(({ laboratory }) => laboratory === laboratoryId)
  const page = selectPage(photos, ({ time }) => time, paging, photosPerPage)
  return { rows: page.filter(({ deleted }) => !deleted) }
}

registerHandler(listLaboratoryPhotosRequest, canSeeDetails, ({ laboratory, ...paging }, { world }) =>
  photoPage(world, laboratory, paging),
)

registerHandler(fetchLaboratoryHoursRequest, canSeeDetails, ({ laboratory }, { world }) => {
  const { weeks } = world.laboratories
  return { week: Object.hasOwn(weeks, laboratory) ? weeks[laboratory] : undefined }
})

// ---- The laboratory's own photos ----

const canEditGallery = isLaboratoryWith(laboratoryRights.editGallery)

registerHandler(listOwnLaboratoryPhotosRequest, canEditGallery, (paging, { world, requester }) =>
  photoPage(world, requester.account.id, paging),
)

registerHandler(deleteLaboratoryPhotoRequest, canEditGallery, ({ id }, { world, requester }) => {
  const photo = world.laboratories.photos.find(photo => photo.id === id && photo.laboratory === requester.account.id)
  if (photo) photo.deleted = true
  return {}
})

registerHandler(addLaboratoryPhotoRequest, canEditGallery, ({ account, name, base }, { world, requester }) => {
  const address = uploadedPictureUrl({ name, base })
  if (account !== requester.account.id || !address) return refusedResponse
  const time = String(Math.floor(Date.now() / 1000))
  world.laboratories.photos.unshift({ id: newId(world), laboratory: account, address, time })
  return doneResponse
})

// ---- The laboratory's own working hours ----

const canEditWorkingHours = isLaboratoryWith(laboratoryRights.editWorkingHours)

registerHandler(fetchOwnLaboratoryHoursRequest, canEditWorkingHours, (_, { world, requester }) => {
  const { weeks } = world.laboratories
  const week = weeks[requester.account.id]
  if (week) return { week }
  // Create the working hours at the first request. "making" tells the app to send the request again.
  weeks[requester.account.id] = Array.from({ length: 7 }, () => dayOff)
  return { week: 'making' as const }
})

const timePattern = /^([01]\d|2[0-3]):[0-5]\d$/

registerHandler(changeLaboratoryHoursRequest, canEditWorkingHours, ({ week }, { world, requester }) => {
  const { weeks } = world.laboratories
  if (!weeks[requester.account.id]) return nothingToDoResponse
  const times = week.flatMap(({ morning, evening }) => [morning.from, morning.to, evening.from, evening.to])
  if (week.length !== 7 || !times.every(time => timePattern.test(time))) return refusedResponse
  weeks[requester.account.id] = week
  return doneResponse
})
