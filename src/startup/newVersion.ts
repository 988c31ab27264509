// Checks whether a new version of the app can use the data of the old version. Only the servers know this, so the app asks
// them when a new version first starts.
import { currentCountry } from '../core/account/currentAccount'
import { installCode, installServers, releaseSettings } from '../core/constants'
import { sendToRandomServer } from '../core/request/servers'
import { persistent, session } from '../core/storage/stores'
import { decryptResponse } from '../core/wire/envelope'
import { toScreenName } from '../core/wire/knownScreens'
import { successState } from '../core/wire/responseCodes'
import { fetchNewestReleaseRequest } from '../core/wire/update'
import { buildRequestText, decodeResponse, encodeRequestValues, responsePassphrase } from '../core/wire/verbEncoding'

export const currentCountryAndLanguage = (): { country: string; language: string } => ({
  country: currentCountry().country,
  language: persistent.language,
})

/** Whether this version has already checked if it can use the data of older versions. */
const hasCheckedData = () => persistent.checkedInstallCode === installCode

/** Called when the servers confirm that this is the latest version. */
export const finishUpdate = ({ mustRepeatInstallation }: { mustRepeatInstallation: boolean }): void => {
  // Without an `installState`, the app repeats the installation, because this version can't use the old data.
  if (mustRepeatInstallation && !hasCheckedData()) persistent.installState = ''
  // Keep the update screen from opening again.
  persistent.installScreen = ''
  persistent.latestInstallCode = installCode
  persistent.checkedInstallCode = installCode
}

/** Returns undefined if the response is unreadable, or if the servers report an error. */
const decodeLatestVersion = async (encryptedResponse: string) => {
  const passphrase = responsePassphrase(fetchNewestReleaseRequest, releaseSettings)
  const response = await decryptResponse(passphrase, encryptedResponse)
  const fields = response.split('<@>')
  return fields[0] === successState ? decodeResponse(fetchNewestReleaseRequest, fields, {}) : undefined
}

/** Doesn't retry, because that would delay the start on a phone without a network. */
const fetchLatestVersion = async () => {
  const { family, name } = fetchNewestReleaseRequest
  const values = encodeRequestValues(fetchNewestReleaseRequest, currentCountryAndLanguage())
  const request = buildRequestText(family, name, values)
  const response = await sendToRandomServer(installServers, request, { idleTimeoutMs: 10_000 })
  return response.ajx ? decodeLatestVersion(response.ajx) : undefined
}

const mayHaveOldData = () => {
  // Without an `installState`, the app begins a new installation anyway.
  if (persistent.installState === '') return false
  const wasUpdateRequired = toScreenName(persistent.installScreen) === 'PageEvents_MiseAjour'
  return wasUpdateRequired || persistent.latestInstallCode !== installCode
}

/** Checks at the first start of a new version whether it can use the data of an older version. */
export const checkOldDataAfterUpdate = async (): Promise<void> => {
  // `isInstallationChecked` is false until the first check after the app was started, or after the installation was cleared.
  const isAppStart = !session.isInstallationChecked
  if (hasCheckedData() || !isAppStart) return
  if (mayHaveOldData()) {
    const latestVersion = await fetchLatestVersion().catch(() => undefined)
    // Without a usable response, the app tries again the next time it starts.
    if (!latestVersion) return
    // An outdated app keeps its data, because the servers only say what the latest version can use.
    if (latestVersion.installCode === installCode) finishUpdate(latestVersion)
  }
  persistent.checkedInstallCode = installCode
}
