/**
 * The settings of a release. Updates must keep the passphrases and the install code, because they decrypt stored data
 * and responses. The install code only changes in a release that forces all users to update: see `MiseAjour`.
 */
export interface ReleaseSettings {
  /** The address of the web site, ending in "/". `constants.ts` lists its pages. */
  Site: string
  Url_InstallDivor: [string, string, string]
  /** The install code, which encrypts most responses. It consists of ten digits, four capital letters and one digit. */
  Divor_CodInstallID: string
  /** An example of an e-mail address. */
  Exmail: string
  passphrases: Record<'envelope' | 'storage' | 'error' | 'appointment' | 'update' | 'qr', string>
}
