// Checks whether a new version of the app can use the data of the old version. Only the servers know this, so the app asks
// them when a new version first starts.
import { version } from '../../package.json'
import { currentCountry } from '../core/account'
import { installCode, releaseSettings } from '../core/constants'
import { installationServerUrls, sendToRandomServer } from '../core/request/servers'
import { persistent, session } from '../core/storage/stores'
import { decryptResponse } from '../core/wire/envelope'
import { toScreenName } from '../core/wire/knownScreens'
import { successState } from '../core/wire/responseCodes'
import { fetchNewestReleaseRequest as updateVerb } from '../core/wire/update'
import { buildRequestText, decodeResponse, encodeRequestValues, responsePassphrase } from '../core/wire/verb'

export const currentCountryAndLanguage = (): { country: string; language: string } => ({
  country: currentCountry().country,
  language: persistent.language,
})

/** Whether this version has already checked if it can use the data of older versions. */
const hasCheckedData = () => persistent.checkedInstallCode === installCode

/** Makes the app repeat the installation: without an `installState`, the app is considered not installed. */
const repeatInstallation = () => {
  persistent.installState = ''
}

/** Marks this version as the latest, and the old data as checked, so that the update screen doesn't open again. */
const storeAsLatestVersion = () => {
  persistent.installScreen = ''
  persistent.latestInstallCode = installCode
  persistent.checkedInstallCode = installCode
}

/**
 * Called when the servers confirm that this is the latest version. If this version can't use the data of older versions, the
 * app repeats the installation, unless this version has already checked the data.
 */
export const finishUpdate = ({ mustRepeatInstallation }: { mustRepeatInstallation: boolean }): void => {
  if (mustRepeatInstallation && !hasCheckedData()) repeatInstallation()
  storeAsLatestVersion()
}

/**
 * Decodes the response that says which version is the latest. Returns undefined if the response is unreadable, or if the
 * servers report an error.
 */
const decodeLatestVersion = async (encryptedResponse: string) => {
  const response = await decryptResponse(responsePassphrase(updateVerb, releaseSettings), encryptedResponse)
  const fields = response.split('<@>')
  const [state] = fields
  return state === successState ? decodeResponse(updateVerb, fields, {}) : undefined
}

/**
 * Asks the servers for the latest version of the app. Doesn't retry, because that would delay the start on a phone without a
 * network.
 */
const fetchLatestVersion = async () => {
  const values = encodeRequestValues(updateVerb, currentCountryAndLanguage())
  const request = buildRequestText(updateVerb.family, updateVerb.name, values)
  const response = await sendToRandomServer(installationServerUrls(), request, { idleTimeoutMs: 10_000 })
  return response.ajx ? decodeLatestVersion(response.ajx) : undefined
}

/** Whether the app may have been updated since the data was stored. */
const mayHaveBeenUpdated = () =>
  persistent.latestInstallCode !== installCode || toScreenName(persistent.installScreen) === 'PageEvents_MiseAjour'

/**
 * Whether the app may have to check data from an older version. Without an `installState`, the app begins a new installation
 * anyway.
 */
const mayHaveOldData = () => persistent.installState !== '' && mayHaveBeenUpdated()

/**
 * Updates the stored version number, which the settings display. Does nothing before the installation, when no number is
 * stored.
 */
const updateVersionNumber = () => {
  if (persistent.versionNumber) persistent.versionNumber = version
}

/** True until the installation is first checked after the app was started, or after the installation was cleared. */
const isAppStart = () => session.isInstallationChecked === ''

/** Checks at the first start of a new version whether it can use the data of an older version. */
export const checkOldDataAfterUpdate = async (): Promise<void> => {
  updateVersionNumber()
  if (hasCheckedData() || !isAppStart()) return
  if (mayHaveOldData()) {
    const latestVersion = await fetchLatestVersion().catch(() => undefined)
    // Without a usable response, the app tries again the next time it starts.
    if (!latestVersion) return
    // If this version can't use the old data, `finishUpdate` makes the app repeat the installation. An outdated app keeps its
    // data, because the servers only say what the latest version can use.
    const isLatestVersion = latestVersion.installCode === installCode
    if (isLatestVersion) finishUpdate(latestVersion)
  }
  persistent.checkedInstallCode = installCode
}
