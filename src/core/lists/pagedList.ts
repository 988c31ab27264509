// A list that requests its rows page by page while the user scrolls. The rows are cached, so that the list appears at
// once when the user comes back.
//
//   const ads = pagedList({ owner: 'HomeAplication_p4', rowCodec, request: …, anchor: row => row.time })
//   defineScreen({ load: ads.load, onFirstRender: enablePullToRefresh, view: () => ads.view(card, emptyState(…)) })
import { html, nothing, type TemplateResult } from 'lit-html'
import './pagedList.css'
import { isReturning } from '../back'
import { mustShowUnconfirmedChange } from '../request/unconfirmedChanges'
import { redrawScreen } from '../screen'
import { loadingMessage, spinner } from '../ui'
import { type Codec, list } from '../wire/codec'
import { cacheList, type ListOwner, readCachedList } from './listCache'
import { lazyCardList } from './longList'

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
   * Requests a page. For the first page, the offset is "n" and the anchor "0". For further pages, the offset is the
   * number of rows that the servers have already sent, and the anchor is that of the first row.
   */
  request: (offset: string, anchor: string) => Promise<Page<Row>>
  /** Returns a row's position in the servers' list, usually its time. */
  anchor: (row: Row) => string
  /** Whether this is the row that the user had opened. When they come back, the list begins there. */
  isLastOpened?: (row: Row) => boolean
}

/** Returns the functions of a list whose rows are requested page by page: `load`, `remove` and `view`. */
export const pagedList = <Row>({ owner, rowCodec, request, anchor, isLastOpened }: PagedListOptions<Row>) => {
  const rowsCodec = list('<__>', rowCodec)
  let rows: Row[] | undefined
  let option = ''
  /** Includes rows that were removed since, because the servers count all rows that they have sent. */
  let requestedCount = 0
  /** Sent with each further page. The servers then leave out newer rows, which would shift the pages. */
  let firstAnchor = '0'
  let state: 'idle' | 'loading' | 'complete' = 'loading'
  let startIndex = 0

  const updateCache = () => {
    if (owner && rows) cacheList(owner, rowsCodec.write(rows), option)
  }

  /** Adds a page to the end of the list, and caches the list. An empty page means that the list is complete. */
  const addRows = (newRows: Row[]) => {
    const isFirstPage = rows === undefined
    if (isFirstPage && newRows[0]) firstAnchor = anchor(newRows[0])
    rows = [...(rows ?? []), ...newRows]
    requestedCount += newRows.length
    if (newRows.length === 0) {
      state = 'complete'
      return
    }
    state = 'idle'
    updateCache()
  }

  /**
   * Requests the next page when the user scrolls to the end of the list. Does nothing while a request is running, or if
   * the list is complete.
   */
  const loadNextPage = async () => {
    if (state !== 'idle') return
    state = 'loading'
    redrawScreen()
    const page = await request(String(requestedCount), firstAnchor)
    addRows(page.rows)
    redrawScreen()
  }

  const loadFirstPage = async () => {
    // These values tell the servers that this is the first page.
    const page = await request('n', '0')
    option = page.option ?? ''
    addRows(page.rows)
  }

  /** Displays the cached rows. If the user comes back from the screen of a row, the list begins at that row. */
  const restoreFromCache = (cached: ReturnType<typeof readCachedList>) => {
    option = cached.option
    const cachedRows = rowsCodec.read(cached.rows)
    // The user has to see a notice above the list first, so the list then begins at the top.
    const beginsAtLastOpened = isReturning && !mustShowUnconfirmedChange()
    if (isLastOpened && beginsAtLastOpened) {
      // If the row is gone, its index is -1, and the list begins at the top.
      startIndex = Math.max(0, cachedRows.findIndex(isLastOpened))
    }
    addRows(cachedRows)
  }

  return {
    /** Displays the cached rows, or requests the first page if there are none. */
    load: async () => {
      const cached = owner && readCachedList(owner)
      if (cached?.rows) restoreFromCache(cached)
      else await loadFirstPage()
    },
    /** Removes a row that the user has deleted, also from the cache. */
    remove: (removedRow: Row) => {
      rows = rows?.filter(row => row !== removedRow)
      updateCache()
      redrawScreen()
    },
    /**
     * Renders the rows, or `empty` if there are none. Each card is rendered only once, so it can't display anything
     * that changes.
     */
    view: (card: (row: Row, index: number) => TemplateResult, empty: unknown) => {
      if (!rows) return loadingMessage()
      return html`
        ${rows.length ? lazyCardList(rows, card, { startIndex, onEnd: loadNextPage }) : empty}
        <div class="list_end">${state === 'loading' ? spinner() : nothing}</div>`
    },
  }
}
