// The lists of the account's own items: drafts, items under review, and published items.
import { html } from 'lit-html'
import './items.css'
import { Lang_txt, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { lazyCardList } from '../core/lists/longList'
import { enablePullToRefresh } from '../core/lists/pullToRefresh'
import { defineScreen, type ScreenDefinition } from '../core/screen'
import { card, emptyState, loadingMessage, pageHeader, row, tapHandlerWithPressEffect } from '../core/ui'
import { type ItemState, itemState, itemStates } from '../core/wire/items'
import { toScreenName } from '../core/wire/knownScreens'
import { accountItemsNav, emptyListButton, itemStateLabelsAndIcons } from './accountItemsNav'
import {
  isSectionSuspended,
  itemScreenName,
  openOwnItem,
  openOwnItemList,
  requireItemsSectionAccess,
  suspendedSectionScreen,
} from './navigation'
import type { CompletePublication, Publication } from './publication'
import { publisherTab } from './publisherMenu'

const emptyListHints = {
  fr: {
    [itemState.draft]: 'Vos brouillons restent ici jusqu’à l’envoi.',
    [itemState.inReview]: 'Ce que vous envoyez attend ici d’être vérifié.',
    [itemState.published]: 'Ce qui est accepté apparaît ici.',
  },
  ar: {
    [itemState.draft]: 'تبقى مسوداتك هنا إلى أن ترسلها.',
    [itemState.inReview]: 'ما ترسله ينتظر المراجعة هنا.',
    [itemState.published]: 'ما يتم قبوله يظهر هنا.',
  },
  en: {
    [itemState.draft]: 'Your drafts stay here until you send them.',
    [itemState.inReview]: 'What you send waits here to be reviewed.',
    [itemState.published]: 'What is accepted appears here.',
  },
}

export const ownListScreen = (publication: CompletePublication, state: ItemState): ScreenDefinition => {
  const { kind, place } = publication
  const isSuspended = isSectionSuspended(publication)
  if (isSuspended && place.suspensionMessageReplaces === 'ownLists') return suspendedSectionScreen(publication)
  const { card: itemCard, loadRows } = kind.ownItemLists
  let items: { id: string }[] | undefined

  const itemButton = (item: { id: string }) => html`
    <button type="button" id="afiche_${item.id}" class="item_tap"
      @click=${tapHandlerWithPressEffect(() => openOwnItem(publication, item.id))}>
      ${itemCard(item)}
    </button>`

  const emptyList = () =>
    emptyState(
      [Lang_txt[txt.noResults], html`<br>`, localized(emptyListHints)[state]],
      undefined,
      emptyListButton(publication, Lang_txt[txt.createNew]),
    )

  const list = () => {
    if (!items) return loadingMessage()
    return items.length ? lazyCardList(items, itemButton) : emptyList()
  }

  return defineScreen({
    window: 'framed',
    menu: () => place.menu(publisherTab.own),
    guards: [requireItemsSectionAccess(publication)],
    // Going back leads to the screen with links to the three lists, if the publication has such a screen.
    parentScreen: () => toScreenName(itemScreenName(publication, 'myarticle_yne')),
    load: async () => {
      items = await loadRows(state)
    },
    view: () => html`
      ${accountItemsNav(publication, { currentState: state })}
      ${pageHeader(itemStateLabelsAndIcons()[state].description, { id: 'txt_t4' })}
      <div id="${kind.code}_list_div" class="own_list">${list()}</div>`,
    onFirstRender: enablePullToRefresh,
  })
}

export const ownItemsOverviewScreen = (publication: Publication): ScreenDefinition =>
  defineScreen({
    window: 'framed',
    menu: () => publication.place.menu(publisherTab.own),
    guards: [requireItemsSectionAccess(publication)],
    view: () => {
      const states = itemStateLabelsAndIcons()
      const publishedFirst = [...itemStates].reverse()
      return html`
        ${pageHeader(Lang_txt[txt.ownAds], { id: 'txt_t4' })}
        ${card(
          publishedFirst.map(state => {
            const { icon, tone, label, description } = states[state]
            const openList = () => openOwnItemList(publication, state)
            return row({ leading: icon, tone, title: label, text: description, onTap: openList })
          }),
        )}`
    },
    onFirstRender: enablePullToRefresh,
  })
