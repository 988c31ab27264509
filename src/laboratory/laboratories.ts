// The screen on which practices see the laboratories of a city, or one laboratory with its catalogue.
import { nothing } from 'lit-html'
import './laboratory.css'
import { currentUserRights, hasAnyRight, hasNoneOfRights } from '../core/account/rights'
import { menuTab, sectionMenu } from '../core/account/sectionMenu'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { cityAndDistrict } from '../core/lists/catalogue'
import { citySelect } from '../core/lists/citySelect'
import { laboratorySelect, selectedLaboratory } from '../core/lists/laboratorySelect'
import { reloadScreen } from '../core/navigation'
import { refreshOnResume } from '../core/request/refresh'
import { defineScreen } from '../core/screen'
import { persistent, session } from '../core/storage/stores'
import { emptyState, labelWithScreenReaderText, loadingMessage, notice, pageHeader } from '../core/ui'
import type { LaboratoriesResponse, Laboratory } from '../core/wire/laboratories'
import { laboratoryRights, subscriptionRights } from '../core/wire/rights'
import { catalogueWithPrices } from './catalogueWithPrices'
import { cityLaboratoryList, noLaboratories } from './cityLaboratories'
import { laboratoryInfoCard } from './laboratoryInfoCard'
import {
  canSeeCatalogue,
  canSeeParcelBoxPlan,
  displayedLaboratory,
  hasCityDefaultLaboratory,
  loaded,
  loadLaboratories,
} from './loadedLaboratories'
import { parcelBoxNavBar } from './parcelBoxNavBar'
import { canSeeLaboratoryDetails } from './viewedLaboratory'

const rights = currentUserRights()
const canEnterSection = hasAnyRight(rights, laboratoryRights.enter)

const returnToCityList = () => {
  session.selectedCatalogue = ''
  reloadScreen()
}

const getCloseLaboratoryAction = () =>
  selectedLaboratory() && !hasCityDefaultLaboratory() ? returnToCityList : undefined

const laboratoryWithCatalogue = (catalogue: LaboratoriesResponse, contactDetails?: Laboratory) => {
  const { laboratories, classes } = catalogue
  if (laboratories.length === 0) return noLaboratories()
  return [
    laboratorySelect('idselectlabo', laboratories, displayedLaboratory()),
    contactDetails && canSeeLaboratoryDetails()
      ? laboratoryInfoCard(contactDetails.id, { ...contactDetails, address: cityAndDistrict(contactDetails) })
      : nothing,
    classes.length === 0
      ? emptyState(Lang_txt[txt.noCategoryOrProduct])
      : catalogueWithPrices(catalogue, contactDetails),
  ]
}

const content = () => {
  if (!canEnterSection) return nothing
  if (!loaded) return loadingMessage()
  // For these users, the response is only needed for the navigation bar of the parcel box.
  if (!canSeeCatalogue) return nothing
  const laboratory = loaded.kind === 'catalogue' ? displayedLaboratory() : undefined
  const title = Lang_txt[txt.laboratories]
  return [
    pageHeader(laboratory ? labelWithScreenReaderText(title, laboratory.name) : title, {
      back: getCloseLaboratoryAction(),
    }),
    hasAnyRight(rights, laboratoryRights.seeAllCities) ? citySelect() : nothing,
    loaded.kind === 'catalogue'
      ? laboratoryWithCatalogue(loaded.response, loaded.contactDetails)
      : cityLaboratoryList(loaded.response),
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
    await loadLaboratories()
    // Prices may have changed when the app resumes.
    refreshOnResume(loadLaboratories)
  },
  getCloseAction: getCloseLaboratoryAction,
  view: () => {
    const hasPlan = loaded?.response.hasPlan === true && canSeeParcelBoxPlan
    const hasNothingToShow = hasNoneOfRights(rights, laboratoryRights.seeCatalogue, subscriptionRights.enter)
    return [
      parcelBoxNavBar({ hasPlan, parcelCount: loaded?.response.parcels }),
      hasNothingToShow ? notice(Lang_txt[txt.missingRights]) : nothing,
      content(),
    ]
  },
})
