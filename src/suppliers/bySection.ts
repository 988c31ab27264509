// The supplier's published products, filtered by section, and the list of sections.
import { html } from 'lit-html'
import { goBack } from '../core/back'
import { filter_txt1 } from '../core/formats/filters'
import { Lang_txt, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { function_MENU2, publisherTab } from '../core/menus'
import { reloadScreen } from '../core/navigation'
import { ask } from '../core/request/ask'
import { defineScreen, draw } from '../core/screen'
import { session } from '../core/storage/stores'
import {
  button,
  card,
  emptyState,
  field,
  labelWithContext,
  loadingState,
  outcomeButton,
  pageFooter,
  pageHeader,
  row,
  select,
} from '../core/ui'
import { finalChoiceText } from '../core/ui/finalChoiceText'
import { outcomes, record } from '../core/wire/codec'
import { allSectionsId, type ProductRow, productVerbs, type ShopSection } from '../core/wire/suppliers'
import { openItemScreen } from '../items/navigation'
import { ownItemsNav } from '../items/ownItemsNav'
import { canSubmitTitle, titleError } from '../items/titles'
import { ownProductGrid } from './ownProductGrid'
import { productPublication } from './products'
import { withSectionGuard } from './withSectionGuard'
import { sectionOptions } from './words'

const choice = record('<_>', 'id', 'name')
const chosen = () => choice.read(session.shopSection).id || allSectionsId

let shown: ProductRow[] | undefined
let sections: ShopSection[] = []
/** Whether the list of sections is shown instead of the products. `name` is what the user types for a new section. */
let adding = false
let name = ''
/** The error message for the name that was submitted, otherwise ''. */
let refused = ''

const load = async () => {
  const reply = await ask(productVerbs.list_myarticle, () => ({ state: 'y', section: chosen() }))
  sections = reply.sections
  // Reset a stored section that isn't listed (another account's, or deleted), because users couldn't deselect it.
  if (chosen() !== allSectionsId && !sections.some(({ id }) => id === chosen())) {
    session.shopSection = ''
    return load()
  }
  shown = reply.products
}

const choose = (id: string) => {
  const name = sectionOptions(sections, allSectionsId).find(({ value }) => value === id)?.label ?? ''
  session.shopSection = choice.write({ id, name })
  reloadScreen(400)
}

const openSections = (open: boolean) => {
  adding = open
  draw()
}

const home = (rows: ProductRow[]) => html`
  ${select({
    id: 'idselectClassPro',
    label: Lang_txt[txt.sections],
    icon: 'filter',
    value: chosen(),
    options: sectionOptions(sections, allSectionsId),
    onChange: choose,
  })}
  ${ownProductGrid(rows, emptyState(Lang_txt[txt.noProductsInSection]))}
  ${pageFooter(html`
    <div class="pair">
      ${button(labelWithContext(Lang_txt[txt.products], Lang_txt[txt.createNew]), () => openItemScreen(productPublication, 'add', { id: 'new' }), { id: 'idclick_addPRODUITS', icon: 'plus' })}
      ${button(Lang_txt[txt.sections], () => openSections(true), { id: 'idclick_addCLASS', kind: 'secondary', icon: 'list' })}
    </div>`)}`

const alreadyThere = {
  fr: 'Cette section existe déjà.',
  ar: 'هذا القسم موجود بالفعل.',
  en: 'This section already exists.',
}

const addSection = async () => {
  refused = titleError(name)
  draw()
  if (refused) return
  const { outcome, section } = await ask(productVerbs.Article_addClassProduits, () => ({ name: name.trim() }))
  // Servers refuse a name that exists, or return its section. After a refusal, reload: a colleague may have added it.
  if (outcome === outcomes.refused) await load()
  const isThere = sections.some(one =>
    outcome === outcomes.refused ? one.name.toLowerCase() === name.trim().toLowerCase() : one.id === section.id,
  )
  if (isThere) refused = localized(alreadyThere)
  else if (outcome === outcomes.done) {
    sections = [...sections, section]
    name = ''
  }
  draw()
  return isThere ? outcomes.refused : outcome
}

const sectionList = () => html`
  ${pageHeader(Lang_txt[txt.addSection], { id: 'txt_t1', back: goBack })}
  ${card([
    field({
      id: 'txt_i0',
      label: Lang_txt[txt.sectionName],
      value: name,
      maxlength: 25,
      hint: html`${canSubmitTitle(name) ? Lang_txt[txt.pressToSave] : titleError(name)}<br>${finalChoiceText()}`,
      error: refused,
      onInput: () => {
        // "@" and "_" separate the names of sections in requests and responses.
        name = filter_txt1('txt_i0').replace(/[@_]/g, '').slice(0, 25)
        refused = ''
        draw()
      },
    }),
    outcomeButton(Lang_txt[txt.addSection], addSection, {
      id: 'idSaveGo',
      stateId: 'STATE_Btn_idSaveGo',
      icon: 'plus',
      disabled: !canSubmitTitle(name) || refused !== '',
    }),
  ])}
  <h2 class="shelf_title">${Lang_txt[txt.addedSections]}</h2>
  <div id="class_list_div">
    ${
      sections.length
        ? card(sections.map((section, at) => row({ leading: 'tag', title: `${at + 1}. ${section.name}` })))
        : emptyState(Lang_txt[txt.noSections])
    }
  </div>`

export default withSectionGuard(() =>
  defineScreen({
    window: 'framed',
    menu: () => function_MENU2(publisherTab.products),
    load,
    getCloseAction: () => (adding ? () => openSections(false) : undefined),
    reopenForm: () => openSections(true),
    view: () => {
      if (adding) return sectionList()
      return html`
        ${ownItemsNav(productPublication, { here: 'HomeAplication_fournisseur_p1-myarticle_yne' })}
        ${pageHeader(labelWithContext(Lang_txt[txt.visibleToAll], Lang_txt[txt.sections]), { id: 'txt_t4' })}
        ${shown ? home(shown) : loadingState()}`
    },
  }),
)
