import { html } from 'lit-html'
import { currencySymbol } from '../core/account/currentAccount'
import { isZeroOrMissing } from '../core/formats/amounts'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { card } from '../core/ui'
import { amountField } from '../core/ui/amountField'
import type { AdInput, OwnAd } from '../core/wire/ads'
import type { ItemForm } from '../items/publication'
import { titleField, titleRule } from '../items/titleField'
import { adSettings } from './adPublication'
import { createCityField, createContactFields, descriptionField } from './formFields'

export const secondHandAdForm = (ad?: OwnAd): ItemForm<AdInput> => {
  // Changing these variables doesn't redraw the screen, because the form's screen does so after each change.
  let title = ad?.title ?? ''
  let description = ad?.description ?? ''
  let price = ad && !isZeroOrMissing(ad.figure) ? ad.figure : ''
  const contactFields = createContactFields(ad)
  const cityField = createCityField(ad)

  return {
    enablesSave: () => titleRule.enablesSave(title),
    canSave: () => titleRule.canSave(title),
    values: () => ({
      title,
      description,
      figure: price || '0',
      city: cityField.value(),
      ...contactFields.values(),
    }),
    toRequestValues: input => ({ ad: input, lifetime: adSettings('DERIRIRIVERIV').lifetime }),
    view: () => [
      card([
        html`<h2>${Lang_txt[txt.basicInformation]}</h2>`,
        titleField({
          label: Lang_txt[txt.title],
          value: title,
          onInput: typed => {
            title = typed
          },
        }),
        descriptionField(description, typed => {
          description = typed
        }),
        amountField({
          id: 'txt_i7',
          label: html`${Lang_txt[txt.price]} (${currencySymbol()})`,
          value: price,
          maxDigits: 6,
          onInput: amount => {
            price = amount
          },
        }),
      ]),
      contactFields.view(),
      card([html`<h2>${Lang_txt[txt.areaInformation]}</h2>`, cityField.view()]),
    ],
  }
}
