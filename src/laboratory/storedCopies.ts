// Stores what other screens show of a laboratory: the no-connection screen shows its catalogue, and the screens with its
// gallery and its working hours show its contact details.
import { cityAndDistrict } from '../core/lists/catalogue'
import { hasAnyRight, permissions } from '../core/rights'
import { contactDetailsKey, offlineClassesKey, offlineProductsKey } from '../core/storage/keys'
import { persistent, session } from '../core/storage/stores'
import { userStorage } from '../core/storage/userStorage'
import { optional } from '../core/wire/codec'
import { laboratoryConfigCodec } from '../core/wire/configuration'
import {
  type Catalogue,
  type CatalogueProduct,
  catalogueClassesCodec,
  catalogueProductsCodec,
  cityLaboratoryCodec,
  contactDetailsCodec,
  type Laboratory,
  laboratoryListCodec,
} from '../core/wire/laboratories'
import { laboratoryRights } from '../core/wire/rights'
import { displayedPrice } from './displayedPrice'

const rights = permissions()
const canSeePrices = hasAnyRight(rights, laboratoryRights.seePrices)

export const readStoredLaboratories = () => laboratoryListCodec.read(userStorage.offlineLaboratories)

/** Stores the laboratories of the city. The displayed laboratory is added if it's in another city. */
export const storeLaboratories = ({ laboratories, first }: Catalogue, displayedLaboratory?: Laboratory) => {
  const isMissing = displayedLaboratory !== undefined && !laboratories.includes(displayedLaboratory)
  userStorage.offlineLaboratories = laboratoryListCodec.write(
    isMissing ? [...laboratories, displayedLaboratory] : laboratories,
  )
  userStorage.offlineCityLaboratory = optional(cityLaboratoryCodec).write(first)
}

/** Returns a product with the price that the dentist sees, or without a price if the dentist sees none. */
const withDisplayedPrice = (product: CatalogueProduct, catalogue: Catalogue): CatalogueProduct => {
  const price = displayedPrice(product, catalogue, { canSeePrices })
  if (typeof price === 'string') return { ...product, price: '', discount: '' }
  return price.withoutDiscount ? product : { ...product, price: price.current, discount: '0' }
}

export const storeCatalogue = (laboratoryId: string, catalogue: Catalogue) => {
  const otherIds = persistent.openedCatalogues.split(',').filter(id => id !== laboratoryId)
  persistent.openedCatalogues = [...otherIds, laboratoryId].join()
  const products = catalogue.products.map(product => withDisplayedPrice(product, catalogue))
  userStorage[offlineClassesKey(laboratoryId)] = catalogueClassesCodec.write(catalogue.classes)
  userStorage[offlineProductsKey(laboratoryId)] = catalogueProductsCodec.write(products)
}

/** Stores a laboratory's contact details, and whether the practice has subscribed to its services. */
export const storeContactDetails = (laboratory: Laboratory, { first, client }: Catalogue) => {
  const { GuideSuivreetapesproduction } = laboratoryConfigCodec.read(persistent.laboratoryConfig)
  const isOffered = first?.plan === 'y' && GuideSuivreetapesproduction === 'y'
  const isAllowed = canSeePrices || hasAnyRight(rights, laboratoryRights.seeAllCities)
  session[contactDetailsKey(laboratory.id)] = contactDetailsCodec.write({
    ...laboratory,
    address: cityAndDistrict(laboratory),
    plan: isOffered && client && isAllowed ? 'y' : 'n',
  })
}
