// The screen on which practices see the laboratories of a city, or one laboratory with its catalogue.
import { html, nothing } from 'lit-html'
import './laboratory.css'
import { isGuest } from '../core/account'
import { formatPrice, isZeroOrMissing } from '../core/formats/amounts'
import { joinNonEmpty } from '../core/formats/joinNonEmpty'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { catalogueList, cityAndDistrict } from '../core/lists/catalogue'
import { citySelect, selectedCity } from '../core/lists/citySelect'
import {
  addAllLaboratoriesToSelect,
  laboratorySelect,
  selectedLaboratory,
  switchToLaboratory,
} from '../core/lists/laboratorySelect'
import { lazyCardList } from '../core/lists/longList'
import { menuTab, sectionMenu } from '../core/menus'
import { reloadScreen } from '../core/navigation'
import { refreshOnResume } from '../core/request/refresh'
import { sendRequest } from '../core/request/sendRequest'
import { currentUserRights, hasAnyRight, hasNoneOfRights } from '../core/rights'
import { defineScreen, redrawScreen } from '../core/screen'
import { mainWindow } from '../core/shell'
import { noPlan } from '../core/storage/keys'
import { persistent, session } from '../core/storage/stores'
import {
  avatar,
  badge,
  button,
  card,
  emptyState,
  icon,
  labelWithScreenReaderText,
  loadingMessage,
  notice,
  pageHeader,
  row,
  strikethroughPrice,
} from '../core/ui'
import { hiddenValuePlaceholder } from '../core/ui/hiddenValue'
import { showMessage } from '../core/ui/popup'
import {
  allLaboratoriesId,
  type CatalogueProduct,
  cityLaboratoriesCode,
  defaultLaboratoryId,
  fetchCatalogueOrLaboratoriesRequest,
  type LaboratoriesResponse,
  type Laboratory,
} from '../core/wire/laboratories'
import { successCode } from '../core/wire/responseCodes'
import { laboratoryRights, subscriptionRights } from '../core/wire/rights'
import { displayedPrice, type VisiblePrice } from './displayedPrice'
import { parcelBoxNavBar } from './parcelBoxNavBar'
import {
  readStoredLaboratories,
  storeCatalogueOffline,
  storeCityLaboratoriesOffline,
  storeLaboratoryContactDetails,
} from './storedCopies'
import { canSeeLaboratoryDetails, laboratoryInfoCard } from './viewedLaboratory'

const rights = currentUserRights()
const canSeeCatalogue = hasAnyRight(rights, laboratoryRights.seeCatalogue)
const canSeePrices = hasAnyRight(rights, laboratoryRights.seePrices)
const canSeeParcelBoxPlan = hasAnyRight(rights, subscriptionRights.enter)

/** Contains the laboratories of the city, and sometimes also the catalogue of one laboratory. */
let response: LaboratoriesResponse | undefined

const containsCatalogue = ({ code }: LaboratoriesResponse) => code === successCode

/** Those of the laboratory whose catalogue is displayed, if they are known. */
let displayedContactDetails: Laboratory | undefined

// ---- Which laboratory is displayed ----

/** Otherwise, the screen begins with the catalogue of the city's default laboratory. */
const beginsWithCityList = () =>
  // The value is empty if the servers have sent none.
  ['', 'n'].includes(persistent.hasHostLaboratory)

const idToRequest = () => selectedLaboratory()?.id ?? (beginsWithCityList() ? allLaboratoriesId : defaultLaboratoryId)

const displayedLaboratory = () => selectedLaboratory() ?? response?.defaultLaboratory

const getCloseLaboratoryAction = () => {
  // The user can't return to the list if it's already displayed, or if the screen begins with a default laboratory.
  if (!selectedLaboratory() || !beginsWithCityList()) return undefined
  return () => {
    session.selectedCatalogue = ''
    reloadScreen()
  }
}

// ---- Loading ----

const findContactDetails = ({ laboratories }: LaboratoriesResponse) => {
  const displayedId = displayedLaboratory()?.id
  const isDisplayed = ({ id }: Laboratory) => id === displayedId
  // The response only contains laboratories of the selected city. Those of other cities may be stored on the phone.
  return laboratories.find(isDisplayed) ?? readStoredLaboratories().find(isDisplayed)
}

const storeCatalogueForOtherScreens = (catalogue: LaboratoriesResponse, details: Laboratory | undefined) => {
  storeCityLaboratoriesOffline(catalogue, details)
  const laboratory = displayedLaboratory()
  if (catalogue.laboratories.length === 0 || !laboratory) return
  storeCatalogueOffline(laboratory.id, catalogue)
  if (details) storeLaboratoryContactDetails(details, catalogue)
}

const showResponse = (newResponse: LaboratoriesResponse) => {
  response = newResponse
  if (containsCatalogue(response) && canSeeCatalogue) {
    displayedContactDetails = findContactDetails(response)
    storeCatalogueForOtherScreens(response, displayedContactDetails)
  }
  redrawScreen()
}

const loadCatalogueOrLaboratories = async (onFailure?: () => void): Promise<void> => {
  if (!hasAnyRight(rights, laboratoryRights.enter)) return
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
  showResponse(newResponse)
  // List all laboratories in the select last, so that the rest of the screen appears sooner.
  await addAllLaboratoriesToSelect()
}

// ---- The laboratories of a city ----

const noLaboratories = () => emptyState(Lang_txt[txt.noLaboratories], 'img/plus/lab.png')

const laboratoryPicture = ({ name, picture, star }: Laboratory) => html`
  <span class="laboratory_picture">
    ${avatar(name, picture)} ${star ? html`<span class="laboratory_star">${icon('star', 16)}</span>` : nothing}
  </span>`

