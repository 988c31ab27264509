/** What the app shares with its servers. An update keeps it: what phones in use store and ask is enciphered with it. */
export interface ReleaseSettings {
  /** The product's web site, ending in "/". `constants.ts` names the pages that people see. */
  Site: string
  Url_InstallDivor: [string, string, string]
  /** Ten digits, four capital letters, one digit. Replies are enciphered with it. */
  Divor_CodInstallID: string
  /** The example beside the e-mail field. */
  Exmail: string
  passphrases: Record<'envelope' | 'storage' | 'error' | 'appointment' | 'update' | 'qr', string>
}
