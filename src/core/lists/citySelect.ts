// The city whose laboratories and shops a person looks through. One choice serves all directories until the app ends.
import { Lang_txt_G } from '../langjs'
import * as txtG from '../langjs/txtG'
import { reloadScreen } from '../navigation'
import { persistent, session } from '../storage/stores'
import { select } from '../ui'
import { cityListCodec } from '../wire/choices'

export const selectedCity = () => session.chosenCity || persistent.city

export const currentCountryCities = () => cityListCodec.read(persistent.cities)

/** With the person's own, which the country may not list. */
const known = () => {
  const listed = currentCountryCities()
  const chosen = { key: persistent.city, label: persistent.cityName }
  return !chosen.label || listed.some(({ key }) => key === chosen.key) ? listed : [chosen, ...listed]
}

/** What a city's key stands for; a key that the country doesn't list stays as it is. */
export const cityName = (key: string) => known().find(city => city.key === key)?.label ?? key

export const citySelect = () =>
  select({
    id: 'idselectVille',
    label: Lang_txt_G[txtG.city],
    icon: 'pin',
    // All cities together are none of the list.
    placeholder: Lang_txt_G[txtG.select],
    value: selectedCity(),
    options: known().map(({ key, label }) => ({ value: key, label })),
    onChange: key => {
      session.chosenCity = key
      reloadScreen(400)
    },
  })
