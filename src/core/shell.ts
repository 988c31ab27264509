// What screens share with the shell around them. Phone features only work in the shell's window, so framed screens call
// the functions below. Calls before the shell is ready run as soon as it is.

export interface Shell {
  phonecall_globalfonction(number: string): void
  /** `text` is percent-encoded and may be empty. */
  whatsapp_globalfonction(number: string, text: string): void
  /** Saves a contact. Shows the result in the picture with the id `markerId`. */
  addcontacts_globalfonction(kind: string, name: string, number: string, markerId: string): void
  socialsharing_globalfonction(): void
  NOTIFICATION_globalfonction(list: string): void
  PUBPOPUP_globalfonction(record: string): void
  /** True while a screen opens because the user goes back. The shell then restores the scroll position. */
  isReturning?: boolean
  /**
   * Tells the user that the item may belong to another of their accounts, and offers to switch. Only exists after
   * a notification has opened a screen, until the user taps something there or leaves.
   */
  offerOtherAccount?(): void
  /** True while the user transfers the account to somebody else. The changed account then needs no explanation. */
  isTransferringAccount?: boolean
}

/** Returns the shell, for calls like `mainWindow().phonecall_globalfonction(number)`. */
export const mainWindow = (): Shell => window.parent as unknown as Shell
