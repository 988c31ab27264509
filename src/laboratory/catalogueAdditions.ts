// Adds a class or a product to the laboratory's catalogue. Both begin with a button in the footer, which opens a panel in place
// of the catalogue. There, the user selects the new class, or the class of the new product.
import { html, type TemplateResult } from 'lit-html'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { reloadScreen } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { redrawScreen } from '../core/screen'
import { icon, iconButton, loadingMessage, tile, tileGrid } from '../core/ui'
import { addProductClassRequest, fetchOwnCatalogueRequest, type OwnCatalogue } from '../core/wire/laboratoryMenus'
import { productClassPictureOrIconName } from './labels'
import { openProductAddition, practiceKind } from './ownCatalogue'

let currentPanel: 'newClass' | 'classOfNewProduct' | undefined

const showPanel = (panel: typeof currentPanel) => {
  currentPanel = panel
  redrawScreen()
}
const closePanel = () => showPanel(undefined)

export const getClosePanelAction = () => (currentPanel ? closePanel : undefined)

// ---- The totals, with buttons for adding more ----

const classTotal = ({ classes }: OwnCatalogue) =>
  html`<span>${Lang_txt[txt.menuCategories]}</span> <strong id="idNbr_Class">${classes.length}</strong>`

const productTotal = ({ classes, products }: OwnCatalogue) => {
  // Products whose class isn't in the catalogue aren't displayed.
  const displayedProducts = products.filter(product => classes.some(({ id }) => id === product.class))
  return html`<span>${Lang_txt[txt.menuProducts]}</span> <strong id="idNbr_Produits">${displayedProducts.length}</strong>`
}

export const catalogueTotals = (catalogue: OwnCatalogue): TemplateResult => html`
  <div class="pair catalogue_totals">
    <div>${classTotal(catalogue)}</div>
    <div>${productTotal(catalogue)}</div>
  </div>`

const addButton = (
  id: string,
  total: TemplateResult,
  { isHighlighted, disabled, onTap }: { isHighlighted: boolean; disabled: boolean; onTap: () => void },
) => html`
  <button type="button" id=${id} class=${isHighlighted ? 'next' : ''} ?disabled=${disabled} @click=${onTap}>
    ${icon('plus', 24)} ${total} <span class="unseen">${Lang_txt[txt.add]}</span>
  </button>`

const hasClass = ({ classes }: OwnCatalogue, name: string) => classes.some(productClass => productClass.name === name)

const findAddableClasses = (catalogue: OwnCatalogue) => catalogue.offered.filter(name => !hasClass(catalogue, name))

export const totalsWithAddButtons = (catalogue: OwnCatalogue): TemplateResult => {
  // A catalogue needs a class before it can have products, so highlight the button for what should be added next.
  const hasAnyClass = catalogue.classes.length > 0
  const canAddClass = findAddableClasses(catalogue).length > 0
  return html`
    <div class="pair catalogue_totals">
      ${addButton('idAdd_Class', classTotal(catalogue), { isHighlighted: !hasAnyClass, disabled: !canAddClass, onTap: () => showPanel('newClass') })}
      ${addButton('idAdd_Produits', productTotal(catalogue), { isHighlighted: hasAnyClass, disabled: !hasAnyClass, onTap: () => showPanel('classOfNewProduct') })}
    </div>`
}

// ---- The panels ----

/** Meanwhile, both panels only show that the app is busy. Never reset, because the screen reloads afterwards. */
let isSavingNewClass = false

const classTile = (name: string, onTap: () => void) =>
  tile({ icon: productClassPictureOrIconName(name), label: name, onTap })

const classSelection = (id: string, tilesId: string, tiles: TemplateResult[]) => html`
  <section id=${id} class="class_panel">
    <header class="page_head">
      <h2 class="page_head_text">${Lang_txt[txt.chooseFromList]}</h2>
      ${iconButton('x', Lang_txt[txt.cancel], closePanel)}
    </header>
    ${isSavingNewClass ? loadingMessage() : tileGrid(tiles, { id: tilesId })}
  </section>`

/** Undefined unless the user is adding something. */
export const additionPanel = (catalogue: OwnCatalogue): TemplateResult | undefined => {
  if (currentPanel === 'newClass') {
    const tiles = findAddableClasses(catalogue).map(name => classTile(name, () => addClassToCatalogue(name)))
    return classSelection('IDDIVCLASS_selecC', 'idselectClassC', tiles)
  }
  if (currentPanel === 'classOfNewProduct') {
    const tiles = catalogue.classes.map(productClass =>
      classTile(productClass.name, () => openProductAddition(productClass)),
    )
    return classSelection('IDDIVCLASS_selecP', 'idselectClassP', tiles)
  }
}

const addClassToCatalogue = async (name: string): Promise<void> => {
  isSavingNewClass = true
  redrawScreen()
  await sendRequest(addProductClassRequest, async () => {
    const catalogue = await sendRequest(fetchOwnCatalogueRequest, () => ({ practiceKind }))
    // A colleague may have added the class meanwhile. With 'alreadySaved', nothing is sent.
    if (hasClass(catalogue, name)) return 'alreadySaved'
    // The servers also expect the number of classes after the addition.
    return { name, practiceKind, count: String(catalogue.classes.length + 1) }
  })
  reloadScreen()
}

// Exported under the name that the platform's documentation uses.
export { addClassToCatalogue as function_selectClassC }
