let render = () => {}

/** Renders the current screen again. Has to be called whenever its state has changed. */
export const draw = (): void => render()

/** Sets what `draw` does. Called when a screen starts. */
export const setRenderer = (renderScreen: () => void): void => {
  render = renderScreen
}
