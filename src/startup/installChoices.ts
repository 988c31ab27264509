// What happens before the first screen of the installation appears: the servers say whether the phone can be set up now, and what
// the user can select there.
import { logSection, writeLog } from '../core/console'
import { defaultLanguage } from '../core/constants'
import { deviceField, deviceInfo } from '../core/device/info'
import { openAndStoreInstallScreen } from '../core/installSteps'
import { openScreen, waitUntilScreenCloses } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { guestMode, installState } from '../core/storage/keys'
import { persistent } from '../core/storage/stores'
import { countryList, languageListCodec } from '../core/wire/choices'
import { md5Hex } from '../core/wire/envelope'
import {
  defaultPlaceCodec,
  fetchInstallDataRequest,
  languageChoiceCodec,
  maintenanceCodec,
  placeChoiceCodec,
} from '../core/wire/install'
import type { ScreenName } from '../core/wire/screenNames'
import type { ResponseOf } from '../core/wire/verb'

type InstallData = ResponseOf<typeof fetchInstallDataRequest>

/** Never resolves if another screen opens. */
export const fetchInstallChoices = async (): Promise<InstallChoices> => {
  const phoneDetails = () => ({
    device: deviceInfo(deviceField.id),
    platform: deviceInfo(deviceField.platform),
    position: persistent.position,
  })
  // An incomplete response doesn't say whether the phone is blocked. The request is then sent again.
  const isComplete = ({ isPhoneBlocked }: { isPhoneBlocked?: boolean }) => isPhoneBlocked !== undefined
  const data = await sendRequest(fetchInstallDataRequest, phoneDetails, { codes: isComplete })
  writeLog(logSection.installation, `Position : ${data.detectedPlace}`)
  if (data.isPhoneBlocked) return openStatusScreen('PageEvents_BlackListIMIE')
  if (maintenanceCodec.read(data.maintenance).isOngoing) {
    persistent.maintenance = data.maintenance
    return openStatusScreen('PageEvents_StopInstall')
  }

  // These settings are the same in all countries.
  persistent.logSettings = data.logSettings
  persistent.latestInstallCode = data.latestRelease.installCode
  persistent.versionNumber = data.latestRelease.version
  persistent.languages = data.languages
  persistent.canHideUsers = data.canHideUsers
  persistent.guestMode ||= guestMode.off

  if (data.requiresPosition && !persistent.position) {
    // `phonePosition.ts` returns to this screen, which then sends the location.
    persistent.screenAfterPosition = 'Install__ApiInfoBaze'
    return openAndStoreInstallScreen('Install_GPS')
  }
  // Each location is only used for one request.
  persistent.position = ''

  const { keepsLanguage, keepsCountry } = compareWithLastInstallation(data)
  if (keepsLanguage && keepsCountry) return openAndStoreInstallScreen('Install_AcceptedReglement')
  // From now on, the app continues with the current step after a restart.
  persistent.installState = installState.begun
  return readChoices(data, keepsLanguage ? [] : storeInitialLanguage(data), keepsCountry)
}

const openStatusScreen = (screen: ScreenName) => {
  openScreen(screen, { delayMs: 100 })
  return waitUntilScreenCloses()
}

/** If the installation is repeated, users keep what they have selected, unless the servers now offer something else. */
const compareWithLastInstallation = (data: InstallData) => {
  const countryOffer = [data.placeChoice, data.defaultPlace, data.defaultPhoneFormat, data.countries]
  persistent.countryOfferPending = md5Hex(countryOffer.join('__'))
  persistent.languageOfferPending = md5Hex([data.languageChoice, data.languages].join('__'))
  return {
    keepsLanguage: persistent.language !== '' && persistent.languageOffer === persistent.languageOfferPending,
    keepsCountry: persistent.country !== '' && persistent.countryOffer === persistent.countryOfferPending,
  }
}

/** The user can then select another one of the returned languages. */
const storeInitialLanguage = (data: InstallData) => {
  const { canSelectLanguage, fixedLanguage } = languageChoiceCodec.read(data.languageChoice)
  const languages = canSelectLanguage ? languageListCodec.read(data.languages) : []
  const currentLanguage = persistent.language || defaultLanguage
  const initialLanguage = languages.find(({ key }) => key === currentLanguage) ?? languages[0]
  persistent.language = initialLanguage?.key ?? fixedLanguage
  return languages
}

export interface Place {
  /** For example "Maroc,+212,10,0600000000", or '' until a country is selected. See `currentCountry`. */
  countryRecord: string
  /** The key of a city. */
  city: string
  district: string
}

export type InstallChoices = ReturnType<typeof readChoices>

const readChoices = (data: InstallData, languages: ReturnType<typeof storeInitialLanguage>, keepsCountry: boolean) => {
  const { canSelectCountry, canSelectCity } = placeChoiceCodec.read(data.placeChoice)
  const mustSelectCountry = canSelectCountry && !keepsCountry
  const countries = countryList.read(data.countries)
  const { guest } = data
  const mustAskUser = languages.length > 0 || mustSelectCountry || guest.offered

  const { country, city } = defaultPlaceCodec.read(data.defaultPlace)
  const place: Place = keepsCountry
    ? { countryRecord: persistent.country, city: persistent.city, district: persistent.district }
    : // "TousRegion" stands for all districts.
      { countryRecord: `${country},${data.defaultPhoneFormat}`, city, district: mustAskUser ? '' : 'TousRegion' }
  // Phones that have to send their location always get the list.
  const showsCountries = (mustSelectCountry || data.requiresPosition) && countries.length > 0
  if (showsCountries) place.countryRecord = ''
  return { mustAskUser, languages, showsCountries, countries, canSelectCity, place, guest }
}

// Exported under the name that the platform's documentation uses.
export { fetchInstallChoices as function_AutoLoding }
