// Connects screens with the shell around them. Phone features only work in the shell's window, so the screens inside
// the shell call the functions below, which `src/shell/shell.ts` defines.

export interface Shell {
  dialNumber(number: string): void
  /** `text` is percent-encoded and may be empty. */
  openWhatsApp(number: string, text: string): void
  /** Saves a contact, for example "Plumber : Ali". The icon with the id `iconId` then shows whether this has worked. */
  addContact(kind: string, name: string, number: string, iconId: string): void
  shareApp(): void
}

export const mainWindow = (): Shell => window.parent as unknown as Shell

export const isInsideIframe = (): boolean => window.parent !== window

/** Returns the shell's frame for the current screen, even if the calling code runs inside it. The header has its own frame. */
export const findContentFrame = (): HTMLIFrameElement | null =>
  window.parent.document.getElementById('idHomeframe') as HTMLIFrameElement | null
