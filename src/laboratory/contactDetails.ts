// Stores a laboratory's contact details for the screens with its gallery and its working hours.
import { currentUserRights, hasAnyRight } from '../core/account/rights'
import { cityAndDistrict } from '../core/lists/catalogue'
import { contactDetailsKey } from '../core/storage/keys'
import { persistent, session } from '../core/storage/stores'
import { laboratoryConfigCodec } from '../core/wire/configuration'
import { contactDetailsCodec, type LaboratoriesResponse, type Laboratory } from '../core/wire/laboratories'
import { laboratoryRights } from '../core/wire/rights'

const hasRequiredRight = hasAnyRight(currentUserRights(), laboratoryRights.seePrices, laboratoryRights.seeAllCities)

/** This version of the app doesn't read `plan`, but the stored format contains it. */
const canFollowProduction = ({ defaultLaboratory, isClient }: LaboratoriesResponse) => {
  const { productionTracking: isOffered } = laboratoryConfigCodec.read(persistent.laboratoryConfig)
  // Only the plan of the city's default laboratory counts, even for orders at another laboratory.
  const hasPlan = defaultLaboratory?.plan === 'y'
  return isOffered === 'y' && hasPlan && isClient && hasRequiredRight
}

export const storeContactDetails = (laboratory: Laboratory, catalogue: LaboratoriesResponse): void => {
  session[contactDetailsKey(laboratory.id)] = contactDetailsCodec.write({
    ...laboratory,
    address: cityAndDistrict(laboratory),
    plan: canFollowProduction(catalogue) ? 'y' : 'n',
  })
}
