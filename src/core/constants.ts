// What is fixed for the life of a release. Passphrases and addresses come from its settings file.
import type { PersistentKey } from './storage/keys'
import type { ReleaseSettings } from './wire/releaseSettings'

declare const __RELEASE__: ReleaseSettings
export const releaseSettings = __RELEASE__

export const name_aplication = 'MirVale'
export const Divor_lang = 'fr'
export const { Divor_CodInstallID, Exmail, Site, Url_InstallDivor } = releaseSettings
export const Divor_color = '#2aa5a5'

/** "y" shows developers what a phone holds before `Home` fetches anything. */
export const testhomeconfigiration_consolelog: 'y' | 'n' = 'n'

export const Apk_PlayStors = `${Site}play_store_download.html`
export const GOTO_PrivacyPolicy = `${Site}Privacy-Policy.html`
export const GOTO_TermsService = `${Site}pp-en/Terms-Service.html`
export const GOTO_AccountDeletion = `${Site}Account-deletion.html`

/** Ticks of one second after which an abandoned installation is wiped. */
export const ProtictionPageTime = 12000
export const Divor_maxpin = 6
export const function_AutoLoding_timemax = 5000
export const function_AutoLoding_nbrmax = 10
/** The oldest WebView on which the screens work: 95.0.4638.74. */
export const versionCode_webViewChecker_Android = 463807400

export const LS_arry_Install = [
  'latestVersionId',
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
