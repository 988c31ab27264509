let render = () => {}

/** Renders the current screen again. Call this after each change of the screen's state. */
export const redrawScreen = (): void => render()

/** Sets the function that `redrawScreen` calls. Each screen sets it when it starts. */
export const setRenderer = (renderScreen: () => void): void => {
  render = renderScreen
}
