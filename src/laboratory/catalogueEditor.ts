// Edits a laboratory's catalogue for one kind of practice: its classes and products, and whether dentists see the prices.
import { html, nothing } from 'lit-html'
import './laboratory.css'
import { isGuest } from '../core/account/currentAccount'
import { guestFooter } from '../core/account/guest'
import { currentUserRights, hasAnyRight, hasNoneOfRights } from '../core/account/rights'
import { menuTab, sectionMenu } from '../core/account/sectionMenu'
import { accountKindNames, Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { lazyCardList } from '../core/lists/longList'
import { setLoadingOverlayVisible } from '../core/loadingOverlay'
import { reloadScreen } from '../core/navigation'
import { defineScreen, redrawScreen } from '../core/screen'
import { noPlan } from '../core/storage/keys'
import { session } from '../core/storage/stores'
import {
  card,
  emptyState,
  iconButton,
  notice,
  pageFooter,
  pageHeader,
  segmentedControl,
  tile,
  tileGrid,
} from '../core/ui'
import type { OwnCatalogue } from '../core/wire/laboratoryMenus'
import { type PracticeKind, practiceKinds } from '../core/wire/professions'
import { laboratoryRights, subscriptionRights } from '../core/wire/rights'
import { catalogueTotals, totalsWithAddButtons } from './catalogueTotals'
import { editorTabButton, editorTabs } from './laboratoryEditorHeader'
import { fetchOwnCatalogue } from './ownCatalogue'
import { parcelBoxNavBar } from './parcelBoxNavBar'
import { pricesCard } from './pricesCard'
import { productClassCard } from './productClassCard'
import { classOfNewProductPanel, newClassPanel } from './productClassPanel'
import { selectedPracticeKind, selectionEffectMs, selectPracticeKind } from './screenParams'

// What users see depends on their rights:
//
//   `seeCatalogue`      the catalogue. Without it, they only see buttons for the gallery and the working hours
//   `manageCatalogue`   also the settings and, except for guests, the buttons for adding and saving
//   `editProducts`      products open in the editor when they are tapped
const rights = currentUserRights()
const canSeeCatalogue = hasAnyRight(rights, laboratoryRights.seeCatalogue)
const canSeeSettings = hasAnyRight(rights, laboratoryRights.manageCatalogue)
const canAddAndSave = canSeeSettings && !isGuest()
const canEditProducts = hasAnyRight(rights, laboratoryRights.editProducts)

let loadedCatalogue: OwnCatalogue | undefined

/** Each panel replaces the catalogue while the user is adding something. */
const panels = { class: newClassPanel, product: classOfNewProductPanel }
let openPanel: keyof typeof panels | undefined

const showPanel = (panel?: keyof typeof panels) => {
  openPanel = panel
  redrawScreen()
}
const closePanel = () => showPanel()

const hasVisibleParcelBoxPlan = (catalogue?: OwnCatalogue) =>
  catalogue?.hasPlan === true && hasAnyRight(rights, subscriptionRights.enter)

const loadCatalogue = async (): Promise<void> => {
  if (!hasAnyRight(rights, laboratoryRights.enter)) return
  // If the user has selected no kind of practice yet, store the default one. The shell needs it to remember the scroll
  // position of each kind's catalogue.
  selectPracticeKind(selectedPracticeKind())
  setLoadingOverlayVisible(true)
  loadedCatalogue = await fetchOwnCatalogue()
  setLoadingOverlayVisible(false)
  // Other screens only show the navigation bar of the parcel box if a plan is stored.
  session.laboratoryPlan = hasVisibleParcelBoxPlan(loadedCatalogue) ? loadedCatalogue.planOptions : noPlan
}

const showCatalogueFor = (kind: PracticeKind): void => {
  selectPracticeKind(kind)
  reloadScreen(selectionEffectMs)
}

const classList = ({ classes, products }: OwnCatalogue) =>
  lazyCardList(
    classes,
    (productClass, index) =>
      productClassCard({
        productClass,
        index,
        products: products.filter(product => product.class === productClass.id),
        canHideClass: canSeeSettings,
        canEditProducts,
      }),
    // The list can't notice this change by itself, because the class remains the same object.
    { rerenderOnChangeOf: ({ shown }) => shown },
  )

const catalogueContent = (catalogue: OwnCatalogue) => [
  pricesCard(catalogue, { canSeeSettings, canSave: canAddAndSave }),
  // Users who can add to the catalogue see the totals on the buttons in the footer.
  canAddAndSave ? nothing : catalogueTotals(catalogue),
  catalogue.classes.length ? nothing : card(emptyState(Lang_txt[txt.noCategoryOrProduct])),
  classList(catalogue),
]

const catalogueView = (catalogue: OwnCatalogue) => {
  const editorButtons = editorTabs.map(editorTabButton)
  // Without the catalogue, these buttons are all that the screen contains, so show them as large tiles.
  if (!canSeeCatalogue) return tileGrid(editorButtons.map(tile))
  const smallButtons = editorButtons.map(({ icon, label, onTap, hidden }) => iconButton(icon, label, onTap, { hidden }))
  return [
    pageHeader(Lang_txt[txt.productList], { actions: smallButtons }),
    segmentedControl({
      id: 'idlabotypeclient',
      label: Lang_txt[txt.clients],
      value: selectedPracticeKind(),
      options: practiceKinds.map(kind => ({ value: kind, label: accountKindNames[kind] })),
      onChange: showCatalogueFor,
    }),
    openPanel ? panels[openPanel](catalogue, closePanel) : catalogueContent(catalogue),
    canAddAndSave && !openPanel ? pageFooter(totalsWithAddButtons(catalogue, showPanel)) : nothing,
  ]
}

export default defineScreen({
  window: 'framed',
  slidesIn: false,
  menu: () => sectionMenu(menuTab.laboratories),
  load: loadCatalogue,
  getCloseAction: () => (openPanel ? closePanel : undefined),
  view: () => {
    const { seeCatalogue, editGallery, editWorkingHours } = laboratoryRights
    const hasNothingToShow = hasNoneOfRights(rights, editGallery, editWorkingHours, seeCatalogue)
    return html`
      ${parcelBoxNavBar({ hasPlan: hasVisibleParcelBoxPlan(loadedCatalogue), parcelCount: loadedCatalogue?.parcels })}
      ${hasNothingToShow ? notice(Lang_txt[txt.missingRights]) : nothing}
      ${loadedCatalogue && catalogueView(loadedCatalogue)}
      ${isGuest() ? guestFooter() : nothing}`
  },
})

// Exported under the names that the platform's documentation uses.
export { loadCatalogue as function_AutoLoding, showCatalogueFor as function_AutoLoding_sessionStorage }
