import { redrawScreen } from '../currentScreen'

/** At first, enough cards for several screens. */
let drawnCards = 30

const drawMoreCards = () => {
  drawnCards += 100
  redrawScreen()
}

/** Draws the first cards at once and the others step by step, so that a thousand cards appear as fast as ten. */
export const cardList = <Row>(rows: readonly Row[], renderCard: (row: Row, index: number) => unknown): unknown[] => {
  // The timer runs after the browser has painted the cards that are already drawn.
  if (rows.length > drawnCards) requestAnimationFrame(() => setTimeout(drawMoreCards))
  return rows.slice(0, drawnCards).map((row, index) => renderCard(row, index))
}
