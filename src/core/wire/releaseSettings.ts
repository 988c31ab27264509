/**
 * The settings that the app shares with its servers. Updates must keep them, because stored data is encrypted with
 * them.
 */
export interface ReleaseSettings {
  /** The web site, ending in "/". `constants.ts` lists its pages. */
  Site: string
  Url_InstallDivor: [string, string, string]
  /** Ten digits, four capital letters and one digit. Most responses are encrypted with it. */
  Divor_CodInstallID: string
  /** The example for an e-mail address. */
  Exmail: string
  passphrases: Record<'envelope' | 'storage' | 'error' | 'appointment' | 'update' | 'qr', string>
}
