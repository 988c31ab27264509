// Shows how many classes and products a laboratory's catalogue has.
import { html, type TemplateResult } from 'lit-html'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { icon } from '../core/ui'
import type { OwnCatalogue } from '../core/wire/laboratoryMenus'
import { findAddableClasses } from './productClassPanel'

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

/** Shows each number on a button for adding more. */
export const totalsWithAddButtons = (
  catalogue: OwnCatalogue,
  onAdd: (kind: 'class' | 'product') => void,
): TemplateResult => {
  // A catalogue needs a class before it can have products, so highlight the button for what should be added next.
  const hasClass = catalogue.classes.length > 0
  const canAddClass = findAddableClasses(catalogue).length > 0
  return html`
    <div class="pair catalogue_totals">
      ${addButton('idAdd_Class', classTotal(catalogue), { isHighlighted: !hasClass, disabled: !canAddClass, onTap: () => onAdd('class') })}
      ${addButton('idAdd_Produits', productTotal(catalogue), { isHighlighted: hasClass, disabled: !hasClass, onTap: () => onAdd('product') })}
    </div>`
}
