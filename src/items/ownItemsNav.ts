// The states of the account's own items, and buttons for the items in each state, for a new item, and for the public list.
import { html, nothing, type TemplateResult } from 'lit-html'
import './items.css'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { button, icon, labelWithScreenReaderText, tapHandlerWithPressEffect } from '../core/ui'
import { type ItemState, itemState } from '../core/wire/items'
import { openNewItemForm, openOwnItemList, openSectionHome } from './navigation'
import type { Publication } from './publication'

/** Each label is one word, such as "Draft", and each description a few words, such as "Not yet published". */
export const itemStateLabelsAndIcons = () =>
  ({
    e: { icon: 'pencil', label: Lang_txt[txt.draft], description: Lang_txt[txt.notYetPublished] },
    n: { icon: 'clock', label: Lang_txt[txt.waiting], description: Lang_txt[txt.underReview] },
    y: { icon: 'check-circle', label: Lang_txt[txt.published], description: Lang_txt[txt.visibleToAll] },
  }) as const satisfies Record<ItemState, unknown>

interface OwnItemsNavOptions {
  /** The button for this state is highlighted. */
  currentState?: ItemState
  /** The number of items that the user can change, for each state. */
  counts?: Partial<Record<ItemState, string>>
  /** True on the public list itself, which needs no button that leads there. */
  isPublicList?: boolean
}

const newItemButton = (publication: Publication) => html`
  <button type="button" id="btn_NewPost" class="own_items_nav_new"
    @click=${tapHandlerWithPressEffect(() => openNewItemForm(publication))}>
    ${icon('plus', 22)} <span id="txt_NewPost">${labelWithScreenReaderText(Lang_txt[txt.newAd], Lang_txt[txt.createNew])}</span>
  </button>`

const publicListButton = (publication: Publication) =>
  button(Lang_txt[txt.backToAllAds], () => openSectionHome(publication), {
    id: 'btn_fonction_home',
    kind: 'quiet',
    icon: 'back',
  })

const stateButton = (publication: Publication, state: ItemState, { currentState, counts }: OwnItemsNavOptions) => {
  const { icon: stateIcon, label } = itemStateLabelsAndIcons()[state]
  const count = counts?.[state]
  const openList = () => openOwnItemList(publication, state)
  return html`
    <button type="button" id="btn_fonction_${state}" aria-current=${state === currentState ? 'page' : nothing} @click=${tapHandlerWithPressEffect(openList)}>
      ${icon(stateIcon, 22)} <span>${label}</span>
      <span id="myarticle_div_nbr_${state}" class="own_items_nav_count" ?hidden=${!count}>(${count})</span>
    </button>`
}

export const ownItemsNav = (
  publication: Publication,
  options: OwnItemsNavOptions = {},
): TemplateResult | typeof nothing => {
  const buttonFor = (state: ItemState) => stateButton(publication, state, options)
  const buttonBar = (buttons: unknown) =>
    html`<div id="${publication.kind.code}_mylist_div" class="own_items_nav fours">${buttons}</div>`

  switch (publication.place.navButtons) {
    case 'states':
      return buttonBar([itemState.published, itemState.inReview, itemState.draft].map(buttonFor))
    case 'all':
      // The button for drafts is next to the one for a new item, because a new item begins as a draft.
      return html`
        ${buttonBar(html`
          <div>${newItemButton(publication)} ${buttonFor(itemState.draft)}</div>
          <div>${buttonFor(itemState.inReview)}${buttonFor(itemState.published)}</div>`)}
        ${options.isPublicList ? nothing : publicListButton(publication)}`
    default:
      // Announcements have no such buttons.
      return nothing
  }
}
