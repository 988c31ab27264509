// Values that are fixed for each release. Passphrases and addresses come from the settings file of the release.
import type { PersistentKey } from './storage/keys'
import type { ReleaseSettings } from './wire/releaseSettings'

declare const __RELEASE__: ReleaseSettings
export const releaseSettings = __RELEASE__

export const appName = 'MirVale'
/** The language for users who haven't selected one, or whose language isn't supported. */
export const defaultLanguage = 'fr'
export const {
  Divor_CodInstallID: installCode,
  Exmail: exampleEmail,
  Site,
  Url_InstallDivor: installServers,
} = releaseSettings
export const Divor_color = '#2aa5a5'

/** For debugging: if "y", `Home` shows some of the stored data for five seconds before it continues. */
export const testhomeconfigiration_consolelog: 'y' | 'n' = 'n'

export const appStorePage = `${Site}play_store_download.html`
export const GOTO_PrivacyPolicy = `${Site}Privacy-Policy.html`
export const GOTO_TermsService = `${Site}pp-en/Terms-Service.html`
export const GOTO_AccountDeletion = `${Site}Account-deletion.html`

/** How many seconds the user can stay on an installation screen before the installation starts again. */
export const installTimeLimit = 12000
export const pinLength = 6
/** The sign-in screen refreshes the user's list of accounts at this interval, and at most this many times. */
export const refreshIntervalMs = 5000
export const maxRefreshes = 10
/** The oldest WebView that can run the app: 95.0.4638.74. See `toVersionCode`. */
export const minWebViewVersion = 463807400

// When the app starts, it checks whether any of these stored values are missing.

export const installationKeys = [
  'latestInstallCode',
  'versionNumber',
  'language',
  'country',
  'servers',
  'socketServers',
  'privacyPolicyId',
] as const satisfies PersistentKey[]

export const userKeys = ['userId', 'userPicture', 'userName', 'signInTime'] as const satisfies PersistentKey[]

export const accountKeys = [
  'userChangeToken',
  'accountAccess',
  'accountChangeToken',
  'linkChangeToken',
  'appChangeToken',
] as const satisfies PersistentKey[]

// Exported under the names that the platform's documentation uses.
export {
  accountKeys as LS_arry_usercompte,
  appName as name_aplication,
  appStorePage as Apk_PlayStors,
  defaultLanguage as Divor_lang,
  installationKeys as LS_arry_Install,
  installTimeLimit as ProtictionPageTime,
  maxRefreshes as function_AutoLoding_nbrmax,
  minWebViewVersion as versionCode_webViewChecker_Android,
  pinLength as Divor_maxpin,
  refreshIntervalMs as function_AutoLoding_timemax,
  userKeys as LS_arry_user,
}
