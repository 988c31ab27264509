// Shows how many classes and products a laboratory's catalogue has.
import { html, type TemplateResult } from 'lit-html'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { icon } from '../core/ui'
import type { OwnCatalogue } from '../core/wire/laboratoryMenus'
import { findAddableClasses } from './productClassPanel'

/** With `onAdd`, each number is a button for adding more. */
export const catalogueTotals = (
  catalogue: OwnCatalogue,
  onAdd?: (kind: 'class' | 'product') => void,
): TemplateResult => {
  const { classes, products } = catalogue
  const hasClasses = classes.length > 0
  // Products whose class isn't in the catalogue aren't displayed.
  const displayedProducts = products.filter(product => classes.some(({ id }) => id === product.class))

  const totalView = (kind: 'class' | 'product', label: string, count: number, canAdd: boolean) => {
    const idSuffix = kind === 'class' ? 'Class' : 'Produits'
    const total = html`<span>${label}</span> <strong id="idNbr_${idSuffix}">${count}</strong>`
    if (!onAdd) return html`<div>${total}</div>`
    // Highlight what the laboratory should add next: products or, if there are no classes for them yet, a class.
    const isNextStep = kind === 'product' ? hasClasses : !hasClasses
    return html`
      <button type="button" id="idAdd_${idSuffix}" class=${isNextStep ? 'next' : ''} ?disabled=${!canAdd} @click=${() => onAdd(kind)}>
        ${icon('plus', 24)} ${total} <span class="unseen">${Lang_txt[txt.add]}</span>
      </button>`
  }

  return html`
    <div class="pair catalogue_totals">
      ${totalView('class', Lang_txt[txt.menuCategories], classes.length, findAddableClasses(catalogue).length > 0)}
      ${totalView('product', Lang_txt[txt.menuProducts], displayedProducts.length, hasClasses)}
    </div>`
}
