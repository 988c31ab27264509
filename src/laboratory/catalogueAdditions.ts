// Adds a class or a product to the laboratory's catalogue. Both begin with a button that opens a panel in place of the
// catalogue. There, the user selects the new class, or the class of the new product.
import { html, type TemplateResult } from 'lit-html'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { classPictureOrIconName } from '../core/lists/catalogue'
import { setLoadingOverlayVisible } from '../core/loadingOverlay'
import { reloadScreen } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { redrawScreen } from '../core/screen'
import { emptyState, icon, iconButton, tile, tileGrid } from '../core/ui'
import { addProductClassRequest, type OwnCatalogue } from '../core/wire/laboratoryMenus'
import { openProductAddition, practiceKind } from './ownCatalogue'

let openPanel: 'newClass' | 'classOfNewProduct' | undefined

const showPanel = (panel: typeof openPanel) => {
  openPanel = panel
  redrawScreen()
}

/** How many classes and products there are, with buttons for adding more. */
export const catalogueTotals = ({ classes, products }: OwnCatalogue, canAdd: boolean): TemplateResult => {
  // Products whose class isn't in the catalogue aren't displayed.
  const displayedProducts = products.filter(product => classes.some(({ id }) => id === product.class))
  const classTotal = html`<span>${Lang_txt[txt.menuCategories]}</span> <strong id="idNbr_Class">${classes.length}</strong>`
  const productTotal = html`<span>${Lang_txt[txt.menuProducts]}</span> <strong id="idNbr_Produits">${displayedProducts.length}</strong>`
  const addButton = (id: string, total: TemplateResult, panel: typeof openPanel) => html`
    <button type="button" id=${id} @click=${() => showPanel(panel)}>
      ${icon('plus', 24)} ${total} <span class="unseen">${Lang_txt[txt.add]}</span>
    </button>`
  return html`
    <div class="pair catalogue_totals">
      ${canAdd ? addButton('idAdd_Class', classTotal, 'newClass') : html`<div>${classTotal}</div>`}
      ${canAdd ? addButton('idAdd_Produits', productTotal, 'classOfNewProduct') : html`<div>${productTotal}</div>`}
    </div>`
}

/** Undefined unless the user is adding something. */
export const additionPanel = ({ classes, offered }: OwnCatalogue): TemplateResult | undefined => {
  if (openPanel === 'newClass') {
    const tiles = offered
      .filter(name => !classes.some(productClass => productClass.name === name))
      .map(name => classTile(name, () => addClassToCatalogue(name, classes.length + 1)))
    return classSelection('IDDIVCLASS_selecC', 'idselectClassC', tiles)
  }
  if (openPanel === 'classOfNewProduct') {
    const tiles = classes.map(productClass => classTile(productClass.name, () => openProductAddition(productClass)))
    return classSelection('IDDIVCLASS_selecP', 'idselectClassP', tiles)
  }
}

const classTile = (name: string, onTap: () => void) => tile({ icon: classPictureOrIconName(name), label: name, onTap })

const classSelection = (id: string, tilesId: string, tiles: TemplateResult[]) => html`
  <section id=${id} class="class_panel">
    <header class="page_head">
      <h2 class="page_head_text">${Lang_txt[txt.chooseFromList]}</h2>
      ${iconButton('x', Lang_txt[txt.cancel], () => showPanel(undefined))}
    </header>
    ${tiles.length > 0 ? tileGrid(tiles, { id: tilesId }) : emptyState(Lang_txt[txt.noCategoryOrProduct])}
  </section>`

const addClassToCatalogue = async (name: string, newClassCount: number): Promise<void> => {
  // Without the panel, the user can't add the class a second time.
  showPanel(undefined)
  setLoadingOverlayVisible(true)
  await sendRequest(addProductClassRequest, () => ({ name, practiceKind, count: String(newClassCount) }))
  reloadScreen()
}

// Exported under the name that the platform's documentation uses.
export { addClassToCatalogue as function_selectClassC }
