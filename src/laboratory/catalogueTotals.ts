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
  const totals = [
    {
      kind: 'class',
      idSuffix: 'Class',
      label: Lang_txt[txt.menuCategories],
      count: classes.length,
      canAdd: findAddableClasses(catalogue).length > 0,
      isNextStep: !hasClasses,
    },
    {
      kind: 'product',
      idSuffix: 'Produits',
      label: Lang_txt[txt.menuProducts],
      count: displayedProducts.length,
      canAdd: hasClasses,
      isNextStep: hasClasses,
    },
  ] as const
  return html`
    <div class="pair catalogue_totals">
      ${totals.map(({ kind, idSuffix, label, count, canAdd, isNextStep }) => {
        const total = html`<span>${label}</span> <strong id="idNbr_${idSuffix}">${count}</strong>`
        if (!onAdd) return html`<div>${total}</div>`
        return html`
          <button type="button" id="idAdd_${idSuffix}" class=${isNextStep ? 'next' : ''} ?disabled=${!canAdd} @click=${() => onAdd(kind)}>
            ${icon('plus', 24)} ${total} <span class="unseen">${Lang_txt[txt.add]}</span>
          </button>`
      })}
    </div>`
}
