// The form for a supplier's product.
import { html, nothing } from 'lit-html'
import './suppliers.css'
import { currencySymbol } from '../core/account'
import { isZeroOrMissing, normalizeAmount } from '../core/formats/amounts'
import { discountError } from '../core/formats/discount'
import { filter_txt2 } from '../core/formats/filters'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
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
  /** The WhatsApp number of customer service. Only defined while the supplier can't add products. */
  let service: string | undefined
  let editing = false
  /** Shows the final price of an existing product even without a discount, until price or discount is edited. */
  let opened = false

  const product = () => ({
    title,
    description: text,
    price: normalizeAmount(price) || '0',
    discount: normalizeAmount(discount) || '0',
    section,
  })

  const whyClosed = () => [
    notice(
      [
        Lang_txt[txt.accountDisabled],
        Lang_txt[txt.bandwidthExceeded],
        Lang_txt[txt.productLimitExceeded],
        Lang_txt[txt.paymentProblem],
        Lang_txt[txt.agreedPeriodExceeded],
      ].map(reason => html`${reason}<br>`),
      'orange',
      { title: Lang_txt[txt.cannotAddProducts] },
    ),
    html`<p class="shelf_title">${Lang_txt[txt.writeToCustomerService]}</p>`,
    service
      ? button(Lang_txt[txt.customerService], () => shell().whatsapp_globalfonction(service ?? '', ''), {
          icon: 'whatsapp',
        })
      : nothing,
  ]

  return {
    load: async () => {
      const shop = await ask(productVerbs.infoBoutiqueAdd, () => ({}))
      session.morePhotos = shop.morePhotos
      sections = shop.sections
      service = shop.subscription ? undefined : shop.service
    },
    closed: () => service !== undefined,
    fill: saved => {
      editing = true
      title = saved.title
      text = saved.description
      price = saved.price
      discount = isZeroOrMissing(saved.price) ? '' : saved.discount
      opened = true
      sections = saved.sections
      section = sections.some(({ id }) => id === saved.section) ? saved.section : ''
    },
    add: options => ask(productVerbs.Article_add, () => ({ product: product() }), options),
    // Price and discount are one value, so that a colleague's price is never merged with this user's discount.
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
            html`<h2>${Lang_txt[txt.basicInformation]}</h2>`,
            titleField({
              label: Lang_txt[editing ? txt.title : txt.productName],
              value: title,
              showsError: tried,
              onInput: typed => {
                title = typed
              },
            }),
            select({
              id: 'idselectClassPro',
              label: Lang_txt[txt.productSection],
              value: section,
              options: sectionOptions(sections, ''),
              onChange: chosen => {
                section = chosen
              },
            }),
            field({
              id: 'txt_i8',
              label: Lang_txt[editing ? txt.description : txt.productDescription],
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
                  label: html`${Lang_txt[txt.price]} (${currencySymbol()})`,
                  value: price,
                  onInput: amount => {
                    price = amount
                    discount = ''
                    opened = false
                  },
                })}
                ${amountField({
                  id: 'txt_i9',
                  label: html`${Lang_txt[txt.reduction]} (${currencySymbol()})`,
                  value: discount,
                  disabled: isZeroOrMissing(price),
                  validate: discountError(price),
                  onInput: amount => {
                    discount = amount
                    opened = false
                  },
                })}
              </div>`,
            !isZeroOrMissing(price) && (opened || !isZeroOrMissing(discount))
              ? html`
                <p id="aficheprixfin" class="final_price">
                  ${Lang_txt[txt.finalPrice]} <strong id="txt_i10">${formatFinalPrice({ price, discount })}</strong>
                </p>`
              : nothing,
          ])
        : whyClosed(),
  }
}
