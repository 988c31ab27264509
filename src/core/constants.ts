// Values that are fixed for each release. Passphrases and addresses come from the settings file of the release.
import type { PersistentKey } from './storage/keys'
import type { ReleaseSettings } from './wire/releaseSettings'

declare const __RELEASE__: ReleaseSettings
export const releaseSettings = __RELEASE__

export const name_aplication = 'MirVale'
/** The language for users who haven't selected one, or whose language isn't supported. */
export const Divor_lang = 'fr'
export const { Divor_CodInstallID, Exmail, Site, Url_InstallDivor } = releaseSettings
export const Divor_color = '#2aa5a5'

/** For debugging: if "y", `Home` shows some of the stored data for five seconds before it continues. */
export const testhomeconfigiration_consolelog: 'y' | 'n' = 'n'

export const Apk_PlayStors = `${Site}play_store_download.html`
export const GOTO_PrivacyPolicy = `${Site}Privacy-Policy.html`
export const GOTO_TermsService = `${Site}pp-en/Terms-Service.html`
export const GOTO_AccountDeletion = `${Site}Account-deletion.html`

/** How many seconds the user can stay on an installation screen before the installation starts again. */
export const ProtictionPageTime = 12000
/** The number of digits in a PIN. */
export const Divor_maxpin = 6
/** The time between two refreshes of the user's list of accounts, in milliseconds. */
export const function_AutoLoding_timemax = 5000
/** After this many refreshes, the list of accounts is only refreshed when the user returns to the app. */
export const function_AutoLoding_nbrmax = 10
/** The oldest WebView that can run the app: 95.0.4638.74. See `toVersionCode`. */
export const versionCode_webViewChecker_Android = 463807400

// The stored values about the installation, the user, and the user's account. When the app starts, it checks whether
// any are missing.

export const LS_arry_Install = [
  'latestInstallCode',
  'versionNumber',
  'language',
  'country',
  'servers',
  'socketServers',
  'privacyPolicyId',
] as const satisfies PersistentKey[]

export const LS_arry_user = ['userId', 'userPicture', 'userName', 'signInTime'] as const satisfies PersistentKey[]

export const LS_arry_usercompte = [
  'userChangeToken',
  'accountAccess',
  'accountChangeToken',
  'linkChangeToken',
  'appChangeToken',
] as const satisfies PersistentKey[]
