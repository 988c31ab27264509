// Shows how many classes and products a catalogue has, and lets the user add more. Adding begins with selecting a class,
// in a panel that takes the place of the catalogue.
import { html } from 'lit-html'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { openScreen, reloadScreen } from '../core/navigation'
import { reloadWithMessage } from '../core/reloadWithMessage'
import { ask } from '../core/request/ask'
import { draw } from '../core/screen'
import { session } from '../core/storage/stores'
import { icon, iconButton, loadingState, tile, tileGrid } from '../core/ui'
import { outcomes } from '../core/wire/codec'
import {
  type EditableClass,
  lab_list_ClassProduits_aficheclass_add,
  type OwnCatalogue,
} from '../core/wire/laboratoryMenus'
import { productClassPicture } from './labels'
import { fetchOwnCatalogue } from './ownCatalogue'
import { selectedClassCodec, selectedPracticeKind, selectionEffectMs } from './screenParams'

type Addition = 'class' | 'product'

const elementIds = {
  class: { panel: 'IDDIVCLASS_selecC', options: 'idselectClassC', addButton: 'idAdd_Class', count: 'idNbr_Class' },
  product: {
    panel: 'IDDIVCLASS_selecP',
    options: 'idselectClassP',
    addButton: 'idAdd_Produits',
    count: 'idNbr_Produits',
  },
}

/** Whether the user is adding a class or a product. Undefined as long as the panel for selecting a class is closed. */
let addition: Addition | undefined
/** True while a new class is being added to the catalogue. Never reset, because the screen reloads afterwards. */
let isAddingClass = false

const openPanel = (newAddition: Addition) => {
  addition = newAddition
  draw()
}

const closePanel = () => {
  addition = undefined
  draw()
}

// ---- Selecting a class ----

/** Adds a class to the catalogue, then reloads the screen to show it. */
const function_selectClassC = async (name: string) => {
  isAddingClass = true
  draw()
  const getValues = async () => {
    const { classes } = await fetchOwnCatalogue()
    const isAlreadyAdded = classes.some(productClass => productClass.name === name)
    // A colleague has added the class meanwhile. Returning undefined skips the request, and the outcome is `done`.
    if (isAlreadyAdded) return undefined
    // `count` is the number of classes in the catalogue after adding the class.
    return { name, client: selectedPracticeKind(), count: String(classes.length + 1) }
  }
  const { outcome } = await ask(lab_list_ClassProduits_aficheclass_add, getValues)
  if (outcome === outcomes.refused) reloadWithMessage()
  else reloadScreen()
}

/** Opens the screen on which the user adds products to the selected class. */
const function_selectClassP = (selectedClass: EditableClass) => {
  session.screenParams = selectedClassCodec.write(selectedClass)
  openScreen('HomeAplication_laboratoire_dentaire_p1_Menu-AddProduit', {
    target: 'content',
    delayMs: selectionEffectMs,
  })
}

/**
 * Returns the classes that the user can select in the panel. A new product needs a class of the catalogue. A new class is
 * one that the platform offers, but that isn't in the catalogue yet.
 */
const classOptions = ({ classes, offered: offeredNames }: OwnCatalogue, kind: Addition) => {
  if (kind === 'product')
    return classes.map(productClass => ({
      name: productClass.name,
      onSelect: () => function_selectClassP(productClass),
    }))
  const isInCatalogue = (name: string) => classes.some(productClass => productClass.name === name)
  return offeredNames
    .filter(name => !isInCatalogue(name))
    .map(name => ({ name, onSelect: () => function_selectClassC(name) }))
}

export const isClassPanelOpen = () => addition !== undefined

/** Returns the function that closes the panel, or undefined if it isn't open. */
export const classPanelCloseAction = () => (isClassPanelOpen() ? closePanel : undefined)

/** The panel in which the user selects a class. Returns undefined if the panel isn't open. */
export const classPanel = (catalogue: OwnCatalogue) => {
  if (!addition) return undefined
  const ids = elementIds[addition]
  const optionTiles = classOptions(catalogue, addition).map(({ name, onSelect }) =>
    tile({ icon: productClassPicture(name), label: name, onTap: onSelect }),
  )
  return html`
    <section id=${ids.panel} class="class_panel">
      <header class="page_head">
        <h2 class="page_head_text">${Lang_txt[txt.chooseFromList]}</h2>
        ${iconButton('x', Lang_txt[txt.cancel], closePanel)}
      </header>
      ${isAddingClass ? loadingState() : tileGrid(optionTiles, { id: ids.options })}
    </section>`
}

// ---- The numbers of classes and products ----

/** Shows how many classes and products the catalogue has. With `canAdd`, each number is a button for adding more. */
export const catalogueTotals = (catalogue: OwnCatalogue, { canAdd }: { canAdd: boolean }) => {
  const { classes, products } = catalogue
  // Products whose class isn't in the catalogue are displayed nowhere, so leave them out of the total.
  const displayedProducts = products.filter(product => classes.some(({ id }) => id === product.class))
  // The button for the next step is highlighted. Each product needs a class, so the first step is to add a class.
  const nextStep: Addition = classes.length > 0 ? 'product' : 'class'

  /** The number of classes or products, as a button if the user can add more. */
  const totalOf = (kind: Addition, label: string, count: number) => {
    const ids = elementIds[kind]
    const content = html`<span>${label}</span> <strong id=${ids.count}>${count}</strong>`
    if (!canAdd) return html`<div>${content}</div>`
    // The button is disabled if the panel would be empty.
    const hasOptions = classOptions(catalogue, kind).length > 0
    return html`
      <button type="button" id=${ids.addButton} class=${kind === nextStep ? 'next' : ''} ?disabled=${!hasOptions} @click=${() => openPanel(kind)}>
        ${icon('plus', 24)} ${content} <span class="unseen">${Lang_txt[txt.add]}</span>
      </button>`
  }

  return html`
    <div class="pair catalogue_totals">
      ${totalOf('class', Lang_txt[txt.menuCategories], classes.length)} ${totalOf('product', Lang_txt[txt.menuProducts], displayedProducts.length)}
    </div>`
}
