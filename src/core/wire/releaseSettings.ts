/**
 * The settings of a release. Don't change the passphrases in an update, because they decrypt stored data and responses.
 * Change the install code only if all users have to update: see `MiseAjour`.
 */
export interface ReleaseSettings {
  /** The address of the web site, ending in "/". `constants.ts` lists its pages. */
  Site: string
  Url_InstallDivor: [string, string, string]
  /** The install code, which encrypts most responses. It consists of ten digits, four capital letters and one digit. */
  Divor_CodInstallID: string
  /** The sample e-mail address that the app shows in forms. */
  Exmail: string
  passphrases: Record<'envelope' | 'storage' | 'error' | 'appointment' | 'update' | 'qr', string>
}
