// Connects screens with the shell around them. Phone features only work in the shell's window, so the screens inside
// the shell call the functions below, which `src/shell/shell.ts` defines. Calls are queued until the shell is ready.
import type { SessionValues } from './storage/keys'
import { session } from './storage/stores'
import type { ScreenName } from './wire/screenNames'

export interface Shell {
  dialNumber(number: string): void
  /** `text` is percent-encoded and may be empty. */
  openWhatsApp(number: string, text: string): void
  /** Saves a contact. The picture with the id `markerId` shows the result. */
  addContact(kind: string, name: string, number: string, markerId: string): void
  shareApp(): void
  showNotifications(list: string): void
  showAdvertisement(record: string): void
  /**
   * Says that a notification's item may belong to another of the user's accounts or be gone, and offers to switch. Only
   * defined after a notification has opened a screen, until the user taps something or leaves this screen.
   */
  offerOtherAccount?(): void
}

export const mainWindow = (): Shell => window.parent as unknown as Shell

export const isInsideIframe = (): boolean => window.parent !== window

/** Returns the shell's frame for the current screen, even if the calling code runs inside it. The header has its own frame. */
export const findContentFrame = (): HTMLIFrameElement | null =>
  window.parent.document.getElementById('idHomeframe') as HTMLIFrameElement | null

// ---- Which screen the user sees in the content frame ----

type DisplayedScreen = Pick<SessionValues, 'contentScreen' | 'screenParams' | 'shortcuts'>

/** The screens in the frame replace each other, but the shell's window stays open. */
const shell = mainWindow() as { screenBeingReplaced?: DisplayedScreen; isReturning?: boolean }

/** While another screen is loading, `session` already describes that one, but the user still sees the one before it. */
export const displayedScreen = (): DisplayedScreen => {
  const { contentScreen, screenParams, shortcuts } = shell.screenBeingReplaced ?? session
  return { contentScreen, screenParams, shortcuts }
}

/** `isReturning` says whether the next screen opens because the user goes back. */
export const beginReplacing = (displayed: DisplayedScreen, isReturning: boolean): void => {
  shell.screenBeingReplaced = displayed
  shell.isReturning = isReturning
}

/** Called when the screen `name` has rendered. If the shell opens again, it also begins with this screen. */
export const finishReplacing = (name: ScreenName): void => {
  session.contentScreen = name
  shell.screenBeingReplaced = undefined
}

/** Whether the current screen waits for one that the user has opened. False if it waits for one to which they go back. */
export const isOpenedScreenLoading = (): boolean =>
  document.isLeaving === true && shell.screenBeingReplaced !== undefined && !shell.isReturning

/** Whether the user came to the current screen by going back. */
export const { isReturning } = shell

/** Called by the shell for each screen, to restore its scroll position. The screen after it may open in another way. */
export const takeIsReturning = (): boolean => {
  const { isReturning = false } = shell
  shell.isReturning = false
  return isReturning
}

/** Otherwise, the position is only kept if the screen's parameters haven't changed. */
export const keepScrollPositionOnReload = (): void => {
  shell.isReturning = true
}
