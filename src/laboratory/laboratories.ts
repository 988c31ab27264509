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
import { addAllLaboratoriesToSelect, laboratorySelect, switchToLaboratory } from '../core/lists/laboratorySelect'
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
import { displayedPrice } from './displayedPrice'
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
/** Whether the user may see the practice's subscription to the parcel box, for exchanging parcels with laboratories. */
const canSeeParcelBoxPlan = hasAnyRight(rights, subscriptionRights.enter)

/** The last response. It contains the laboratories of the city, and sometimes also the catalogue of one laboratory. */
let response: LaboratoriesResponse | undefined

const containsCatalogue = ({ code }: LaboratoriesResponse) => code === successCode

/** The city and the contact details of the displayed laboratory, if known. */
let displayedContactDetails: Laboratory | undefined

// ---- Which laboratory is displayed ----

/** Returns the laboratory that the user has selected since the app was started, or undefined if there is none. */
const selectedLaboratory = () => {
  // Stored as "id@name".
  const [id = '', name = ''] = session.selectedCatalogue.split('@')
  return id ? { id, name } : undefined
}

/**
 * Whether the screen begins with the list of the city's laboratories. Otherwise, it begins with the catalogue of the
 * city's default laboratory.
 */
const beginsWithCityList = () =>
  // The value is empty if the servers have sent none.
  ['', 'n'].includes(persistent.hasHostLaboratory)

/**
 * Returns the id of the selected laboratory. If none is selected, returns `allLaboratoriesId` to request the city's
 * list, or `defaultLaboratoryId` to request the catalogue of the city's default laboratory.
 */
const idToRequest = () => selectedLaboratory()?.id ?? (beginsWithCityList() ? allLaboratoriesId : defaultLaboratoryId)

/** Returns the selected laboratory, or else the default one, which the response names. */
const displayedLaboratory = () => selectedLaboratory() ?? response?.defaultLaboratory

/**
 * Returns a function that closes the selected laboratory's catalogue, so that the list of the city's laboratories
 * appears again. Returns undefined if the user can't return to this list.
 */
const getCloseLaboratoryAction = () => {
  // The user can't return to the list if it's already displayed, or if the screen begins with a default laboratory.
  if (!selectedLaboratory() || !beginsWithCityList()) return undefined
  return () => {
    session.selectedCatalogue = ''
    reloadScreen()
  }
}

// ---- Loading ----

/** Returns the contact details of the displayed laboratory, or undefined if they are unknown. */
const findContactDetails = ({ laboratories }: LaboratoriesResponse) => {
  const displayedId = displayedLaboratory()?.id
  const isDisplayed = ({ id }: Laboratory) => id === displayedId
  // The response only contains laboratories of the selected city. Those of other cities may be stored on the phone.
  return laboratories.find(isDisplayed) ?? readStoredLaboratories().find(isDisplayed)
}

/**
 * If the practice has a parcel-box plan, stores whether the user may see it. Other screens only show the navigation bar
 * of the parcel box if the user may see the plan.
 */
const storeParcelBoxPlanAccess = ({ hasPlan }: LaboratoriesResponse) => {
  if (hasPlan) session.practicePlan = canSeeParcelBoxPlan ? 'y' : noPlan
}

/** Stores the catalogue and the laboratory's contact details, so that other screens can show them without a request. */
const storeCatalogueForOtherScreens = (catalogue: LaboratoriesResponse, details: Laboratory | undefined) => {
  storeCityLaboratoriesOffline(catalogue, details)
  const laboratory = displayedLaboratory()
  if (catalogue.laboratories.length === 0 || !laboratory) return
  storeCatalogueOffline(laboratory.id, catalogue)
  if (details) storeLaboratoryContactDetails(details, catalogue)
}

/** Shows the laboratories or the catalogue that the servers have sent. Also stores the catalogue for other screens. */
const showResponse = (newResponse: LaboratoriesResponse) => {
  response = newResponse
  if (containsCatalogue(response) && canSeeCatalogue) {
    displayedContactDetails = findContactDetails(response)
    storeCatalogueForOtherScreens(response, displayedContactDetails)
  }
  redrawScreen()
}

