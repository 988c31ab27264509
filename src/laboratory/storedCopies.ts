// Stores the laboratories that a practice has loaded: for the no-connection screen, with the prices that the dentist sees, and
// for the screens with a laboratory's gallery and its working hours.
import { hasAnyRight } from '../core/account/rights'
import { cityAndDistrict } from '../core/lists/catalogue'
import { contactDetailsKey, offlineProductClassesKey, offlineProductsKey } from '../core/storage/keys'
import { persistent, session } from '../core/storage/stores'
import { userStorage } from '../core/storage/userStorage'
import { optional, yesNo } from '../core/wire/codec'
import { laboratoryConfigCodec } from '../core/wire/configuration'
import {
  type CatalogueProduct,
  catalogueClassesCodec,
  catalogueProductsCodec,
  contactDetailsCodec,
  defaultLaboratoryCodec,
  type LaboratoriesResponse,
  type Laboratory,
  laboratoryListCodec,
} from '../core/wire/laboratories'
import { laboratoryRights } from '../core/wire/rights'
import { displayedPrice } from './displayedPrice'

const canSeePrices = hasAnyRight(laboratoryRights.seePrices)

/** Undefined if the contact details aren't known. */
export const findContactDetails = ({ laboratories }: LaboratoriesResponse, laboratoryId?: string) => {
  const isWanted = ({ id }: Laboratory) => id === laboratoryId
  // The response only contains laboratories of the selected city. Those of other cities may be stored on the phone.
  return laboratories.find(isWanted) ?? laboratoryListCodec.read(userStorage.offlineLaboratories).find(isWanted)
}

const storeLaboratories = ({ laboratories, defaultLaboratory }: LaboratoriesResponse, contactDetails?: Laboratory) => {
  // The displayed laboratory may be in another city. Add it, because its contact details are looked up in this list.
  const isMissing = contactDetails && !laboratories.some(({ id }) => id === contactDetails.id)
  const laboratoriesToStore = isMissing ? [...laboratories, contactDetails] : laboratories
  userStorage.offlineLaboratories = laboratoryListCodec.write(laboratoriesToStore)
  // The no-connection screen shows the city's default laboratory if the user hasn't selected one.
  userStorage.offlineDefaultLaboratory = optional(defaultLaboratoryCodec).write(defaultLaboratory)
}

/** The no-connection screen subtracts the stored discount from the stored price. */
const offlinePriceAndDiscount = (product: CatalogueProduct, catalogue: LaboratoriesResponse) => {
  const displayed = displayedPrice(product, catalogue, { canSeePrices })
  // The dentist doesn't see the price.
  if (typeof displayed === 'string') return { price: '', discount: '' }
  // Store the original price, which is displayed as well, and the discount.
  if (displayed.beforeProductDiscount) return { price: product.price, discount: product.discount }
  // There is no discount, or it is a special offer, which is already subtracted.
  return { price: displayed.current, discount: '0' }
}

/**
 * Moves a laboratory to the end of the stored list of opened catalogues. When the phone's storage is full, the
 * catalogue that was opened longest ago is deleted first.
 */
const markAsLastOpened = (laboratoryId: string) => {
  const otherIds = persistent.openedCatalogues.split(',').filter(id => id !== laboratoryId)
  persistent.openedCatalogues = [...otherIds, laboratoryId].join()
}

const storeCatalogue = (laboratoryId: string, catalogue: LaboratoriesResponse) => {
  markAsLastOpened(laboratoryId)
  const products = catalogue.products.map(product => ({
    ...product,
    ...offlinePriceAndDiscount(product, catalogue),
  }))
  userStorage[offlineProductClassesKey(laboratoryId)] = catalogueClassesCodec.write(catalogue.classes)
  userStorage[offlineProductsKey(laboratoryId)] = catalogueProductsCodec.write(products)
}

const canFollowProduction = ({ defaultLaboratory, isClient }: LaboratoriesResponse) => {
  const { productionTracking: isOffered } = laboratoryConfigCodec.read(persistent.laboratoryConfig)
  // Only the plan of the city's default laboratory counts, even for orders at another laboratory.
  const hasPlan = defaultLaboratory?.hasPlan === true
  const hasRequiredRight = hasAnyRight(laboratoryRights.seePrices, laboratoryRights.seeAllCities)
  return isOffered && hasPlan && isClient && hasRequiredRight
}

const storeContactDetails = (laboratory: Laboratory, catalogue: LaboratoriesResponse) => {
  session[contactDetailsKey(laboratory.id)] = contactDetailsCodec.write({
    ...laboratory,
    address: cityAndDistrict(laboratory),
    plan: yesNo.write(canFollowProduction(catalogue)),
  })
}

/** `contactDetails` are those of the laboratory to which the catalogue belongs, if they are known. */
export const storeForOtherScreens = (
  catalogue: LaboratoriesResponse,
  laboratoryId?: string,
  contactDetails?: Laboratory,
): void => {
  storeLaboratories(catalogue, contactDetails)
  if (catalogue.laboratories.length === 0 || laboratoryId === undefined) return
  storeCatalogue(laboratoryId, catalogue)
  if (contactDetails) storeContactDetails(contactDetails, catalogue)
}
