// Fetches the cities of the user's country, because older releases of the app stored the cities of another country.
import { currentCountry } from '../core/account'
import { deviceField, deviceInfo } from '../core/device/info'
import { sendRequest } from '../core/request/sendRequest'
import { persistent } from '../core/storage/stores'
import { countryList } from '../core/wire/choices'
import { fetchInstallDataRequest } from '../core/wire/install'
import type { Transport } from '../core/wire/verb'

const transport: Transport = { ...fetchInstallDataRequest.transport, tokens: 'none' }
/** The installation's request for the cities. Here, it ignores change tokens, and shows no error message if it fails. */
const cityRequest = { ...fetchInstallDataRequest, transport, failsSilently: true }

/** Returns the cities of a country, or undefined if the servers no longer offer this country. */
const findCities = (encodedCountries: string, country: string) =>
  // Each record begins with the name of its country.
  countryList.read(encodedCountries).find(({ record }) => record.startsWith(`${country},`))?.cities

/** Replaces the stored cities with those of the user's country. Keeps them if the servers no longer offer this country. */
export const updateStoredCities = async (): Promise<void> => {
  // The servers send the cities with the list of countries.
  const { PAYS: encodedCountries } = await sendRequest(cityRequest, () => ({
    device: deviceInfo(deviceField.id),
    platform: deviceInfo(deviceField.platform),
    position: persistent.position,
  }))
  const cities = findCities(encodedCountries, currentCountry().country)
  if (cities !== undefined) persistent.cities = cities
}
