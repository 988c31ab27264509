import { redrawScreen } from '../currentScreen'

/** At first, enough cards for several screens. */
let drawnCards = 30

const drawMoreCards = () => {
  drawnCards *= 2
  redrawScreen()
}

/**
 * Draws the first cards at once, so that a thousand cards appear as fast as ten, and the others when the browser is idle, so that
 * users can leave or scroll in the meantime.
 */
export const cardList = <Row>(rows: readonly Row[], renderCard: (row: Row, index: number) => unknown): unknown[] => {
  // Safari has no `requestIdleCallback`.
  if (rows.length > drawnCards) (window.requestIdleCallback ?? setTimeout)(drawMoreCards)
  return rows.slice(0, drawnCards).map((row, index) => renderCard(row, index))
}
