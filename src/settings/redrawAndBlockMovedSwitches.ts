import { redrawScreen } from '../core/screen'
import { blockTapsBriefly } from '../core/ui/misclicks'

const verticalControlPositions = () => {
  const controls = [...document.querySelectorAll('.toggle, #btn_Save')]
  return new Map(controls.map(control => [control, control.getBoundingClientRect().top]))
}

/** Controls that appear or move ignore taps for a moment, because the user may have aimed at another control. */
export const redrawAndBlockMovedSwitches = (): void => {
  const previousPositions = verticalControlPositions()
  redrawScreen()
  for (const [control, top] of verticalControlPositions()) {
    // Also true for a control that has just appeared, because it has no previous position.
    const hasMoved = top !== previousPositions.get(control)
    // This button covers the switches at the bottom of the screen, so quick taps could save only some of the changes.
    const isSaveButton = control.id === 'btn_Save'
    if (hasMoved || isSaveButton) blockTapsBriefly(control)
  }
}
