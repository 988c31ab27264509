// A list that only renders the rows that the user scrolls to, so that a thousand rows appear as fast as ten.
//
//   lazyCardList(orders, orderCard, { rerenderOnChangeOf: ({ id }) => id === expandedId })
import { html, nothing } from 'lit-html'
import { AsyncDirective, type ChildPart, directive } from 'lit-html/async-directive.js'
import { guard } from 'lit-html/directives/guard.js'
import './longList.css'

type RenderCard<Row> = (row: Row, index: number) => unknown

interface Options<Row> {
  /**
   * Returns any state outside the row that its card displays. A card is only rendered again if its row or this state
   * changes.
   */
  rerenderOnChangeOf?: (row: Row) => unknown
  /** The list begins near this index. Earlier rows are added when the user scrolls up. */
  startIndex?: number
  /** Leaves out the elements that wrap every ten rows, for example inside a grid or a `<ul>`. */
  withoutWrappers?: boolean
  /** Called when the user scrolls near the last row. */
  onEnd?: () => void
}

/** Ten rows fill about one screen. */
const partSize = 10

class LongList extends AsyncDirective {
  private childPart?: ChildPart
  private rows: readonly unknown[] = []
  private renderCard: RenderCard<unknown> = () => nothing
  private options: Options<unknown> = {}

  /** The rendered rows: from `start` up to, but not including, `end`. */
  private start = 0
  private end = 0

  private readonly observer = new IntersectionObserver(
    entries => {
      const { top, bottom } = this.edges()
      const isNear = (edge: unknown) => entries.some(({ target, isIntersecting }) => isIntersecting && target === edge)
      if (isNear(bottom)) this.extendDown()
      if (isNear(top)) void this.extendUp()
    },
    { rootMargin: '400px' },
  )

  /** If all rows are rendered, calls `onEnd`, which may load more. */
  private extendDown() {
    if (this.end >= this.rows.length) return this.options.onEnd?.()
    this.end += partSize
    this.setValue(this.renderRows())
  }

  /** Renders earlier rows, and scrolls down by their height, so that the visible rows don't move. */
  private async extendUp() {
    const page = document.documentElement
    // Some browsers also keep the visible rows in place. Without this line, the page would scroll twice as far.
    page.style.overflowAnchor = 'none'
    const { scrollHeight } = page
    this.start = Math.max(0, this.start - partSize)
    this.setValue(this.renderRows())
    if (this.options.withoutWrappers) return window.scrollBy(0, page.scrollHeight - scrollHeight)
    // The new rows only get their final height in the next frames, so scroll by the added height in each frame.
    for (let frame = 0, height = 0; frame < 3; frame++) {
      window.scrollBy(0, this.firstPartHeight() - height)
      height = this.firstPartHeight()
      await new Promise(requestAnimationFrame)
    }
  }

  /** The height of the first ten rows, including the space below them. */
  private firstPartHeight() {
    const list = this.childPart?.parentNode as Element | undefined
    const [first, second] = list?.querySelectorAll<HTMLElement>(':scope > .list_part') ?? []
    return first && second ? second.offsetTop - first.offsetTop : 0
  }

  /** Returns the first and the last element, or undefined where there are no more rows to add. */
  private edges() {
    // lit-html marks the start and the end of the list with comment nodes. If the list is the last child, there may be
    // no node at its end.
    const { startNode, endNode, parentNode } = this.childPart ?? {}
    const top = (startNode as Comment | null)?.nextElementSibling
    const last = endNode
      ? (endNode as Comment).previousElementSibling
      : (parentNode as Element | undefined)?.lastElementChild
    // The last element is usually a wrapper around several rows, so use the last row in it.
    const bottom = last?.matches('.list_part') ? last.lastElementChild : last
    const hasMoreAbove = this.start > 0
    const hasMoreBelow = this.end < this.rows.length || this.options.onEnd !== undefined
    return { top: hasMoreAbove ? top : undefined, bottom: hasMoreBelow ? bottom : undefined }
  }

  /** Starts again after each render, because the observer doesn't report rows that simply stay visible. */
  private observeEdges() {
    this.observer.disconnect()
    const { top, bottom } = this.edges()
    if (top) this.observer.observe(top)
    if (bottom) this.observer.observe(bottom)
  }

  private renderRows() {
    const { rows, renderCard, start } = this
    const { rerenderOnChangeOf, withoutWrappers } = this.options
    const cards = rows.slice(start, this.end).map((row, position) => {
      const index = start + position
      return guard([row, index, rerenderOnChangeOf?.(row)], () => renderCard(row, index))
    })
    // The elements only exist once lit-html has rendered the returned cards.
    queueMicrotask(() => this.observeEdges())
    if (withoutWrappers) return cards
    // The style sheet lets the browser skip rendering the wrappers that aren't on the screen.
    return Array.from({ length: Math.ceil(cards.length / partSize) }, (_, partIndex) => {
      const cardsOfPart = cards.slice(partIndex * partSize, (partIndex + 1) * partSize)
      return html`<div class="list_part">${cardsOfPart}</div>`
    })
  }

  private initRange({ startIndex = 0, withoutWrappers }: Options<unknown>) {
    if (withoutWrappers) {
      this.start = startIndex
      this.end = startIndex + partSize
      return
    }
    const partStart = startIndex - (startIndex % partSize)
    // Also render the ten rows before, because the user may have seen the last of them above the start row.
    this.start = Math.max(0, partStart - partSize)
    this.end = partStart + partSize
  }

  /** lit-html calls this function at each render. `edges` needs `childPart` to find the list in the DOM. */
  override update(childPart: ChildPart, [rows, renderCard, options]: Parameters<this['render']>) {
    this.childPart = childPart
    return this.render(rows, renderCard, options)
  }

  render(rows: readonly unknown[], renderCard: RenderCard<unknown>, options: Options<unknown>) {
    const isFirstRender = this.end === 0
    if (isFirstRender) this.initRange(options)
    Object.assign(this, { rows, renderCard, options })
    // If the list has become so short that none of the rendered rows are left, show all others.
    if (this.start >= rows.length) this.start = 0
    return this.renderRows()
  }

  protected override disconnected() {
    this.observer.disconnect()
  }
}

const renderLongList = directive(LongList)

/** Only renders the cards near the visible part of the screen, and adds more while the user scrolls. */
export const lazyCardList = <Row>(rows: readonly Row[], renderCard: RenderCard<Row>, options: Options<Row> = {}) =>
  renderLongList(rows, renderCard as RenderCard<unknown>, options as Options<unknown>)