/** Requests the catalogue of a laboratory or, with the id `allLaboratoriesId`, the list of the city's laboratories. */
const fetchCatalogueOrLaboratories = (laboratoryId: string, onFailure?: () => void) =>
  sendRequest(fetchCatalogueOrLaboratoriesRequest, () => ({ laboratory: laboratoryId, city: selectedCity() }), {
    // With `successCode`, the response contains a catalogue. With `cityLaboratoriesCode`, it only lists the city's
    // laboratories.
    codes: [successCode, cityLaboratoriesCode],
    // Replaces the usual error handling if there is no response.
    fallback: onFailure,
  })

/** Whether the user has selected another laboratory since the request was sent. The screen is then about to reload. */
const hasSelectionChangedSince = (requestedId: string) => requestedId !== idToRequest()

/**
 * Loads and shows the catalogue of the selected laboratory. If none is selected, shows the catalogue of the city's
 * default laboratory, or else the list of the city's laboratories.
 */
const loadCatalogueOrLaboratories = async (onFailure?: () => void): Promise<void> => {
  if (!hasAnyRight(rights, laboratoryRights.enter)) return
  // If no laboratory is selected, the servers' setting decides between the city's default laboratory and the city's list.
  const requestedId = idToRequest()
  const newResponse = await fetchCatalogueOrLaboratories(requestedId, onFailure)
  if (hasSelectionChangedSince(requestedId)) return
  // The response also says whether the practice has a plan for the parcel box. Other screens need to know this.
  storeParcelBoxPlanAccess(newResponse)
  showResponse(newResponse)
  // List all laboratories in the select last, so that the rest of the screen appears sooner.
  await addAllLaboratoriesToSelect()
}

// ---- The laboratories of a city ----

const noLaboratories = () => emptyState(Lang_txt[txt.noLaboratories], 'img/plus/lab.png')

/** Renders the picture of a laboratory, with a star if the laboratory has a subscription plan for managing orders. */
const laboratoryPicture = ({ name, picture, star }: Laboratory) => html`
  <span class="laboratory_picture">
    ${avatar(name, picture)} ${star ? html`<span class="laboratory_star">${icon('star', 16)}</span>` : nothing}
  </span>`

/** Returns a card for the list of a city's laboratories. Tapping the card opens the laboratory's catalogue. */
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

/** Returns a card for a laboratory that has no products yet. Unlike the other cards in the list, it can't be tapped. */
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

/**
 * Renders the laboratories of the city in a single list: first those with products, then those without, whose cards can't
 * be tapped.
 */
const laboratoryList = ({ laboratories, laboratoriesWithoutProducts }: LaboratoriesResponse) => {
  const all = [...laboratories, ...laboratoriesWithoutProducts]
  if (all.length === 0) return noLaboratories()
  return lazyCardList(all, (laboratory, index) => {
    const hasProducts = index < laboratories.length
    return hasProducts ? laboratoryCard(laboratory) : emptyLaboratoryCard(laboratory)
  })
}

// ---- One laboratory ----

/** A line of stars between the two parts of the message in which a dentist asks for a price. */
const messageDivider = '*'.repeat(23)

/** The id of the popup for messages about missing information. */
const missingInformationPopupId = 'tmp4'

/** Returns why the phone number is missing: no number is known, or the user isn't allowed to see it. */
const reasonForMissingNumber = () => (canSeeLaboratoryDetails() ? txt.noContactDetails : txt.missingRights)

/** Lets the user ask the laboratory for the price of a product, by WhatsApp if possible, otherwise by phone. */
const askForPrice = (productName: string, className: string) => {
  const { phone = '', whatsapp = '' } = displayedContactDetails ?? {}
  const message = `${Lang_txt[txt.interestedInProduct]}\n${messageDivider}\n${className}:${productName}`
  if (whatsapp) return mainWindow().whatsapp_globalfonction(whatsapp, encodeURIComponent(message))
  if (phone) return mainWindow().phonecall_globalfonction(phone)
  showMessage(missingInformationPopupId, Lang_txt[reasonForMissingNumber()], { closesOnTap: true })
}

/** Returns the button with which a dentist asks the laboratory for the price of a product. */
const priceRequestButton = (productName: string, className: string) =>
  button(
    labelWithScreenReaderText(Lang_txt[txt.requestPrice], productName),
    () => askForPrice(productName, className),
    {
      kind: 'secondary',
      icon: 'message',
    },
  )

