// The phone may have updated the app without asking. Only the servers know whether the new version can use the data that
// the old one has stored, so the first start of a new version asks them.
import { version } from '../../package.json'
import { currentCountry } from '../core/account'
import { Divor_CodInstallID as installCode, releaseSettings } from '../core/constants'
import { installationServerUrls, sendToRandomServer } from '../core/request/servers'
import { persistent, session } from '../core/storage/stores'
import { decryptResponse } from '../core/wire/envelope'
import { toScreenName } from '../core/wire/knownScreens'
import { successState } from '../core/wire/responseCodes'
import { MiseAjour as updateVerb } from '../core/wire/update'
import { buildRequestText, decodeResponse, encodeRequestValues, responsePassphrase } from '../core/wire/verb'

export const currentCountryAndLanguage = (): { country: string; language: string } => ({
  country: currentCountry().country,
  language: persistent.language,
})

/**
 * Called when the servers confirm that the app is up to date. If this version can't use the data of older versions
 * (`mustRepeatInstallation`), the installation starts again.
 */
export const finishUpdate = (mustRepeatInstallation: boolean): void => {
  const hasCheckedData = persistent.checkedInstallCode === installCode
  // Without a stored state, the app counts as not installed.
  if (mustRepeatInstallation && !hasCheckedData) persistent.installState = ''
  // The update screen needn't open any more.
  persistent.installScreen = ''
  // `installCode` is the code of the release that is running.
  persistent.latestInstallCode = installCode
  persistent.checkedInstallCode = installCode
}

/**
 * Requests the latest version of the app. Returns undefined if the servers report an error or the response is unreadable, and
 * rejects if there is no response. Sends the request only once, because retries would delay the start of the app on a phone
 * without a network.
 */
const fetchLatestVersion = async () => {
  const values = encodeRequestValues(updateVerb, currentCountryAndLanguage())
  const request = buildRequestText(updateVerb.family, updateVerb.name, values)
  const response = await sendToRandomServer(installationServerUrls(), request, { idleTimeoutMs: 10_000 })
  const encryptedContent = response?.ajx
  if (!encryptedContent) return undefined
  const content = await decryptResponse(responsePassphrase(updateVerb, releaseSettings), encryptedContent)
  const fields = content.split('<@>')
  // The first field says whether the request was successful.
  const isSuccessful = fields[0] === successState
  return isSuccessful ? decodeResponse(updateVerb, fields, {}) : undefined
}

/** Whether the stored data may come from an older version of the app. */
const mayHaveBeenUpdated = () =>
  persistent.latestInstallCode !== installCode || toScreenName(persistent.installScreen) === 'PageEvents_MiseAjour'

/** Updates the stored version number, which the settings display. Before the installation, no number is stored. */
const updateVersionNumber = () => {
  if (persistent.versionNumber) persistent.versionNumber = version
}

/**
 * Asks the servers whether this version can use the data that an older version has stored. If not, makes the installation
 * start again. Returns false if there is no usable response.
 */
const checkOldData = async () => {
  const latestVersion = await fetchLatestVersion().catch(() => undefined)
  if (!latestVersion) return false
  // If this isn't the latest version, the response says nothing about it.
  const isThisVersion = latestVersion.installCode === installCode
  if (isThisVersion) finishUpdate(latestVersion.wipe)
  return true
}

/** At the first start of a new version, checks whether it can use the data that an older version has stored. */
export const checkNewVersion = async (): Promise<void> => {
  updateVersionNumber()
  const hasCheckedData = persistent.checkedInstallCode === installCode
  // The first screen of the app also opens again later, without a new start of the app.
  const isAppStart = session.isInstallationChecked === ''
  if (hasCheckedData || !isAppStart) return

  const mayHaveOldData = persistent.installState !== '' && mayHaveBeenUpdated()
  if (mayHaveOldData) {
    const hasResponse = await checkOldData()
    // The next start of the app tries again.
    if (!hasResponse) return
  }
  persistent.checkedInstallCode = installCode
}
