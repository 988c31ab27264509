// Shows how many product classes and products a catalogue has, and lets the user add more. For this, the user first selects
// a product class, such as repairs, in a panel that replaces the catalogue.
import { html, type TemplateResult } from 'lit-html'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { openScreen, reloadScreen } from '../core/navigation'
import { reloadWithMessage } from '../core/reloadWithMessage'
import { sendRequest } from '../core/request/sendRequest'
import { redrawScreen } from '../core/screen'
import { session } from '../core/storage/stores'
import { icon, iconButton, loadingMessage, tile, tileGrid } from '../core/ui'
import { outcomes } from '../core/wire/codec'
import { addProductClassRequest, type EditableClass, type OwnCatalogue } from '../core/wire/laboratoryMenus'
import { productClassPictureOrIconName } from './labels'
import { fetchOwnCatalogue } from './ownCatalogue'
import { selectedClassCodec, selectedPracticeKind, selectionEffectMs } from './screenParams'

/** What the user can add to the catalogue. */
type AddableKind = 'class' | 'product'

const elementIds = {
  class: { panel: 'IDDIVCLASS_selecC', options: 'idselectClassC', addButton: 'idAdd_Class', count: 'idNbr_Class' },
  product: {
    panel: 'IDDIVCLASS_selecP',
    options: 'idselectClassP',
    addButton: 'idAdd_Produits',
    count: 'idNbr_Produits',
  },
}

/** What the user is adding: a class or a product. Undefined while the panel for selecting a class is closed. */
let kindBeingAdded: AddableKind | undefined
/** True while the request that adds a new class is in progress. Never reset, because the screen reloads afterwards. */
let isSavingNewClass = false

const openPanel = (kindToAdd: AddableKind) => {
  kindBeingAdded = kindToAdd
  redrawScreen()
}

const closePanel = () => {
  kindBeingAdded = undefined
  redrawScreen()
}

// ---- Selecting a class ----

/** Returns the values for adding a product class, or 'alreadySaved' if the catalogue already contains this class. */
const getValuesUnlessAdded = async (name: string) => {
  const { classes } = await fetchOwnCatalogue()
  const isAlreadyAdded = classes.some(productClass => productClass.name === name)
  // A colleague may have added the class meanwhile. With 'alreadySaved', `sendRequest` sends nothing.
  if (isAlreadyAdded) return 'alreadySaved'
  // The servers also expect the number of classes after the addition.
  return { name, practiceKind: selectedPracticeKind(), count: String(classes.length + 1) }
}

/** Adds a product class to the catalogue. The panel shows a spinner meanwhile, and then the screen reloads. */
const addClassToCatalogue = async (name: string): Promise<void> => {
  isSavingNewClass = true
  redrawScreen()
  const { outcome } = await sendRequest(addProductClassRequest, () => getValuesUnlessAdded(name))
  if (outcome === outcomes.refused) reloadWithMessage()
  else reloadScreen()
}

/** Opens the screen on which the user adds products to the selected product class. */
const openProductAddition = (selectedClass: EditableClass): void => {
  session.screenParams = selectedClassCodec.write(selectedClass)
  openScreen('HomeAplication_laboratoire_dentaire_p1_Menu-AddProduit', {
    target: 'content',
    delayMs: selectionEffectMs,
  })
}

/**
 * Returns all classes of the catalogue, because the user can add products to each of them. Selecting a class opens the
 * products that can be added to it.
 */
const classesForNewProduct = ({ classes }: OwnCatalogue) =>
  classes.map(productClass => ({
    name: productClass.name,
    onSelect: () => openProductAddition(productClass),
  }))

/**
 * Returns the classes that the user can add: those that the platform offers and the catalogue doesn't contain yet.
 * Selecting a class adds it to the catalogue.
 */
const classesToAdd = ({ classes, offered: offeredNames }: OwnCatalogue) => {
  const isInCatalogue = (name: string) => classes.some(productClass => productClass.name === name)
  return offeredNames
    .filter(name => !isInCatalogue(name))
    .map(name => ({ name, onSelect: () => addClassToCatalogue(name) }))
}