/** Returns an amount as text. Guests see "**" in place of the digits. */
const amountText = (amount: string) => (isGuest() ? hiddenValuePlaceholder(formatPrice('**')) : formatPrice(amount))

/** Renders the price to pay. If it includes the product's discount, the original price is next to it, crossed out. */
const priceToPay = ({ current, beforeProductDiscount }: { current: string; beforeProductDiscount?: string }) => {
  const crossedOutPrice = beforeProductDiscount ? strikethroughPrice(amountText(beforeProductDiscount)) : ''
  // With a discount, 0 is a valid price. Otherwise, it means that the laboratory has set no price.
  const isPriceUnset = !beforeProductDiscount && isZeroOrMissing(current)
  const currentPrice = isPriceUnset ? '-' : amountText(current)
  return html`<span class="price">${crossedOutPrice}<strong>${currentPrice}</strong></span>`
}

/** Shows a product's price, a button for requesting it, "****" or nothing, depending on what the user is allowed to see. */
const priceCell = (product: CatalogueProduct, className: string, catalogue: LaboratoriesResponse) => {
  const price = displayedPrice(product, catalogue, { canSeePrices })
  if (price === 'notAllowed') return hiddenValuePlaceholder('****')
  if (price === 'none') return ''
  if (price === 'onRequest') return priceRequestButton(product.name, className)
  return priceToPay(price)
}

/** Renders the classes of the catalogue, with their products and prices. */
const classesAndProducts = (catalogue: LaboratoriesResponse) => {
  if (catalogue.classes.length === 0) return emptyState(Lang_txt[txt.noCategoryOrProduct])
  return catalogueList(catalogue, (product, className) => priceCell(product, className, catalogue))
}

/** Returns a card with the contact details of a laboratory. The card doesn't show the `plan`, so it's left empty. */
const contactCard = (laboratory: Laboratory) =>
  laboratoryInfoCard(laboratory.id, { ...laboratory, address: cityAndDistrict(laboratory), plan: '' })

/** Renders one laboratory with its contact details and its catalogue, below a list for switching to another laboratory. */
const oneLaboratory = (
  catalogue: LaboratoriesResponse,
  laboratory: { id: string; name: string } | undefined,
  contactDetails: Laboratory | undefined,
) => {
  const { laboratories } = catalogue
  if (laboratories.length === 0) return noLaboratories()
  return [
    laboratorySelect('idselectlabo', laboratories, laboratory),
    contactDetails && canSeeLaboratoryDetails() ? contactCard(contactDetails) : nothing,
    classesAndProducts(catalogue),
  ]
}

// ---- The screen ----

/** Returns the title of the screen. For screen readers, it also contains the name of the displayed laboratory, if any. */
const header = (laboratory?: { name: string }) => {
  const title = Lang_txt[txt.laboratories]
  return pageHeader(laboratory ? labelWithScreenReaderText(title, laboratory.name) : title, {
    // Undefined if there is no list to go back to. Then the title has no back arrow.
    back: getCloseLaboratoryAction(),
  })
}

/** Renders one laboratory with its catalogue if the response contains a catalogue, or else the city's laboratories. */
const laboratoriesView = (loadedResponse: LaboratoriesResponse, contactDetails: Laboratory | undefined) => {
  const hasCatalogue = containsCatalogue(loadedResponse)
  const laboratory = hasCatalogue ? displayedLaboratory() : undefined
  return [
    header(laboratory),
    hasAnyRight(rights, laboratoryRights.seeAllCities) ? citySelect() : nothing,
    hasCatalogue ? oneLaboratory(loadedResponse, laboratory, contactDetails) : laboratoryList(loadedResponse),
  ]
}

/** Renders the laboratories that the response contains, for users who may see them. */
const content = () => {
  // Nothing is loaded for users who may not open the laboratories' section.
  if (!hasAnyRight(rights, laboratoryRights.enter)) return nothing
  if (!response) return loadingMessage()
  // For users who can't see the catalogue, the response is only needed for the navigation bar of the parcel box.
  return canSeeCatalogue ? laboratoriesView(response, displayedContactDetails) : nothing
}

export default defineScreen({
  window: 'framed',
  slidesIn: false,
  menu: () => sectionMenu(menuTab.laboratories),
  load: async () => {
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
