// The screen on which practices see the laboratories of a city, or the catalogue of one laboratory.
import { html, nothing } from 'lit-html'
import './laboratory.css'
import { isGuest } from '../core/account/currentAccount'
import { hasAnyRight, hasNoneOfRights } from '../core/account/rights'
import { menuTab, sectionMenu } from '../core/account/sectionMenu'
import { formatPrice } from '../core/formats/amounts'
import { joinNonEmpty } from '../core/formats/strings'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { cardList } from '../core/lists/cardList'
import { catalogueList, cityAndDistrict } from '../core/lists/catalogue'
import { citySelect, selectedCity } from '../core/lists/citySelect'
import { laboratorySelect, selectedLaboratory, switchToLaboratory } from '../core/lists/laboratorySelect'
import { sendRequest } from '../core/request/sendRequest'
import { defineScreen } from '../core/screen'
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

/** The laboratories of the city and, unless `code` is `cityLaboratoriesCode`, the catalogue of one laboratory. */
let loaded: LaboratoriesResponse | undefined

/** In a city with a default laboratory, the screen begins with its catalogue. In other cities, it begins with a list. */
const idToRequest = () =>
  selectedLaboratory()?.id ?? (persistent.hasHostLaboratory ? defaultLaboratoryId : allLaboratoriesId)

const displayedLaboratory = ({ defaultLaboratory }: LaboratoriesResponse) => selectedLaboratory() ?? defaultLaboratory

/** Undefined if the displayed laboratory isn't in the selected city. */
const contactDetails = (response: LaboratoriesResponse) =>
  response.laboratories.find(({ id }) => id === displayedLaboratory(response)?.id)

const loadLaboratories = async (): Promise<void> => {
  loaded = await sendRequest(
    fetchCatalogueOrLaboratoriesRequest,
    () => ({ laboratory: idToRequest(), city: selectedCity() }),
    { codes: [successCode, cityLaboratoriesCode] },
  )
  // Other screens only show the navigation bar of the parcel box if the user may see the practice's plan.
  if (loaded.hasPlan) session.hasPracticePlan = canSeeParcelBoxPlan
  if (canSeeCatalogue && loaded.code !== cityLaboratoriesCode) storeForOtherScreens(loaded)
}

// ---- Storing data for other screens ----
// The no-connection screen shows the stored laboratories, and their products with the prices that the dentist sees. The screens
// with a laboratory's gallery and working hours use its stored contact details.

const storeForOtherScreens = (response: LaboratoriesResponse) => {
  userStorage.offlineLaboratories = laboratoryListCodec.write(response.laboratories)
  userStorage.offlineDefaultLaboratory = optional(defaultLaboratoryCodec).write(response.defaultLaboratory)
  const laboratory = displayedLaboratory(response)
  if (response.laboratories.length === 0 || !laboratory) return
  storeCatalogue(laboratory.id, response)
  const details = contactDetails(response)
  if (details) storeContactDetails(details, response)
}

