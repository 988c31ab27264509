// Loads what the first installation screen needs to know. Opens another screen if the installation can't begin yet, or if the user
// has already selected everything in an earlier one.
import { logSection, writeLog } from '../core/console'
import { deviceField, deviceInfo } from '../core/device/info'
import { openScreen, waitUntilScreenCloses } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { guestMode, installState } from '../core/storage/keys'
import { persistent } from '../core/storage/stores'
import { md5Hex } from '../core/wire/envelope'
import { fetchInstallDataRequest, maintenanceCodec } from '../core/wire/install'
import type { ScreenName } from '../core/wire/screenNames'
import type { ResponseOf } from '../core/wire/verb'
import { openAndStoreInstallScreen } from './installSteps'

type InstallResponse = ResponseOf<typeof fetchInstallDataRequest>

const fetchInstallData = () => {
  const phoneDetails = () => ({
    device: deviceInfo(deviceField.id),
    platform: deviceInfo(deviceField.platform),
    position: persistent.position,
  })
  // An incomplete response doesn't say whether the phone is blocked. The request is then sent again.
  const isComplete = ({ isPhoneBlocked }: { isPhoneBlocked?: boolean }) => isPhoneBlocked !== undefined
  return sendRequest(fetchInstallDataRequest, phoneDetails, { codes: isComplete })
}

/** Stores the settings that don't depend on the country. */
const storeAppSettings = (response: InstallResponse) => {
  persistent.logSettings = response.logSettings
  persistent.latestInstallCode = response.latestRelease.installCode
  persistent.versionNumber = response.latestRelease.version
  persistent.languages = response.languages
  persistent.canHideUsers = response.canHideUsers
}

/** Returns whether the servers offer the same countries and languages as in the last installation. */
const storeAndCompareOffers = (response: InstallResponse) => {
  // These hashes change when the servers offer other countries or languages, or another default.
  const { placeChoice, defaultPlace, defaultPhoneFormat, countries, languageChoice, languages } = response
  const countryOffer = md5Hex([placeChoice, defaultPlace, defaultPhoneFormat, countries].join('__'))
  const languageOffer = md5Hex([languageChoice, languages].join('__'))
  // The offers are pending until the user continues. If the user closes the app before that, it asks for the language and
  // the country again.
  persistent.countryOfferPending = countryOffer
  persistent.languageOfferPending = languageOffer
  return {
    hasSameCountries: countryOffer === persistent.countryOffer,
    hasSameLanguages: languageOffer === persistent.languageOffer,
  }
}

const openAndWait = (screen: ScreenName) => {
  openScreen(screen, { delayMs: 100 })
  return waitUntilScreenCloses()
}

export type InstallData = Awaited<ReturnType<typeof loadInstallData>>

/** Never resolves if another screen opens, so that the first installation screen stays hidden until then. */
export const loadInstallData = async () => {
  const response = await fetchInstallData()
  writeLog(logSection.installation, `Position : ${response.detectedPlace}`)
  if (response.isPhoneBlocked) return openAndWait('PageEvents_BlackListIMIE')

  const isUnderMaintenance = maintenanceCodec.read(response.maintenance).state !== 'n'
  if (isUnderMaintenance) {
    persistent.maintenance = response.maintenance
    return openAndWait('PageEvents_StopInstall')
  }

  storeAppSettings(response)
  const sentPosition = persistent.position
  if (response.requiresPosition && !sentPosition) {
    // When the phone's location is determined, the first installation screen opens again.
    persistent.screenAfterPosition = 'Install__ApiInfoBaze'
    return openAndStoreInstallScreen('Install_GPS')
  }
  // The servers have received the location. If the selected country requires one, the phone determines it again later.
  persistent.position = ''
  persistent.guestMode ||= guestMode.off

  const offers = storeAndCompareOffers(response)
  if (offers.hasSameCountries && offers.hasSameLanguages) return openAndStoreInstallScreen('Install_AcceptedReglement')
  persistent.installState = installState.begun
  return { ...response, ...offers, sentPosition }
}
