// What only the shell can do for the screens inside it. It waits by itself until it is able to.

export interface Shell {
  phonecall_globalfonction(number: string): void
  /** The text travels percent-encoded; it may be empty. */
  whatsapp_globalfonction(number: string, text: string): void
  /** Tells by the picture of that id how it went. */
  addcontacts_globalfonction(kind: string, name: string, number: string, markerId: string): void
  socialsharing_globalfonction(): void
  NOTIFICATION_globalfonction(list: string): void
  PUBPOPUP_globalfonction(record: string): void
  /** Whether the next screen is one that the person comes back to. */
  isReturning?: boolean
  /** There when news has opened a screen: says that it may be about another account. */
  offerOtherAccount?(): void
  /** Whether the person hands their account over: then its change is no news to them. */
  isHandingOver?: boolean
}

/** `shell().phonecall_globalfonction(number)`, from a screen inside the shell. */
export const shell = () => window.parent as unknown as Shell
