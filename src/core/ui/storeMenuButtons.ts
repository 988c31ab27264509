import { html, nothing, type TemplateResult } from 'lit-html'
import { tapHandlerWithPressEffect } from './buttons'
import { icon } from './icon'
import type { IconName } from './icons'

export interface StoreButton {
  id: string
  /** The id of the element around the button. */
  wrapperId?: string
  icon: IconName
  /** Only read by screen readers, because the button shows an icon instead. */
  label: string
  active?: boolean
  hidden?: boolean
  badge?: string | number
  badgeId?: string
  onTap: (event: Event) => void
}

const buttonBadge = ({ badge, badgeId }: StoreButton) => {
  // An empty badge with an id is still rendered, but hidden.
  if (!badge && !badgeId) return nothing
  return html`<span id=${badgeId ?? nothing} class="badge tone_red" ?hidden=${!badge}>${badge}</span>`
}

/** The buttons beside the title of the store's screens, such as favourites and the cart. */
export const onlineStoreMenuButtons = (buttons: StoreButton[]): TemplateResult => html`
  <div class="store_bar">
    ${buttons.map(
      button => html`
        <div id=${button.wrapperId ?? nothing} ?hidden=${button.hidden ?? false}>
          <button type="button" id=${button.id} class="buton_image2 ${button.active ? 'buton_image2Active' : ''}"
            aria-current=${button.active ? 'page' : nothing} @click=${tapHandlerWithPressEffect(button.onTap)}>
            ${icon(button.icon)} <span class="unseen">${button.label}</span>
            ${buttonBadge(button)}
          </button>
        </div>`,
    )}
  </div>`
