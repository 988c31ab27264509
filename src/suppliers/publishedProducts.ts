// The supplier's published products, filtered by section. The same screen also lists the sections and adds new ones.
import { html } from 'lit-html'
import { goBack } from '../core/back'
import { readCleanText } from '../core/formats/filters'
import { Lang_txt, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { publisherMenu, publisherTab } from '../core/menus'
import { reloadScreen } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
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
  row,
  select,
} from '../core/ui'
import { permanentChoiceHint } from '../core/ui/permanentChoiceHint'
import { outcomes, separatedTexts } from '../core/wire/codec'
import { itemState } from '../core/wire/items'
import { allSectionsId, type ProductRow, type ShopSection, supplierProductRequests } from '../core/wire/suppliers'
import type { ResponseOf } from '../core/wire/verb'
import { accountItemsNav } from '../items/accountItemsNav'
import { openItemScreen } from '../items/navigation'
import { canSubmitTitle, titleError } from '../items/titleField'
import { ownProductGrid } from './ownProductGrid'
import { productPublication } from './products'
import { restrictScreenToSuppliers } from './restrictScreenToSuppliers'
import { sectionFilterOptions } from './shopSections'

let products: ProductRow[] | undefined
let sections: ShopSection[] = []

// ---- The selected section ----

const selectedSection = separatedTexts('<_>', 'id', 'name')
/** Returns the id of the selected section, or `allSectionsId` if no section is selected. */
const selectedSectionId = () => selectedSection.read(session.shopSection).id || allSectionsId

/** True if the shop has this section. The selected section may have been deleted, or may belong to another account. */
const sectionExists = (sectionId: string) => sectionId === allSectionsId || sections.some(({ id }) => id === sectionId)

/**
 * Loads all sections of the shop, and the published products of the selected one. If the selected section no longer
 * exists, selects "all sections" and loads again.
 */
const load = async () => {
  const response = await sendRequest(supplierProductRequests.list_myarticle, () => ({
    state: itemState.published,
    section: selectedSectionId(),
  }))
  sections = response.sections
  if (!sectionExists(selectedSectionId())) {
    session.shopSection = ''
    return load()
  }
  products = response.products
}

/** Stores the selected section, and reloads the screen with its products. */
const selectSection = (id: string) => {
  const option = sectionFilterOptions(sections).find(({ value }) => value === id)
  session.shopSection = selectedSection.write({ id, name: option?.label ?? '' })
  reloadScreen(400)
}

// ---- The list of sections ----

const maxNameLength = 25

let isSectionListOpen = false
/** What the user has typed in the form for a new section. */
let newName = ''
/** The error message for `newName`, or '' if there is none. */
let nameError = ''

const setSectionListOpen = (isOpen: boolean) => {
  isSectionListOpen = isOpen
  redrawScreen()
}

const nameTakenText = {
  fr: 'Cette section existe déjà.',
  ar: 'هذا القسم موجود بالفعل.',
  en: 'This section already exists.',
}

const hasSectionNamed = (searchedName: string) =>
  sections.some(({ name }) => name.toLowerCase() === searchedName.toLowerCase())

/** Shows an error below the name field, saying that there is already a section with this name. */
const showNameTakenError = () => {
  nameError = localized(nameTakenText)
  redrawScreen()
}

type AddSectionResponse = ResponseOf<typeof supplierProductRequests.Article_addClassProduits>

/** Finds out whether the shop already had a section with the new name. */
const checkIfNameWasTaken = async ({ outcome, section }: AddSectionResponse) => {
  // Some servers don't refuse a name that is taken, but return the existing section.
  if (outcome !== outcomes.refused) return sections.some(({ id }) => id === section.id)
  // Others refuse it. Load the sections again, because a colleague may have just added one with this name.
  await load()
  return hasSectionNamed(newName.trim())
}

/** Shows whether the section was added, and returns the outcome that the button displays. */
const showResult = async (response: AddSectionResponse) => {
  if (await checkIfNameWasTaken(response)) {
    showNameTakenError()
    return outcomes.refused
  }
  const { outcome, section } = response
  if (outcome === outcomes.done) {
    sections = [...sections, section]
    newName = ''
  }
  // If the section was refused for another reason, only the button shows this.
  redrawScreen()
  return outcome
}

