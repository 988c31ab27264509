let drawView = () => {}

/** Draws the screen again after its state has changed. */
export const draw = () => drawView()

/** The screen's start says how. */
export const setRenderer = (view: () => void) => {
  drawView = view
}
