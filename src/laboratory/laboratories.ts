// Shows practices the laboratories of a city, or one laboratory with its catalogue.
import { html, nothing } from 'lit-html'
import './laboratory.css'
import { isGuest } from '../core/account'
import { formatPrice, isZeroOrMissing } from '../core/formats/amounts'
import { joinNonEmpty } from '../core/formats/joinNonEmpty'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { catalogueList, cityAndDistrict } from '../core/lists/catalogue'
import { citySelect, selectedCity } from '../core/lists/citySelect'
import { laboratorySelect, offerOtherLaboratories, switchToLaboratory } from '../core/lists/laboratorySelect'
import { longList } from '../core/lists/longList'
import { menuTab, function_MENU as sectionMenu } from '../core/menus'
import { reloadScreen } from '../core/navigation'
import { ask } from '../core/request/ask'
import { refreshOnResume } from '../core/request/refresh'
import { hasAnyRight, lacksRights, permissions } from '../core/rights'
import { defineScreen, draw } from '../core/screen'
import { shell } from '../core/shell'
import { noPlan } from '../core/storage/keys'
import { persistent, session } from '../core/storage/stores'
import {
  avatar,
  badge,
  button,
  card,
  emptyState,
  icon,
  labelWithContext,
  loadingState,
  notice,
  oldPrice,
  pageHeader,
  row,
} from '../core/ui'
import { showMessage } from '../core/ui/popup'
import { redactionMark } from '../core/ui/redactionMark'
import {
  allLaboratoriesId,
  type Catalogue,
  type CatalogueProduct,
  cityLaboratoriesCode,
  defaultLaboratoryId,
  IDLABO_list_ClassProduits,
  type Laboratory,
} from '../core/wire/laboratories'
import { successCode } from '../core/wire/responseCodes'
import { laboratoryRights, subscriptionRights } from '../core/wire/rights'
import { displayedPrice } from './displayedPrice'
import { parcelBoxNav } from './parcelBoxNav'
import { readStoredLaboratories, storeCatalogue, storeContactDetails, storeLaboratories } from './storedCopies'
import { canSeeDetails, laboratoryInfoCard } from './viewedLaboratory'

const rights = permissions()
const canSeeCatalogue = hasAnyRight(rights, laboratoryRights.seeCatalogue)
const canSeePrices = hasAnyRight(rights, laboratoryRights.seePrices)

/** With `cityLaboratoriesCode`, it lists the laboratories of the city. Otherwise, it contains one laboratory's catalogue. */
let response: Catalogue | undefined

/** The details of the displayed laboratory, if known. */
let details: Laboratory | undefined

// ---- Which laboratory is displayed ----

/** The laboratory that the user has selected in this session, if any. */
const selectedLaboratory = () => {
  const [id = '', name = ''] = session.selectedCatalogue.split('@')
  return id ? { id, name } : undefined
}

/** What to request while no laboratory is selected: the host laboratory if there is one, otherwise all of the city. */
const idWithoutSelection = () => {
  const hasHostLaboratory = !['', 'n'].includes(persistent.hasHostLaboratory)
  return hasHostLaboratory ? defaultLaboratoryId : allLaboratoriesId
}

const requestedId = () => selectedLaboratory()?.id ?? idWithoutSelection()

const displayedLaboratory = () => selectedLaboratory() ?? response?.first

/** Returns the function that goes back from the selected laboratory to the city's list, or undefined if that isn't possible. */
const laboratoryCloseAction = () => {
  const isOpenedFromList = selectedLaboratory() !== undefined && idWithoutSelection() === allLaboratoriesId
  if (!isOpenedFromList) return undefined
  return () => {
    session.selectedCatalogue = ''
    reloadScreen()
  }
}

// ---- Loading ----

const findDetails = ({ laboratories }: Catalogue) => {
  const displayedId = displayedLaboratory()?.id
  const isDisplayed = ({ id }: Laboratory) => id === displayedId
  // If the laboratory is in another city than the selected one, its details were stored with that city's list.
  return laboratories.find(isDisplayed) ?? readStoredLaboratories().find(isDisplayed)
}

/** Stores the catalogue and the contact details for the screens that show them without requesting them. */
const storeCopies = (catalogue: Catalogue) => {
  storeLaboratories(catalogue, details)
  const laboratory = displayedLaboratory()
  if (catalogue.laboratories.length === 0 || !laboratory) return
  storeCatalogue(laboratory.id, catalogue)
  if (details) storeContactDetails(details, catalogue)
}

