import { html, type TemplateResult } from 'lit-html'
import './cardList.css'

/** Ten cards fill about one screen. */
const partSize = 10

/** Wraps every ten cards. The style sheet lets the browser skip rendering the wrappers that aren't on the screen. */
export const cardList = <Row>(
  rows: readonly Row[],
  renderCard: (row: Row, index: number) => unknown,
): TemplateResult[] => {
  // `rows.map(renderCard)` would also pass all rows, as the third argument.
  const cards = rows.map((row, index) => renderCard(row, index))
  return Array.from({ length: Math.ceil(cards.length / partSize) }, (_, partIndex) => {
    const cardsOfPart = cards.slice(partIndex * partSize, (partIndex + 1) * partSize)
    return html`<div class="list_part">${cardsOfPart}</div>`
  })
}
