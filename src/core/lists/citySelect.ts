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

export const cityName = (key: string): string => currentCountryCities().find(city => city.key === key)?.label ?? key

export const citySelect = (): TemplateResult =>
  select({
    id: 'idselectVille',
    label: Lang_txt_G[txtG.city],
    icon: 'pin',
    placeholder: Lang_txt_G[txtG.select],
    value: selectedCity(),
    options: currentCountryCities().map(({ key, label }) => ({ value: key, label })),
    onChange: key => {
      session.chosenCity = key
      // Before the screen reloads, the list shows the selected city for a moment.
      reloadScreen(400)
    },
  })
