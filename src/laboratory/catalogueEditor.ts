// Edits a laboratory's catalogue for one kind of practice: its classes and products, and whether dentists see the prices.
import { html, nothing } from 'lit-html'
import './laboratory.css'
import { isGuest } from '../core/account/currentAccount'
import { guestFooter } from '../core/account/guest'
import { hasAnyRight, hasNoneOfRights } from '../core/account/rights'
import { menuTab, sectionMenu } from '../core/account/sectionMenu'
import { discountedPrice, formatPrice, isZeroOrMissing } from '../core/formats/amounts'
import { accountKindNames, Lang_txt, Lang_txt_G } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import * as txtG from '../core/langjs/txtG'
import { cardList } from '../core/lists/cardList'
import { setLoadingOverlayVisible } from '../core/loadingOverlay'
import { openScreen, reloadScreen } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { defineScreen } from '../core/screen'
import { session } from '../core/storage/stores'
import {
  badge,
  buttonWithStatus,
  card,
  emptyState,
  icon,
  iconButton,
  notice,
  pageFooter,
  pageHeader,
  row,
  segmentedControl,
  select,
  tile,
  tileGrid,
} from '../core/ui'
import { outcomes } from '../core/wire/codec'
import {
  changePriceVisibilityRequest,
  type EditableClass,
  type EditableProduct,
  fetchOwnCatalogueRequest,
  type OwnCatalogue,
  showOrHideProductClassRequest,
} from '../core/wire/laboratoryMenus'
import { type PracticeKind, practiceKinds } from '../core/wire/professions'
import { laboratoryRights, subscriptionRights } from '../core/wire/rights'
import { additionPanel, catalogueTotals } from './catalogueAdditions'
import { priceVisibilityLabels, priceVisibilityOptions, productClassIcon, visibilityDot } from './labels'
import { editorTabButton, editorTabs } from './laboratoryEditorHeader'
import { openProductEditor, practiceKind, selectionEffectMs, storePracticeKind } from './ownCatalogue'
import { parcelBoxNavBar } from './parcelBoxNavBar'
import { visibilitySwitch } from './visibilitySwitch'

// What users see depends on their rights:
//
//   `seeCatalogue`      the catalogue. Without it, they only see buttons for the gallery and the working hours
//   `manageCatalogue`   also the settings and, except for guests, the buttons for adding and saving
//   `editProducts`      products open in the editor when they are tapped
const canSeeCatalogue = hasAnyRight(laboratoryRights.seeCatalogue)
const canSeeSettings = hasAnyRight(laboratoryRights.manageCatalogue)
const canAddAndSave = canSeeSettings && !isGuest()
const canEditProducts = hasAnyRight(laboratoryRights.editProducts)

let loadedCatalogue: OwnCatalogue | undefined

const hasVisibleParcelBoxPlan = (catalogue?: OwnCatalogue) =>
  catalogue?.hasPlan === true && hasAnyRight(subscriptionRights.enter)

const loadCatalogue = async (): Promise<void> => {
  if (!hasAnyRight(laboratoryRights.enter)) return
  storePracticeKind(practiceKind)
  setLoadingOverlayVisible(true)
  loadedCatalogue = await sendRequest(fetchOwnCatalogueRequest, () => ({ practiceKind }))
  setLoadingOverlayVisible(false)
  // Other screens only show the navigation bar of the parcel box if a plan is stored.
  session.laboratoryPlan = hasVisibleParcelBoxPlan(loadedCatalogue) ? loadedCatalogue.planOptions : undefined
}

const storePracticeKindAndReload = (kind: PracticeKind): void => {
  storePracticeKind(kind)
  reloadScreen(selectionEffectMs)
}

// ---- Which dentists see the prices: a setting for all dentists, and terms for individual ones ----

const visibilitySelectId = 'idlaboAfichePrixDevi'

const saveButton = () =>
  buttonWithStatus(html`<span class="unseen">${Lang_txt_G[txtG.save]}</span>`, savePriceVisibility, {
    id: 'idSaveGo',
    stateId: 'STATE_Btn_idSaveGo',
    icon: 'check',
    kind: 'secondary',
    afterOutcome: { [outcomes.done]: reloadScreen },
  })

const savePriceVisibility = async () => {
  const { value } = document.getElementById(visibilitySelectId) as HTMLSelectElement
  return (await sendRequest(changePriceVisibilityRequest, () => ({ practiceKind, priceVisibility: value }))).outcome
}

/** The number of dentists who have such terms. For users who can change the terms, this is a button. */
const termsCount = (kind: 'Privileges' | 'SpecialOffers', label: string, dentistCount: string) => {
  const content = html`<span>${label}</span> ${badge(dentistCount)}`
  if (!canAddAndSave) return html`<div>${content}</div>`
  const openList = () => openScreen(`HomeAplication_laboratoire_dentaire_p1_Menu-${kind}-List`, { target: 'content' })
  return html`<button type="button" @click=${openList}>${content}</button>`
}

