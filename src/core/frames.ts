// The shell's window contains a frame for its header and one for its content, the current screen. All three can open
// another screen in the content frame, or in place of the whole shell.

export const isInsideIframe = (): boolean => window.parent !== window

/** Returns the shell's content frame, even if the calling code runs inside this frame. */
export const findContentFrame = (): HTMLIFrameElement | null =>
  window.parent.document.getElementById('idHomeframe') as HTMLIFrameElement | null

// ---- Leaving ----

/** Set on a screen's document, or on the app's window if the whole app is leaving. All frames can read both. */
interface Leaving {
  isLeaving?: boolean
}

/** The shell and its header pass the document of the content frame when they open a screen there. */
export const markScreenAsLeaving = (screen: Document & Leaving = document): void => {
  screen.isLeaving = true
}
export const isScreenLeaving = (screen: Document & Leaving = document): boolean => screen.isLeaving === true

/** Returns the shell's window or, for a screen outside the shell, the screen's own window. */
const appWindow = (): Window & Leaving => window.parent

export const markAppAsLeaving = (): void => {
  appWindow().isLeaving = true
}
export const isAppLeaving = (): boolean => appWindow().isLeaving === true

/** Whether another screen is about to replace the current screen or the whole app. Responses must then be ignored. */
export const isAnotherScreenOpening = (): boolean => isScreenLeaving() || isAppLeaving()
