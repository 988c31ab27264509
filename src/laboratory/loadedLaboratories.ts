// Loads what a practice sees of the laboratories: the catalogue of one laboratory, or the list of those in a city.
import { currentUserRights, hasAnyRight } from '../core/account/rights'
import { selectedCity } from '../core/lists/citySelect'
import { addAllLaboratoriesToSelect, selectedLaboratory } from '../core/lists/laboratorySelect'
import { sendRequest } from '../core/request/sendRequest'
import { redrawScreen } from '../core/screen'
import { noPlan } from '../core/storage/keys'
import { persistent, session } from '../core/storage/stores'
import {
  allLaboratoriesId,
  cityLaboratoriesCode,
  defaultLaboratoryId,
  fetchCatalogueOrLaboratoriesRequest,
  type LaboratoriesResponse,
  type Laboratory,
} from '../core/wire/laboratories'
import { successCode } from '../core/wire/responseCodes'
import { laboratoryRights, subscriptionRights } from '../core/wire/rights'
import { findContactDetails, storeForOtherScreens } from './storedCopies'

const rights = currentUserRights()
export const canSeeCatalogue = hasAnyRight(rights, laboratoryRights.seeCatalogue)
export const canSeeParcelBoxPlan = hasAnyRight(rights, subscriptionRights.enter)

/** Both kinds of responses list the laboratories of the city. */
type LoadedLaboratories =
  | { kind: 'cityList'; response: LaboratoriesResponse }
  | { kind: 'catalogue'; response: LaboratoriesResponse; contactDetails?: Laboratory }

export let loaded: LoadedLaboratories | undefined

/** In such a city, the screen begins with the catalogue of this laboratory. In other cities, it begins with a list. */
export const hasCityDefaultLaboratory = (): boolean =>
  // The value is empty if the servers have sent none.
  !['', 'n'].includes(persistent.hasHostLaboratory)

export const displayedLaboratory = (response = loaded?.response) => selectedLaboratory() ?? response?.defaultLaboratory

const idToRequest = () =>
  selectedLaboratory()?.id ?? (hasCityDefaultLaboratory() ? defaultLaboratoryId : allLaboratoriesId)

export const loadLaboratories = async (onFailure?: () => void): Promise<void> => {
  const requestedId = idToRequest()
  const response = await sendRequest(
    fetchCatalogueOrLaboratoriesRequest,
    () => ({ laboratory: requestedId, city: selectedCity() }),
    { codes: [successCode, cityLaboratoriesCode], fallback: onFailure },
  )
  // The user has selected another laboratory meanwhile, so the screen is about to reload.
  if (requestedId !== idToRequest()) return
  // Other screens only show the navigation bar of the parcel box if the user may see the practice's plan.
  if (response.hasPlan) session.practicePlan = canSeeParcelBoxPlan ? 'y' : noPlan
  if (response.code === cityLaboratoriesCode) {
    loaded = { kind: 'cityList', response }
  } else {
    const laboratoryId = displayedLaboratory(response)?.id
    const contactDetails = findContactDetails(response, laboratoryId)
    loaded = { kind: 'catalogue', response, contactDetails }
    if (canSeeCatalogue) storeForOtherScreens(response, laboratoryId, contactDetails)
  }
  redrawScreen()
  // List all laboratories in the select last, so that the rest of the screen appears sooner.
  await addAllLaboratoriesToSelect()
}

// Exported under the name that the platform's documentation uses.
export { loadLaboratories as function_AutoLoding_ALL }
