// The screen on which practices see the laboratories of a city, or the catalogue of one laboratory. There, they can ask for
// prices that the laboratory doesn't show.
import { html, nothing } from 'lit-html'
import './laboratory.css'
import { isGuest } from '../core/account/currentAccount'
import { hasAnyRight, hasNoneOfRights } from '../core/account/rights'
import { menuTab, sectionMenu } from '../core/account/sectionMenu'
import { formatAmount } from '../core/formats/amounts'
import { joinNonEmpty } from '../core/formats/strings'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { cardList } from '../core/lists/cardList'
import { catalogueList, cataloguePrice, cityAndDistrict } from '../core/lists/catalogue'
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
} from '../core/ui'
import { showMessage } from '../core/ui/popup'
import { hiddenPrice, hiddenValuePlaceholder } from '../core/ui/texts/hiddenValue'
import { priceVisibility } from '../core/wire/catalogues'
import { optional } from '../core/wire/codec'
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
import { parcelBoxTabs } from './navigation'
import { canSeeLaboratoryDetails, laboratoryContact } from './viewedLaboratory'

const canEnterSection = () => hasAnyRight(laboratoryRights.enter)
const canSeeCatalogue = () => canEnterSection() && hasAnyRight(laboratoryRights.seeCatalogue)
const canSeeParcelBoxPlan = () => hasAnyRight(subscriptionRights.enter)
const canSeePrices = () => hasAnyRight(laboratoryRights.seePrices)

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
  // Other screens only show the tabs of the parcel box if the user may see the practice's plan.
  if (loaded.hasPlan) session.hasPracticePlan = canSeeParcelBoxPlan()
  if (canSeeCatalogue() && loaded.code === successCode) storeForOtherScreens(loaded)
}

/**
 * The no-connection screen shows the stored laboratories and products. The screens with a laboratory's gallery and working
 * hours show its stored contact details.
 */
const storeForOtherScreens = (catalogue: LaboratoriesResponse) => {
  const { classes, products, laboratories, defaultLaboratory, isClient } = catalogue
  userStorage.offlineLaboratories = laboratoryListCodec.write(laboratories)
  userStorage.offlineDefaultLaboratory = optional(defaultLaboratoryCodec).write(defaultLaboratory)
  const { laboratory, details } = displayedLaboratory(catalogue)
  if (laboratories.length === 0 || !laboratory) return

  // Don't store prices that the practice doesn't see online.
  const seesPrices = canSeePrices() && visibilityForPractice(catalogue) === priceVisibility.shown
  const visibleProducts = seesPrices ? products : products.map(product => ({ ...product, price: '', discount: '' }))
  userStorage[offlineProductClassesKey(laboratory.id)] = catalogueClassesCodec.write(classes)
  userStorage[offlineProductsKey(laboratory.id)] = catalogueProductsCodec.write(visibleProducts)

  if (!details) return
  const { productionTracking } = laboratoryConfigCodec.read(persistent.laboratoryConfig)
  const hasTrackingRight = hasAnyRight(laboratoryRights.seePrices, laboratoryRights.seeAllCities)
  session[contactDetailsKey(laboratory.id)] = contactDetailsCodec.write({
    ...details,
    address: cityAndDistrict(details),
    // Only the plan of the city's default laboratory counts, even for orders at another laboratory.
    tracksProduction: productionTracking && defaultLaboratory?.hasPlan === true && isClient && hasTrackingRight,
  })
}

/** `details` is undefined if the laboratory isn't in the selected city. */
const displayedLaboratory = ({ laboratories, defaultLaboratory }: LaboratoriesResponse) => {
  const laboratory = selectedLaboratory() ?? defaultLaboratory
  return { laboratory, details: laboratories.find(({ id }) => id === laboratory?.id) }
}

type PriceSettings = Pick<LaboratoriesResponse, 'priceVisibility' | 'privilege' | 'offer'>

/** The laboratory's setting for this practice overrides its setting for all practices. */
const visibilityForPractice = (settings: PriceSettings) => settings.privilege || settings.priceVisibility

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

// ---- One laboratory with its catalogue ----

const laboratoryWithCatalogue = (catalogue: LaboratoriesResponse) => {
  const { laboratories, classes } = catalogue
  if (laboratories.length === 0) return noLaboratories()
  const { laboratory, details } = displayedLaboratory(catalogue)
  return [
    laboratorySelect('idselectlabo', laboratories, laboratory),
    details && canSeeLaboratoryDetails()
      ? laboratoryContact(details.id, { ...details, address: cityAndDistrict(details) })
      : nothing,
    classes.length === 0
      ? emptyState(Lang_txt[txt.noCategoryOrProduct])
      : catalogueList(catalogue, (product, className) => productPrice(product, className, catalogue, details)),
  ]
}

// ---- The price of a product, or a button that asks for it ----

/** `laboratory` is undefined if its contact details are unknown. */
export const productPrice = (
  product: Pick<CatalogueProduct, 'name' | 'price' | 'discount'>,
  className: string,
  settings: PriceSettings,
  laboratory?: Laboratory,
): unknown => {
  if (!canSeePrices()) return hiddenValuePlaceholder('****')
  const visibility = visibilityForPractice(settings)
  if (visibility === priceVisibility.hidden) return nothing
  if (visibility === priceVisibility.shown) return shownPrice(product, settings.offer)
  return button(
    labelWithScreenReaderText(Lang_txt[txt.requestPrice], product.name),
    () => askForPrice(product.name, className, laboratory),
    { kind: 'secondary', icon: 'message' },
  )
}

const shownPrice = ({ price, discount }: Pick<CatalogueProduct, 'price' | 'discount'>, offerPercentage: string) => {
  if (isGuest()) return hiddenPrice()
  // A special offer replaces the product's own discount, even if the offer is 0 %.
  if (offerPercentage) return cataloguePrice(formatAmount((Number(price) * (100 - Number(offerPercentage))) / 100))
  return cataloguePrice(price, discount)
}

const askForPrice = (productName: string, className: string, laboratory?: Laboratory) => {
  const message = `${Lang_txt[txt.interestedInProduct]}\n${'*'.repeat(23)}\n${className}:${productName}`
  if (laboratory?.whatsapp) return mainWindow().openWhatsApp(laboratory.whatsapp, encodeURIComponent(message))
  if (laboratory?.phone) return mainWindow().dialNumber(laboratory.phone)
  showMessage('missingInformation', Lang_txt[txt.noContactDetails])
}

// ---- The screen ----

const content = () => {
  if (!canSeeCatalogue()) return nothing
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
    if (canEnterSection()) await loadLaboratories()
  },
  view: () => [
    parcelBoxTabs({ hasPlan: loaded?.hasPlan === true && canSeeParcelBoxPlan(), parcelCount: loaded?.parcels }),
    hasNoneOfRights(laboratoryRights.seeCatalogue, subscriptionRights.enter)
      ? notice(Lang_txt[txt.missingRights])
      : nothing,
    content(),
  ],
})

// Exported under the names that the platform's documentation uses.
export { askForPrice as fonction_DemanderDevi, loadLaboratories as function_AutoLoding_ALL }
