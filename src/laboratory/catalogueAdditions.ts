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
import type { PracticeKind } from '../core/wire/professions'
import { productClassPictureOrIconName } from './labels'
import { fetchOwnCatalogue } from './ownCatalogue'
import { selectedClassCodec, selectedPracticeKind, selectionEffectMs } from './screenParams'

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

/** Undefined while the panel for selecting a class is closed. */
let kindBeingAdded: AddableKind | undefined
/** Never reset, because the screen reloads afterwards. */
let isSavingNewClass = false

const showPanel = (kindToAdd?: AddableKind) => {
  kindBeingAdded = kindToAdd
  redrawScreen()
}

const closePanel = () => showPanel()

const hasClass = ({ classes }: OwnCatalogue, name: string) => classes.some(productClass => productClass.name === name)

const getValuesUnlessAdded = async (name: string, practiceKind: PracticeKind) => {
  const catalogue = await fetchOwnCatalogue(practiceKind)
  // A colleague may have added the class meanwhile.
  if (hasClass(catalogue, name)) return 'alreadySaved'
  // The servers also expect the number of classes after the addition.
  return { name, practiceKind, count: String(catalogue.classes.length + 1) }
}

const addClassToCatalogue = async (name: string): Promise<void> => {
  // The user may select another kind of practice before the request is sent.
  const practiceKind = selectedPracticeKind()
  isSavingNewClass = true
  redrawScreen()
  const { outcome } = await sendRequest(addProductClassRequest, () => getValuesUnlessAdded(name, practiceKind))
  if (outcome === outcomes.refused) reloadWithMessage()
  else reloadScreen()
}

const openProductAddition = (selectedClass: EditableClass): void => {
  session.screenParams = selectedClassCodec.write(selectedClass)
  openScreen('HomeAplication_laboratoire_dentaire_p1_Menu-AddProduit', {
    target: 'content',
    delayMs: selectionEffectMs,
  })
}

/** Returns the classes in the panel. Selecting one adds it to the catalogue, or opens the products to add to this class. */
const classOptions = (catalogue: OwnCatalogue, kindToAdd: AddableKind) => {
  if (kindToAdd === 'product') {
    return catalogue.classes.map(productClass => ({
      name: productClass.name,
      onSelect: () => openProductAddition(productClass),
    }))
  }
  const newNames = catalogue.offered.filter(name => !hasClass(catalogue, name))
  return newNames.map(name => ({ name, onSelect: () => addClassToCatalogue(name) }))
}

export const isProductClassPanelOpen = (): boolean => kindBeingAdded !== undefined

export const getCloseProductClassPanelAction = (): (() => void) | undefined =>
  isProductClassPanelOpen() ? closePanel : undefined

/** Returns undefined if the panel isn't open. */
export const productClassSelectionPanel = (catalogue: OwnCatalogue): TemplateResult | undefined => {
  if (!kindBeingAdded) return undefined
  const ids = elementIds[kindBeingAdded]
  const optionTiles = classOptions(catalogue, kindBeingAdded).map(({ name, onSelect }) =>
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

const addButton = (kind: AddableKind, total: TemplateResult, catalogue: OwnCatalogue) => {
  const hasClassToSelect = classOptions(catalogue, kind).length > 0
  // Highlight what the user should add next: a product or, if there are no classes for products yet, a class.
  const isNextStep = kind === (catalogue.classes.length > 0 ? 'product' : 'class')
  return html`
      <button type="button" id=${elementIds[kind].addButton} class=${isNextStep ? 'next' : ''} ?disabled=${!hasClassToSelect} @click=${() => showPanel(kind)}>
        ${icon('plus', 24)} ${total} <span class="unseen">${Lang_txt[txt.add]}</span>
      </button>`
}

/** Shows how many classes and products the catalogue has. With `hasAddButtons`, each number is a button for adding more. */
export const catalogueTotalsRow = (
  catalogue: OwnCatalogue,
  { hasAddButtons }: { hasAddButtons: boolean },
): TemplateResult => {
  const { classes, products } = catalogue
  const totalView = (kind: AddableKind, label: string, count: number) => {
    const total = html`<span>${label}</span> <strong id=${elementIds[kind].count}>${count}</strong>`
    return hasAddButtons ? addButton(kind, total, catalogue) : html`<div>${total}</div>`
  }
  // Products whose class isn't in the catalogue aren't displayed.
  const displayedProducts = products.filter(product => classes.some(({ id }) => id === product.class))
  return html`
    <div class="pair catalogue_totals">
      ${totalView('class', Lang_txt[txt.menuCategories], classes.length)}
      ${totalView('product', Lang_txt[txt.menuProducts], displayedProducts.length)}
    </div>`
}

// Exported under the names that the platform's documentation uses.
export { addClassToCatalogue as function_selectClassC, openProductAddition as function_selectClassP }