const storeCatalogue = (laboratoryId: string, catalogue: LaboratoriesResponse) => {
  const hasVisiblePrice = (product: CatalogueProduct) =>
    typeof displayedPrice(product, catalogue, { canSeePrices }) !== 'string'
  // Don't store prices that the dentist doesn't see online.
  const products = catalogue.products.map(product =>
    hasVisiblePrice(product) ? product : { ...product, price: '', discount: '' },
  )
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

// ---- The laboratories of a city ----

const noLaboratories = () => emptyState(Lang_txt[txt.noLaboratories], 'img/plus/lab.png')

const laboratoryPicture = ({ picture, star }: Laboratory) => html`
  <span class="laboratory_picture">
    ${avatar(picture)} ${star ? html`<span class="laboratory_star">${icon('star', 16)}</span>` : nothing}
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
      leading: avatar(picture),
      title: name,
      text: html`${joinNonEmpty(' / ', city, district)}<br>${phoneLine}${badge(Lang_txt[txt.noProductsFound], 'red')}`,
    }),
  )
}

const cityLaboratoryList = ({ laboratories, laboratoriesWithoutProducts }: LaboratoriesResponse) => {
  const all = [...laboratories, ...laboratoriesWithoutProducts]
  if (all.length === 0) return noLaboratories()
  return cardList(all, (laboratory, index) => {
    const hasProducts = index < laboratories.length
    return hasProducts ? laboratoryCard(laboratory) : emptyLaboratoryCard(laboratory)
  })
}

// ---- One laboratory, with its catalogue and the prices that the practice sees ----

const askForPrice = (
  productName: string,
  className: string,
  { phone, whatsapp }: Pick<Laboratory, 'phone' | 'whatsapp'> = { phone: '', whatsapp: '' },
) => {
  const message = `${Lang_txt[txt.interestedInProduct]}\n${'*'.repeat(23)}\n${className}:${productName}`
  if (whatsapp) return mainWindow().openWhatsApp(whatsapp, encodeURIComponent(message))
  if (phone) return mainWindow().dialNumber(phone)
  showMessage('missingInformation', Lang_txt[txt.noContactDetails])
}

const amountText = (amount: string) => (isGuest() ? hiddenPrice() : formatPrice(amount))

const currentAndOriginalPrice = ({ current, beforeProductDiscount }: VisiblePrice) => {
  const crossedOutPrice = beforeProductDiscount ? strikethroughPrice(amountText(beforeProductDiscount)) : ''
  return html`<span class="price">${crossedOutPrice}<strong>${amountText(current)}</strong></span>`
}

const catalogueWithPrices = (catalogue: LaboratoriesResponse) =>
  catalogueList(catalogue, (product, className) => {
    const price = displayedPrice(product, catalogue, { canSeePrices })
    if (price === 'notAllowed') return hiddenValuePlaceholder('****')
    if (price === 'none') return ''
    if (price !== 'onRequest') return currentAndOriginalPrice(price)
    return button(
      labelWithScreenReaderText(Lang_txt[txt.requestPrice], product.name),
      () => askForPrice(product.name, className, contactDetails(catalogue)),
      { kind: 'secondary', icon: 'message' },
    )
  })

const laboratoryWithCatalogue = (catalogue: LaboratoriesResponse) => {
  const { laboratories, classes } = catalogue
  if (laboratories.length === 0) return noLaboratories()
  const details = contactDetails(catalogue)
  return [
    laboratorySelect('idselectlabo', laboratories, displayedLaboratory(catalogue)),
    details && canSeeLaboratoryDetails()
      ? laboratoryInfoCard(details.id, { ...details, address: cityAndDistrict(details) })
      : nothing,
    classes.length === 0 ? emptyState(Lang_txt[txt.noCategoryOrProduct]) : catalogueWithPrices(catalogue),
  ]
}

// ---- The screen ----

const content = () => {
  if (!canEnterSection) return nothing
  if (!loaded) return loadingMessage()
  // For these users, the response is only needed for the navigation bar of the parcel box.
  if (!canSeeCatalogue) return nothing
  return [
    pageHeader(Lang_txt[txt.laboratories]),
    hasAnyRight(laboratoryRights.seeAllCities) ? citySelect() : nothing,
    loaded.code === cityLaboratoriesCode ? cityLaboratoryList(loaded) : laboratoryWithCatalogue(loaded),
  ]
}

export default defineScreen({
  window: 'framed',
  slidesIn: false,
  menu: () => sectionMenu(menuTab.laboratories),
  load: async () => {
    // The user has left the laboratory whose gallery or working hours they were viewing.
    persistent.viewedLaboratoryId = ''
    if (canEnterSection) await loadLaboratories()
  },
  view: () => {
    const hasPlan = loaded?.hasPlan === true && canSeeParcelBoxPlan
    const hasNothingToShow = hasNoneOfRights(laboratoryRights.seeCatalogue, subscriptionRights.enter)
    return [
      parcelBoxNavBar({ hasPlan, parcelCount: loaded?.parcels }),
      hasNothingToShow ? notice(Lang_txt[txt.missingRights]) : nothing,
      content(),
    ]
  },
})

// Exported under the names that the platform's documentation uses.
export { askForPrice as fonction_DemanderDevi, loadLaboratories as function_AutoLoding_ALL }
