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

/** Returns the laboratories that were stored last. */
export const readStoredLaboratories = () => laboratoryListCodec.read(userStorage.offlineLaboratories)

/** Stores the laboratories of the city for the no-connection screen, and the displayed one if it's in another city. */
export const storeLaboratories = ({ laboratories, first }: Catalogue, displayedLaboratory?: Laboratory) => {
  const isInOtherCity = displayedLaboratory !== undefined && !laboratories.includes(displayedLaboratory)
  userStorage.offlineLaboratories = laboratoryListCodec.write(
    isInOtherCity ? [...laboratories, displayedLaboratory] : laboratories,
  )
  userStorage.offlineCityLaboratory = optional(cityLaboratoryCodec).write(first)
}

/** Returns the product with the price that the dentist sees, because the no-connection screen doesn't know the terms. */
const withDisplayedPrice = (product: CatalogueProduct, catalogue: Catalogue): CatalogueProduct => {
  const price = displayedPrice(product, catalogue, { canSeePrices })
  const isHidden = typeof price === 'string'
  if (isHidden) return { ...product, price: '', discount: '' }
  return price.withoutDiscount ? product : { ...product, price: price.current, discount: '0' }
}

/** Stores the catalogue of a laboratory for the no-connection screen. */
export const storeCatalogue = (laboratoryId: string, catalogue: Catalogue) => {
  // The last opened catalogue is at the end. If the phone's store is full, the first one is deleted.
  const otherIds = persistent.openedCatalogues.split(',').filter(id => id !== laboratoryId)
  persistent.openedCatalogues = [...otherIds, laboratoryId].join()
  const products = catalogue.products.map(product => withDisplayedPrice(product, catalogue))
  userStorage[offlineClassesKey(laboratoryId)] = catalogueClassesCodec.write(catalogue.classes)
  userStorage[offlineProductsKey(laboratoryId)] = catalogueProductsCodec.write(products)
}

/** Stores a laboratory's contact details, and whether the practice can follow the production of its orders there. */
export const storeContactDetails = (laboratory: Laboratory, { first, client }: Catalogue) => {
  const { GuideSuivreetapesproduction } = laboratoryConfigCodec.read(persistent.laboratoryConfig)
  const isOffered = first?.plan === 'y' && GuideSuivreetapesproduction === 'y'
  // Either of these rights is enough.
  const isAllowed = canSeePrices || hasAnyRight(rights, laboratoryRights.seeAllCities)
  session[contactDetailsKey(laboratory.id)] = contactDetailsCodec.write({
    ...laboratory,
    address: cityAndDistrict(laboratory),
    plan: isOffered && client && isAllowed ? 'y' : 'n',
  })
}
