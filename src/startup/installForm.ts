// The form in which the user selects a country, a city and a district, and accepts the terms.
import { html, nothing, type TemplateResult } from 'lit-html'
import { capitalize } from '../core/formats/strings'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { redrawScreen } from '../core/screen'
import { button, field, pageFooter, select, tapHandlerWithPressEffect } from '../core/ui'
import { consentCheckboxes, hasAcceptedTerms } from '../core/ui/legal'
import { permanentChoiceHint } from '../core/ui/texts/permanentChoiceHint'
import { cityListCodec } from '../core/wire/choices'
import type { InstallChoices } from './installChoices'
import { allCities, countryName, type Place } from './installPlace'

/** The fields change `place`. */
const placeFields = (place: Place, { countries, canSelectCity }: InstallChoices) => {
  const selectableCities = (countryRecord: string) => {
    const country = countries.find(({ record }) => record === countryRecord)
    return canSelectCity && country ? cityListCodec.read(country.cities) : []
  }
  const cities = selectableCities(place.countryRecord)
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
        place.city = (selectableCities(selected)[0] ?? allCities()).key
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
