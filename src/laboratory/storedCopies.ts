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

/** Returns the laboratories that `storeLaboratories` has stored last. */
export const readStoredLaboratories = () => laboratoryListCodec.read(userStorage.offlineLaboratories)

/**
 * Stores the laboratories of the city for the no-connection screen. The displayed laboratory is added to them if it is in
 * another city.
 */
export const storeLaboratories = (catalogue: Catalogue, displayedLaboratory?: Laboratory) => {
  const { laboratories, first: defaultLaboratory } = catalogue
  const isInOtherCity = displayedLaboratory !== undefined && !laboratories.includes(displayedLaboratory)
  userStorage.offlineLaboratories = laboratoryListCodec.write(
    isInOtherCity ? [...laboratories, displayedLaboratory] : laboratories,
  )
  userStorage.offlineCityLaboratory = optional(cityLaboratoryCodec).write(defaultLaboratory)
}

/**
 * Returns the product with the price that this dentist sees. The no-connection screen can't calculate it, because the
 * dentist's special offers and privileges aren't stored.
 */
const withDisplayedPrice = (product: CatalogueProduct, catalogue: Catalogue): CatalogueProduct => {
  const price = displayedPrice(product, catalogue, { canSeePrices })
  const isHidden = typeof price === 'string'
  if (isHidden) return { ...product, price: '', discount: '' }
  return price.withoutDiscount ? product : { ...product, price: price.current, discount: '0' }
}

/** Stores the catalogue of a laboratory for the no-connection screen. */
export const storeCatalogue = (laboratoryId: string, catalogue: Catalogue) => {
  // The list begins with the catalogue that was opened longest ago. If the phone's store is full, that one is deleted.
  const otherIds = persistent.openedCatalogues.split(',').filter(id => id !== laboratoryId)
  persistent.openedCatalogues = [...otherIds, laboratoryId].join()
  const products = catalogue.products.map(product => withDisplayedPrice(product, catalogue))
  userStorage[offlineClassesKey(laboratoryId)] = catalogueClassesCodec.write(catalogue.classes)
  userStorage[offlineProductsKey(laboratoryId)] = catalogueProductsCodec.write(products)
}

/** Stores a laboratory's contact details, and whether the practice can follow the production of its orders there. */
export const storeContactDetails = (laboratory: Laboratory, catalogue: Catalogue) => {
  const { first: defaultLaboratory, client: isClient } = catalogue
  const { GuideSuivreetapesproduction: hasProductionSteps } = laboratoryConfigCodec.read(persistent.laboratoryConfig)
  const isOffered = defaultLaboratory?.plan === 'y' && hasProductionSteps === 'y'
  // One of these two rights is enough.
  const isAllowed = canSeePrices || hasAnyRight(rights, laboratoryRights.seeAllCities)
  session[contactDetailsKey(laboratory.id)] = contactDetailsCodec.write({
    ...laboratory,
    address: cityAndDistrict(laboratory),
    plan: isOffered && isClient && isAllowed ? 'y' : 'n',
  })
}
