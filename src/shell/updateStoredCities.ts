// Fetches the cities of the user's country, because older releases of the app stored the cities of another country.
import { currentCountry } from '../core/account/currentAccount'
import { deviceField, deviceInfo } from '../core/device/info'
import { sendRequest } from '../core/request/sendRequest'
import { persistent } from '../core/storage/stores'
import { countryList } from '../core/wire/choices'
import { fetchInstallDataRequest } from '../core/wire/install'
import type { Transport } from '../core/wire/transport'

/** The installation's request for the cities. Here, it ignores change tokens, and shows no error message if it fails. */
const cityRequest = {
  ...fetchInstallDataRequest,
  transport: { ...fetchInstallDataRequest.transport, tokens: 'none' } satisfies Transport,
  failsSilently: true,
}

export const updateStoredCities = async (): Promise<void> => {
  // The servers send the cities with the list of countries. If the request fails, the shell tries again when it next opens.
  const { countries } = await sendRequest(cityRequest, () => ({
    device: deviceInfo(deviceField.id),
    platform: deviceInfo(deviceField.platform),
    position: persistent.position,
  }))
  // Each record begins with the name of its country.
  const { country } = currentCountry()
  const ownCountry = countryList.read(countries).find(({ record }) => record.startsWith(`${country},`))
  if (ownCountry) persistent.cities = ownCountry.cities
  // Store the country even if the servers no longer offer it. Otherwise, the shell would send the request whenever it opens.
  persistent.citiesCountry = country
}
