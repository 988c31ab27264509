// A list that is drawn as far as somebody looks: a year of orders stands there as soon as five.
//
//   longList(orders, orderCard, { shows: ({ id }) => id === opened })
import { html, nothing } from 'lit-html'
import { AsyncDirective, type ChildPart, directive } from 'lit-html/async-directive.js'
import { guard } from 'lit-html/directives/guard.js'
import './longList.css'
import { restoredState } from '../request/unsavedInput'

type Card<Row> = (row: Row, index: number) => unknown

interface Options<Row> {
  /** What a row's card shows besides the row itself. The card is drawn again when that changes, and only then. */
  shows?: (row: Row) => unknown
  /** The row that the list begins at; those before it come as the person scrolls up. */
  from?: number
  /** For rows that share a grid, a card or a list with others: they stand in it directly. */
  flat?: boolean
  /** Follows when the last row comes near. */
  onEnd?: () => void
}

/** What is drawn together: about a screen. */
const together = 10

class LongList extends AsyncDirective {
  private place?: ChildPart
  private rows: readonly unknown[] = []
  private card: Card<unknown> = () => nothing
  private options: Options<unknown> = {}
  /** The rows that are drawn, the last one not among them. */
  private first = 0
  private last = 0

  private readonly observer = new IntersectionObserver(
    entries => {
      const [top, bottom] = this.edges()
      const near = (edge: unknown) => entries.some(({ target, isIntersecting }) => isIntersecting && target === edge)
      if (near(bottom)) this.goDown()
      if (near(top)) void this.goUp()
    },
    { rootMargin: '400px' },
  )

  private goDown() {
    if (this.last >= this.rows.length) return this.options.onEnd?.()
    this.last += together
    this.setValue(this.draw())
    // What was typed there before.
    restoredState.fillNextField?.()
  }

  /** How much stands above the part that was the first one until more came. */
  private above() {
    const around = this.place?.parentNode as Element | undefined
    const [first, second] = around?.querySelectorAll<HTMLElement>(':scope > .list_part') ?? []
    return first && second ? second.offsetTop - first.offsetTop : 0
  }

  /** What stands in sight stays where it is, also while what came above it takes its true height. */
  private async goUp() {
    const page = document.documentElement
    page.style.overflowAnchor = 'none'
    const { scrollHeight } = page
    this.first = Math.max(0, this.first - together)
    this.setValue(this.draw())
    if (this.options.flat) return window.scrollBy(0, page.scrollHeight - scrollHeight)
    for (let frame = 0, height = 0; frame < 3; frame++) {
      window.scrollBy(0, this.above() - height)
      height = this.above()
      await new Promise(requestAnimationFrame)
    }
  }

  /** The first and the last row, as far as more may follow there. */
  private edges() {
    const { startNode, endNode, parentNode } = this.place ?? {}
    const top = (startNode as Comment | null)?.nextElementSibling
    const end = endNode
      ? (endNode as Comment).previousElementSibling
      : (parentNode as Element | undefined)?.lastElementChild
    const bottom = end?.matches('.list_part') ? end.lastElementChild : end
    return [this.first > 0 && top, (this.last < this.rows.length || this.options.onEnd) && bottom]
  }

  /** A row that stays in sight is no news to the observer, though more may fit beside it. */
  private lookAgain() {
    this.observer.disconnect()
    for (const edge of this.edges()) if (edge) this.observer.observe(edge)
  }

  private draw() {
    const { rows, card, first } = this
    const { shows, flat } = this.options
    const drawn = rows.slice(first, this.last).map((row, at) => {
      const index = first + at
      return guard([row, index, shows?.(row)], () => card(row, index))
    })
    queueMicrotask(() => this.lookAgain())
    if (flat) return drawn
    return Array.from(
      { length: Math.ceil(drawn.length / together) },
      (_, at) => html`<div class="list_part">${drawn.slice(at * together, (at + 1) * together)}</div>`,
    )
  }

  override update(place: ChildPart, [rows, card, options]: Parameters<this['render']>) {
    this.place = place
    return this.render(rows, card, options)
  }

  render(rows: readonly unknown[], card: Card<unknown>, options: Options<unknown>) {
    if (!this.last) {
      const { from = 0, flat } = options
      const begin = flat ? from : from - (from % together)
      // The cards above it may have been in sight, too. Whole parts come above them later.
      this.first = flat ? from : Math.max(0, begin - together)
      this.last = begin + together
    }
    Object.assign(this, { rows, card, options })
    return this.draw()
  }

  protected override disconnected() {
    this.observer.disconnect()
  }
}

const drawn = directive(LongList)

export const longList = <Row>(rows: readonly Row[], card: Card<Row>, options: Options<Row> = {}) =>
  drawn(rows, card as Card<unknown>, options as Options<unknown>)
