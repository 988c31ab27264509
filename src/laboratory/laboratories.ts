// The screen on which practices see the laboratories of a city, or the catalogue of one laboratory.
import { html, nothing } from 'lit-html'
import './laboratory.css'
import { hasAnyRight, hasNoneOfRights } from '../core/account/rights'
import { menuTab, sectionMenu } from '../core/account/sectionMenu'
import { joinNonEmpty } from '../core/formats/strings'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { cardList } from '../core/lists/cardList'
import { catalogueList, cityAndDistrict } from '../core/lists/catalogue'
import { citySelect, selectedCity } from '../core/lists/citySelect'
import { laboratorySelect, selectedLaboratory, switchToLaboratory } from '../core/lists/laboratorySelect'
import { sendRequest } from '../core/request/sendRequest'
import { defineScreen } from '../core/screen'
import { contactDetailsKey, offlineProductClassesKey, offlineProductsKey } from '../core/storage/keys'
import { persistent, session } from '../core/storage/stores'
import { userStorage } from '../core/storage/userStorage'
import { avatar, badge, card, emptyState, icon, loadingMessage, notice, pageHeader, row } from '../core/ui'
import { optional, yesNo } from '../core/wire/codec'
import { laboratoryConfigCodec } from '../core/wire/configuration'
import {
  allLaboratoriesId,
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
import { parcelBoxNavBar } from './parcelBoxNavBar'
import { productPrice, showsPrices } from './productPrice'
import { canSeeLaboratoryDetails, laboratoryInfoCard } from './viewedLaboratory'

const canEnterSection = hasAnyRight(laboratoryRights.enter)
const canSeeCatalogue = canEnterSection && hasAnyRight(laboratoryRights.seeCatalogue)
const canSeeParcelBoxPlan = hasAnyRight(subscriptionRights.enter)

// ---- Loading ----

/** The laboratories of the city and, unless `code` is `cityLaboratoriesCode`, the catalogue of one laboratory. */
let loaded: LaboratoriesResponse | undefined

const loadLaboratories = async (): Promise<void> => {
  // Until the user selects a laboratory, the screen shows the city's default one or, in cities without one, a list.
  const initialLaboratory = persistent.hasHostLaboratory ? defaultLaboratoryId : allLaboratoriesId
  loaded = await sendRequest(
    fetchCatalogueOrLaboratoriesRequest,
    () => ({ laboratory: selectedLaboratory()?.id ?? initialLaboratory, city: selectedCity() }),
    { codes: [successCode, cityLaboratoriesCode] },
  )
  // Other screens only show the navigation bar of the parcel box if the user may see the practice's plan.
  if (loaded.hasPlan) session.hasPracticePlan = canSeeParcelBoxPlan
  if (canSeeCatalogue && loaded.code !== cityLaboratoriesCode) storeForOtherScreens(loaded)
}

/** `details` is undefined if the laboratory isn't in the selected city. */
const displayedLaboratory = ({ laboratories, defaultLaboratory }: LaboratoriesResponse) => {
  const laboratory = selectedLaboratory() ?? defaultLaboratory
  return { laboratory, details: laboratories.find(({ id }) => id === laboratory?.id) }
}

/**
 * The no-connection screen shows the stored laboratories and products. The screens with a laboratory's gallery and working hours
 * show its stored contact details.
 */
const storeForOtherScreens = (catalogue: LaboratoriesResponse) => {
  const { classes, products, laboratories, defaultLaboratory } = catalogue
  userStorage.offlineLaboratories = laboratoryListCodec.write(laboratories)
  userStorage.offlineDefaultLaboratory = optional(defaultLaboratoryCodec).write(defaultLaboratory)
  const { laboratory, details } = displayedLaboratory(catalogue)
  if (laboratories.length === 0 || !laboratory) return
  // Don't store prices that the practice doesn't see online.
  const visibleProducts = showsPrices(catalogue)
    ? products
    : products.map(product => ({ ...product, price: '', discount: '' }))
  userStorage[offlineProductClassesKey(laboratory.id)] = catalogueClassesCodec.write(classes)
  userStorage[offlineProductsKey(laboratory.id)] = catalogueProductsCodec.write(visibleProducts)
  if (!details) return
  session[contactDetailsKey(laboratory.id)] = contactDetailsCodec.write({
    ...details,
    address: cityAndDistrict(details),
    plan: yesNo.write(canFollowProduction(catalogue)),
  })
}

const canFollowProduction = ({ defaultLaboratory, isClient }: LaboratoriesResponse) => {
  const { productionTracking: isOffered } = laboratoryConfigCodec.read(persistent.laboratoryConfig)
  // Only the plan of the city's default laboratory counts, even for orders at another laboratory.
  const hasPlan = defaultLaboratory?.hasPlan === true
  const hasRequiredRight = hasAnyRight(laboratoryRights.seePrices, laboratoryRights.seeAllCities)
  return isOffered && hasPlan && isClient && hasRequiredRight
}

// ---- The laboratories of a city ----

const noLaboratories = () => emptyState(Lang_txt[txt.noLaboratories], 'img/plus/lab.png')

const cityLaboratoryList = ({ laboratories, laboratoriesWithoutProducts }: LaboratoriesResponse) => {
  if (laboratories.length + laboratoriesWithoutProducts.length === 0) return noLaboratories()
  return [
    cardList(laboratories, laboratory =>
      laboratoryCard(laboratory, {
        note: html`<span class="laboratory_more">${Lang_txt[txt.viewProducts]}</span>`,
        onTap: () => switchToLaboratory(laboratory),
      }),
    ),
    cardList(laboratoriesWithoutProducts, laboratory =>
      laboratoryCard(laboratory, { note: badge(Lang_txt[txt.noProductsFound], 'red') }),
    ),
  ]
}

const laboratoryCard = (laboratory: Laboratory, { note, onTap }: { note: unknown; onTap?: () => void }) => {
  const { name, picture, star, city, district, phone, whatsapp } = laboratory
  return card(
    row({
      leading: html`
        <span class="laboratory_picture">
          ${avatar(picture)} ${star ? html`<span class="laboratory_star">${icon('star', 16)}</span>` : nothing}
        </span>`,
      title: name,
      text: html`${joinNonEmpty(' / ', city, district)}<br>${joinNonEmpty(' / ', phone, whatsapp)} ${note}`,
      onTap,
    }),
  )
}

// ---- One laboratory, with its catalogue and the prices that the practice sees ----

const laboratoryWithCatalogue = (catalogue: LaboratoriesResponse) => {
  const { laboratories, classes } = catalogue
  if (laboratories.length === 0) return noLaboratories()
  const { laboratory, details } = displayedLaboratory(catalogue)
  return [
    laboratorySelect('idselectlabo', laboratories, laboratory),
    details && canSeeLaboratoryDetails()
      ? laboratoryInfoCard(details.id, { ...details, address: cityAndDistrict(details) })
      : nothing,
    classes.length === 0
      ? emptyState(Lang_txt[txt.noCategoryOrProduct])
      : catalogueList(catalogue, (product, className) => productPrice(product, className, catalogue, details)),
  ]
}

// ---- The screen ----

const content = () => {
  if (!canSeeCatalogue) return nothing
  if (!loaded) return loadingMessage()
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

// Exported under the name that the platform's documentation uses.
export { loadLaboratories as function_AutoLoding_ALL }
