// The list from which the user selects a city, to see its laboratories and shops. The selected city applies to all
// screens that list laboratories or shops, until the user closes the app.
import type { TemplateResult } from 'lit-html'
import { Lang_txt_G } from '../langjs'
import * as txtG from '../langjs/txtG'
import { reloadScreen } from '../navigation'
import { persistent, session } from '../storage/stores'
import { select } from '../ui'
import { cityListCodec } from '../wire/choices'

export const selectedCity = (): string => session.chosenCity || persistent.city

export const currentCountryCities = () => cityListCodec.read(persistent.cities)

/** Returns the cities of the country. The user's own city comes first if the country's list doesn't contain it. */
const selectableCities = () => {
  const cities = currentCountryCities()
  const ownCity = { key: persistent.city, label: persistent.cityName }
  const isListed = cities.some(({ key }) => key === ownCity.key)
  return !ownCity.label || isListed ? cities : [ownCity, ...cities]
}

/** Returns the name of a city, or its key if the country doesn't list it. */
export const cityName = (key: string): string => selectableCities().find(city => city.key === key)?.label ?? key

/** How long the list shows the newly selected city before the screen reloads. */
const selectionDisplayMs = 400

/**
 * Returns a list from which the user selects a city. The screen then reloads, and requests the laboratories or shops of
 * this city.
 */
export const citySelect = (): TemplateResult =>
  select({
    id: 'idselectVille',
    label: Lang_txt_G[txtG.city],
    icon: 'pin',
    placeholder: Lang_txt_G[txtG.select],
    value: selectedCity(),
    options: selectableCities().map(({ key, label }) => ({ value: key, label })),
    onChange: key => {
      session.chosenCity = key
      reloadScreen(selectionDisplayMs)
    },
  })
