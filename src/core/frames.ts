// The shell's window contains a frame for its header and one for its content, the current screen. Each of them can open
// another screen in place of the others.

export const isInsideIframe = (): boolean => window.parent !== window

/** Returns the shell's content frame, even if the calling code runs inside this frame. */
export const findContentFrame = (): HTMLIFrameElement | null =>
  window.parent.document.getElementById('idHomeframe') as HTMLIFrameElement | null

// ---- Which screens are about to be replaced ----

interface Replaceable {
  isLeaving?: boolean
}

/** Marks the screen's document, so that other frames can do this, too. */
export const markScreenAsLeaving = (screen: Document & Replaceable = document): void => {
  screen.isLeaving = true
}

export const isScreenLeaving = (): boolean => (document as Replaceable).isLeaving === true

/** Returns the shell's window, or the current window if the screen is outside the shell. */
export const appWindow = (): Window & Replaceable => window.parent

/** Whether `replaceAppWithScreen` is about to replace the whole app. */
export const isAppLeaving = (): boolean => appWindow().isLeaving === true

/** Whether another screen is about to replace the current screen or the whole app. Responses must then be ignored. */
export const isAnotherScreenOpening = (): boolean => isScreenLeaving() || isAppLeaving()
