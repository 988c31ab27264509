// The form for a second-hand ad.
import { html } from 'lit-html'
import { currencySymbol } from '../core/account'
import { isZeroOrMissing, normalizeAmount } from '../core/formats/amounts'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { ask } from '../core/request/ask'
import { card } from '../core/ui'
import { amountField } from '../core/ui/amountField'
import { type OwnAd, secondHandVerbs } from '../core/wire/ads'
import type { ItemForm } from '../items/publication'
import { titleField } from '../items/titles'
import { adLifetimeOf, updateAd } from './ad'
import { createCityField, createContactFields, descriptionField } from './fields'

export const createSecondHandForm = (): ItemForm<OwnAd> => {
  let title = ''
  let text = ''
  let figure = ''
  const contact = createContactFields()
  const city = createCityField()

  const ad = () => ({
    title,
    description: text,
    figure: isZeroOrMissing(figure) ? '0' : normalizeAmount(figure),
    city: city.value(),
    ...contact.values(),
  })

  return {
    fill: saved => {
      title = saved.title
      text = saved.description
      figure = saved.figure
      contact.fill(saved)
      city.fill(saved)
    },
    add: options =>
      ask(secondHandVerbs.Article_add, () => ({ ad: ad(), autoTimeDell: adLifetimeOf('DERIRIRIVERIV') }), options),
    values: ad,
    edit: (id, save) => updateAd(secondHandVerbs, id, save, contact.values),
    view: tried => [
      card([
        html`<h2>${Lang_txt[txt.basicInformation]}</h2>`,
        titleField({
          label: Lang_txt[txt.title],
          value: title,
          showsError: tried,
          onInput: typed => {
            title = typed
          },
        }),
        descriptionField(text, typed => {
          text = typed
        }),
        amountField({
          id: 'txt_i7',
          label: html`${Lang_txt[txt.price]} (${currencySymbol()})`,
          value: figure,
          onInput: amount => {
            figure = amount
          },
        }),
      ]),
      contact.view(tried),
      card([html`<h2>${Lang_txt[txt.areaInformation]}</h2>`, city.view()]),
    ],
  }
}
