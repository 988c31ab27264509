// Lets the user select a city, to see its laboratories and shops. All screens use the selected city until the user
// closes the app.
import type { TemplateResult } from 'lit-html'
import { Lang_txt_G } from '../langjs'
import * as txtG from '../langjs/txtG'
import { reloadScreen } from '../navigation'
import { persistent, session } from '../storage/stores'
import { select } from '../ui'
import { cityListCodec } from '../wire/choices'

export const selectedCity = (): string => session.chosenCity || persistent.city

export const currentCountryCities = () => cityListCodec.read(persistent.cities)

/** Returns the cities of the user's country. If the list lacks the user's own city, adds this city at the top. */
const selectableCities = () => {
  const cities = currentCountryCities()
  const ownCity = { key: persistent.city, label: persistent.cityName }
  const isListed = cities.some(({ key }) => key === ownCity.key)
  return !ownCity.label || isListed ? cities : [ownCity, ...cities]
}

/** Returns the name of a city, or its key if the name is unknown. */
export const cityName = (key: string): string => selectableCities().find(city => city.key === key)?.label ?? key

/** How long the list shows the newly selected city before the screen reloads. */
const selectionDisplayMs = 400

/**
 * Returns a list of cities. When the user selects a city, the list shows it for a moment. Then the screen reloads with
 * the laboratories or shops of this city.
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
