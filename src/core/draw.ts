let render = () => {}

/** Renders the current screen again. Has to be called whenever its state has changed. */
export const redrawScreen = (): void => render()

/** Sets what `redrawScreen` does. Called when a screen starts. */
export const setRenderer = (renderScreen: () => void): void => {
  render = renderScreen
}
