// One's own items of one state. They come whole, and anew each time.
import { html } from 'lit-html'
import './items.css'
import { Lang_txt } from '../core/langjs'
import { pullToRefresh } from '../core/pullToRefresh'
import { backLeadsOn, screen } from '../core/screen'
import { persistent } from '../core/stores'
import { suspended } from '../core/suspended'
import { busyState, card, emptyState, pageHead, pressed, row } from '../core/ui'
import { type ItemState, itemStates } from '../core/wire/items'
import { around } from './around'
import type { Kind, Publication } from './publication'
import { states } from './states'
import { nameOf, openRole, section } from './ways'

const ownList = (state: ItemState) => (of: Publication) => {
  const { kind, place } = of
  const own = kind.own as Required<Kind['own']>
  const here = nameOf(of, `myarticle_${state}`)
  if (typeof place.suspended === 'object' && kind.switch && persistent[kind.switch] === 'n')
    return suspended(place.suspended.own)
  let items: { id: string }[] | undefined

  const entry = (item: { id: string }) => html`
    <button type="button" id="afiche_${item.id}" class="item_tap"
      @click=${pressed(() => openRole(of, 'myarticle_afiche', { id: item.id, back: here }), 'fifth3_hover')}>
      ${own.card(item)}
    </button>`

  const list = () => {
    if (!items) return busyState()
    return items.length ? items.map(entry) : emptyState(Lang_txt[74])
  }

  return screen({
    window: 'framed',
    menu: () => place.menu('my'),
    checks: [section(of), backLeadsOn(place.home)],
    load: async () => {
      items = await own.list(state)
    },
    view: () => html`
      ${around(of, { here, state })}
      ${pageHead(states()[state].title, { id: 'txt_t4' })}
      <div id="${kind.word}_list_div" class="own_list">${list()}</div>`,
    bind: pullToRefresh,
  })
}

export const drafts = ownList('e')
export const underReview = ownList('n')
export const published = ownList('y')

/** Where the three lists begin. */
export const landing = (of: Publication) =>
  screen({
    window: 'framed',
    menu: () => of.place.menu('my'),
    checks: [section(of)],
    view: () => {
      const shown = states()
      return html`
        ${pageHead(Lang_txt[120], { id: 'txt_t4' })}
        ${card(
          itemStates.map(state => {
            const { icon: lead, tone, label: title, title: text } = shown[state]
            return row({ lead, tone, title, text, onTap: () => openRole(of, `myarticle_${state}`) })
          }),
        )}`
    },
    bind: pullToRefresh,
  })
