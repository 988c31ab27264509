// Decides what the first installation screen lets the user select, and what it preselects. If the servers have changed only
// the languages or only the countries that they offer, the user keeps the selection from the unchanged list.
import { defaultLanguage } from '../core/constants'
import { guestMode } from '../core/storage/keys'
import { persistent } from '../core/storage/stores'
import { countryList, languageListCodec } from '../core/wire/choices'
import { defaultPlaceCodec, languageChoiceCodec, placeChoiceCodec } from '../core/wire/install'
import type { InstallData } from './installData'

const readLanguageChoice = (data: InstallData) => {
  const { language } = persistent
  if (data.hasSameLanguages && language) return { mustAskForLanguage: false, languages: [], language }

  const { canSelectLanguage, fixedLanguage } = languageChoiceCodec.read(data.languageChoice)
  const languages = canSelectLanguage ? languageListCodec.read(data.languages) : []
  const preselected = languages.find(({ key }) => key === (language || defaultLanguage)) ?? languages[0]
  return {
    mustAskForLanguage: canSelectLanguage,
    languages,
    language: preselected?.key ?? (fixedLanguage || defaultLanguage),
  }
}

const readPlaceChoice = (data: InstallData) => {
  const { canSelectCountry, canSelectCity } = placeChoiceCodec.read(data.placeChoice)
  const countries = countryList.read(data.countries)
  const defaultPlace = defaultPlaceCodec.read(data.defaultPlace)
  const defaultCountryRecord = `${defaultPlace.country},${data.defaultPhoneFormat}`

  const { country, city, district } = persistent
  const hasSelectedCountry = data.hasSameCountries && country !== ''
  const mustAskForCountry = canSelectCountry && !hasSelectedCountry
  return {
    mustAskForCountry,
    // If the servers require the phone's location, the form always lists the countries, even if the user has selected one
    // before. But this alone is no reason to show the form.
    showsCountryList: (mustAskForCountry || data.requiresPosition) && countries.length > 0,
    canSelectCity,
    countries,
    defaultCountryRecord,
    preselectedPlace: hasSelectedCountry
      ? { countryRecord: country, city, district }
      : { countryRecord: defaultCountryRecord, city: defaultPlace.city, district: '' },
  }
}

export type InstallChoices = ReturnType<typeof readInstallChoices>

export const readInstallChoices = (data: InstallData) => {
  const languageChoice = readLanguageChoice(data)
  const placeChoice = readPlaceChoice(data)
  return {
    ...languageChoice,
    ...placeChoice,
    mustAskUser: languageChoice.mustAskForLanguage || placeChoice.mustAskForCountry || data.guest.offered,
    guest: data.guest,
    // Guests, and former guests who have asked for an account, go straight to the form.
    hasWelcomePage: data.guest.offered && persistent.guestMode === guestMode.off,
    /** The phone's location, if the servers have required it. */
    sentPosition: data.sentPosition,
  }
}
