// Navigation between the account's own items: buttons for each state with a count, a new item and the public list.
import { html, nothing } from 'lit-html'
import './items.css'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { button, icon, labelWithContext, showPressedThen } from '../core/ui'
import { type ItemState, itemStates } from '../core/wire/items'
import type { ScreenName } from '../core/wire/screenNames'
import { openHome, openItemScreen } from './navigation'
import type { Publication } from './publication'
import { publicationStates } from './states'

interface Around {
  /** The screen that shows this navigation. */
  here: ScreenName
  /** The state to mark as the current one. */
  state?: ItemState
  counts?: Partial<Record<ItemState, string>>
}

export const ownItemsNav = (of: Publication, { here, state: shown, counts }: Around) => {
  const { place, kind } = of
  if (!place.around) return nothing
  const all = place.around === 'all'
  const add = html`
    <button type="button" id="btn_NewPost" class="around_new" @click=${showPressedThen(() => openItemScreen(of, 'add', { id: 'new' }))}>
      ${icon('plus', 22)} <span id="txt_NewPost">${labelWithContext(Lang_txt[txt.newAd], Lang_txt[txt.createNew])}</span>
    </button>`
  const toState = (state: ItemState) => {
    const { icon: name, label } = publicationStates()[state]
    const count = counts?.[state]
    const open = () => openItemScreen(of, `myarticle_${state}`)
    return html`
      <button type="button" id="btn_fonction_${state}" aria-current=${state === shown ? 'page' : nothing} @click=${showPressedThen(open)}>
        ${icon(name, 22)} <span>${label}</span>
        <span id="myarticle_div_nbr_${state}" class="around_count" ?hidden=${!count}>(${count})</span>
      </button>`
  }
  const buttons = itemStates.map(toState)
  return html`
    <div id="${kind.word}_mylist_div" class="around fours">
      ${all ? html`<div>${add} ${buttons[0]}</div> <div>${buttons.slice(1)}</div>` : buttons.reverse()}
    </div>
    ${
      all && here !== place.home
        ? button(Lang_txt[txt.backToAllAds], () => openHome(of), {
            id: 'btn_fonction_home',
            kind: 'quiet',
            icon: 'back',
          })
        : nothing
    }`
}
