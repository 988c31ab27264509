import { html, type TemplateResult } from 'lit-html'
import { localized } from '../langjs'

/** Stands for a value that the user may not see. It shows "****", for example, but screen readers read "Hidden". */
export const hiddenValuePlaceholder = (placeholder: string): TemplateResult =>
  html`<span role="img" aria-label=${localized({ fr: 'Masqué', ar: 'مخفي', en: 'Hidden' })}>${placeholder}</span>`
