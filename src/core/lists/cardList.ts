import { redrawScreen, waitForNextPaint } from '../draw'

/** Thirty cards fill several screens. */
let drawnCards = 30

const drawAllCards = () => {
  drawnCards = Number.POSITIVE_INFINITY
  redrawScreen()
}

/** Draws the first cards at once and the others a moment later, so that a thousand cards appear as fast as ten. */
export const cardList = <Row>(rows: readonly Row[], renderCard: (row: Row, index: number) => unknown): unknown[] => {
  if (rows.length > drawnCards) void waitForNextPaint().then(drawAllCards)
  return rows.slice(0, drawnCards).map((row, index) => renderCard(row, index))
}
