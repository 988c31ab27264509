// The bars on top of content screens.
import { html, nothing } from 'lit-html'
import { icon } from './icon'
import type { IconName } from './icons'
import { showPressedThen } from './pressEffect'
import { uiText } from './uiTexts'

export interface Tab {
  id: string
  /** The id of the element that holds the text. */
  textId?: string
  icon?: IconName
  label: unknown
  active?: boolean
  hidden?: boolean
  /** It comes and goes, and nothing moves then: its room stays. */
  away?: boolean
  /** Nothing belongs to it yet. */
  unavailable?: boolean
  /** `top_menu_s1`, `top_menu_s2` and so on unless given. */
  separatorId?: string
  onTap: (event: Event) => void
}

interface TabBar {
  id?: string
  label?: string
  hidden?: boolean
  /** The words stand below the icons. */
  below?: boolean
}

export const tabBar = (tabs: Tab[], { id = 'top_menu_id', label, hidden = false, below = false }: TabBar = {}) => html`
  <nav id=${id} class="tab_bar ${below ? 'below' : ''}" aria-label=${label ?? nothing} ?hidden=${hidden}>
    ${tabs.map(
      (tab, at) => html`
        <span id=${tab.separatorId ?? `top_menu_s${at + 1}`} class="tab_separator" aria-hidden="true" ?hidden=${tab.hidden ?? false}></span>
        <button type="button" id=${tab.id} class="grid_menu_X1 ${tab.active ? 'grid_menu_X1Active' : ''} ${tab.away ? 'away' : ''}" ?hidden=${tab.hidden ?? false}
          aria-current=${tab.active ? 'page' : nothing} ?disabled=${tab.unavailable ?? false} @click=${showPressedThen(tab.onTap)}>
          ${tab.icon && icon(tab.icon, 20)}
          <span id=${tab.textId ?? nothing}>${tab.label}${tab.unavailable ? html`<small>${uiText('unavailable')}</small>` : nothing}</span>
        </button>`,
    )}
  </nav>`
