// What a person sees when the app can't go on: what it is, what to do, what happens next.
import { html, nothing } from 'lit-html'
import './status.css'
import { localized } from '../core/langjs'
import type { ImageUrl } from '../core/ui'

interface Status {
  /** The screen's title, small above the message. */
  title: unknown
  picture: ImageUrl
  message: unknown
  lines: unknown[]
  /** What stands below: a code, a button, a list. */
  more?: unknown
  /** The screen looks again by itself, and moves meanwhile. */
  tries?: boolean
  /** Leaves room for what follows the page. */
  short?: boolean
}

const trying = { fr: 'Nouvelle tentative…', ar: 'جارٍ إعادة المحاولة…', en: 'Trying again…' }

export const statusPage = ({ title, picture, message, lines, more, tries, short = false }: Status) => html`
  <div class="status ${short ? 'with_more' : ''}">
    <p id="txt_1" class="status_title">${title}</p>
    <img src=${picture} alt="" width="160" height="160">
    <h1 id="txt_2">${message}</h1>
    ${lines.map((line, at) => html`<p id="txt_${at + 3}">${line}</p>`)}
    ${more ?? nothing}
    ${tries ? html`<p class="status_tries">${localized(trying)}</p>` : nothing}
  </div>`
