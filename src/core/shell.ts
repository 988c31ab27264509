// Connects screens with the shell around them. Phone features only work in the shell's window, so the screens inside
// the shell call the functions below, which `src/shell/shell.ts` defines. Calls are queued until the shell is ready.
import type { SessionValues } from './storage/keys'

export interface Shell {
  dialNumber(number: string): void
  /** `text` is percent-encoded and may be empty. */
  openWhatsApp(number: string, text: string): void
  /** Saves a contact. The picture with the id `markerId` shows the result. */
  addContact(kind: string, name: string, number: string, markerId: string): void
  shareApp(): void
  showNotifications(list: string): void
  showAdvertisement(record: string): void
  /** Whether a screen is opening because the user goes back. The shell then restores the scroll position. */
  isReturning?: boolean
  /** The session values of the screen that the user still sees while another one is loading. */
  screenBeingReplaced?: Pick<SessionValues, 'contentScreen' | 'screenParams' | 'shortcuts'>
  /**
   * Says that a notification's item may belong to another of the user's accounts or be gone, and offers to switch. Only
   * defined after a notification has opened a screen, until the user taps something or leaves this screen.
   */
  offerOtherAccount?(): void
  /**
   * Whether the user is transferring the account to somebody else. The app then doesn't explain why the account has
   * changed.
   */
  isTransferringAccount?: boolean
}

export const mainWindow = (): Shell => window.parent as unknown as Shell

export const isInsideIframe = (): boolean => window.parent !== window

/**
 * The shell's window contains a frame for its header and one for its content, the current screen. Returns the content
 * frame, even if the calling code runs inside it.
 */
export const findContentFrame = (): HTMLIFrameElement | null =>
  window.parent.document.getElementById('idHomeframe') as HTMLIFrameElement | null
