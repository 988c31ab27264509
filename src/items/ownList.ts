// The account's own items in one state. The whole list is loaded at once, and never cached.
import { html } from 'lit-html'
import './items.css'
import { Lang_txt, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { longList } from '../core/lists/longList'
import { pullToRefresh } from '../core/lists/pullToRefresh'
import { publisherTab } from '../core/menus'
import { defineScreen } from '../core/screen'
import { button, card, emptyState, loadingState, pageHeader, row, showPressedThen } from '../core/ui'
import { type ItemState, itemStates } from '../core/wire/items'
import { screenOf } from '../core/wire/screenOf'
import { openItemScreen, openOwnItem, requireItemsEnabled, screenNameOf } from './navigation'
import { ownItemsNav } from './ownItemsNav'
import type { Kind, Publication } from './publication'
import { publicationStates } from './states'
import { suspendedSectionScreen } from './suspended'

/** Shown in an empty list, to explain how items get there. */
const fills = {
  fr: {
    e: 'Vos brouillons restent ici jusqu’à l’envoi.',
    n: 'Ce que vous envoyez attend ici d’être vérifié.',
    y: 'Ce qui est accepté apparaît ici.',
  },
  ar: {
    e: 'تبقى مسوداتك هنا إلى أن ترسلها.',
    n: 'ما ترسله ينتظر المراجعة هنا.',
    y: 'ما يتم قبوله يظهر هنا.',
  },
  en: {
    e: 'Your drafts stay here until you send them.',
    n: 'What you send waits here to be reviewed.',
    y: 'What is accepted appears here.',
  },
}

const ownList = (state: ItemState) => (of: Publication) => {
  const { kind, place } = of
  const own = kind.own as Required<Kind['own']>
  const here = screenNameOf(of, `myarticle_${state}`)
  const suspended = suspendedSectionScreen(of, 'own')
  if (suspended) return suspended
  let items: { id: string }[] | undefined

  const entry = (item: { id: string }) => html`
    <button type="button" id="afiche_${item.id}" class="item_tap"
      @click=${showPressedThen(() => openOwnItem(of, item.id))}>
      ${own.card(item)}
    </button>`

  const none = () =>
    emptyState(
      [Lang_txt[txt.noResults], html`<br>`, localized(fills)[state]],
      undefined,
      // Where `around` is 'all', the navigation above the list already has a button for a new item.
      place.around === 'states'
        ? button(Lang_txt[txt.createNew], () => openItemScreen(of, 'add', { id: 'new' }), {
            kind: 'secondary',
            icon: 'plus',
          })
        : undefined,
    )

  const list = () => {
    if (!items) return loadingState()
    return items.length ? longList(items, entry) : none()
  }

  return defineScreen({
    window: 'framed',
    menu: () => place.menu(publisherTab.own),
    guards: [requireItemsEnabled(of)],
    // Not everybody has one screen for all three.
    parentScreen: () => screenOf(screenNameOf(of, 'myarticle_yne')),
    load: async () => {
      items = await own.list(state)
    },
    view: () => html`
      ${ownItemsNav(of, { here, state })}
      ${pageHeader(publicationStates()[state].title, { id: 'txt_t4' })}
      <div id="${kind.word}_list_div" class="own_list">${list()}</div>`,
    onFirstRender: pullToRefresh,
  })
}

export const draftsScreen = ownList('e')
export const underReviewScreen = ownList('n')
export const publishedScreen = ownList('y')

/** Links to the three lists. */
export const ownListsHub = (of: Publication) =>
  defineScreen({
    window: 'framed',
    menu: () => of.place.menu(publisherTab.own),
    guards: [requireItemsEnabled(of)],
    view: () => {
      const shown = publicationStates()
      return html`
        ${pageHeader(Lang_txt[txt.ownAds], { id: 'txt_t4' })}
        ${card(
          [...itemStates].reverse().map(state => {
            const { icon: lead, tone, label: title, title: text } = shown[state]
            return row({ leading: lead, tone, title, text, onTap: () => openItemScreen(of, `myarticle_${state}`) })
          }),
        )}`
    },
    onFirstRender: pullToRefresh,
  })
