// Reads from the servers' response what the user can select on the first installation screen, and what is preselected. Users
// who repeat the installation keep their language or their country if the servers still offer the same ones.
import { defaultLanguage } from '../core/constants'
import { hasSelectedCountry, hasSelectedLanguage } from '../core/installSteps'
import { guestMode } from '../core/storage/keys'
import { persistent } from '../core/storage/stores'
import { countryList, languageListCodec } from '../core/wire/choices'
import {
  defaultPlaceCodec,
  type fetchInstallDataRequest,
  languageChoiceCodec,
  placeChoiceCodec,
} from '../core/wire/install'
import type { ResponseOf } from '../core/wire/verb'

export interface Place {
  /** For example "Maroc,+212,10,0600000000", or '' until a country is selected. See `currentCountry`. */
  countryRecord: string
  /** The key of a city. */
  city: string
  district: string
}

export type InstallChoices = ReturnType<typeof readInstallChoices>

export const readInstallChoices = (data: ResponseOf<typeof fetchInstallDataRequest>) => {
  const { language, country, city, district } = persistent
  const { canSelectLanguage, fixedLanguage } = languageChoiceCodec.read(data.languageChoice)
  const mustAskForLanguage = canSelectLanguage && !hasSelectedLanguage()
  const languages = mustAskForLanguage ? languageListCodec.read(data.languages) : []
  const preselectedLanguage = languages.find(({ key }) => key === (language || defaultLanguage)) ?? languages[0]
  const onlyLanguage = hasSelectedLanguage() ? language : fixedLanguage || defaultLanguage

  const { canSelectCountry, canSelectCity } = placeChoiceCodec.read(data.placeChoice)
  const mustAskForCountry = canSelectCountry && !hasSelectedCountry()
  const countries = countryList.read(data.countries)
  const defaultPlace = defaultPlaceCodec.read(data.defaultPlace)
  const defaultCountryRecord = `${defaultPlace.country},${data.defaultPhoneFormat}`
  const preselectedPlace: Place = hasSelectedCountry()
    ? { countryRecord: country, city, district }
    : { countryRecord: defaultCountryRecord, city: defaultPlace.city, district: '' }

  const { guest } = data
  return {
    mustAskUser: mustAskForLanguage || mustAskForCountry || guest.offered,
    languages,
    // Never '', or the first screen would reload itself again and again.
    language: preselectedLanguage?.key || onlyLanguage,
    // If the servers require the phone's location, the form always lists the countries, even if the user has selected one
    // before. But this alone is no reason to show the form.
    showsCountryList: (mustAskForCountry || data.requiresPosition) && countries.length > 0,
    canSelectCity,
    countries,
    defaultCountryRecord,
    preselectedPlace,
    guest,
    // Guests, and former guests who have asked for an account, go straight to the form.
    hasWelcomePage: guest.offered && persistent.guestMode === guestMode.off,
  }
}
