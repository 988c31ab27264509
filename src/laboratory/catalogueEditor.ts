// Edits a laboratory's catalogue for one kind of practice: its classes and products, and whether dentists see the prices.
import { html, nothing } from 'lit-html'
import './laboratory.css'
import { isGuest } from '../core/account'
import { guestFooter } from '../core/guest'
import { accountKindNames, Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { lazyCardList } from '../core/lists/longList'
import { setLoadingOverlayVisible } from '../core/loadingOverlay'
import { menuTab, sectionMenu } from '../core/menus'
import { openScreen, reloadScreen } from '../core/navigation'
import { currentUserRights, hasAnyRight, hasNoneOfRights } from '../core/rights'
import { defineScreen } from '../core/screen'
import { noPlan } from '../core/storage/keys'
import { session } from '../core/storage/stores'
import {
  badge,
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
import type { EditableClass, OwnCatalogue } from '../core/wire/laboratoryMenus'
import { type PracticeKind, practiceKinds } from '../core/wire/professions'
import { laboratoryRights, subscriptionRights } from '../core/wire/rights'
import {
  catalogueTotalsRow,
  getCloseProductClassPanelAction,
  isProductClassPanelOpen,
  productClassSelectionPanel,
} from './catalogueAdditions'
import { fetchOwnCatalogue } from './ownCatalogue'
import { parcelBoxNavBar } from './parcelBoxNavBar'
import { priceVisibilityControl, priceVisibilityText } from './priceVisibilityControl'
import { productClassCard } from './productClassCard'
import { selectedPracticeKind, selectionEffectMs, selectPracticeKind } from './screenParams'

const { seeCatalogue, editGallery, editWorkingHours, manageCatalogue, editProducts } = laboratoryRights
const rights = currentUserRights()
const canSeeCatalogue = hasAnyRight(rights, seeCatalogue)
const canHideClasses = hasAnyRight(rights, manageCatalogue)
const canEditProducts = hasAnyRight(rights, editProducts)
/** Whether the user can add classes and products, and choose whether dentists see the prices. */
const canManageCatalogue = canHideClasses && !isGuest()

/** Undefined while the catalogue is loading. */
let loadedCatalogue: OwnCatalogue | undefined

/** Whether the laboratory has a subscription plan for the parcel box, and the user may see this plan. */
const canSeeParcelBoxPlan = (catalogue?: OwnCatalogue) =>
  catalogue?.plan === 'y' && hasAnyRight(rights, subscriptionRights.enter)

/**
 * If the user hasn't selected a kind of practice yet, stores the default one. The shell needs a stored kind to remember the
 * scroll position of each kind's catalogue.
 */
const storeDefaultPracticeKind = () => selectPracticeKind(selectedPracticeKind())

/**
 * Stores the laboratory's parcel-box plan for other screens, which only show the navigation bar of the parcel box if there
 * is a plan. Stores `noPlan` if the laboratory has none, or if the user may not see it.
 */
const storeParcelBoxPlanForOtherScreens = (catalogue: OwnCatalogue) => {
  session.laboratoryPlan = canSeeParcelBoxPlan(catalogue) ? catalogue.planOptions : noPlan
}

/** Loads the laboratory's catalogue for the selected kind of practice, such as dental surgeons. */
const loadCatalogue = async (): Promise<void> => {
  const canEnterSection = hasAnyRight(rights, laboratoryRights.enter)
  if (!canEnterSection) return
  // The shell remembers a scroll position for each kind of practice, so it has to know the kind.
  storeDefaultPracticeKind()
  setLoadingOverlayVisible(true)
  loadedCatalogue = await fetchOwnCatalogue()
  setLoadingOverlayVisible(false)
  // The response also contains the plan for the parcel box. Other screens need it for their navigation bar.
  storeParcelBoxPlanForOtherScreens(loadedCatalogue)
}

/** Called when the user selects another kind of practice. Reloads the screen with the catalogue for this kind. */
const showCatalogueFor = (kind: PracticeKind): void => {
  selectPracticeKind(kind)
  reloadScreen(selectionEffectMs)
}

// ---- The header ----

/**
 * Renders the title of the catalogue, with buttons that open the gallery and the working hours. Users who can't see the
 * catalogue get large buttons without a title.
 */
const header = () => {
  const buttons = [
    {
      icon: 'images',
      label: Lang_txt[txt.gallery],
      onTap: () => openScreen('HomeAplication_laboratoire_dentaire_p1-GalleryEdit', { target: 'content' }),
      hidden: !hasAnyRight(rights, editGallery),
    },
    {
      icon: 'clock',
      label: Lang_txt[txt.workingHours],
      onTap: () => openScreen('HomeAplication_laboratoire_dentaire_p1-WorktimeEdit', { target: 'content' }),
      hidden: !hasAnyRight(rights, editWorkingHours),
    },
  ] as const
  if (!canSeeCatalogue) {
    const largeButtons = buttons.map(tile)
    return tileGrid(largeButtons)
  }
  const smallButtons = buttons.map(({ icon, label, onTap, hidden }) => iconButton(icon, label, onTap, { hidden }))
  return pageHeader(Lang_txt[txt.productList], { actions: smallButtons })
}

// ---- The catalogue ----

interface PrivilegesOrOffersButton {
  label: string
  /** How many dentists have privileges or special offers. */
  count: string
  screen:
    | 'HomeAplication_laboratoire_dentaire_p1_Menu-Privileges-List'
    | 'HomeAplication_laboratoire_dentaire_p1_Menu-SpecialOffers-List'
}

/**
 * Returns a button that shows how many dentists have privileges or special offers, and opens the list of these dentists.
 * Users who can't manage the catalogue only see the number.
 */
const privilegesOrOffersButton = ({ label, count, screen }: PrivilegesOrOffersButton) => {
  const content = html`<span>${label}</span> ${badge(count)}`
  if (!canManageCatalogue) return html`<div>${content}</div>`
  return html`<button type="button" @click=${() => openScreen(screen, { target: 'content' })}>${content}</button>`
}

/**
 * Renders the setting that decides whether dentists see the prices. Staff without the right to change it only see the
 * current setting, and guests get no save button.
 */
const priceVisibilitySetting = (savedVisibility: string) => {
  if (hasNoneOfRights(rights, manageCatalogue)) return priceVisibilityText(savedVisibility)
  return priceVisibilityControl(savedVisibility, { hasSaveButton: canManageCatalogue })
}

/**
 * Renders the setting that decides whether dentists see the prices. Also shows how many dentists have a privilege, which
 * replaces this setting for them, and how many have a special offer.
 */
const pricesCard = ({ mode: priceVisibility, privileges, offers }: OwnCatalogue) =>
  card([
    priceVisibilitySetting(priceVisibility),
    html`
      <div class="pair terms">
        ${privilegesOrOffersButton({
          label: Lang_txt[txt.privileges],
          count: privileges,
          screen: 'HomeAplication_laboratoire_dentaire_p1_Menu-Privileges-List',
        })}
        ${privilegesOrOffersButton({
          label: Lang_txt[txt.specialOffers],
          count: offers,
          screen: 'HomeAplication_laboratoire_dentaire_p1_Menu-SpecialOffers-List',
        })}
      </div>`,
  ])

/**
 * Whether dentists see the class. The list has to compare this value, because a class remains the same object when it is
 * shown or hidden.
 */
const isClassShown = ({ shown }: EditableClass) => shown

/** Renders the classes of the catalogue, each with its products. A class is rendered again when it's shown or hidden. */
const classList = ({ classes, products }: OwnCatalogue) =>
  lazyCardList(
    classes,
    (productClass, index) => {
      const productsOfClass = products.filter(product => product.class === productClass.id)
      return productClassCard({
        productClass,
        index,
        products: productsOfClass,
        canHideClass: canHideClasses,
        canEditProducts,
      })
    },
    { rerenderOnChangeOf: isClassShown },
  )

/** Renders the catalogue: the price settings, the totals and the classes. */
const catalogueContent = (catalogue: OwnCatalogue) => [
  pricesCard(catalogue),
  // Users who can add to the catalogue already see the totals in the footer.
  canManageCatalogue ? nothing : catalogueTotalsRow(catalogue, { hasAddButtons: false }),
  catalogue.classes.length ? nothing : card(emptyState(Lang_txt[txt.noCategoryOrProduct])),
  classList(catalogue),
]

/**
 * Renders the catalogue for the selected kind of practice. While the user is adding a class or a product, the panel for
 * selecting a class replaces the catalogue.
 */
const catalogueView = (catalogue: OwnCatalogue) => html`
  ${segmentedControl({
    id: 'idlabotypeclient',
    label: Lang_txt[txt.clients],
    value: selectedPracticeKind(),
    options: practiceKinds.map(kind => ({ value: kind, label: accountKindNames[kind] })),
    onChange: showCatalogueFor,
  })}
  ${productClassSelectionPanel(catalogue) ?? catalogueContent(catalogue)}`

/** Returns the footer with the numbers of classes and products. Each number is a button for adding more. */
const footer = () => {
  // Guests get a button to create an account instead.
  if (isGuest()) return guestFooter()
  const canAdd = canSeeCatalogue && canManageCatalogue
  // The footer is also hidden while the panel for adding a class or a product is open.
  if (!loadedCatalogue || !canAdd || isProductClassPanelOpen()) return nothing
  return pageFooter(catalogueTotalsRow(loadedCatalogue, { hasAddButtons: true }))
}

export default defineScreen({
  window: 'framed',
  slidesIn: false,
  menu: () => sectionMenu(menuTab.laboratories),
  load: loadCatalogue,
  getCloseAction: getCloseProductClassPanelAction,
  view: () => {
    const hasNothingToShow = hasNoneOfRights(rights, editGallery, editWorkingHours, seeCatalogue)
    return html`
      ${parcelBoxNavBar({ hasPlan: canSeeParcelBoxPlan(loadedCatalogue), parcelCount: loadedCatalogue?.parcels })}
      ${hasNothingToShow ? notice(Lang_txt[txt.missingRights]) : nothing}
      ${loadedCatalogue && header()}
      ${loadedCatalogue && canSeeCatalogue ? catalogueView(loadedCatalogue) : nothing}
      ${footer()}`
  },
})

// Exported under the names that the platform's documentation uses.
export { loadCatalogue as function_AutoLoding, showCatalogueFor as function_AutoLoding_sessionStorage }
