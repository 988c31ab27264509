// Lists that draw only as many cards as the user scrolls to, so that a thousand cards appear as fast as ten.
import { html, nothing, type TemplateResult } from 'lit-html'
import { ref } from 'lit-html/directives/ref.js'
import './cardList.css'
import { redrawScreen } from '../screen'

/** Calls `onReached` while the end of a list is less than one screen away. */
export const listEnd = (onReached: () => void, content: unknown = nothing): TemplateResult => {
  const observer = new IntersectionObserver(([end]) => end?.isIntersecting && onReached(), {
    root: document,
    rootMargin: '100%',
  })
  // lit-html calls this function again after each render, because it is a new one. So if the end is still near, the new observer
  // reports it, too.
  const observe = (end?: Element) => (end ? observer.observe(end) : observer.disconnect())
  return html`<div class="list_end" ${ref(observe)}>${content}</div>`
}

/** Thirty cards fill several screens. */
const cardsPerStep = 30
let drawnCards = cardsPerStep

const drawMoreCards = () => {
  drawnCards += cardsPerStep
  redrawScreen()
}

export const cardList = <Row>(
  rows: readonly Row[],
  renderCard: (row: Row, index: number) => unknown,
): TemplateResult => html`
  ${rows.slice(0, drawnCards).map((row, index) => renderCard(row, index))}
  ${rows.length > drawnCards ? listEnd(drawMoreCards) : nothing}`
