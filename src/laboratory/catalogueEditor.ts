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
import { setLoadingOverlayVisible, setPageVisible } from '../core/loadingOverlay'
import { openScreen, reloadScreen } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { defineScreen, redrawScreen } from '../core/screen'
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
  switchWithStatus,
} from '../core/ui'
import {
  addProductClassRequest,
  changePriceVisibilityRequest,
  type EditableClass,
  type EditableProduct,
  fetchOwnCatalogueRequest,
  type OwnCatalogue,
  showOrHideProductClassRequest,
} from '../core/wire/catalogues'
import { outcomes } from '../core/wire/codec'
import { type PracticeKind, practiceKinds } from '../core/wire/professions'
import { laboratoryRights, subscriptionRights } from '../core/wire/rights'
import { laboratoryTabs, parcelBoxTabs } from './navigation'
import { practiceKind, priceVisibilityOptions, selectionEffectMs, storePracticeKind } from './ownCatalogue'
import { openProductAddition } from './productAddition'
import { openProductEditor } from './productEditor'

const canSeeParcelBoxPlan = () => hasAnyRight(subscriptionRights.enter)
const canChangeSettings = () => hasAnyRight(laboratoryRights.manageCatalogue)
const canAddAndSave = () => canChangeSettings() && !isGuest()
const canEditProducts = () => hasAnyRight(laboratoryRights.editProducts)

let loadedCatalogue: OwnCatalogue | undefined

const loadCatalogue = async (): Promise<void> => {
  if (!hasAnyRight(laboratoryRights.enter)) return
  storePracticeKind(practiceKind)
  setLoadingOverlayVisible(true)
  loadedCatalogue = await sendRequest(fetchOwnCatalogueRequest, () => ({ practiceKind }))
  setLoadingOverlayVisible(false)
  // Other screens only show the tabs of the parcel box if a plan is stored.
  const { hasPlan, planOptions } = loadedCatalogue
  session.laboratoryPlan = hasPlan && canSeeParcelBoxPlan() ? planOptions : undefined
}

const storePracticeKindAndReload = (kind: PracticeKind): void => {
  storePracticeKind(kind)
  reloadScreen(selectionEffectMs)
}

// ---- The display of prices: a setting for all dentists, and terms for individual ones ----

const visibilitySelectId = 'idlaboAfichePrixDevi'

const priceVisibilityControl = (priceVisibility: string) => {
  const label = Lang_txt[txt.publicDisplay]
  const options = priceVisibilityOptions()
  if (!canChangeSettings())
    return row({ leading: 'eye', title: options.find(({ value }) => value === priceVisibility)?.label, text: label })
  return html`
    <div class="price_display">
      ${select({ id: visibilitySelectId, label, value: priceVisibility, options })}
      ${canAddAndSave() ? saveButton() : nothing}
    </div>`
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
  if (!canAddAndSave()) return html`<div>${content}</div>`
  const openList = () => openScreen(`HomeAplication_laboratoire_dentaire_p1_Menu-${kind}-List`, { target: 'content' })
  return html`<button type="button" @click=${openList}>${content}</button>`
}

// ---- How many classes and products there are, with lists for adding more ----

const classTotal = ({ classes, offered }: OwnCatalogue) => {
  const total = html`${Lang_txt[txt.menuCategories]} : <b id="idNbr_Class">${classes.length}</b>`
  const newNames = offered.filter(name => !classes.some(productClass => productClass.name === name))
  const options = newNames.map(name => ({ value: name, label: name }))
  return totalWithAdditions('idselectClassC', total, options, name => addClass(name, classes.length + 1))
}

const productTotal = ({ classes, products }: OwnCatalogue) => {
  // Products whose class isn't in the catalogue aren't displayed.
  const displayedProducts = products.filter(product => classes.some(({ id }) => id === product.class))
  const total = html`${Lang_txt[txt.menuProducts]} : <b id="idNbr_Produits">${displayedProducts.length}</b>`
  // The user first selects the class of the new product.
  const options = classes.map(({ id, name }) => ({ value: id, label: name }))
  return totalWithAdditions('idselectClassP', total, options, selectedId =>
    openProductAddition(classes.find(({ id }) => id === selectedId)!),
  )
}

const totalWithAdditions = (
  id: string,
  total: unknown,
  options: { value: string; label: string }[],
  onChange: (value: string) => void,
) => {
  if (!canAddAndSave()) return html`<div>${total}</div>`
  const label = html`${total} <span class="unseen">${Lang_txt[txt.add]}</span>`
  return select({ id, label, icon: 'plus', placeholder: Lang_txt[txt.chooseFromList], options, onChange })
}

const addClass = async (name: string, newClassCount: number): Promise<void> => {
  // On a hidden page, the user can't add the class a second time.
  setPageVisible(false)
  await sendRequest(addProductClassRequest, () => ({ name, practiceKind, count: String(newClassCount) }))
  reloadScreen()
}