const priceVisibilityCard = ({ priceVisibility: savedVisibility, privileges, offers }: OwnCatalogue) =>
  card([
    canSeeSettings
      ? html`
        <div class="price_display">
          ${select({
            id: visibilitySelectId,
            label: Lang_txt[txt.publicDisplay],
            value: savedVisibility,
            options: priceVisibilityOptions(),
            disabled: isGuest(),
          })}
          ${canAddAndSave ? saveButton() : nothing}
        </div>`
      : row({ leading: 'eye', title: priceVisibilityLabels()[savedVisibility], text: Lang_txt[txt.publicDisplay] }),
    html`
      <div class="pair terms">
        ${termsCount('Privileges', Lang_txt[txt.privileges], privileges)}
        ${termsCount('SpecialOffers', Lang_txt[txt.specialOffers], offers)}
      </div>`,
  ])

// ---- A class with its products ----

const classSwitch = (productClass: EditableClass, index: number, label: unknown) =>
  visibilitySwitch({
    elementIds: {
      id: `id_BTN1_crcl_btn_${index}`,
      knobId: `id_BTN1_crcl_${index}`,
      stateId: `STATE_Btn_yn_aficheclass_${index}`,
    },
    label,
    item: productClass,
    toggleRequest: showOrHideProductClassRequest,
  })

const classTitleWithDot = ({ shown }: EditableClass, title: unknown) =>
  // Use the CSS classes of the switch, so that the titles look the same with a dot as with a switch.
  html`<div class="outcome_switch">
    <span class="outcome_switch_label">${title}</span> ${visibilityDot(shown)}
  </div>`

const productDetails = ({ price, discount }: EditableProduct) => {
  const discountBadge = isZeroOrMissing(discount) ? nothing : badge(`${Lang_txt[txt.discount]} ${discount}`, 'red')
  return html`${Lang_txt[txt.price]} ${price} ${discountBadge}`
}

const productRow = (product: EditableProduct, productClass: EditableClass) => {
  const priceToPay = formatPrice(discountedPrice(product.price, product.discount))
  return row({
    id: `aficheproduits_${product.id}`,
    leading: visibilityDot(product.shown),
    title: product.name,
    text: productDetails(product),
    trailing: html`
      <strong class="net_price">${priceToPay}</strong>
      ${canEditProducts ? icon('pencil', 20) : nothing}`,
    onTap: canEditProducts ? () => openProductEditor({ ...product, className: productClass.name }) : undefined,
  })
}

const classCard = (productClass: EditableClass, index: number, products: EditableProduct[]) => {
  const title = html`${productClassIcon(productClass.name)} <strong>${productClass.name}</strong>`
  return card(
    [
      canSeeSettings ? classSwitch(productClass, index, title) : classTitleWithDot(productClass, title),
      products.map(product => productRow(product, productClass)),
    ],
    { id: `aficheclass_${index}`, class: 'menu_class' },
  )
}

// ---- The screen ----

const catalogueContent = (catalogue: OwnCatalogue) => {
  const { classes, products } = catalogue
  const productsOf = ({ id }: EditableClass) => products.filter(product => product.class === id)
  return [
    priceVisibilityCard(catalogue),
    // Users who can add to the catalogue see the totals in the footer.
    canAddAndSave ? nothing : catalogueTotals(catalogue, { canAdd: false }),
    classes.length ? nothing : card(emptyState(Lang_txt[txt.noCategoryOrProduct])),
    cardList(classes, (productClass, index) => classCard(productClass, index, productsOf(productClass))),
  ]
}

const catalogueView = (catalogue: OwnCatalogue) => {
  const editorButtons = editorTabs.map(editorTabButton)
  // Without the catalogue, these buttons are all that the screen contains, so show them as large tiles.
  if (!canSeeCatalogue) return tileGrid(editorButtons.map(tile))
  const smallButtons = editorButtons.map(({ icon, label, onTap, hidden }) => iconButton(icon, label, onTap, { hidden }))
  const panel = additionPanel(catalogue)
  return [
    pageHeader(Lang_txt[txt.productList], { actions: smallButtons }),
    segmentedControl({
      id: 'idlabotypeclient',
      label: Lang_txt[txt.clients],
      value: practiceKind,
      options: practiceKinds.map(kind => ({ value: kind, label: accountKindNames[kind] })),
      onChange: storePracticeKindAndReload,
    }),
    panel ?? catalogueContent(catalogue),
    canAddAndSave && !panel ? pageFooter(catalogueTotals(catalogue, { canAdd: true })) : nothing,
  ]
}

export default defineScreen({
  window: 'framed',
  slidesIn: false,
  menu: () => sectionMenu(menuTab.laboratories),
  load: loadCatalogue,
  view: () => {
    const { seeCatalogue, editGallery, editWorkingHours } = laboratoryRights
    const hasNothingToShow = hasNoneOfRights(editGallery, editWorkingHours, seeCatalogue)
    return html`
      ${parcelBoxNavBar({ hasPlan: hasVisibleParcelBoxPlan(loadedCatalogue), parcelCount: loadedCatalogue?.parcels })}
      ${hasNothingToShow ? notice(Lang_txt[txt.missingRights]) : nothing}
      ${loadedCatalogue && catalogueView(loadedCatalogue)}
      ${isGuest() ? guestFooter() : nothing}`
  },
})

// Exported under the names that the platform's documentation uses.
export {
  loadCatalogue as function_AutoLoding,
  savePriceVisibility as function_idSaveGo,
  storePracticeKindAndReload as function_AutoLoding_sessionStorage,
}
