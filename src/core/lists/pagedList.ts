// A long list that comes page by page as the person scrolls. What was shown is kept, so that coming back shows it at once.
//
//   const ads = pagedList({ owner: 'HomeAplication_p4', row, request: …, anchor: row => row.time })
//   screen({ load: ads.load, bind: pullToRefresh, view: () => ads.view(card, emptyState(…)) })
import { html, nothing, type TemplateResult } from 'lit-html'
import { guard } from 'lit-html/directives/guard.js'
import { ref } from 'lit-html/directives/ref.js'
import './pagedList.css'
import { draw } from '../screen'
import { busyState } from '../ui'
import { type Form, list } from '../wire/forms'
import { keepList, keptList, type ListOwner } from './listCache'

interface Page<Row> {
  rows: Row[]
  /** What the first page says of the whole list; it is kept with it. */
  option?: string
}

interface PagedList<Row> {
  /** None for a list that isn't kept. */
  owner?: ListOwner
  row: Form<Row>
  /** Asks for a page: "n" and "0" first, then the number of rows that came so far and the first row's anchor. */
  request: (offset: string, anchor: string) => Promise<Page<Row>>
  anchor: (row: Row) => string
}

/** What is drawn together: enough for a few screens, and no more, or the browser could leave nothing out. */
const together = 20

export const pagedList = <Row>({ owner, row, request, anchor }: PagedList<Row>) => {
  const form = list('<__>', row)
  let pages: Row[][] | undefined
  let option = ''
  /** A row that was removed still counts: the next page follows on what was asked for. */
  let count = 0
  let first = '0'
  let state: 'idle' | 'busy' | 'ended' = 'busy'
  let end: Element | undefined

  const keep = () => owner && pages && keepList(owner, form.write(pages.flat()), option)

  const take = (rows: Row[]) => {
    if (!pages && rows[0]) first = anchor(rows[0])
    const fresh = Array.from({ length: Math.ceil(rows.length / together) }, (_, at) =>
      rows.slice(at * together, (at + 1) * together),
    )
    pages = [...(pages ?? []), ...fresh]
    count += rows.length
    state = rows.length ? 'idle' : 'ended'
    if (rows.length) keep()
    lookAgain()
  }

  const loadNext = async () => {
    state = 'busy'
    draw()
    take((await request(String(count), first)).rows)
    draw()
  }

  const observer = new IntersectionObserver(
    entries => {
      if (state === 'idle' && entries.at(-1)?.isIntersecting) void loadNext()
    },
    { rootMargin: '400px' },
  )

  /** An end that stays in sight is no news to the observer, though another page may fit in front of it. */
  const lookAgain = () => {
    if (!end) return
    observer.unobserve(end)
    observer.observe(end)
  }

  const watch = (element?: Element) => {
    end = element
    lookAgain()
  }

  return {
    load: async () => {
      const kept = owner ? keptList(owner) : undefined
      if (kept?.rows) {
        option = kept.option
        return take(form.read(kept.rows))
      }
      const page = await request('n', '0')
      option = page.option ?? ''
      take(page.rows)
    },
    /** What the first page said of the whole list. */
    option: () => option,
    remove: (gone: Row) => {
      pages = pages?.map(rows => (rows.includes(gone) ? rows.filter(row => row !== gone) : rows))
      keep()
      draw()
    },
    /** A card is drawn once, so it may show nothing that changes while it stands there. */
    view: (card: (row: Row, index: number) => TemplateResult, empty: unknown) => {
      if (!pages) return busyState()
      let before = 0
      const cards = (rows: Row[]) => {
        const start = before
        before += rows.length
        return guard([rows], () => rows.map((row, at) => card(row, start + at)))
      }
      return html`
        ${pages.length ? pages.map(rows => html`<div class="list_page">${cards(rows)}</div>`) : empty}
        <div class="list_end" role="status" ${ref(watch)}>
          ${state === 'busy' ? html`<span class="ring large"></span>` : nothing}
        </div>`
    },
  }
}
