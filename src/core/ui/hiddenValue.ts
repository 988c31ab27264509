import { html, type TemplateResult } from 'lit-html'
import { localized } from '../langjs'

const hidden = { fr: 'Masqué', ar: 'مخفي', en: 'Hidden' }

/** Returns a placeholder, such as "****", for a value that the user may not see. Screen readers read "Hidden". */
export const hiddenValuePlaceholder = (placeholder: string): TemplateResult =>
  html`<span role="img" aria-label=${localized(hidden)}>${placeholder}</span>`
