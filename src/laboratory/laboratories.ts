// The screen on which practices see the laboratories of a city, or one laboratory with its catalogue.
import { nothing } from 'lit-html'
import './laboratory.css'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { cityAndDistrict } from '../core/lists/catalogue'
import { citySelect, selectedCity } from '../core/lists/citySelect'
import { addAllLaboratoriesToSelect, laboratorySelect, selectedLaboratory } from '../core/lists/laboratorySelect'
import { menuTab, sectionMenu } from '../core/menus'
import { reloadScreen } from '../core/navigation'
import { refreshOnResume } from '../core/request/refresh'
import { sendRequest } from '../core/request/sendRequest'
import { currentUserRights, hasAnyRight, hasNoneOfRights } from '../core/rights'
import { defineScreen, redrawScreen } from '../core/screen'
import { noPlan } from '../core/storage/keys'
import { persistent, session } from '../core/storage/stores'
import { emptyState, labelWithScreenReaderText, loadingMessage, notice, pageHeader } from '../core/ui'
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
import { catalogueWithPrices } from './catalogueWithPrices'
import { cityLaboratoryList, noLaboratories } from './cityLaboratories'
import { parcelBoxNavBar } from './parcelBoxNavBar'
import { findContactDetails, storeForOtherScreens } from './storedCopies'
import { canSeeLaboratoryDetails, laboratoryInfoCard } from './viewedLaboratory'

const rights = currentUserRights()
const canEnterSection = hasAnyRight(rights, laboratoryRights.enter)
const canSeeCatalogue = hasAnyRight(rights, laboratoryRights.seeCatalogue)
const canSeeParcelBoxPlan = hasAnyRight(rights, subscriptionRights.enter)

/** Contains the laboratories of the city, and sometimes also the catalogue of one laboratory. */
let response: LaboratoriesResponse | undefined
/** Those of the laboratory to which the catalogue belongs, if they are known. */
let contactDetails: Laboratory | undefined

const containsCatalogue = ({ code }: LaboratoriesResponse) => code === successCode

// ---- Which laboratory is displayed ----

/** If so, the screen begins with the catalogue of this laboratory, and otherwise with the list of the city's laboratories. */
const hasCityDefaultLaboratory = () =>
  // The value is empty if the servers have sent none.
  !['', 'n'].includes(persistent.hasHostLaboratory)

const idToRequest = () =>
  selectedLaboratory()?.id ?? (hasCityDefaultLaboratory() ? defaultLaboratoryId : allLaboratoriesId)

const displayedLaboratory = () => selectedLaboratory() ?? response?.defaultLaboratory

const getCloseLaboratoryAction = () => {
  const canReturnToList = selectedLaboratory() && !hasCityDefaultLaboratory()
  if (!canReturnToList) return undefined
  return () => {
    session.selectedCatalogue = ''
    reloadScreen()
  }
}

// ---- Loading ----

const loadCatalogueOrLaboratories = async (onFailure?: () => void): Promise<void> => {
  const requestedId = idToRequest()
  const newResponse = await sendRequest(
    fetchCatalogueOrLaboratoriesRequest,
    () => ({ laboratory: requestedId, city: selectedCity() }),
    // With `cityLaboratoriesCode`, the response contains no catalogue, but only lists the city's laboratories.
    { codes: [successCode, cityLaboratoriesCode], fallback: onFailure },
  )
  // The user has selected another laboratory meanwhile, so the screen is about to reload.
  if (requestedId !== idToRequest()) return
  // Other screens only show the navigation bar of the parcel box if the user may see the practice's plan.
  if (newResponse.hasPlan) session.practicePlan = canSeeParcelBoxPlan ? 'y' : noPlan
  response = newResponse
  if (containsCatalogue(response) && canSeeCatalogue) {
    const laboratory = displayedLaboratory()
    contactDetails = findContactDetails(response, laboratory?.id)
    storeForOtherScreens(response, laboratory?.id, contactDetails)
  }
  redrawScreen()
  // List all laboratories in the select last, so that the rest of the screen appears sooner.
  await addAllLaboratoriesToSelect()
}

// ---- The screen ----

const contactCard = (laboratory: Laboratory) =>
  laboratoryInfoCard(laboratory.id, { ...laboratory, address: cityAndDistrict(laboratory) })

const laboratoryWithCatalogue = (catalogue: LaboratoriesResponse) => {
  const { laboratories, classes } = catalogue
  if (laboratories.length === 0) return noLaboratories()
  return [
    laboratorySelect('idselectlabo', laboratories, displayedLaboratory()),
    contactDetails && canSeeLaboratoryDetails() ? contactCard(contactDetails) : nothing,
    classes.length === 0
      ? emptyState(Lang_txt[txt.noCategoryOrProduct])
      : catalogueWithPrices(catalogue, contactDetails),
  ]
}

const content = () => {
  if (!canEnterSection) return nothing
  if (!response) return loadingMessage()
  // For these users, the response is only needed for the navigation bar of the parcel box.
  if (!canSeeCatalogue) return nothing
  const hasCatalogue = containsCatalogue(response)
  const laboratory = hasCatalogue ? displayedLaboratory() : undefined
  const title = Lang_txt[txt.laboratories]
  return [
    pageHeader(laboratory ? labelWithScreenReaderText(title, laboratory.name) : title, {
      back: getCloseLaboratoryAction(),
    }),
    hasAnyRight(rights, laboratoryRights.seeAllCities) ? citySelect() : nothing,
    hasCatalogue ? laboratoryWithCatalogue(response) : cityLaboratoryList(response),
  ]
}

export default defineScreen({
  window: 'framed',
  slidesIn: false,
  menu: () => sectionMenu(menuTab.laboratories),
  load: async () => {
    // The user has left the laboratory whose gallery or working hours they were viewing.
    persistent.viewedLaboratoryId = ''
    if (!canEnterSection) return
    await loadCatalogueOrLaboratories()
    // Prices may have changed when the app resumes.
    refreshOnResume(loadCatalogueOrLaboratories)
  },
  getCloseAction: getCloseLaboratoryAction,
  view: () => {
    const hasPlan = response?.hasPlan === true && canSeeParcelBoxPlan
    const hasNothingToShow = hasNoneOfRights(rights, laboratoryRights.seeCatalogue, subscriptionRights.enter)
    return [
      parcelBoxNavBar({ hasPlan, parcelCount: response?.parcels }),
      hasNothingToShow ? notice(Lang_txt[txt.missingRights]) : nothing,
      content(),
    ]
  },
})

// Exported under the name that the platform's documentation uses.
export { loadCatalogueOrLaboratories as function_AutoLoding_ALL }
