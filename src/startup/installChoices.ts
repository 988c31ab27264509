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
import { fetchInstallDataRequest } from '../core/wire/install'
import type { ScreenName } from '../core/wire/screenNames'
import { openAndStoreInstallScreen } from './installSteps'

type InstallData = Awaited<ReturnType<typeof fetchInstallData>>

const fetchInstallData = () => {
  const phoneDetails = () => ({
    device: deviceInfo(deviceField.id),
    platform: deviceInfo(deviceField.platform),
    position: persistent.position,
  })
  // A complete response says whether the phone is blocked. Otherwise, the request is sent again.
  const isComplete = ({ BlackListIMIE }: { BlackListIMIE: string }) => BlackListIMIE !== ''
  return sendRequest(fetchInstallDataRequest, phoneDetails, { codes: isComplete })
}

/** Stores the settings that don't depend on the country. */
const storeAppSettings = (data: InstallData) => {
  persistent.logSettings = data.appsfonctionalert
  persistent.latestInstallCode = data.CODINSTALLVERSIONID.id
  persistent.versionNumber = data.CODINSTALLVERSIONID.version
  persistent.languages = data.LANGE
  persistent.canHideUsers = data.appsGistionCCU4_HideAccount
}

/** Returns whether the servers offer the same countries and languages as in the last installation. */
const storeAndCompareOffers = (data: InstallData) => {
  // These hashes change when the servers offer other countries or languages, or another default.
  const { GENERALPAYVILLE, GENERALPAYVILLEDIFOO, GENERALPAYVILLEDIFOOTELE, PAYS, GENERALLANGE, LANGE } = data
  const countryOffer = md5Hex([GENERALPAYVILLE, GENERALPAYVILLEDIFOO, GENERALPAYVILLEDIFOOTELE, PAYS].join('__'))
  const languageOffer = md5Hex([GENERALLANGE, LANGE].join('__'))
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
  // The first part is "1" if the user can select a language.
  const [languageSwitch, defaultKey = defaultLanguage] = data.GENERALLANGE.split(',')
  const isSelected = isSameOffer && persistent.language !== ''
  const isLanguageOffered = languageSwitch === '1' && !isSelected
  const languages = isLanguageOffered ? languageListCodec.read(data.LANGE) : []
  const currentKey = persistent.language || defaultLanguage
  const preselected = languages.find(({ key }) => key === currentKey) ?? languages[0]
  const language = preselected?.key ?? (isSelected ? persistent.language : defaultKey)
  return { isLanguageOffered, languages, language }
}

const readCountryChoice = (data: InstallData, isSameOffer: boolean) => {
  // Each part is "1" if the user can select a country or a city.
  const [countrySwitch, citySwitch] = data.GENERALPAYVILLE.split(',')
  const isSelected = isSameOffer && persistent.country !== ''
  const isCountryOffered = countrySwitch === '1' && !isSelected
  const countries = countryList.read(data.PAYS)
  const [defaultName, defaultCity = ''] = data.GENERALPAYVILLEDIFOO.split(',')
  const defaultCountry = `${defaultName},${data.GENERALPAYVILLEDIFOOTELE}`
  const { country, city, district } = isSelected
    ? persistent
    : { country: defaultCountry, city: defaultCity, district: '' }
  return {
    isCountryOffered,
    countries,
    canSelectCountry: (isCountryOffered || data.CodActivationComptestateGPS) && countries.length > 0,
    canSelectCity: citySwitch === '1',
    defaultCountry,
    country,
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
  writeLog(logSection.installation, `Position : ${data.GPS_countryXcityX}`)
  const isPhoneBlocked = data.BlackListIMIE !== 'n'
  if (isPhoneBlocked) return openAndWait('PageEvents_BlackListIMIE')

  // During a maintenance, the second part of this field says when it ends.
  const isUnderMaintenance = data.STOPINSTALL.split('@_@')[0] !== 'n'
  if (isUnderMaintenance) {
    persistent.maintenance = data.STOPINSTALL
    return openAndWait('PageEvents_StopInstall')
  }

  storeAppSettings(data)
  const isPositionMissing = data.CodActivationComptestateGPS && !persistent.position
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
