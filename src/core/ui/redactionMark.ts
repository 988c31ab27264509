// Stars and dots stand for what somebody may not see. They are seen, not heard.
import { html } from 'lit-html'
import { localized } from '../langjs'

const hidden = { fr: 'Masqué', ar: 'مخفي', en: 'Hidden' }

export const redactionMark = (marks: string) => html`<span role="img" aria-label=${localized(hidden)}>${marks}</span>`
