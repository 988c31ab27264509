// A list that requests its rows page by page while the user scrolls. The rows are cached, so that the list appears at
// once when the user comes back.
//
//   const ads = pagedList({ owner: 'HomeAplication_p4', rowCodec, request: …, anchor: row => row.time })
//   defineScreen({ load: ads.load, onFirstRender: enablePullToRefresh, view: () => ads.view(card, emptyState(…)) })
import { html, nothing, type TemplateResult } from 'lit-html'
import { ref } from 'lit-html/directives/ref.js'
import './pagedList.css'
import { redrawScreen } from '../screen'
import { cacheList, type ListOwner, readCachedList } from '../storage/listCache'
import { loadingMessage, spinner } from '../ui'
import { type Codec, list } from '../wire/codec'
import { cardList } from './cardList'

/** What the servers expect in the request for the first page. */
const firstPage = { offset: 'n', anchor: '0' }

interface PagedListOptions<Row> {
  /** The name of the list in the cache. A list without a name isn't cached. */
  owner?: ListOwner
  rowCodec: Codec<Row>
  /**
   * After the first page, `offset` is the number of rows received so far, and `anchor` marks the position of the list's
   * first row.
   */
  request: (offset: string, anchor: string) => Promise<{ rows: Row[] }>
  /** Returns a value that marks the row's position in the servers' list, usually the row's time. */
  anchor: (row: Row) => string
}

export const pagedList = <Row>({ owner, rowCodec, request, anchor }: PagedListOptions<Row>) => {
  const rowsCodec = list('<__>', rowCodec)
  let rows: Row[] | undefined
  /** Includes rows that have since been deleted. */
  let requestedCount = 0
  /** Marks the position of the first row, so that the servers leave out newer rows, which would shift the pages. */
  let firstAnchor = firstPage.anchor
  /** Only an idle list requests the next page. */
  let state: 'idle' | 'loading' | 'complete' = 'loading'

  /** An empty page means that there are no more rows. */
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
    if (owner) cacheList(owner, rowsCodec.write(rows))
  }

  const loadNextPage = async () => {
    if (state !== 'idle') return
    state = 'loading'
    redrawScreen()
    const page = await request(String(requestedCount), firstAnchor)
    addRows(page.rows)
    redrawScreen()
  }

  /** Requests the next page while the end of the list is less than one screen away. */
  const listEnd = () => {
    const observer = new IntersectionObserver(([end]) => end?.isIntersecting && loadNextPage(), {
      root: document,
      rootMargin: '100%',
    })
    // lit-html calls this function again after each render, because it is a new one. So if the end is still near, the new
    // observer reports it, too.
    const observe = (end?: Element) => (end ? observer.observe(end) : observer.disconnect())
    return html`<div class="list_end" ${ref(observe)}>${state === 'loading' ? spinner() : nothing}</div>`
  }

  return {
    load: async () => {
      const cachedRows = owner && readCachedList(owner)
      if (cachedRows) addRows(rowsCodec.read(cachedRows))
      else addRows((await request(firstPage.offset, firstPage.anchor)).rows)
    },
    /** Only for lists that aren't cached. */
    remove: (removedRow: Row) => {
      rows = rows?.filter(row => row !== removedRow)
      redrawScreen()
    },
    view: (card: (row: Row, index: number) => TemplateResult, empty: unknown) => {
      if (!rows) return loadingMessage()
      return html`
        ${rows.length ? cardList(rows, card) : empty}
        ${listEnd()}`
    },
  }
}
