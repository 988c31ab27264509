// What a supplier writes about a product.
import { html, nothing } from 'lit-html'
import './suppliers.css'
import { currency } from '../core/account'
import { isZero, serverAmount } from '../core/formats/amounts'
import { discountError } from '../core/formats/discount'
import { filter_txt2 } from '../core/formats/filters'
import { Lang_txt } from '../core/langjs'
import { ask } from '../core/request/ask'
import { shell } from '../core/shell'
import { session } from '../core/storage/stores'
import { button, card, field, notice, select } from '../core/ui'
import { amountField } from '../core/ui/amountField'
import { productVerbs, type ShopSection } from '../core/wire/suppliers'
import type { ItemForm } from '../items/publication'
import { titleField } from '../items/titles'
import type { OwnProduct } from './products'
import { formatFinalPrice, sectionOptions } from './words'

const longestText = 600

export const createProductForm = (): ItemForm<OwnProduct> => {
  let title = ''
  let text = ''
  let price = ''
  let discount = ''
  let section = ''
  let sections: ShopSection[] = []
  /** Whom to write to when nothing can be added. */
  let service: string | undefined
  let editing = false
  /** The final price shows from the start, and then as long as something is off. */
  let opened = false

  const product = () => ({
    title,
    description: text,
    price: serverAmount(price) || '0',
    discount: serverAmount(discount) || '0',
    section,
  })

  const whyClosed = () => [
    notice(
      [Lang_txt[177], Lang_txt[178], Lang_txt[179], Lang_txt[180], Lang_txt[181]].map(reason => html`${reason}<br>`),
      'orange',
      { title: Lang_txt[176] },
    ),
    html`<p class="shelf_title">${Lang_txt[182]}</p>`,
    service
      ? button(Lang_txt[183], () => shell().whatsapp_globalfonction(service ?? '', ''), { icon: 'whatsapp' })
      : nothing,
  ]

  return {
    load: async () => {
      const shop = await ask(productVerbs.infoBoutiqueAdd, () => ({}))
      session.SS_AddNewPost_NbimgUp = shop.morePhotos
      sections = shop.sections
      service = shop.subscription ? undefined : shop.service
    },
    closed: () => service !== undefined,
    fill: saved => {
      editing = true
      title = saved.title
      text = saved.description
      price = saved.price
      discount = isZero(saved.price) ? '' : saved.discount
      opened = true
      sections = saved.sections
      section = sections.some(({ id }) => id === saved.section) ? saved.section : ''
    },
    add: options => ask(productVerbs.Article_add, () => ({ product: product() }), options),
    // A price and its discount are one thing.
    values: () => {
      const { price, discount, ...texts } = product()
      return { ...texts, worth: { price, discount } }
    },
    edit: (id, save) =>
      save(
        next => ({ id, product: { ...product(), ...next, ...next.worth } }),
        values => ask(productVerbs.myarticle_EditTxt, values),
      ),
    view: tried =>
      service === undefined
        ? card([
            html`<h2>${Lang_txt[81]}</h2>`,
            titleField(Lang_txt[editing ? 82 : 172], title, tried, typed => {
              title = typed
            }),
            select({
              id: 'idselectClassPro',
              label: Lang_txt[175],
              value: section,
              options: sectionOptions(sections, ''),
              onChange: chosen => {
                section = chosen
              },
            }),
            field({
              id: 'txt_i8',
              label: Lang_txt[editing ? 83 : 173],
              value: text,
              multiline: true,
              maxlength: longestText,
              onInput: value => {
                text = filter_txt2(value).slice(0, longestText)
              },
            }),
            html`
              <div class="pair">
                ${amountField({
                  id: 'txt_i7',
                  label: html`${Lang_txt[37]} (${currency()})`,
                  value: price,
                  onInput: amount => {
                    price = amount
                    discount = ''
                    opened = false
                  },
                })}
                ${amountField({
                  id: 'txt_i9',
                  label: html`${Lang_txt[170]} (${currency()})`,
                  value: discount,
                  disabled: isZero(price),
                  refuses: discountError(price),
                  onInput: amount => {
                    discount = amount
                    opened = false
                  },
                })}
              </div>`,
            !isZero(price) && (opened || !isZero(discount))
              ? html`
                <p id="aficheprixfin" class="final_price">
                  ${Lang_txt[171]} <strong id="txt_i10">${formatFinalPrice({ price, discount })}</strong>
                </p>`
              : nothing,
          ])
        : whyClosed(),
  }
}
