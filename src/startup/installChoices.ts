// Asks the servers what the user can select at the beginning of the installation. Opens another screen if the installation
// can't begin, or if the user has already selected everything in an earlier one.
import { logSection, writeLog } from '../core/console'
import { defaultLanguage } from '../core/constants'
import { deviceField, deviceInfo } from '../core/device/info'
import { openScreen, waitUntilScreenCloses } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { guestMode, installState } from '../core/storage/keys'
import { persistent } from '../core/storage/stores'
import { countryList, languageListCodec } from '../core/wire/choices'
import { md5Hex } from '../core/wire/envelope'
import { defaultPlaceCodec, fetchInstallDataRequest, maintenanceCodec, placeChoiceCodec } from '../core/wire/install'
import type { ScreenName } from '../core/wire/screenNames'
import { openAndStoreInstallScreen } from './installSteps'

type InstallData = Awaited<ReturnType<typeof fetchInstallData>>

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
const storeAppSettings = (data: InstallData) => {
  persistent.logSettings = data.logSettings
  persistent.latestInstallCode = data.latestRelease.installCode
  persistent.versionNumber = data.latestRelease.version
  persistent.languages = data.languages
  persistent.canHideUsers = data.canHideUsers
}

/** Returns whether the servers offer the same countries and languages as in the last installation. */
const storeAndCompareOffers = (data: InstallData) => {
  // These hashes change when the servers offer other countries or languages, or another default.
  const { placeChoice, defaultPlace, defaultPhoneFormat, countries, languageChoice, languages } = data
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

const readLanguageChoice = (data: InstallData, isSameOffer: boolean) => {
  const { language } = persistent
  if (isSameOffer && language) return { mustAskForLanguage: false, languages: [], language }

  // The first part is "1" if the user can select a language.
  const [languageSwitch, defaultKey = defaultLanguage] = data.languageChoice.split(',')
  const mustAskForLanguage = languageSwitch === '1'
  const languages = mustAskForLanguage ? languageListCodec.read(data.languages) : []
  const preselected = languages.find(({ key }) => key === (language || defaultLanguage)) ?? languages[0]
  return { mustAskForLanguage, languages, language: preselected?.key ?? defaultKey }
}

const readCountryChoice = (data: InstallData, isSameOffer: boolean) => {
  const { canSelectCountry, canSelectCity } = placeChoiceCodec.read(data.placeChoice)
  const defaultPlace = defaultPlaceCodec.read(data.defaultPlace)
  const defaultCountryRecord = `${defaultPlace.country},${data.defaultPhoneFormat}`
  const countries = countryList.read(data.countries)
  const isSelected = isSameOffer && persistent.country !== ''
  const mustAskForCountry = canSelectCountry && !isSelected
  const { country, city, district } = isSelected
    ? persistent
    : { country: defaultCountryRecord, city: defaultPlace.city, district: '' }
  return {
    mustAskForCountry,
    // If the servers require the phone's location, the form always lists the countries, even if the user has selected one
    // before. But this alone is no reason to show the form.
    showsCountryList: (mustAskForCountry || data.requiresPosition) && countries.length > 0,
    canSelectCity,
    countries,
    defaultCountryRecord,
    countryRecord: country,
    city,
    district,
  }
}

/** Opens another screen. Never resolves, so that the first installation screen stays hidden until then. */
const openAndWait = (screen: ScreenName) => {
  openScreen(screen, { delayMs: 100 })
  return waitUntilScreenCloses()
}

export const loadInstallChoices = async () => {
  const data = await fetchInstallData()
  writeLog(logSection.installation, `Position : ${data.detectedPlace}`)
  if (data.isPhoneBlocked) return openAndWait('PageEvents_BlackListIMIE')

  const isUnderMaintenance = maintenanceCodec.read(data.maintenance).state !== 'n'
  if (isUnderMaintenance) {
    persistent.maintenance = data.maintenance
    return openAndWait('PageEvents_StopInstall')
  }

  storeAppSettings(data)
  const isPositionMissing = data.requiresPosition && !persistent.position
  if (isPositionMissing) {
    // When the phone's location is determined, the first installation screen opens again.
    persistent.screenAfterPosition = 'Install__ApiInfoBaze'
    return openAndStoreInstallScreen('Install_GPS')
  }
  // The servers have received the location. If the selected country requires one, the phone determines it again later.
  persistent.position = ''
  persistent.guestMode ||= guestMode.off

  const { hasSameCountries, hasSameLanguages } = storeAndCompareOffers(data)
  // The user has already selected from the same countries and languages in an earlier installation.
  if (hasSameCountries && hasSameLanguages) return openAndStoreInstallScreen('Install_AcceptedReglement')
  persistent.installState = installState.begun
  // If only one of the two lists has changed, keep the user's selection from the unchanged list.
  return {
    guest: data.guest,
    ...readLanguageChoice(data, hasSameLanguages),
    ...readCountryChoice(data, hasSameCountries),
  }
}
