// Loads what the first installation screen lets the user select. Opens another screen if the installation can't begin yet, or if
// the user has already selected everything in an earlier one.
import { logSection, writeLog } from '../core/console'
import { defaultLanguage } from '../core/constants'
import { deviceField, deviceInfo } from '../core/device/info'
import { openAndStoreInstallScreen, openCountrySettings } from '../core/installSteps'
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

const openAndWait = (screen: ScreenName) => {
  openScreen(screen, { delayMs: 100 })
  return waitUntilScreenCloses()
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

// If the servers have changed only the languages or only the countries that they offer, the user keeps the selection from the
// unchanged list.

const readLanguageChoice = (response: InstallResponse, hasSameLanguages: boolean) => {
  const { language } = persistent
  if (hasSameLanguages && language) return { mustAskForLanguage: false, languages: [], language }

  const { canSelectLanguage, fixedLanguage } = languageChoiceCodec.read(response.languageChoice)
  const languages = canSelectLanguage ? languageListCodec.read(response.languages) : []
  const preselected = languages.find(({ key }) => key === (language || defaultLanguage)) ?? languages[0]
  return {
    mustAskForLanguage: canSelectLanguage,
    languages,
    language: preselected?.key ?? (fixedLanguage || defaultLanguage),
  }
}

export interface Place {
  /** For example "Maroc,+212,10,0600000000", or '' until a country is selected. See `currentCountry`. */
  countryRecord: string
  /** The key of a city. */
  city: string
  district: string
}

const readPlaceChoice = (response: InstallResponse, hasSameCountries: boolean) => {
  const { canSelectCountry, canSelectCity } = placeChoiceCodec.read(response.placeChoice)
  const countries = countryList.read(response.countries)
  const defaultPlace = defaultPlaceCodec.read(response.defaultPlace)
  const defaultCountryRecord = `${defaultPlace.country},${response.defaultPhoneFormat}`

  const { country, city, district } = persistent
  const hasSelectedCountry = hasSameCountries && country !== ''
  const mustAskForCountry = canSelectCountry && !hasSelectedCountry
  const preselectedPlace: Place = hasSelectedCountry
    ? { countryRecord: country, city, district }
    : { countryRecord: defaultCountryRecord, city: defaultPlace.city, district: '' }
  return {
    hasSelectedCountry,
    mustAskForCountry,
    // If the servers require the phone's location, the form always lists the countries, even if the user has selected one
    // before. But this alone is no reason to show the form.
    showsCountryList: (mustAskForCountry || response.requiresPosition) && countries.length > 0,
    canSelectCity,
    countries,
    defaultCountryRecord,
    preselectedPlace,
  }
}

export type InstallChoices = Awaited<ReturnType<typeof loadInstallChoicesOrLeave>>

/** Never resolves if another screen opens, so that the first installation screen stays hidden until then. */
export const loadInstallChoicesOrLeave = async () => {
  const response = await fetchInstallData()
  writeLog(logSection.installation, `Position : ${response.detectedPlace}`)
  if (response.isPhoneBlocked) return openAndWait('PageEvents_BlackListIMIE')

  const isUnderMaintenance = maintenanceCodec.read(response.maintenance).isOngoing
  if (isUnderMaintenance) {
    persistent.maintenance = response.maintenance
    return openAndWait('PageEvents_StopInstall')
  }

  storeAppSettings(response)
  if (response.requiresPosition && !persistent.position) {
    // When the phone's location is determined, the first installation screen opens again.
    persistent.screenAfterPosition = 'Install__ApiInfoBaze'
    return openAndStoreInstallScreen('Install_GPS')
  }
  persistent.guestMode ||= guestMode.off

  const { hasSameCountries, hasSameLanguages } = storeAndCompareOffers(response)
  if (hasSameCountries && hasSameLanguages) return openCountrySettings()
  persistent.installState = installState.begun

  const languageChoice = readLanguageChoice(response, hasSameLanguages)
  const placeChoice = readPlaceChoice(response, hasSameCountries)
  const { guest } = response
  return {
    ...languageChoice,
    ...placeChoice,
    mustAskUser: languageChoice.mustAskForLanguage || placeChoice.mustAskForCountry || guest.offered,
    guest,
    // Guests, and former guests who have asked for an account, go straight to the form.
    hasWelcomePage: guest.offered && persistent.guestMode === guestMode.off,
  }
}
