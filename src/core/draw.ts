// Separate from `screen.ts`, because files that it imports also render the screen again.
let render = () => {}

/** Renders the current screen again. Call this after each change of the screen's state. */
export const redrawScreen = (): void => render()

export const setRenderer = (renderScreen: () => void): void => {
  render = renderScreen
}

export const waitForNextPaint = (): Promise<void> =>
  new Promise(resolve => requestAnimationFrame(() => setTimeout(resolve)))
