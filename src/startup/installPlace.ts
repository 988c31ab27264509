// The country, the city and the district that are selected at the beginning of the installation.
import { localized } from '../core/langjs'
import { persistent } from '../core/storage/stores'
import { cityListCodec } from '../core/wire/choices'
import type { InstallChoices } from './installChoices'
import { openAndStoreInstallScreen } from './installSteps'

export interface Place {
  /** For example "Maroc,+212,10,0600000000", or '' until a country is selected. See `currentCountry`. */
  countryRecord: string
  /** The key of a city. */
  city: string
  district: string
}

export const countryName = (countryRecord: string): string => countryRecord.split(',')[0] ?? ''

/** Used if the user can't select a city. */
export const allCities = () => ({
  key: 'TousVilles',
  label: localized({ fr: 'Toutes les villes', ar: 'كل المدن', en: 'All cities' }),
})

/** Stores the selection, and opens the next screen. The promise never resolves, because that screen replaces this one. */
export const continueInstallation = (choices: InstallChoices, place: Place, delayMs?: number): Promise<never> => {
  const { countryRecord, city, district } = place
  persistent.language = choices.language
  persistent.country = countryRecord
  persistent.cities = choices.countries.find(({ record }) => record === countryRecord)?.cities ?? ''
  // Used to check later whether the stored cities belong to the user's country.
  persistent.citiesCountry = countryName(countryRecord)
  persistent.city = city
  const cities = [...cityListCodec.read(persistent.cities), allCities()]
  persistent.cityName = cities.find(({ key }) => key === city)?.label ?? city
  persistent.district = district
  return openAndStoreInstallScreen('Install_AcceptedReglement', delayMs)
}
