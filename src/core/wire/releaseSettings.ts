/**
 * The settings of a release. Updates must keep the passphrases and the install code, because stored data and responses
 * are encrypted with them. Only a release that forces all users to update has a new install code: see `MiseAjour`.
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
