// The page that explains why the app can't continue, or why it asks for a permission.
import { html, nothing, type TemplateResult } from 'lit-html'
import './status.css'
import type { ImageUrl } from '../core/ui'

export interface StatusPage {
  /** The screen's title, in small letters above the message. */
  title: unknown
  picture: ImageUrl
  message: unknown
  lines: unknown[]
  extraContent?: unknown
  /** By default, the page fills the screen. */
  hasContentBelow?: boolean
}

export const statusPage = ({
  title,
  picture,
  message,
  lines,
  extraContent = nothing,
  hasContentBelow,
}: StatusPage): TemplateResult => html`
  <div class="status ${hasContentBelow ? 'with_more' : ''}">
    <p id="txt_1" class="status_title">${title}</p>
    <img src=${picture} alt="" width="160" height="160">
    <h1 id="txt_2">${message}</h1>
    ${lines.map((line, index) => html`<p id="txt_${index + 3}">${line}</p>`)}
    ${extraContent}
  </div>`
