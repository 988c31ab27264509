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
import { selectedClassCodec, selectedPracticeKind } from './screenParams'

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

/** What the user is adding. The panel for selecting a class is open as long as this is set. */
let addition: Addition | undefined
/** True from the moment when the user selects a new class. The screen then reloads, so this is never reset. */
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
  const { outcome } = await ask(lab_list_ClassProduits_aficheclass_add, async () => {
    const { classes } = await fetchOwnCatalogue()
    // If a colleague has already added the class, nothing is sent.
    if (classes.some(productClass => productClass.name === name)) return undefined
    return { name, client: selectedPracticeKind(), count: String(classes.length + 1) }
  })
  if (outcome === outcomes.refused) reloadWithMessage()
  else reloadScreen()
}

/** Opens the screen on which the user adds products to the selected class. */
const function_selectClassP = (selectedClass: EditableClass) => {
  session.screenParams = selectedClassCodec.write(selectedClass)
  openScreen('HomeAplication_laboratoire_dentaire_p1_Menu-AddProduit', { target: 'content', delayMs: 200 })
}

/**
 * Returns the classes that the user can select. When adding a class, these are the ones that the catalogue doesn't have
 * yet. When adding a product, they are the ones that it has.
 */
const classOptions = ({ classes, offered }: OwnCatalogue, kind: Addition) => {
  if (kind === 'product')
    return classes.map(productClass => ({
      name: productClass.name,
      onSelect: () => function_selectClassP(productClass),
    }))
  return offered
    .filter(name => !classes.some(productClass => productClass.name === name))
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
  // Products whose class isn't in the catalogue are displayed nowhere, so they don't count.
  const displayedProducts = products.filter(product => classes.some(({ id }) => id === product.class))
  // This button is highlighted. Products need a class, so the user first has to add one.
  const nextStep: Addition = classes.length > 0 ? 'product' : 'class'

  /** The number of classes or products, as a button if the user can add more. */
  const totalOf = (kind: Addition, label: string, count: number) => {
    const ids = elementIds[kind]
    const content = html`<span>${label}</span> <strong id=${ids.count}>${count}</strong>`
    if (!canAdd) return html`<div>${content}</div>`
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