/** Returns the product classes that the user can select in the panel. */
const classOptions = (catalogue: OwnCatalogue, kindToAdd: AddableKind) =>
  kindToAdd === 'product' ? classesForNewProduct(catalogue) : classesToAdd(catalogue)

export const isProductClassPanelOpen = (): boolean => kindBeingAdded !== undefined

/** Returns the function that closes the panel, or undefined if it isn't open. */
export const getCloseProductClassPanelAction = (): (() => void) | undefined =>
  isProductClassPanelOpen() ? closePanel : undefined

/**
 * Returns the panel in which the user selects a product class: the class to add, or the class to which a new product
 * will belong.
 */
const classSelectionPanel = (kindToAdd: AddableKind, catalogue: OwnCatalogue) => {
  const ids = elementIds[kindToAdd]
  const optionTiles = classOptions(catalogue, kindToAdd).map(({ name, onSelect }) =>
    tile({ icon: productClassPictureOrIconName(name), label: name, onTap: onSelect }),
  )
  return html`
    <section id=${ids.panel} class="class_panel">
      <header class="page_head">
        <h2 class="page_head_text">${Lang_txt[txt.chooseFromList]}</h2>
        ${iconButton('x', Lang_txt[txt.cancel], closePanel)}
      </header>
      ${isSavingNewClass ? loadingMessage() : tileGrid(optionTiles, { id: ids.options })}
    </section>`
}

/** Returns the panel for selecting a product class, or undefined if it isn't open. */
export const productClassSelectionPanel = (catalogue: OwnCatalogue): TemplateResult | undefined =>
  kindBeingAdded && classSelectionPanel(kindBeingAdded, catalogue)

// ---- The numbers of classes and products ----

interface Total {
  /** What is counted: classes or products. */
  kind: AddableKind
  label: string
  count: number
}

const totalText = ({ kind, label, count }: Total) =>
  html`<span>${label}</span> <strong id=${elementIds[kind].count}>${count}</strong>`

/** Returns what the user should add next: a product or, if the catalogue has no classes for products yet, a class. */
const nextKindToAdd = ({ classes }: OwnCatalogue): AddableKind => (classes.length > 0 ? 'product' : 'class')

/**
 * Returns the button for adding a class or a product to the catalogue. Its label shows how many the catalogue already
 * has.
 */
const addButtonWithTotal = (total: Total, catalogue: OwnCatalogue) => {
  const { kind } = total
  // The button opens a panel with classes to select, so it is disabled if there are none.
  const hasClassToSelect = classOptions(catalogue, kind).length > 0
  // Highlight the button if the user should tap it next.
  const isNextStep = kind === nextKindToAdd(catalogue)
  return html`
      <button type="button" id=${elementIds[kind].addButton} class=${isNextStep ? 'next' : ''} ?disabled=${!hasClassToSelect} @click=${() => openPanel(kind)}>
        ${icon('plus', 24)} ${totalText(total)} <span class="unseen">${Lang_txt[txt.add]}</span>
      </button>`
}

/** Counts the products, except those whose class isn't in the catalogue, because such products aren't displayed. */
const countDisplayedProducts = ({ classes, products }: OwnCatalogue) =>
  products.filter(product => classes.some(({ id }) => id === product.class)).length

/** Shows how many classes and products the catalogue has. With `hasAddButtons`, each number is a button for adding more. */
export const catalogueTotalsRow = (
  catalogue: OwnCatalogue,
  { hasAddButtons }: { hasAddButtons: boolean },
): TemplateResult => {
  const totalView = (total: Total) =>
    hasAddButtons ? addButtonWithTotal(total, catalogue) : html`<div>${totalText(total)}</div>`
  const classTotal = totalView({ kind: 'class', label: Lang_txt[txt.menuCategories], count: catalogue.classes.length })
  const productTotal = totalView({
    kind: 'product',
    label: Lang_txt[txt.menuProducts],
    count: countDisplayedProducts(catalogue),
  })
  return html`
    <div class="pair catalogue_totals">
      ${classTotal} ${productTotal}
    </div>`
}

// Exported under the names that the platform's documentation uses.
export { addClassToCatalogue as function_selectClassC, openProductAddition as function_selectClassP }
