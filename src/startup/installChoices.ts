// Decides what the first installation screen lets the user select, and what it preselects. If the servers have changed only
// the languages or only the countries that they offer, the user keeps the selection from the unchanged list.
import { defaultLanguage } from '../core/constants'
import { guestMode } from '../core/storage/keys'
import { persistent } from '../core/storage/stores'
import { countryList, languageListCodec } from '../core/wire/choices'
import { defaultPlaceCodec, placeChoiceCodec } from '../core/wire/install'
import type { InstallData } from './installData'
import { countryName, type Place } from './installForm'

const readLanguageChoice = (data: InstallData) => {
  const { language } = persistent
  if (data.hasSameLanguages && language) return { mustAskForLanguage: false, languages: [], language }

  // For example "1,fr". The first part is "1" if the user can select a language. The second part applies if not.
  const [languageSwitch, fixedLanguage = defaultLanguage] = data.languageChoice.split(',')
  if (languageSwitch !== '1') return { mustAskForLanguage: false, languages: [], language: fixedLanguage }

  const languages = languageListCodec.read(data.languages)
  const displayedLanguage = language || defaultLanguage
  const preselected = languages.find(({ key }) => key === displayedLanguage) ?? languages[0]
  return { mustAskForLanguage: true, languages, language: preselected?.key ?? fixedLanguage }
}

const readDefaultPlace = (data: InstallData): Place => {
  const { country, city } = defaultPlaceCodec.read(data.defaultPlace)
  return { countryRecord: `${country},${data.defaultPhoneFormat}`, city, district: '' }
}

const readPlaceChoice = (data: InstallData) => {
  const { canSelectCountry, canSelectCity } = placeChoiceCodec.read(data.placeChoice)
  const countries = countryList.read(data.countries)
  const { country, city, district } = persistent
  const hasSelectedCountry = data.hasSameCountries && country !== ''
  const mustAskForCountry = canSelectCountry && !hasSelectedCountry
  return {
    mustAskForCountry,
    // If the servers require the phone's location, the form always lists the countries, even if the user has selected one
    // before. But this alone is no reason to show the form.
    showsCountryList: (mustAskForCountry || data.requiresPosition) && countries.length > 0,
    countries,
    canSelectCity,
    place: hasSelectedCountry ? { countryRecord: country, city, district } : readDefaultPlace(data),
  }
}

const readGuestPlace = (data: InstallData): Place => {
  const { country, city, district } = data.guest.account
  // The list of countries may be empty, so look at the default country, too.
  const records = [
    ...countryList.read(data.countries).map(({ record }) => record),
    readDefaultPlace(data).countryRecord,
  ]
  return { countryRecord: records.find(record => countryName(record) === country) ?? country, city, district }
}

export type InstallChoices = ReturnType<typeof readInstallChoices>

export const readInstallChoices = (data: InstallData) => ({
  ...readLanguageChoice(data),
  ...readPlaceChoice(data),
  guest: data.guest,
  guestPlace: readGuestPlace(data),
  // Guests, and former guests who have asked for an account, go straight to the form.
  hasWelcomePage: data.guest.offered && persistent.guestMode === guestMode.off,
})
