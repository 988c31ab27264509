// The page that explains why the app can't continue, or why it asks for a permission, and the way back from it.
import { html, nothing, type TemplateResult } from 'lit-html'
import './status.css'
import { openScreen, redirectDelayMs } from '../core/navigation'
import { persistent } from '../core/storage/stores'
import type { ImageUrl } from '../core/ui'
import { toScreenName } from '../core/wire/knownScreens'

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

/** Opens the screen where the user left off: a step of the installation, a sign-in screen, or the shell with its last screen. */
export const openLastScreen = (): void => {
  const installScreen = toScreenName(persistent.installScreen)
  const startScreen = toScreenName(persistent.startScreen)
  // `Home` only fetches the account's configuration. Once that is stored, the shell can open directly.
  const shellScreen = startScreen === 'Home' ? toScreenName(persistent.shellScreen) : undefined
  openScreen(installScreen ?? shellScreen ?? startScreen ?? 'index', { delayMs: redirectDelayMs })
}

// The name after `as` is the one in the platform's documentation.
export { openLastScreen as GoLastPage }