/** Loads the laboratories of the city, or the catalogue of the displayed laboratory. */
const function_AutoLoding_ALL = async (onFailure?: () => void) => {
  if (!hasAnyRight(rights, laboratoryRights.enter)) return
  const laboratory = requestedId()
  const newResponse = await ask(IDLABO_list_ClassProduits, () => ({ laboratory, city: selectedCity() }), {
    codes: [successCode, cityLaboratoriesCode],
    fallback: onFailure,
  })
  // If the user has selected another laboratory meanwhile, the screen is about to reload, and this is the wrong catalogue.
  if (laboratory !== requestedId()) return
  response = newResponse
  if (response.subscribed) session.practicePlan = hasAnyRight(rights, subscriptionRights.enter) ? 'y' : noPlan
  if (response.code === successCode && canSeeCatalogue) {
    details = findDetails(response)
    storeCopies(response)
  }
  draw()
  await offerOtherLaboratories()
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

/** A laboratory that has no products yet, and therefore can't be opened. */
const emptyLaboratoryCard = ({ name, picture, city, district, phone }: Laboratory) => {
  const phoneLine = phone && [phone, html`<br>`]
  return card(
    row({
      leading: avatar(name, picture),
      title: name,
      text: html`${joinNonEmpty(' / ', city, district)}<br>${phoneLine}${badge(Lang_txt[txt.noProductsFound], 'red')}`,
    }),
  )
}

const laboratoryList = ({ laboratories, bare: emptyLaboratories }: Catalogue) => {
  const all = [...laboratories, ...emptyLaboratories]
  if (all.length === 0) return noLaboratories()
  return longList(all, (laboratory, index) => {
    const hasProducts = index < laboratories.length
    return hasProducts ? laboratoryCard(laboratory) : emptyLaboratoryCard(laboratory)
  })
}

// ---- One laboratory ----

const messageDivider = '*'.repeat(23)

/** Asks the laboratory for a product's price, by WhatsApp if possible, otherwise by phone. */
const fonction_DemanderDevi = (productName: string, className: string) => {
  const { phone = '', whatsapp = '' } = details ?? {}
  const message = `${Lang_txt[txt.interestedInProduct]}\n${messageDivider}\n${className}:${productName}`
  if (whatsapp) return shell().whatsapp_globalfonction(whatsapp, encodeURIComponent(message))
  if (phone) return shell().phonecall_globalfonction(phone)
  // Users who can't see details get no phone numbers from the servers, even if the laboratory has some.
  const reason = canSeeDetails() ? txt.noContactDetails : txt.missingRights
  showMessage('tmp4', Lang_txt[reason], { closesOnTap: true })
}

const priceCell = (product: CatalogueProduct, className: string, catalogue: Catalogue) => {
  const price = displayedPrice(product, catalogue, { canSeePrices })
  if (price === 'notAllowed') return redactionMark('****')
  if (price === 'none') return ''
  if (price === 'onRequest')
    return button(
      labelWithContext(Lang_txt[txt.requestPrice], product.name),
      () => fonction_DemanderDevi(product.name, className),
      { kind: 'secondary', icon: 'message' },
    )
  const { current, withoutDiscount } = price
  const amount = (value: string) => (isGuest() ? redactionMark(formatPrice('**')) : formatPrice(value))
  const isUnset = isZeroOrMissing(current) && !withoutDiscount
  return html`<span class="price">${withoutDiscount ? oldPrice(amount(withoutDiscount)) : ''}<strong>${isUnset ? '-' : amount(current)}</strong></span>`
}

const classesAndProducts = (catalogue: Catalogue) => {
  if (catalogue.classes.length === 0) return emptyState(Lang_txt[txt.noCategoryOrProduct])
  return catalogueList(catalogue, (product, className) => priceCell(product, className, catalogue))
}

const oneLaboratory = (catalogue: Catalogue) => {
  const { laboratories } = catalogue
  if (laboratories.length === 0) return noLaboratories()
  const infoCard = (laboratory: Laboratory) =>
    laboratoryInfoCard(laboratory.id, { ...laboratory, address: cityAndDistrict(laboratory), plan: '' })
  return [
    laboratorySelect('idselectlabo', laboratories, displayedLaboratory()),
    details && canSeeDetails() ? infoCard(details) : nothing,
    classesAndProducts(catalogue),
  ]
}

// ---- The screen ----

const content = () => {
  if (!hasAnyRight(rights, laboratoryRights.enter)) return nothing
  if (!response) return loadingState()
  if (!canSeeCatalogue) return nothing
  const isCityList = response.code === cityLaboratoriesCode
  const laboratory = isCityList ? undefined : displayedLaboratory()
  const title = Lang_txt[txt.laboratories]
  return [
    pageHeader(laboratory ? labelWithContext(title, laboratory.name) : title, { back: laboratoryCloseAction() }),
    hasAnyRight(rights, laboratoryRights.seeAllCities) ? citySelect() : nothing,
    isCityList ? laboratoryList(response) : oneLaboratory(response),
  ]
}

export default defineScreen({
  window: 'framed',
  slidesIn: false,
  menu: () => sectionMenu(menuTab.laboratories),
  load: async () => {
    persistent.viewedLaboratoryId = ''
    await function_AutoLoding_ALL()
    // Prices may have changed when the app resumes.
    refreshOnResume(function_AutoLoding_ALL)
  },
  getCloseAction: laboratoryCloseAction,
  view: () => {
    const hasPlan = response?.subscribed === true && hasAnyRight(rights, subscriptionRights.enter)
    const hasNothingToShow = lacksRights(rights, laboratoryRights.seeCatalogue, subscriptionRights.enter)
    return [
      parcelBoxNav({ hasPlan, parcelCount: response?.parcels }),
      hasNothingToShow ? notice(Lang_txt[txt.missingRights]) : nothing,
      content(),
    ]
  },
})
