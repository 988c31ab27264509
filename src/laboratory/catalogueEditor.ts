// Edits a laboratory's catalogue for one kind of practice: its classes and products, and whether dentists see the prices.
import { html, nothing } from 'lit-html'
import './laboratory.css'
import { isGuest } from '../core/account/currentAccount'
import { guestFooter } from '../core/account/guest'
import { hasAnyRight, hasNoneOfRights } from '../core/account/rights'
import { menuTab, sectionMenu } from '../core/account/sectionMenu'
import { discountedPrice, formatPrice, isZeroOrMissing } from '../core/formats/amounts'
import { accountKindNames, Lang_txt, Lang_txt_G, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import * as txtG from '../core/langjs/txtG'
import { cardList } from '../core/lists/cardList'
import { classPicture } from '../core/lists/catalogue'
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
  notice,
  pageHeader,
  row,
  segmentedControl,
  select,
  statusDot,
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
import { laboratoryTabs } from './laboratoryTabs'
import {
  openProductEditor,
  practiceKind,
  priceVisibilityOptions,
  selectionEffectMs,
  storePracticeKind,
} from './ownCatalogue'
import { parcelBoxNavBar } from './parcelBoxNavBar'
import { visibilitySwitch } from './visibilitySwitch'

const canSeeParcelBoxPlan = hasAnyRight(subscriptionRights.enter)
const canChangeSettings = hasAnyRight(laboratoryRights.manageCatalogue)
const canAddAndSave = canChangeSettings && !isGuest()
const canEditProducts = hasAnyRight(laboratoryRights.editProducts)

let loadedCatalogue: OwnCatalogue | undefined

const loadCatalogue = async (): Promise<void> => {
  if (!hasAnyRight(laboratoryRights.enter)) return
  storePracticeKind(practiceKind)
  setLoadingOverlayVisible(true)
  loadedCatalogue = await sendRequest(fetchOwnCatalogueRequest, () => ({ practiceKind }))
  setLoadingOverlayVisible(false)
  // Other screens only show the navigation bar of the parcel box if a plan is stored.
  const { hasPlan, planOptions } = loadedCatalogue
  session.laboratoryPlan = hasPlan && canSeeParcelBoxPlan ? planOptions : undefined
}

const storePracticeKindAndReload = (kind: PracticeKind): void => {
  storePracticeKind(kind)
  reloadScreen(selectionEffectMs)
}

// ---- Which dentists see the prices: a setting for all dentists, and terms for individual ones ----

const visibilitySelectId = 'idlaboAfichePrixDevi'

const priceVisibilityCard = ({ priceVisibility, privileges, offers }: OwnCatalogue) => {
  const label = Lang_txt[txt.publicDisplay]
  const options = priceVisibilityOptions()
  return card([
    canChangeSettings
      ? html`
        <div class="price_display">
          ${select({ id: visibilitySelectId, label, value: priceVisibility, options })}
          ${canAddAndSave ? saveButton() : nothing}
        </div>`
      : row({ leading: 'eye', title: options.find(({ value }) => value === priceVisibility)?.label, text: label }),
    html`
      <div class="pair terms">
        ${termsCount('Privileges', Lang_txt[txt.privileges], privileges)}
        ${termsCount('SpecialOffers', Lang_txt[txt.specialOffers], offers)}
      </div>`,
  ])
}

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

// ---- A class with its products ----

const classCard = (productClass: EditableClass, index: number, products: EditableProduct[]) => {
  const title = html`${classPicture(productClass.name)} <strong>${productClass.name}</strong>`
  return card(
    [
      canChangeSettings
        ? visibilitySwitch({
            elementIds: {
              id: `id_BTN1_crcl_btn_${index}`,
              knobId: `id_BTN1_crcl_${index}`,
              stateId: `STATE_Btn_yn_aficheclass_${index}`,
            },
            label: title,
            item: productClass,
            toggleRequest: showOrHideProductClassRequest,
          })
        : // Use the CSS classes of the switch, so that the titles look the same with a dot as with a switch.
          html`<div class="outcome_switch">
            <span class="outcome_switch_label">${title}</span> ${visibilityDot(productClass)}
          </div>`,
      products.map(product => productRow(product, productClass)),
    ],
    { id: `aficheclass_${index}`, class: 'menu_class' },
  )
}

const words = {
  fr: { shown: 'Affiché', hidden: 'Masqué' },
  ar: { shown: 'معروض', hidden: 'مخفي' },
  en: { shown: 'Shown', hidden: 'Hidden' },
}

const visibilityDot = ({ shown }: EditableClass | EditableProduct) =>
  statusDot(shown, localized(words)[shown ? 'shown' : 'hidden'])

const productRow = (product: EditableProduct, productClass: EditableClass) => {
  const { id, name, price, discount } = product
  const discountBadge = isZeroOrMissing(discount) ? nothing : badge(`${Lang_txt[txt.discount]} ${discount}`, 'red')
  return row({
    id: `aficheproduits_${id}`,
    leading: visibilityDot(product),
    title: name,
    text: html`${Lang_txt[txt.price]} ${price} ${discountBadge}`,
    trailing: html`
      <strong class="net_price">${formatPrice(discountedPrice(price, discount))}</strong>
      ${canEditProducts ? icon('pencil', 20) : nothing}`,
    onTap: canEditProducts ? () => openProductEditor({ ...product, className: productClass.name }) : undefined,
  })
}

// ---- The screen ----

const catalogueView = (catalogue: OwnCatalogue) => [
  pageHeader(Lang_txt[txt.productList]),
  segmentedControl({
    id: 'idlabotypeclient',
    label: Lang_txt[txt.clients],
    value: practiceKind,
    options: practiceKinds.map(kind => ({ value: kind, label: accountKindNames[kind] })),
    onChange: storePracticeKindAndReload,
  }),
  additionPanel(catalogue) ?? [
    priceVisibilityCard(catalogue),
    catalogueTotals(catalogue, canAddAndSave),
    catalogue.classes.length === 0 ? emptyState(Lang_txt[txt.noCategoryOrProduct]) : nothing,
    cardList(catalogue.classes, (productClass, index) =>
      classCard(
        productClass,
        index,
        catalogue.products.filter(product => product.class === productClass.id),
      ),
    ),
  ],
]

export default defineScreen({
  window: 'framed',
  slidesIn: false,
  menu: () => sectionMenu(menuTab.laboratories),
  load: loadCatalogue,
  view: () => {
    const { seeCatalogue, editGallery, editWorkingHours } = laboratoryRights
    return [
      loadedCatalogue && [
        parcelBoxNavBar({
          hasPlan: loadedCatalogue.hasPlan && canSeeParcelBoxPlan,
          parcelCount: loadedCatalogue.parcels,
        }),
        laboratoryTabs(),
        hasAnyRight(seeCatalogue) ? catalogueView(loadedCatalogue) : nothing,
      ],
      hasNoneOfRights(editGallery, editWorkingHours, seeCatalogue) ? notice(Lang_txt[txt.missingRights]) : nothing,
      isGuest() ? guestFooter() : nothing,
    ]
  },
})

// Exported under the names that the platform's documentation uses.
export {
  loadCatalogue as function_AutoLoding,
  savePriceVisibility as function_idSaveGo,
  storePracticeKindAndReload as function_AutoLoding_sessionStorage,
}
