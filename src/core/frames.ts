// The shell's window contains a frame for its header and one for the current screen, its content. Each of them can
// open another screen in place of the others, so this file also remembers which screens are about to close.
interface ClosingPage {
  isLeaving?: boolean
}

export const isInsideIframe = (): boolean => window.parent !== window

/** Returns the shell's window, or the current window if the screen is outside the shell. */
export const appWindow = (): Window & ClosingPage => window.parent

/** Returns the shell's content frame, even if the calling code runs inside this frame. */
export const findContentFrame = (): HTMLIFrameElement | null =>
  window.parent.document.getElementById('idHomeframe') as HTMLIFrameElement | null

/** Called when another screen is about to replace this one. */
export const markScreenAsLeaving = (screen: Document & ClosingPage = document): void => {
  screen.isLeaving = true
}

export const isScreenLeaving = (screen: Document & ClosingPage = document): boolean => screen.isLeaving === true

/** Whether `replaceAppWithScreen` is about to replace the whole app. */
export const isAppLeaving = (): boolean => appWindow().isLeaving === true

/** Whether another screen is about to replace the current screen or the whole app. Responses must then be ignored. */
export const isAnotherScreenOpening = (): boolean => isScreenLeaving() || isAppLeaving()
