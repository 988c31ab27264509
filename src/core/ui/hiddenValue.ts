import { html, type TemplateResult } from 'lit-html'
import { localized } from '../langjs'

const hidden = { fr: 'Masqué', ar: 'مخفي', en: 'Hidden' }

/**
 * Returns marks such as "****", which are displayed in place of a text that the user may not see. Screen readers read
 * "Hidden".
 */
export const hiddenValuePlaceholder = (marks: string): TemplateResult =>
  html`<span role="img" aria-label=${localized(hidden)}>${marks}</span>`
