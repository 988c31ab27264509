// A list that requests its rows page by page while the user scrolls. It's cached, so that it appears at once when they
// come back.
//
//   const ads = pagedList({ owner: 'HomeAplication_p4', rowCodec, request: …, anchor: row => row.time })
//   defineScreen({ load: ads.load, onFirstRender: pullToRefresh, view: () => ads.view(card, emptyState(…)) })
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
  /** A value for the whole list, which the servers send with the first page. It's cached with the rows. */
  option?: string
}

export interface PagedListOptions<Row> {
  /** The list's name in the cache. Without one, the list isn't cached. */
  owner?: ListOwner
  rowCodec: Codec<Row>
  /**
   * Requests a page. The first one has the offset "n" and the anchor "0". For further pages, these are the number of
   * requested rows and the anchor of the first row.
   */
  request: (offset: string, anchor: string) => Promise<Page<Row>>
  anchor: (row: Row) => string
  /** Whether this is the row that the user had opened. When they come back, the list begins there. */
  isLastOpened?: (row: Row) => boolean
}

export const pagedList = <Row>({ owner, rowCodec, request, anchor, isLastOpened }: PagedListOptions<Row>) => {
  const rowsCodec = list('<__>', rowCodec)
  let rows: Row[] | undefined
  let option = ''
  /** Includes rows that were removed since, because the servers count all rows that they have sent. */
  let requestedCount = 0
  let firstAnchor = '0'
  let state: 'idle' | 'loading' | 'complete' = 'loading'
  let startIndex = 0

  const updateCache = () => {
    if (owner && rows) cacheList(owner, rowsCodec.write(rows), option)
  }

  const addRows = (newRows: Row[]) => {
    if (!rows && newRows[0]) firstAnchor = anchor(newRows[0])
    rows = [...(rows ?? []), ...newRows]
    requestedCount += newRows.length
    if (newRows.length === 0) {
      state = 'complete'
      return
    }
    state = 'idle'
    updateCache()
  }

  const loadNextPage = async () => {
    if (state !== 'idle') return
    state = 'loading'
    draw()
    const page = await request(String(requestedCount), firstAnchor)
    addRows(page.rows)
    draw()
  }

  const loadFirstPage = async () => {
    const page = await request('n', '0')
    option = page.option ?? ''
    addRows(page.rows)
  }

  const restoreFromCache = (cached: ReturnType<typeof readCachedList>) => {
    option = cached.option
    const cachedRows = rowsCodec.read(cached.rows)
    // A notice above the list has to be read first, so the list then begins at the top.
    if (isLastOpened && isReturning && !hasUnansweredNotice()) {
      startIndex = Math.max(0, cachedRows.findIndex(isLastOpened))
    }
    addRows(cachedRows)
  }

  return {
    load: async () => {
      const cached = owner && readCachedList(owner)
      if (cached?.rows) restoreFromCache(cached)
      else await loadFirstPage()
    },
    remove: (removedRow: Row) => {
      rows = rows?.filter(row => row !== removedRow)
      updateCache()
      draw()
    },
    /** Renders each card only once, so a card can't display anything that changes. */
    view: (card: (row: Row, index: number) => TemplateResult, empty: unknown) => {
      if (!rows) return loadingState()
      return html`
        ${rows.length ? longList(rows, card, { startIndex, onEnd: loadNextPage }) : empty}
        <div class="list_end">${state === 'loading' ? spinner() : nothing}</div>`
    },
  }
}
