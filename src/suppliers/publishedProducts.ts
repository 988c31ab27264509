// The supplier's published products, filtered by section. A button opens the page for adding sections.
import { html } from 'lit-html'
import { publisherMenu, publisherTab } from '../core/account/publisherMenu'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { pressEffectMs, reloadScreen } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { defineScreen } from '../core/screen'
import { session } from '../core/storage/stores'
import { button, emptyState, labelWithScreenReaderText, loadingMessage, pageFooter, pageHeader } from '../core/ui'
import { separatedTexts } from '../core/wire/codec'
import { itemState } from '../core/wire/items'
import { allSectionsId, type ProductRow, type ShopSection, supplierProductRequests } from '../core/wire/suppliers'
import { accountItemsNav } from '../items/accountItemsNav'
import { openItemScreen } from '../items/navigation'
import { ownProductGrid } from './ownProductGrid'
import { productPublication } from './products'
import { restrictScreenToSuppliers } from './restrictScreenToSuppliers'
import { createSectionsPage } from './sectionsPage'
import { sectionFilter, sectionOptions } from './shopSections'

let products: ProductRow[] | undefined
let sections: ShopSection[] = []

/** Phones in use also store the name, although the app doesn't need it. */
const selectedSectionCodec = separatedTexts('<_>', 'id', 'name')
const selectedSectionId = () => selectedSectionCodec.read(session.shopSection).id || allSectionsId

const load = async () => {
  const response = await sendRequest(supplierProductRequests.listOwn, () => ({
    state: itemState.published,
    section: selectedSectionId(),
  }))
  sections = response.sections
  const sectionId = selectedSectionId()
  const sectionExists = sectionId === allSectionsId || sections.some(({ id }) => id === sectionId)
  if (!sectionExists) {
    // The selected section was deleted, or belongs to another account. Load the products of all sections instead.
    session.shopSection = ''
    return load()
  }
  products = response.products
}

const selectSection = (id: string) => {
  const option = sectionOptions(sections, allSectionsId).find(({ value }) => value === id)
  session.shopSection = selectedSectionCodec.write({ id, name: option?.label ?? '' })
  reloadScreen(pressEffectMs)
}

const sectionsPage = createSectionsPage({
  getSections: () => sections,
  reloadSections: load,
  onSectionAdded: section => {
    sections = [...sections, section]
  },
})

const footerButtons = () => {
  const newProductLabel = labelWithScreenReaderText(Lang_txt[txt.products], Lang_txt[txt.createNew])
  const createProduct = () => openItemScreen(productPublication, 'add', { id: 'new' })
  return html`
    <div class="pair">
      ${button(newProductLabel, createProduct, { id: 'idclick_addPRODUITS', icon: 'plus' })}
      ${button(Lang_txt[txt.sections], sectionsPage.open, { id: 'idclick_addCLASS', kind: 'secondary', icon: 'list' })}
    </div>`
}

const productList = (products: ProductRow[]) => html`
  ${sectionFilter(sections, selectedSectionId(), selectSection)}
  ${ownProductGrid(products, emptyState(Lang_txt[txt.noProductsInSection]))}
  ${pageFooter(footerButtons())}`

const productsPage = () => html`
  ${accountItemsNav(productPublication)}
  ${pageHeader(labelWithScreenReaderText(Lang_txt[txt.visibleToAll], Lang_txt[txt.sections]), { id: 'txt_t4' })}
  ${products ? productList(products) : loadingMessage()}`

export default restrictScreenToSuppliers(
  defineScreen({
    window: 'framed',
    menu: () => publisherMenu(publisherTab.products),
    load,
    // If the page for sections is open, going back closes it instead of leaving the screen.
    getCloseAction: sectionsPage.getCloseAction,
    // If the user has left the screen while typing the name of a section, show the form with this name again.
    reopenForm: sectionsPage.open,
    view: () => sectionsPage.view() ?? productsPage(),
  }),
)
