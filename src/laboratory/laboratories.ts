// The screen on which practices see the laboratories of a city, or the catalogue of one laboratory.
import { html, nothing } from 'lit-html'
import './laboratory.css'
import { isGuest } from '../core/account/currentAccount'
import { hasAnyRight, hasNoneOfRights } from '../core/account/rights'
import { menuTab, sectionMenu } from '../core/account/sectionMenu'
import { formatPrice, isZeroOrMissing } from '../core/formats/amounts'
import { joinNonEmpty } from '../core/formats/strings'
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
import { reloadScreen } from '../core/navigation'
import { refreshOnResume } from '../core/request/refresh'
import { sendRequest } from '../core/request/sendRequest'
import { defineScreen, redrawScreen } from '../core/screen'
import { mainWindow } from '../core/shell'
import { contactDetailsKey, offlineProductClassesKey, offlineProductsKey } from '../core/storage/keys'
import { persistent, session } from '../core/storage/stores'
import { userStorage } from '../core/storage/userStorage'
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
import { showMessage } from '../core/ui/popup'
import { hiddenPrice, hiddenValuePlaceholder } from '../core/ui/texts/hiddenValue'
import { optional, yesNo } from '../core/wire/codec'
import { laboratoryConfigCodec } from '../core/wire/configuration'
import {
  allLaboratoriesId,
  type CatalogueProduct,
  catalogueClassesCodec,
  catalogueProductsCodec,
  cityLaboratoriesCode,
  contactDetailsCodec,
  defaultLaboratoryCodec,
  defaultLaboratoryId,
  fetchCatalogueOrLaboratoriesRequest,
  type LaboratoriesResponse,
  type Laboratory,
  laboratoryListCodec,
} from '../core/wire/laboratories'
import { successCode } from '../core/wire/responseCodes'
import { laboratoryRights, subscriptionRights } from '../core/wire/rights'
import { displayedPrice, type VisiblePrice } from './displayedPrice'
import { parcelBoxNavBar } from './parcelBoxNavBar'
import { canSeeLaboratoryDetails, laboratoryInfoCard } from './viewedLaboratory'

const canEnterSection = hasAnyRight(laboratoryRights.enter)
const canSeeCatalogue = hasAnyRight(laboratoryRights.seeCatalogue)
const canSeePrices = hasAnyRight(laboratoryRights.seePrices)
const canSeeParcelBoxPlan = hasAnyRight(subscriptionRights.enter)

// ---- Loading ----

/** Both kinds of responses list the laboratories of the city. */
type LoadedLaboratories =
  | { kind: 'cityList'; response: LaboratoriesResponse }
  // The contact details are missing if they aren't known.
  | { kind: 'catalogue'; response: LaboratoriesResponse; contactDetails?: Laboratory }

let loaded: LoadedLaboratories | undefined

/** In a city with a default laboratory, the screen begins with its catalogue. In other cities, it begins with a list. */
const idToRequest = () =>
  selectedLaboratory()?.id ?? (persistent.hasHostLaboratory ? defaultLaboratoryId : allLaboratoriesId)

const displayedLaboratory = (response: LaboratoriesResponse) => selectedLaboratory() ?? response.defaultLaboratory

