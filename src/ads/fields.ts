// The form fields for an ad's description and city.
import type { TemplateResult } from 'lit-html'
import { cleanText } from '../core/formats/filters'
import { capitalize } from '../core/formats/strings'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { currentCountryCities } from '../core/lists/citySelect'
import { persistent } from '../core/storage/stores'
import { type FieldOptions, field, select } from '../core/ui'
import { everywhere, type OwnAd } from '../core/wire/ads'

const maxDescriptionLength = 600

/** `onInput` gets the typed text without characters that the servers don't accept. */
export const descriptionField = (
  value: string,
  onInput: (text: string) => void,
  options: Pick<FieldOptions, 'placeholder' | 'error'> = {},
): TemplateResult =>
  field({
    id: 'txt_i8',
    label: Lang_txt[txt.description],
    value,
    multiline: true,
    maxlength: maxDescriptionLength,
    ...options,
    // The field's `maxlength` doesn't shorten a saved description that is too long.
    onInput: typed => onInput(cleanText(typed).slice(0, maxDescriptionLength)),
  })

/** `firstCity` may itself be "all cities". */
const selectableCities = (firstCity: OwnAd['city']) => {
  const allCities = { key: everywhere, label: capitalize(Lang_txt[txt.allCities]) }
  const otherCities = currentCountryCities().filter(({ key }) => key !== firstCity.key)
  return firstCity.key === everywhere ? [allCities, ...otherCities] : [firstCity, allCities, ...otherCities]
}

export const createCityField = () => {
  // The ad's city or, for a new ad, the user's city. It stays at the top of the list.
  let initialCity = { key: persistent.city, label: persistent.cityName }
  let selectedKey = initialCity.key

  return {
    fill: (ad: Pick<OwnAd, 'city'>) => {
      initialCity = ad.city
      selectedKey = initialCity.key
    },
    view: () =>
      select({
        id: 'idselectVille',
        label: Lang_txt[txt.adCity],
        icon: 'pin',
        value: selectedKey,
        options: selectableCities(initialCity).map(({ key, label }) => ({ value: key, label })),
        onChange: key => {
          selectedKey = key
        },
      }),
    value: () => selectedKey,
  }
}