/** Adds a section with the name that the user has typed. Shows an error if the name is too short. */
const addSection = async () => {
  nameError = titleError(newName)
  redrawScreen()
  if (nameError) return undefined
  const response = await sendRequest(supplierProductRequests.Article_addClassProduits, () => ({ name: newName.trim() }))
  return showResult(response)
}

/** Reads the typed name, without "@" and "_", which separate the names of sections in requests and responses. */
const readCleanName = () => readCleanText('txt_i0').replace(/[@_]/g, '').slice(0, maxNameLength)

/** Returns a hint: how long the name has to be or, once it has three characters, how to save it. */
const nameHint = () => {
  const nextStep = canSubmitTitle(newName) ? Lang_txt[txt.pressToSave] : titleError(newName)
  // Tell the user that the name is permanent, because the app can't rename sections.
  return html`${nextStep}<br>${permanentChoiceHint()}`
}

/** True if the save button is enabled. After an error, the user first has to change the name. */
const canAddSection = () => canSubmitTitle(newName) && nameError === ''

/** Returns the form for adding a section: a field for its name, and a save button. */
const newSectionForm = () =>
  card([
    field({
      id: 'txt_i0',
      label: Lang_txt[txt.sectionName],
      value: newName,
      maxlength: maxNameLength,
      hint: nameHint(),
      error: nameError,
      onInput: () => {
        newName = readCleanName()
        nameError = ''
        redrawScreen()
      },
    }),
    buttonWithStatus(Lang_txt[txt.addSection], addSection, {
      id: 'idSaveGo',
      stateId: 'STATE_Btn_idSaveGo',
      icon: 'plus',
      disabled: !canAddSection(),
    }),
  ])

const sectionList = () => {
  if (!sections.length) return emptyState(Lang_txt[txt.noSections])
  return card(sections.map(({ name }, index) => row({ leading: 'tag', title: `${index + 1}. ${name}` })))
}

/**
 * Returns the page with the shop's sections and the form for a new section. This page is shown instead of the products.
 */
const sectionsPage = () => html`
  ${pageHeader(Lang_txt[txt.addSection], { id: 'txt_t1', back: goBack })}
  ${newSectionForm()}
  <h2 class="shelf_title">${Lang_txt[txt.addedSections]}</h2>
  <div id="class_list_div">${sectionList()}</div>`

// ---- The products ----

/** Returns buttons to create a product, and to open the list of sections. */
const footerButtons = () => {
  const newProductLabel = labelWithScreenReaderText(Lang_txt[txt.products], Lang_txt[txt.createNew])
  const createProduct = () => openItemScreen(productPublication, 'add', { id: 'new' })
  return html`
    <div class="pair">
      ${button(newProductLabel, createProduct, { id: 'idclick_addPRODUITS', icon: 'plus' })}
      ${button(Lang_txt[txt.sections], () => setSectionListOpen(true), { id: 'idclick_addCLASS', kind: 'secondary', icon: 'list' })}
    </div>`
}

/** Displays the products of the selected section, below a list in which the user can select another section. */
const productList = (products: ProductRow[]) => html`
  ${select({
    id: 'idselectClassPro',
    label: Lang_txt[txt.sections],
    icon: 'filter',
    value: selectedSectionId(),
    options: sectionFilterOptions(sections),
    onChange: selectSection,
  })}
  ${ownProductGrid(products, emptyState(Lang_txt[txt.noProductsInSection]))}
  ${pageFooter(footerButtons())}`

export default restrictScreenToSuppliers(
  defineScreen({
    window: 'framed',
    menu: () => publisherMenu(publisherTab.products),
    load,
    // If the list of sections is open, going back closes it instead of leaving the screen.
    getCloseAction: () => (isSectionListOpen ? () => setSectionListOpen(false) : undefined),
    // If the user has left the screen while typing the name of a section, show the form with this name again.
    reopenForm: () => setSectionListOpen(true),
    view: () => {
      if (isSectionListOpen) return sectionsPage()
      return html`
        ${accountItemsNav(productPublication, { currentScreen: 'HomeAplication_fournisseur_p1-myarticle_yne' })}
        ${pageHeader(labelWithScreenReaderText(Lang_txt[txt.visibleToAll], Lang_txt[txt.sections]), { id: 'txt_t4' })}
        ${products ? productList(products) : loadingMessage()}`
    },
  }),
)
