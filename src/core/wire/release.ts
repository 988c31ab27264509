/** What differs from release to release and is known to the app and to its servers alone. */
export interface Release {
  /** The product's web site, ending in "/". */
  Site: string
  Url_InstallDivor: [string, string, string]
  /** Ten digits, four capital letters, one digit. Replies are enciphered with it. */
  Divor_CodInstallID: string
  /** The example beside the e-mail field. */
  Exmail: string
  passphrases: Record<'envelope' | 'storage' | 'error' | 'appointment' | 'update' | 'qr', string>
}