const laboratoryCard = (laboratory: Laboratory) => {
  const { name, city, district, phone, whatsapp } = laboratory
  return card(
    row({
      leading: laboratoryPicture(laboratory),
      title: name,
      text: html`${joinNonEmpty(' / ', city, district)}<br>${joinNonEmpty(' / ', phone, whatsapp)}
        <span class="laboratory_more">${Lang_txt[txt.viewProducts]}</span>`,
      onTap: () => switchToLaboratory(laboratory),
    }),
  )
}

const emptyLaboratoryCard = ({ name, picture, city, district, phone }: Laboratory) => {
  const phoneLine = phone ? [phone, html`<br>`] : nothing
  return card(
    row({
      leading: avatar(name, picture),
      title: name,
      text: html`${joinNonEmpty(' / ', city, district)}<br>${phoneLine}${badge(Lang_txt[txt.noProductsFound], 'red')}`,
    }),
  )
}

const laboratoryList = ({ laboratories, laboratoriesWithoutProducts }: LaboratoriesResponse) => {
  const all = [...laboratories, ...laboratoriesWithoutProducts]
  if (all.length === 0) return noLaboratories()
  return lazyCardList(all, (laboratory, index) => {
    const hasProducts = index < laboratories.length
    return hasProducts ? laboratoryCard(laboratory) : emptyLaboratoryCard(laboratory)
  })
}

// ---- One laboratory ----

const missingInformationPopupId = 'tmp4'

const askForPrice = (productName: string, className: string) => {
  const { phone = '', whatsapp = '' } = displayedContactDetails ?? {}
  const message = `${Lang_txt[txt.interestedInProduct]}\n${'*'.repeat(23)}\n${className}:${productName}`
  if (whatsapp) return mainWindow().whatsapp_globalfonction(whatsapp, encodeURIComponent(message))
  if (phone) return mainWindow().phonecall_globalfonction(phone)
  const reason = canSeeLaboratoryDetails() ? txt.noContactDetails : txt.missingRights
  showMessage(missingInformationPopupId, Lang_txt[reason], { closesOnTap: true })
}

const priceRequestButton = (productName: string, className: string) =>
  button(
    labelWithScreenReaderText(Lang_txt[txt.requestPrice], productName),
    () => askForPrice(productName, className),
    { kind: 'secondary', icon: 'message' },
  )

const amountText = (amount: string) => (isGuest() ? hiddenValuePlaceholder(formatPrice('**')) : formatPrice(amount))

const currentAndOriginalPrice = ({ current, beforeProductDiscount }: VisiblePrice) => {
  const crossedOutPrice = beforeProductDiscount ? strikethroughPrice(amountText(beforeProductDiscount)) : ''
  // With a discount, 0 is a valid price. Otherwise, it means that the laboratory has set no price.
  const isPriceUnset = !beforeProductDiscount && isZeroOrMissing(current)
  const currentPrice = isPriceUnset ? '-' : amountText(current)
  return html`<span class="price">${crossedOutPrice}<strong>${currentPrice}</strong></span>`
}

const priceCell = (product: CatalogueProduct, className: string, catalogue: LaboratoriesResponse) => {
  const price = displayedPrice(product, catalogue, { canSeePrices })
  if (price === 'notAllowed') return hiddenValuePlaceholder('****')
  if (price === 'none') return ''
  if (price === 'onRequest') return priceRequestButton(product.name, className)
  return currentAndOriginalPrice(price)
}

const contactCard = (laboratory: Laboratory) =>
  laboratoryInfoCard(laboratory.id, { ...laboratory, address: cityAndDistrict(laboratory) })

const oneLaboratory = (catalogue: LaboratoriesResponse) => {
  const { laboratories, classes } = catalogue
  if (laboratories.length === 0) return noLaboratories()
  return [
    laboratorySelect('idselectlabo', laboratories, displayedLaboratory()),
    displayedContactDetails && canSeeLaboratoryDetails() ? contactCard(displayedContactDetails) : nothing,
    classes.length === 0
      ? emptyState(Lang_txt[txt.noCategoryOrProduct])
      : catalogueList(catalogue, (product, className) => priceCell(product, className, catalogue)),
  ]
}

// ---- The screen ----

const header = (laboratory?: { name: string }) => {
  const title = Lang_txt[txt.laboratories]
  return pageHeader(laboratory ? labelWithScreenReaderText(title, laboratory.name) : title, {
    back: getCloseLaboratoryAction(),
  })
}

const laboratoriesView = (loadedResponse: LaboratoriesResponse) => {
  const hasCatalogue = containsCatalogue(loadedResponse)
  return [
    header(hasCatalogue ? displayedLaboratory() : undefined),
    hasAnyRight(rights, laboratoryRights.seeAllCities) ? citySelect() : nothing,
    hasCatalogue ? oneLaboratory(loadedResponse) : laboratoryList(loadedResponse),
  ]
}

const content = () => {
  // Nothing is loaded for users who may not open the laboratories' section.
  if (!hasAnyRight(rights, laboratoryRights.enter)) return nothing
  if (!response) return loadingMessage()
  // For users who can't see the catalogue, the response is only needed for the navigation bar of the parcel box.
  return canSeeCatalogue ? laboratoriesView(response) : nothing
}

export default defineScreen({
  window: 'framed',
  slidesIn: false,
  menu: () => sectionMenu(menuTab.laboratories),
  load: async () => {
    // The user has left the laboratory whose gallery or working hours they were viewing.
    persistent.viewedLaboratoryId = ''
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

// Exported under the names that the platform's documentation uses.
export { askForPrice as fonction_DemanderDevi, loadCatalogueOrLaboratories as function_AutoLoding_ALL }
