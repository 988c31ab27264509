import { redrawScreen } from '../core/screen'
import { blockTapsBriefly } from '../core/ui/misclicks'

const positionsOfSwitches = () =>
  new Map([...document.querySelectorAll('.toggle')].map(control => [control, control.getBoundingClientRect().top]))

/** Switches that appear or move ignore taps for a moment, because the user may have aimed at another one. */
export const redrawAndBlockMovedSwitches = (): void => {
  const previousPositions = positionsOfSwitches()
  redrawScreen()
  for (const [control, top] of positionsOfSwitches()) {
    // A switch that has just appeared has no previous position.
    if (top !== previousPositions.get(control)) blockTapsBriefly(control)
  }
  // The save button covers the switches at the bottom of the screen, so quick taps could save only some of the changes.
  document.querySelectorAll('#btn_Save').forEach(blockTapsBriefly)
}
