import { html, type TemplateResult } from 'lit-html'
import { formatPrice } from '../../formats/amounts'
import { localized } from '../../langjs'

/** Stands for a value that the user may not see. It shows "****", for example, but screen readers read "Hidden". */
export const hiddenValuePlaceholder = (placeholder: string): TemplateResult =>
  html`<span role="img" aria-label=${localized({ fr: 'Masqué', ar: 'مخفي', en: 'Hidden' })}>${placeholder}</span>`

/** For guests, who may not see prices. */
export const hiddenPrice = (): TemplateResult => hiddenValuePlaceholder(formatPrice('**'))
