// The page that explains why the app can't continue, or why it asks for a permission.
import { html, nothing, type TemplateResult } from 'lit-html'
import './status.css'
import { localized } from '../core/langjs'
import type { ImageUrl } from '../core/ui'

interface StatusPage {
  /** The screen's title, in small letters above the message. */
  title: unknown
  picture: ImageUrl
  message: unknown
  lines: unknown[]
  extraContent?: unknown
  /** Shows "Trying again…". For screens that keep checking whether the problem is solved. */
  isRetrying?: boolean
  /** By default, the page fills the screen. */
  hasContentBelow?: boolean
}

const retrying = { fr: 'Nouvelle tentative…', ar: 'جارٍ إعادة المحاولة…', en: 'Trying again…' }

export const statusPage = ({
  title,
  picture,
  message,
  lines,
  extraContent,
  isRetrying,
  hasContentBelow,
}: StatusPage): TemplateResult => html`
  <div class="status ${hasContentBelow ? 'with_more' : ''}">
    <p id="txt_1" class="status_title">${title}</p>
    <img src=${picture} alt="" width="160" height="160">
    <h1 id="txt_2">${message}</h1>
    ${lines.map((line, index) => html`<p id="txt_${index + 3}">${line}</p>`)}
    ${extraContent ?? nothing}
    ${isRetrying ? html`<p class="status_tries">${localized(retrying)}</p>` : nothing}
  </div>`
