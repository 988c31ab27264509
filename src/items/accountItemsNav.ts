// Navigation between the account's own items: buttons for each state with a count, a new item and the public list.
import { html, nothing, type TemplateResult } from 'lit-html'
import './items.css'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { button, icon, labelWithScreenReaderText, tapHandlerWithPressEffect } from '../core/ui'
import { type ItemState, itemState } from '../core/wire/items'
import type { ScreenName } from '../core/wire/screenNames'
import { openItemScreen, openSectionHome } from './navigation'
import type { Publication } from './publication'
import { itemStateLabelsAndIcons } from './states'

interface AccountItemsNavOptions {
  /** The screen that shows this navigation. */
  currentScreen: ScreenName
  /** The state to mark as the current one. */
  markedState?: ItemState
  counts?: Partial<Record<ItemState, string>>
}

const newItemButton = (publication: Publication) => {
  const createItem = () => openItemScreen(publication, 'add', { id: 'new' })
  return html`
    <button type="button" id="btn_NewPost" class="own_items_nav_new" @click=${tapHandlerWithPressEffect(createItem)}>
      ${icon('plus', 22)} <span id="txt_NewPost">${labelWithScreenReaderText(Lang_txt[txt.newAd], Lang_txt[txt.createNew])}</span>
    </button>`
}

const publicListButton = (publication: Publication) =>
  button(Lang_txt[txt.backToAllAds], () => openSectionHome(publication), {
    id: 'btn_fonction_home',
    kind: 'quiet',
    icon: 'back',
  })

interface StateButtonOptions {
  /** True if the current screen belongs to this state. */
  isMarked: boolean
  /** How many items the account has in this state. */
  count: string | undefined
}

/** Returns the button that opens the list of the account's own items in this state, for example "Drafts (3)". */
const stateButton = (publication: Publication, state: ItemState, { isMarked, count }: StateButtonOptions) => {
  const { icon: stateIcon, label } = itemStateLabelsAndIcons()[state]
  const openList = () => openItemScreen(publication, `myarticle_${state}`)
  return html`
    <button type="button" id="btn_fonction_${state}" aria-current=${isMarked ? 'page' : nothing} @click=${tapHandlerWithPressEffect(openList)}>
      ${icon(stateIcon, 22)} <span>${label}</span>
      <span id="myarticle_div_nbr_${state}" class="own_items_nav_count" ?hidden=${!count}>(${count})</span>
    </button>`
}

/**
 * Returns the buttons that lead to the account's own items: to the drafts, the items under review and the published
 * items. If `navButtons` is 'all', there are also buttons for a new item and for the public list.
 */
export const accountItemsNav = (
  publication: Publication,
  { currentScreen, markedState, counts }: AccountItemsNavOptions,
): TemplateResult | typeof nothing => {
  const { place, kind } = publication
  // Announcements have a single list for all states, so they need no buttons.
  if (!place.navButtons) return nothing

  const buttonFor = (state: ItemState) =>
    stateButton(publication, state, { isMarked: state === markedState, count: counts?.[state] })
  const drafts = buttonFor(itemState.draft)
  const inReview = buttonFor(itemState.inReview)
  const published = buttonFor(itemState.published)

  const id = `${kind.code}_mylist_div`
  if (place.navButtons === 'states') {
    // The same order as in `ownItemsOverviewScreen`.
    return html`<div id=${id} class="own_items_nav fours">${[published, inReview, drafts]}</div>`
  }
  // A new item begins as a draft, so the buttons for a new item and for the drafts are next to each other.
  return html`
    <div id=${id} class="own_items_nav fours">
      <div>${newItemButton(publication)} ${drafts}</div>
      <div>${[inReview, published]}</div>
    </div>
    ${currentScreen === place.homeScreen ? nothing : publicListButton(publication)}`
}
