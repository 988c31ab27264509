// A long list that comes page by page as the person scrolls. What was shown is kept, so that coming back shows it at once.
//
//   const ads = pagedList({ owner: 'HomeAplication_p4', row, request: …, anchor: row => row.time })
//   screen({ load: ads.load, bind: pullToRefresh, view: () => ads.view(card, emptyState(…)) })
import { html, nothing, type TemplateResult } from 'lit-html'
import './pagedList.css'
import { isReturning } from '../back'
import { hasUnansweredNotice } from '../request/unanswered'
import { draw } from '../screen'
import { loadingState, spinner } from '../ui'
import { type Codec, list } from '../wire/codec'
import { cacheList, type ListOwner, readCachedList } from './listCache'
import { longList } from './longList'

interface Page<Row> {
  rows: Row[]
  /** What the first page says of the whole list; it is kept with it. */
  option?: string
}

export interface PagedListOptions<Row> {
  /** None for a list that isn't kept. */
  owner?: ListOwner
  row: Codec<Row>
  /** Asks for a page: "n" and "0" first, then the number of rows that came so far and the first row's anchor. */
  request: (offset: string, anchor: string) => Promise<Page<Row>>
  anchor: (row: Row) => string
  /** The row that the person comes back from: a kept list begins there. */
  left?: (row: Row) => boolean
}

export const pagedList = <Row>({ owner, row, request, anchor, left }: PagedListOptions<Row>) => {
  const form = list('<__>', row)
  let rows: Row[] | undefined
  let option = ''
  /** A row that was removed still counts: the next page follows on what was asked for. */
  let count = 0
  let first = '0'
  let state: 'idle' | 'busy' | 'ended' = 'busy'
  let from = 0

  const keep = () => owner && rows && cacheList(owner, form.write(rows), option)

  const take = (fresh: Row[]) => {
    if (!rows && fresh[0]) first = anchor(fresh[0])
    rows = [...(rows ?? []), ...fresh]
    count += fresh.length
    state = fresh.length ? 'idle' : 'ended'
    if (fresh.length) keep()
  }

  const loadNext = async () => {
    if (state !== 'idle') return
    state = 'busy'
    draw()
    take((await request(String(count), first)).rows)
    draw()
  }

  return {
    load: async () => {
      const cached = owner ? readCachedList(owner) : undefined
      if (cached?.rows) {
        option = cached.option
        const known = form.read(cached.rows)
        // What has to be read first stands above the whole list.
        if (left && isReturning && !hasUnansweredNotice()) from = Math.max(0, known.findIndex(left))
        return take(known)
      }
      const page = await request('n', '0')
      option = page.option ?? ''
      take(page.rows)
    },
    /** What the first page said of the whole list. */
    option: () => option,
    remove: (gone: Row) => {
      rows = rows?.filter(row => row !== gone)
      keep()
      draw()
    },
    /** A card is drawn once, so it may show nothing that changes while it stands there. */
    view: (card: (row: Row, index: number) => TemplateResult, empty: unknown) => {
      if (!rows) return loadingState()
      return html`
        ${rows.length ? longList(rows, card, { from, onEnd: loadNext }) : empty}
        <div class="list_end">${state === 'busy' ? spinner() : nothing}</div>`
    },
  }
}
