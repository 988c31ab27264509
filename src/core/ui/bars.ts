import { html, nothing, type TemplateResult } from 'lit-html'
import { tapHandlerWithPressEffect } from './buttons'
import { icon } from './icon'
import type { IconName } from './icons'
import { uiText } from './texts/uiTexts'

export interface Tab {
  id: string
  /** The id of the element that holds the label. */
  textId?: string
  icon?: IconName
  label: unknown
  active?: boolean
  hidden?: boolean
  /** Disables the tab and says so in its label, for features that don't exist yet. */
  unavailable?: boolean
  onTap: (event: Event) => void
}

interface TabBarOptions {
  id?: string
  label?: string
  hidden?: boolean
  /** Shows the labels below the icons instead of beside them. */
  labelsBelow?: boolean
}

const tabWithSeparator = (tab: Tab, index: number) => {
  const { active, hidden = false, unavailable = false } = tab
  const classes = `grid_menu_X1 ${active ? 'grid_menu_X1Active' : ''}`
  const unavailableNote = unavailable ? html`<small>${uiText('unavailable')}</small>` : nothing
  return html`
    <span id="top_menu_s${index + 1}" class="tab_separator" aria-hidden="true" ?hidden=${hidden}></span>
    <button type="button" id=${tab.id} class=${classes} ?hidden=${hidden}
      aria-current=${active ? 'page' : nothing} ?disabled=${unavailable} @click=${tapHandlerWithPressEffect(tab.onTap)}>
      ${tab.icon && icon(tab.icon, 20)}
      <span id=${tab.textId ?? nothing}>${tab.label}${unavailableNote}</span>
    </button>`
}

export const tabBar = (
  tabs: Tab[],
  { id = 'top_menu_id', label, hidden = false, labelsBelow = false }: TabBarOptions = {},
): TemplateResult => html`
  <nav id=${id} class="tab_bar ${labelsBelow ? 'labels_below' : ''}" aria-label=${label ?? nothing} ?hidden=${hidden}>
    ${tabs.map(tabWithSeparator)}
  </nav>`
