// Older releases kept the cities of whichever country came last in the list, and still stand on phones like that.
import { currentCountry } from '../core/account'
import { function_deviceinfox } from '../core/device/info'
import { ask } from '../core/request/ask'
import { persistent } from '../core/storage/stores'
import { countryList } from '../core/wire/choices'
import { InstallDivor_list } from '../core/wire/install'
import type { Transport } from '../core/wire/verb'

const transport: Transport = { ...InstallDivor_list.transport, tokens: 'none' }

export const repairCityList = async () => {
  const { PAYS } = await ask({ ...InstallDivor_list, transport, failsSilently: true }, () => ({
    device: function_deviceinfox(4),
    platform: function_deviceinfox(0),
    position: persistent.position,
  }))
  const { country } = currentCountry()
  const entry = countryList.read(PAYS).find(({ record }) => record.startsWith(`${country},`))
  if (entry) persistent.cities = entry.cities
  persistent.citiesCountry = country
}