// ---- A class with its products ----

const classCard = (productClass: EditableClass, index: number, products: EditableProduct[]) => {
  const { name } = productClass
  return card(
    [
      canChangeSettings()
        ? visibilitySwitch(productClass, index)
        : row({ leading: classPicture(name), title: name, trailing: visibilityDot(productClass) }),
      products.map(product => productRow(product, name)),
    ],
    { id: `aficheclass_${index}`, class: 'editable_class' },
  )
}

const visibilitySwitch = (productClass: EditableClass, index: number) => {
  const { id, name } = productClass
  return switchWithStatus({
    id: `id_BTN1_crcl_btn_${index}`,
    knobId: `id_BTN1_crcl_${index}`,
    stateId: `STATE_Btn_yn_aficheclass_${index}`,
    label: html`${classPicture(name)} <strong>${name}</strong>`,
    isOn: productClass.shown,
    action: async () => {
      const { outcome, shown } = await sendRequest(showOrHideProductClassRequest, () => ({ id }))
      if (outcome === outcomes.done) productClass.shown = shown
      return outcome
    },
    onDone: outcome => (outcome === outcomes.done ? redrawScreen() : reloadScreen()),
  })
}

const dotLabels = {
  fr: { shown: 'Affiché', hidden: 'Masqué' },
  ar: { shown: 'معروض', hidden: 'مخفي' },
  en: { shown: 'Shown', hidden: 'Hidden' },
}

const visibilityDot = ({ shown }: EditableClass | EditableProduct) =>
  statusDot(shown, localized(dotLabels)[shown ? 'shown' : 'hidden'])

const productRow = (product: EditableProduct, className: string) => {
  const { id, name, price, discount } = product
  const discountBadge = isZeroOrMissing(discount) ? nothing : badge(`${Lang_txt[txt.discount]} ${discount}`, 'red')
  return row({
    id: `aficheproduits_${id}`,
    leading: visibilityDot(product),
    title: name,
    text: html`${Lang_txt[txt.price]} ${price} ${discountBadge}`,
    trailing: html`
      <strong class="net_price">${formatPrice(discountedPrice(price, discount))}</strong>
      ${canEditProducts() ? icon('pencil', 20) : nothing}`,
    onTap: canEditProducts() ? () => openProductEditor({ ...product, className }) : undefined,
  })
}

// ---- The screen ----

const catalogueView = (catalogue: OwnCatalogue) => {
  const { priceVisibility, privileges, offers, classes, products } = catalogue
  return [
    card([
      priceVisibilityControl(priceVisibility),
      html`
        <div class="pair terms">
          ${termsCount('Privileges', Lang_txt[txt.privileges], privileges)}
          ${termsCount('SpecialOffers', Lang_txt[txt.specialOffers], offers)}
        </div>
        ${classTotal(catalogue)} ${productTotal(catalogue)}`,
    ]),
    classes.length === 0 ? emptyState(Lang_txt[txt.noCategoryOrProduct]) : nothing,
    cardList(classes, (productClass, index) =>
      classCard(
        productClass,
        index,
        products.filter(product => product.class === productClass.id),
      ),
    ),
  ]
}

const practiceKindControl = () =>
  segmentedControl({
    id: 'idlabotypeclient',
    label: Lang_txt[txt.clients],
    value: practiceKind,
    options: practiceKinds.map(kind => ({ value: kind, label: accountKindNames[kind] })),
    onChange: storePracticeKindAndReload,
  })

export default defineScreen({
  window: 'framed',
  slidesIn: false,
  menu: () => sectionMenu(menuTab.laboratories),
  load: loadCatalogue,
  view: () => {
    const { seeCatalogue, editGallery, editWorkingHours } = laboratoryRights
    return [
      loadedCatalogue && [
        parcelBoxTabs({
          hasPlan: loadedCatalogue.hasPlan && canSeeParcelBoxPlan(),
          parcelCount: loadedCatalogue.parcels,
        }),
        laboratoryTabs(),
        hasAnyRight(seeCatalogue)
          ? [pageHeader(Lang_txt[txt.productList]), practiceKindControl(), catalogueView(loadedCatalogue)]
          : nothing,
      ],
      hasNoneOfRights(editGallery, editWorkingHours, seeCatalogue) ? notice(Lang_txt[txt.missingRights]) : nothing,
      isGuest() ? guestFooter() : nothing,
    ]
  },
})

// Exported under the names that the platform's documentation uses.
export {
  addClass as function_selectClassC,
  loadCatalogue as function_AutoLoding,
  savePriceVisibility as function_idSaveGo,
  storePracticeKindAndReload as function_AutoLoding_sessionStorage,
}