const loadLaboratories = async (onFailure?: () => void): Promise<void> => {
  const requestedId = idToRequest()
  const response = await sendRequest(
    fetchCatalogueOrLaboratoriesRequest,
    () => ({ laboratory: requestedId, city: selectedCity() }),
    { codes: [successCode, cityLaboratoriesCode], fallback: onFailure },
  )
  // The user has selected another laboratory meanwhile, so the screen is about to reload.
  if (requestedId !== idToRequest()) return
  // Other screens only show the navigation bar of the parcel box if the user may see the practice's plan.
  if (response.hasPlan) session.hasPracticePlan = canSeeParcelBoxPlan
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

// ---- Storing data for other screens ----
// The no-connection screen shows the stored laboratories, and their products with the prices that the dentist sees. The screens
// with a laboratory's gallery and working hours use its stored contact details.

/** Undefined if the contact details aren't known. */
const findContactDetails = ({ laboratories }: LaboratoriesResponse, laboratoryId?: string) => {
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

const storeCatalogue = (laboratoryId: string, catalogue: LaboratoriesResponse) => {
  // The last opened catalogue is at the end. When the phone's storage is full, the first one is deleted first.
  const otherIds = persistent.openedCatalogues.split(',').filter(id => id !== laboratoryId)
  persistent.openedCatalogues = [...otherIds, laboratoryId].join()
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
const storeForOtherScreens = (catalogue: LaboratoriesResponse, laboratoryId?: string, contactDetails?: Laboratory) => {
  storeLaboratories(catalogue, contactDetails)
  if (catalogue.laboratories.length === 0 || laboratoryId === undefined) return
  storeCatalogue(laboratoryId, catalogue)
  if (contactDetails) storeContactDetails(contactDetails, catalogue)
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

const cityLaboratoryList = ({ laboratories, laboratoriesWithoutProducts }: LaboratoriesResponse) => {
  const all = [...laboratories, ...laboratoriesWithoutProducts]
  if (all.length === 0) return noLaboratories()
  return lazyCardList(all, (laboratory, index) => {
    const hasProducts = index < laboratories.length
    return hasProducts ? laboratoryCard(laboratory) : emptyLaboratoryCard(laboratory)
  })
}

// ---- One laboratory, with its catalogue and the prices that the practice sees ----

const returnToCityList = () => {
  session.selectedCatalogue = ''
  reloadScreen()
}

const getCloseLaboratoryAction = () =>
  selectedLaboratory() && !persistent.hasHostLaboratory ? returnToCityList : undefined

const askForPrice = (
  productName: string,
  className: string,
  { phone, whatsapp }: Pick<Laboratory, 'phone' | 'whatsapp'> = { phone: '', whatsapp: '' },
) => {
  const message = `${Lang_txt[txt.interestedInProduct]}\n${'*'.repeat(23)}\n${className}:${productName}`
  if (whatsapp) return mainWindow().openWhatsApp(whatsapp, encodeURIComponent(message))
  if (phone) return mainWindow().dialNumber(phone)
  const reason = canSeeLaboratoryDetails() ? txt.noContactDetails : txt.missingRights
  showMessage('missingInformation', Lang_txt[reason])
}

const amountText = (amount: string) => (isGuest() ? hiddenPrice() : formatPrice(amount))

const currentAndOriginalPrice = ({ current, beforeProductDiscount }: VisiblePrice) => {
  const crossedOutPrice = beforeProductDiscount ? strikethroughPrice(amountText(beforeProductDiscount)) : ''
  // With a discount, 0 is a valid price. Otherwise, it means that the laboratory has set no price.
  const isPriceUnset = !beforeProductDiscount && isZeroOrMissing(current)
  const currentPrice = isPriceUnset ? '-' : amountText(current)
  return html`<span class="price">${crossedOutPrice}<strong>${currentPrice}</strong></span>`
}

const catalogueWithPrices = (catalogue: LaboratoriesResponse, contactDetails?: Laboratory) =>
  catalogueList(catalogue, (product, className) => {
    const price = displayedPrice(product, catalogue, { canSeePrices })
    if (price === 'notAllowed') return hiddenValuePlaceholder('****')
    if (price === 'none') return ''
    if (price !== 'onRequest') return currentAndOriginalPrice(price)
    return button(
      labelWithScreenReaderText(Lang_txt[txt.requestPrice], product.name),
      () => askForPrice(product.name, className, contactDetails),
      { kind: 'secondary', icon: 'message' },
    )
  })

const laboratoryWithCatalogue = (catalogue: LaboratoriesResponse, contactDetails?: Laboratory) => {
  const { laboratories, classes } = catalogue
  if (laboratories.length === 0) return noLaboratories()
  return [
    laboratorySelect('idselectlabo', laboratories, displayedLaboratory(catalogue)),
    contactDetails && canSeeLaboratoryDetails()
      ? laboratoryInfoCard(contactDetails.id, { ...contactDetails, address: cityAndDistrict(contactDetails) })
      : nothing,
    classes.length === 0
      ? emptyState(Lang_txt[txt.noCategoryOrProduct])
      : catalogueWithPrices(catalogue, contactDetails),
  ]
}

// ---- The screen ----

const content = () => {
  if (!canEnterSection) return nothing
  if (!loaded) return loadingMessage()
  // For these users, the response is only needed for the navigation bar of the parcel box.
  if (!canSeeCatalogue) return nothing
  const laboratory = loaded.kind === 'catalogue' ? displayedLaboratory(loaded.response) : undefined
  const title = Lang_txt[txt.laboratories]
  return [
    pageHeader(laboratory ? labelWithScreenReaderText(title, laboratory.name) : title, {
      back: getCloseLaboratoryAction(),
    }),
    hasAnyRight(laboratoryRights.seeAllCities) ? citySelect() : nothing,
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
    const hasNothingToShow = hasNoneOfRights(laboratoryRights.seeCatalogue, subscriptionRights.enter)
    return [
      parcelBoxNavBar({ hasPlan, parcelCount: loaded?.response.parcels }),
      hasNothingToShow ? notice(Lang_txt[txt.missingRights]) : nothing,
      content(),
    ]
  },
})

// Exported under the names that the platform's documentation uses.
export { askForPrice as fonction_DemanderDevi, loadLaboratories as function_AutoLoding_ALL }
