// The store's own buttons, beside a title.
import { html, nothing } from 'lit-html'
import { icon } from './icon'
import type { IconName } from './icons'
import { showPressedThen } from './pressEffect'

export interface StoreButton {
  id: string
  /** The id of the element around the button. */
  wrapperId?: string
  icon: IconName
  /** What the button is called. */
  label: string
  active?: boolean
  hidden?: boolean
  badge?: string | number
  badgeId?: string
  onTap: (event: Event) => void
}

export const storeBar = (buttons: StoreButton[]) => html`
  <div class="store_bar">
    ${buttons.map(
      of => html`
        <div id=${of.wrapperId ?? nothing} ?hidden=${of.hidden ?? false}>
          <button type="button" id=${of.id} class="buton_image2 ${of.active ? 'buton_image2Active' : ''}"
            aria-current=${of.active ? 'page' : nothing} @click=${showPressedThen(of.onTap)}>
            ${icon(of.icon)} <span class="unseen">${of.label}</span>
            ${of.badgeId || of.badge ? html`<span id=${of.badgeId ?? nothing} class="badge tone_red" ?hidden=${!of.badge}>${of.badge}</span>` : nothing}
          </button>
        </div>`,
    )}
  </div>`
