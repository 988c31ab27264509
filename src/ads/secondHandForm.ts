// What a person writes about something for sale.
import { html } from 'lit-html'
import { currency } from '../core/account'
import { Lang_txt } from '../core/langjs'
import { ask } from '../core/request/ask'
import { draw } from '../core/screen'
import { card, field } from '../core/ui'
import { amountField } from '../core/ui/amountField'
import { type OwnAd, secondHandVerbs } from '../core/wire/ads'
import type { ItemForm } from '../items/publication'
import { isBegun, titleError } from '../items/titles'
import { autoTimeDell, changeAd } from './ad'
import { cityField, contactFields, descriptionField, typed } from './fields'

export const secondHandForm = (): ItemForm<OwnAd> => {
  let title = ''
  let text = ''
  let figure = ''
  /** The title looked long enough, and wasn't. */
  let refused = ''
  const contact = contactFields()
  const city = cityField()

  const ad = () => ({
    title,
    description: text,
    figure: Number(figure) ? figure : '0',
    city: city.value(),
    ...contact.values(),
  })
  const accepted = () => {
    refused = titleError(title)
    if (refused) draw()
    return !refused
  }

  return {
    fill: own => {
      title = own.title
      text = own.description
      figure = own.figure
      contact.fill(own)
      city.fill(own)
    },
    ready: () => isBegun(title) && !refused,
    missing: contact.missing,
    add: async options =>
      accepted()
        ? ask(secondHandVerbs.Article_add, () => ({ ad: ad(), autoTimeDell: autoTimeDell('DERIRIRIVERIV') }), options)
        : undefined,
    values: ad,
    edit: async (id, save) => (accepted() ? changeAd(secondHandVerbs, id, save, contact.values) : undefined),
    view: () => [
      card([
        html`<h2>${Lang_txt[81]}</h2>`,
        field({
          id: 'txt_i3',
          label: Lang_txt[82],
          value: title,
          maxlength: 65,
          error: refused,
          onInput: () => {
            title = typed('txt_i3', 65)
            refused = ''
          },
        }),
        descriptionField(text, typed => {
          text = typed
        }),
        amountField({
          id: 'txt_i7',
          label: html`${Lang_txt[37]} (${currency()})`,
          value: figure,
          onInput: amount => {
            figure = amount
          },
        }),
      ]),
      contact.view(),
      card([html`<h2>${Lang_txt[136]}</h2>`, city.view()]),
    ],
  }
}
