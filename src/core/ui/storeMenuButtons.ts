import { html, nothing, type TemplateResult } from 'lit-html'
import { icon } from './icon'
import type { IconName } from './icons'
import { runAfterPressEffect } from './pressEffect'

export interface StoreButton {
  id: string
  /** The id of the element around the button. */
  wrapperId?: string
  icon: IconName
  /** Read by screen readers. The button shows only its icon. */
  label: string
  active?: boolean
  hidden?: boolean
  badge?: string | number
  badgeId?: string
  onTap: (event: Event) => void
}

/**
 * Returns the buttons beside the title of the store's screens, such as favourites and the cart. A button with a
 * `badgeId` always has a badge, which is hidden while there is nothing to show.
 */
export const onlineStoreMenuButtons = (buttons: StoreButton[]): TemplateResult => html`
  <div class="store_bar">
    ${buttons.map(
      button => html`
        <div id=${button.wrapperId ?? nothing} ?hidden=${button.hidden ?? false}>
          <button type="button" id=${button.id} class="buton_image2 ${button.active ? 'buton_image2Active' : ''}"
            aria-current=${button.active ? 'page' : nothing} @click=${runAfterPressEffect(button.onTap)}>
            ${icon(button.icon)} <span class="unseen">${button.label}</span>
            ${button.badgeId || button.badge ? html`<span id=${button.badgeId ?? nothing} class="badge tone_red" ?hidden=${!button.badge}>${button.badge}</span>` : nothing}
          </button>
        </div>`,
    )}
  </div>`
