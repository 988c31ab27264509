// The form in which the user selects a country, a city and a district, and accepts the terms.
import { html, nothing, type TemplateResult } from 'lit-html'
import { capitalize } from '../core/formats/capitalize'
import { Lang_txt_G, localized } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { redrawScreen } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { button, field, pageFooter, select, tapHandlerWithPressEffect } from '../core/ui'
import { consentCheckboxes, hasAcceptedTerms } from '../core/ui/legal'
import { permanentChoiceHint } from '../core/ui/permanentChoiceHint'
import { cityListCodec, type countryList } from '../core/wire/choices'
import type { Decoded } from '../core/wire/codec'
import type { InstallChoices } from './installChoices'

export interface Place {
  /** For example "Maroc,+212,10,0600000000", or '' until a country is selected. See `currentCountry`. */
  countryRecord: string
  /** The key of a city. */
  city: string
  district: string
}

export const countryName = (countryRecord: string): string => countryRecord.split(',')[0] ?? ''

/** Returns an encoded list. */
const citiesOf = (countryRecord: string, countries: Decoded<typeof countryList>) =>
  countries.find(({ record }) => record === countryRecord)?.cities ?? ''

/** Used if the user can't select a city. */
const allCities = () => ({
  key: 'TousVilles',
  label: localized({ fr: 'Toutes les villes', ar: 'كل المدن', en: 'All cities' }),
})

export const storePlace = ({ countryRecord, city, district }: Place, { countries }: InstallChoices): void => {
  persistent.country = countryRecord
  persistent.cities = citiesOf(countryRecord, countries)
  // Used to check later whether the stored cities belong to the user's country.
  persistent.citiesCountry = countryName(countryRecord)
  persistent.city = city
  const cities = [...cityListCodec.read(persistent.cities), allCities()]
  persistent.cityName = cities.find(({ key }) => key === city)?.label ?? city
  persistent.district = district
}

/** The fields change `place`. */
const placeFields = (place: Place, { countries, canSelectCity }: InstallChoices) => {
  const selectableCities = () => (canSelectCity ? cityListCodec.read(citiesOf(place.countryRecord, countries)) : [])
  const cities = selectableCities()
  // Without cities to select, the city and the district are hidden.
  const hidden = cities.length === 0
  return [
    select({
      id: 'idselectpays',
      label: Lang_txt_G[txtG.chooseCountry],
      icon: 'pin',
      placeholder: Lang_txt_G[txtG.select],
      options: countries.map(({ record }) => ({ value: record, label: capitalize(countryName(record)) })),
      value: place.countryRecord,
      onChange: selected => {
        place.countryRecord = selected
        place.city = (selectableCities()[0] ?? allCities()).key
        redrawScreen()
      },
    }),
    select({
      id: 'idselectville',
      label: Lang_txt_G[txtG.city],
      options: cities.map(({ key, label }) => ({ value: key, label })),
      value: place.city,
      hint: permanentChoiceHint(),
      onChange: selected => {
        place.city = selected
      },
      hidden,
    }),
    field({
      id: 'idselectregion',
      label: Lang_txt_G[txtG.district],
      value: place.district,
      onInput: typed => {
        place.district = typed
      },
      hidden,
    }),
  ]
}

const footer = (canContinue: boolean, onAccept: () => void, onCancel?: () => void) => {
  if (!canContinue && !onCancel) return nothing
  const label = Lang_txt_G[txtG.acceptAndContinue]
  return pageFooter(html`
    <div class="pair">
      ${onCancel && button(Lang_txt_G[txtG.cancel], onCancel, { kind: 'secondary' })}
      ${canContinue ? button(label, tapHandlerWithPressEffect(onAccept), { id: 'idNext' }) : nothing}
    </div>`)
}

export const installForm = (
  place: Place,
  choices: InstallChoices,
  onAccept: () => void,
  onCancel?: () => void,
): TemplateResult => html`
  ${choices.showsCountryList ? placeFields(place, choices) : nothing}
  ${consentCheckboxes(redrawScreen)}
  ${footer(place.countryRecord !== '' && hasAcceptedTerms(), onAccept, onCancel)}`
