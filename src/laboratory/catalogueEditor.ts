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
import { classPicture, classPictureOrIconName } from '../core/lists/catalogue'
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
  iconButton,
  notice,
  pageHeader,
  row,
  segmentedControl,
  select,
  statusDot,
  switchWithStatus,
  tile,
  tileGrid,
} from '../core/ui'
import { outcomes } from '../core/wire/codec'
import {
  addProductClassRequest,
  changePriceVisibilityRequest,
  type EditableClass,
  type EditableProduct,
  fetchOwnCatalogueRequest,
  type OwnCatalogue,
  showOrHideProductClassRequest,
} from '../core/wire/laboratoryMenus'
import { type PracticeKind, practiceKinds } from '../core/wire/professions'
import { laboratoryRights, subscriptionRights } from '../core/wire/rights'
import { laboratoryTabs, parcelBoxTabs } from './navigation'
import { practiceKind, priceVisibilityOptions, selectionEffectMs, storePracticeKind } from './ownCatalogue'
import { openProductAddition, openProductEditor } from './products'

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
  // Other screens only show the tabs of the parcel box if a plan is stored.
  const { hasPlan, planOptions } = loadedCatalogue
  session.laboratoryPlan = hasPlan && canSeeParcelBoxPlan ? planOptions : undefined
}

const storePracticeKindAndReload = (kind: PracticeKind): void => {
  storePracticeKind(kind)
  reloadScreen(selectionEffectMs)
}

// ---- What the whole catalogue has: a setting for its prices, terms for individual dentists, classes and products ----

const visibilitySelectId = 'idlaboAfichePrixDevi'

const summaryCard = ({ priceVisibility, privileges, offers, classes, products }: OwnCatalogue) => {
  const label = Lang_txt[txt.publicDisplay]
  const options = priceVisibilityOptions()
  // Products whose class isn't in the catalogue aren't displayed.
  const productCount = products.filter(product => classes.some(({ id }) => id === product.class)).length
  return card([
    canChangeSettings
      ? html`
        <div class="price_display">
          ${select({ id: visibilitySelectId, label, value: priceVisibility, options })}
          ${canAddAndSave ? saveButton() : nothing}
        </div>`
      : row({ leading: 'eye', title: options.find(({ value }) => value === priceVisibility)?.label, text: label }),
    html`
      <div class="pair catalogue_counts">
        ${countButton('Privileges', Lang_txt[txt.privileges], privileges, () => openDentistList('Privileges'))}
        ${countButton('SpecialOffers', Lang_txt[txt.specialOffers], offers, () => openDentistList('SpecialOffers'))}
        ${countButton('Class', Lang_txt[txt.menuCategories], classes.length, () => showPanel('newClass'), 'plus')}
        ${countButton('Produits', Lang_txt[txt.menuProducts], productCount, () => showPanel('classOfNewProduct'), 'plus')}
      </div>`,
  ])
}

/** Says how many there are, and opens a list of them or, with a plus, lets the user add one. */
const countButton = (
  name: string,
  label: string,
  count: string | number,
  onTap: () => void,
  iconName: 'list' | 'plus' = 'list',
) => {
  const content = html`<span>${label}</span> <strong id="idNbr_${name}">${count}</strong>`
  if (!canAddAndSave) return html`<div>${content}</div>`
  const action = iconName === 'plus' ? Lang_txt[txt.add] : Lang_txt_G[txtG.list]
  return html`
    <button type="button" id="idAdd_${name}" @click=${onTap}>
      ${icon(iconName, 20)} ${content} <span class="unseen">${action}</span>
    </button>`
}

const openDentistList = (terms: 'Privileges' | 'SpecialOffers') =>
  openScreen(`HomeAplication_laboratoire_dentaire_p1_Menu-${terms}-List`, { target: 'content' })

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

// ---- Adding a class or a product ----

/** Takes the place of the catalogue while the user selects a new class, or the class of a new product. */
let openPanel: 'newClass' | 'classOfNewProduct' | undefined

const showPanel = (panel: typeof openPanel) => {
  openPanel = panel
  redrawScreen()
}

const newClassPanel = ({ classes, offered }: OwnCatalogue) => {
  const newNames = offered.filter(name => !classes.some(productClass => productClass.name === name))
  const tiles = newNames.map(name => classTile(name, () => addClass(name, classes.length + 1)))
  return classSelection('IDDIVCLASS_selecC', 'idselectClassC', tiles)
}

const newProductPanel = ({ classes }: OwnCatalogue) => {
  const tiles = classes.map(productClass => classTile(productClass.name, () => openProductAddition(productClass)))
  return classSelection('IDDIVCLASS_selecP', 'idselectClassP', tiles)
}

const classTile = (name: string, onTap: () => void) => tile({ icon: classPictureOrIconName(name), label: name, onTap })

const classSelection = (id: string, tilesId: string, tiles: unknown[]) => html`
  <section id=${id} class="class_panel">
    <header class="page_head">
      <h2 class="page_head_text">${Lang_txt[txt.chooseFromList]}</h2>
      ${iconButton('x', Lang_txt[txt.cancel], () => showPanel(undefined))}
    </header>
    ${tiles.length > 0 ? tileGrid(tiles, { id: tilesId }) : emptyState(Lang_txt[txt.noCategoryOrProduct])}
  </section>`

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
      canChangeSettings
        ? visibilitySwitch(productClass, index)
        : row({ leading: classPicture(name), title: name, trailing: visibilityDot(productClass) }),
      products.map(product => productRow(product, name)),
    ],
    { id: `aficheclass_${index}`, class: 'menu_class' },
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

const words = {
  fr: { shown: 'Affiché', hidden: 'Masqué' },
  ar: { shown: 'معروض', hidden: 'مخفي' },
  en: { shown: 'Shown', hidden: 'Hidden' },
}

const visibilityDot = ({ shown }: EditableClass | EditableProduct) =>
  statusDot(shown, localized(words)[shown ? 'shown' : 'hidden'])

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
      ${canEditProducts ? icon('pencil', 20) : nothing}`,
    onTap: canEditProducts ? () => openProductEditor({ ...product, className }) : undefined,
  })
}

// ---- The screen ----

const catalogueView = (catalogue: OwnCatalogue) => {
  if (openPanel === 'newClass') return newClassPanel(catalogue)
  if (openPanel === 'classOfNewProduct') return newProductPanel(catalogue)
  const { classes, products } = catalogue
  return [
    summaryCard(catalogue),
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
          hasPlan: loadedCatalogue.hasPlan && canSeeParcelBoxPlan,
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
