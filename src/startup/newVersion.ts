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
import { MiseAjour } from '../core/wire/update'
import { buildRequestText, decodeResponse, encodeRequestValues, responsePassphrase } from '../core/wire/verb'

export const currentCountryAndLanguage = () => ({ country: currentCountry().country, language: persistent.language })

/**
 * Called when the servers confirm that this version is the current one, so the user needn't update. If it can't use the
 * data of older versions (`mustReinstall`), the installation starts again.
 */
export const markAppAsUpToDate = (mustReinstall: boolean): void => {
  const isFirstCheck = persistent.checkedVersionId !== installCode
  if (mustReinstall && isFirstCheck) persistent.installState = ''
  persistent.installScreen = ''
  persistent.latestVersionId = installCode
  persistent.checkedVersionId = installCode
}

/**
 * Requests the latest version of the app. Returns undefined if the servers report an error. Sends the request only once,
 * because retries would delay the start of the app on a phone without a network.
 */
const fetchLatestVersion = async () => {
  const request = buildRequestText(
    MiseAjour.family,
    MiseAjour.name,
    encodeRequestValues(MiseAjour, currentCountryAndLanguage()),
  )
  const response = (await sendToRandomServer(installationServerUrls(), request, { idleTimeoutMs: 10_000 })) ?? {}
  const { ajx: encryptedContent = '' } = response
  const content = await decryptResponse(responsePassphrase(MiseAjour, releaseSettings), encryptedContent)
  const fields = content.split('<@>')
  // The first field says whether the request was successful.
  const isSuccessful = fields[0] === successState
  return isSuccessful ? decodeResponse(MiseAjour, fields, response) : undefined
}

/** Whether the stored data may come from an older version of the app. */
const mayHaveBeenUpdated = () =>
  persistent.latestVersionId !== installCode || toScreenName(persistent.installScreen) === 'PageEvents_MiseAjour'

/** At the first start of a new version, checks that it can use the stored data. If not, the installation starts again. */
export const checkNewVersion = async (): Promise<void> => {
  // The settings display this number. The stored one may be that of an older version.
  if (persistent.versionNumber) persistent.versionNumber = version
  // Only check when the app is launched, not when its first screen opens again.
  const isChecked = persistent.checkedVersionId === installCode || session.isInstallationChecked !== ''
  if (isChecked) return

  if (persistent.installState && mayHaveBeenUpdated()) {
    const latestVersion = await fetchLatestVersion().catch(() => undefined)
    // Without a response, the next start tries again.
    if (!latestVersion) return
    if (latestVersion.installId === installCode) markAppAsUpToDate(latestVersion.wipe)
  }
  persistent.checkedVersionId = installCode
}
