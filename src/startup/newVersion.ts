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

/** Whether this version has already checked the data of older versions, and repeated the installation if necessary. */
const hasCheckedData = () => persistent.checkedInstallCode === installCode

/** Makes the installation start again: without a stored state, the app counts as not installed. */
const repeatInstallation = () => {
  persistent.installState = ''
}

/** Stores that this is the latest version, and that it has checked the data. The update screen then needn't open any more. */
const storeAsLatestVersion = () => {
  persistent.installScreen = ''
  persistent.latestInstallCode = installCode
  persistent.checkedInstallCode = installCode
}

/**
 * Called when the servers confirm that this is the latest version. `mustRepeatInstallation` says that it can't use the data of
 * older versions.
 */
export const finishUpdate = (mustRepeatInstallation: boolean): void => {
  if (mustRepeatInstallation && !hasCheckedData()) repeatInstallation()
  storeAsLatestVersion()
}

/** Decodes the response with the latest version. Returns undefined if it is unreadable, or if the servers report an error. */
const decodeLatestVersion = async (encryptedResponse: string) => {
  const response = await decryptResponse(responsePassphrase(updateVerb, releaseSettings), encryptedResponse)
  const fields = response.split('<@>')
  const [state] = fields
  return state === successState ? decodeResponse(updateVerb, fields, {}) : undefined
}

/** Requests the latest version of the app. Doesn't retry, because that would delay the start on a phone without a network. */
const fetchLatestVersion = async () => {
  const values = encodeRequestValues(updateVerb, currentCountryAndLanguage())
  const request = buildRequestText(updateVerb.family, updateVerb.name, values)
  const response = await sendToRandomServer(installationServerUrls(), request, { idleTimeoutMs: 10_000 })
  return response.ajx ? decodeLatestVersion(response.ajx) : undefined
}

/** Whether the phone may have updated the app since the data was stored. */
const mayHaveBeenUpdated = () =>
  persistent.latestInstallCode !== installCode || toScreenName(persistent.installScreen) === 'PageEvents_MiseAjour'

/** Whether the phone may hold data of an older version. Without a stored state, the app isn't installed yet. */
const mayHaveOldData = () => persistent.installState !== '' && mayHaveBeenUpdated()

/** Updates the stored version number, which the settings display. Before the installation, no number is stored. */
const updateVersionNumber = () => {
  if (persistent.versionNumber) persistent.versionNumber = version
}

/**
 * Asks the servers whether this version can use the data that an older version has stored. `finishUpdate` stores that
 * this was checked, and makes the installation start again if necessary. The servers only answer for the latest
 * version: if there is a newer one than this, the data stays. Returns false without a usable response, so that the next
 * start asks again.
 */
const checkOldData = async () => {
  const latestVersion = await fetchLatestVersion().catch(() => undefined)
  if (!latestVersion) return false
  const { installCode: latestInstallCode, wipe: mustRepeatInstallation } = latestVersion
  const isLatestVersion = latestInstallCode === installCode
  if (isLatestVersion) finishUpdate(mustRepeatInstallation)
  return true
}

/** Whether the app has just been started. Its first screen also opens again later, without a new start. */
const isAppStart = () => session.isInstallationChecked === ''

/** At the first start of a new version, checks whether it can use the data that an older version has stored. */
export const checkNewVersion = async (): Promise<void> => {
  updateVersionNumber()
  if (hasCheckedData() || !isAppStart()) return
  const isDataChecked = !mayHaveOldData() || (await checkOldData())
  // Without a response, the next start of the app tries again.
  if (isDataChecked) persistent.checkedInstallCode = installCode
}
