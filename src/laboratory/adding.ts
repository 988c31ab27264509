// How much a menu holds, and the choice of what is added to it. The choices take the place of the list.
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
import { lab_list_ClassProduits_aficheclass_add, type Menu, type MenuClass } from '../core/wire/laboratoryMenus'
import { fetchMenu } from './menu'
import { chosenClientKind, classToFillCodec } from './screenParams'
import { productClassPicture } from './words'

type What = 'class' | 'product'

const ids = {
  class: { panel: 'IDDIVCLASS_selecC', choices: 'idselectClassC', add: 'idAdd_Class', count: 'idNbr_Class' },
  product: { panel: 'IDDIVCLASS_selecP', choices: 'idselectClassP', add: 'idAdd_Produits', count: 'idNbr_Produits' },
}

let adding: What | undefined
let sending = false

const pick = (what?: What) => {
  adding = what
  draw()
}

const function_selectClassC = async (name: string) => {
  sending = true
  draw()
  const { outcome } = await ask(lab_list_ClassProduits_aficheclass_add, async () => {
    // A colleague may have added it.
    const { classes } = await fetchMenu()
    if (classes.some(item => item.name === name)) return
    return { name, client: chosenClientKind(), count: String(classes.length + 1) }
  })
  if (outcome === outcomes.refused) reloadWithMessage()
  else reloadScreen()
}

const function_selectClassP = (into: MenuClass) => {
  session.screenParams = classToFillCodec.write(into)
  openScreen('HomeAplication_laboratoire_dentaire_p1_Menu-AddProduit', { target: 'content', delayMs: 200 })
}

/** The classes that the menu lacks; for a product, those that it has. */
const choices = ({ classes, offered }: Menu, what: What) =>
  what === 'class'
    ? offered
        .filter(name => !classes.some(item => item.name === name))
        .map(name => ({ name, choose: () => function_selectClassC(name) }))
    : classes.map(item => ({ name: item.name, choose: () => function_selectClassP(item) }))

/** How the choice closes while it is open. */
export const choiceCloser = () => (adding ? () => pick() : undefined)

/** Undefined as long as nothing is being added. */
export const choicePanel = (menu: Menu) =>
  adding &&
  html`
    <section id=${ids[adding].panel} class="choices">
      <header class="page_head">
        <h2 class="page_head_text">${Lang_txt[txt.chooseFromList]}</h2>
        ${iconButton('x', Lang_txt[txt.cancel], () => pick())}
      </header>
      ${
        sending
          ? loadingState()
          : tileGrid(
              choices(menu, adding).map(({ name, choose }) =>
                tile({ icon: productClassPicture(name), label: name, onTap: choose }),
              ),
              { id: ids[adding].choices },
            )
      }
    </section>`

/** Who may add to the menu taps the counts. */
export const menuTotalsBar = (menu: Menu, mayAdd: boolean) => {
  const entry = (what: What, label: string, count: number) => {
    const content = html`<span>${label}</span> <strong id=${ids[what].count}>${count}</strong>`
    if (!mayAdd) return html`<div>${content}</div>`
    // A product comes next, or a class as long as there is none.
    const next = (what === 'product') === menu.classes.length > 0
    return html`
      <button type="button" id=${ids[what].add} class=${next ? 'next' : ''} ?disabled=${choices(menu, what).length === 0} @click=${() => pick(what)}>
        ${icon('plus', 24)} ${content} <span class="unseen">${Lang_txt[txt.add]}</span>
      </button>`
  }
  const products = menu.products.filter(product => menu.classes.some(({ id }) => id === product.class))
  return html`
    <div class="pair counts">
      ${entry('class', Lang_txt[txt.menuCategories], menu.classes.length)} ${entry('product', Lang_txt[txt.menuProducts], products.length)}
    </div>`
}
