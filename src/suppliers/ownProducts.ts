// Two lists of the supplier's own products: the published ones, with the sections of the shop, and the discounted ones.
import { html, type TemplateResult } from 'lit-html'
import { cleanText } from '../core/formats/filters'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { cardList } from '../core/lists/cardList'
import { enablePullToRefresh } from '../core/lists/pullToRefresh'
import { pressEffectMs, reloadScreen } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { discardInputAndReload } from '../core/request/unsavedInput'
import { defineScreen, redrawScreen } from '../core/screen'
import { session } from '../core/storage/stores'
import {
  button,
  buttonWithStatus,
  card,
  emptyState,
  field,
  labelWithScreenReaderText,
  loadingMessage,
  pageFooter,
  pageHeader,
  productGrid,
  row,
  tapHandlerWithPressEffect,
} from '../core/ui'
import { outcomes, separatedTexts } from '../core/wire/codec'
import { itemState } from '../core/wire/items'
import { allSectionsId, type ProductRow, type ShopSection, supplierProductRequests } from '../core/wire/suppliers'
import { openNewItemForm, openOwnItem } from '../items/navigation'
import { ownItemsNav } from '../items/ownItemsNav'
import { publisherMenu, publisherTab } from '../items/publisherMenu'
import { productPublication, restrictScreenToSuppliers } from './products'
import { productCard, sectionFilter, sectionOptions } from './productViews'

const ownProductGrid = (products: ProductRow[], emptyList: unknown, { showsOldPrice = false } = {}): TemplateResult => {
  const productButton = (product: ProductRow) => html`
    <button type="button" id="afiche_${product.id}"
      @click=${tapHandlerWithPressEffect(() => openOwnItem(productPublication, product.id))}>
      ${productCard(product, { showsOldPrice })}
    </button>`
  return productGrid(products.length ? cardList(products, productButton) : emptyList, { id: 'VENDEUR_list_div' })
}

// ---- The published products, filtered by section ----

let products: ProductRow[] | undefined
let sections: ShopSection[] = []

/** The app only needs the id. */
const selectedSectionCodec = separatedTexts('<_>', 'id', 'name')
const selectedSectionId = () => selectedSectionCodec.read(session.shopSection).id || allSectionsId

const load = async () => {
  const response = await sendRequest(supplierProductRequests.listOwn, () => ({
    state: itemState.published,
    section: selectedSectionId(),
  }))
  products = response.products
  sections = response.sections
}

const selectSection = (id: string) => {
  const option = sectionOptions(sections, allSectionsId).find(({ value }) => value === id)
  session.shopSection = selectedSectionCodec.write({ id, name: option?.label ?? '' })
  reloadScreen(pressEffectMs)
}

const footerButtons = () => {
  const newProductLabel = labelWithScreenReaderText(Lang_txt[txt.products], Lang_txt[txt.createNew])
  return html`
    <div class="pair">
      ${button(newProductLabel, () => openNewItemForm(productPublication), { id: 'idclick_addPRODUITS', icon: 'plus' })}
      ${button(Lang_txt[txt.sections], openSectionsPage, { id: 'idclick_addCLASS', kind: 'secondary', icon: 'list' })}
    </div>`
}

const productList = (products: ProductRow[]) => html`
  ${sectionFilter(sections, selectedSectionId(), selectSection)}
  ${ownProductGrid(products, emptyState(Lang_txt[txt.noProductsInSection]))}
  ${pageFooter(footerButtons())}`

const productsPage = () => html`
  ${ownItemsNav(productPublication)}
  ${pageHeader(labelWithScreenReaderText(Lang_txt[txt.visibleToAll], Lang_txt[txt.sections]), { id: 'txt_t4' })}
  ${products ? productList(products) : loadingMessage()}`

// ---- The sections of the shop. This page replaces the products when the user taps "Sections". ----

let isSectionsPageOpen = false
let newName = ''
let isSaveEnabled = false

const openSectionsPage = () => {
  isSectionsPageOpen = true
  redrawScreen()
}

const changeNewName = (name: string) => {
  newName = name
  // Three characters enable the button, but a name needs four: see `addSection`.
  isSaveEnabled = name.trim().length >= 3
  redrawScreen()
}

const addSection = async () => {
  if (newName.trim().length < 4) {
    isSaveEnabled = false
    redrawScreen()
    return undefined
  }
  const { outcome, section } = await sendRequest(supplierProductRequests.addSection, () => ({ name: newName }))
  if (outcome === outcomes.done) {
    sections = [...sections, section]
    changeNewName('')
  }
  return outcome
}

const newSectionForm = () =>
  card([
    field({
      id: 'txt_i0',
      label: Lang_txt[txt.sectionName],
      value: newName,
      maxlength: 25,
      hint: isSaveEnabled ? Lang_txt[txt.pressToSave] : '...',
      // "@" and "_" separate the names of sections in requests and responses.
      onInput: typed => changeNewName(cleanText(typed).replace(/[@_]/g, '')),
    }),
    buttonWithStatus(Lang_txt[txt.addSection], addSection, {
      id: 'idSaveGo',
      stateId: 'STATE_Btn_idSaveGo',
      icon: 'plus',
      disabled: !isSaveEnabled,
    }),
  ])

const sectionList = () => {
  if (!sections.length) return emptyState(Lang_txt[txt.noSections])
  return card(sections.map(({ name }, index) => row({ leading: 'tag', title: `${index + 1}. ${name}` })))
}

const sectionsPage = () => html`
  ${pageHeader(Lang_txt[txt.addSection], { id: 'txt_t1', back: () => discardInputAndReload(pressEffectMs) })}
  ${newSectionForm()}
  <h2 class="shelf_title">${Lang_txt[txt.addedSections]}</h2>
  <div id="class_list_div">${sectionList()}</div>`

// ---- The screen with both pages ----

export const publishedProductsScreen = restrictScreenToSuppliers(
  defineScreen({
    window: 'framed',
    menu: () => publisherMenu(publisherTab.products),
    load,
    view: () => (isSectionsPageOpen ? sectionsPage() : productsPage()),
  }),
)

// ---- The discounted products, on a screen of their own ----

let discountedProducts: ProductRow[] | undefined

const discountedProductList = () => {
  if (!discountedProducts) return loadingMessage()
  return ownProductGrid(discountedProducts, emptyState(Lang_txt[txt.noDiscountedProducts]), { showsOldPrice: true })
}

export const offersScreen = restrictScreenToSuppliers(
  defineScreen({
    window: 'framed',
    menu: () => publisherMenu(publisherTab.offers),
    load: async () => {
      const response = await sendRequest(supplierProductRequests.listOffers, () => ({}))
      discountedProducts = response.products
    },
    view: () => html`
      ${pageHeader(Lang_txt[txt.discountedProducts], { id: 'txt_t4' })}
      ${discountedProductList()}`,
    onFirstRender: enablePullToRefresh,
  }),
)
