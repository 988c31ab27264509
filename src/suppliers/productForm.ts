import { html, nothing } from 'lit-html'
import './suppliers.css'
import { currencySymbol } from '../core/account'
import { discountedPrice, formatPriceOrDash, isZeroOrMissing, serverAmountToNumberText } from '../core/formats/amounts'
import { createDiscountValidator } from '../core/formats/discount'
import { replaceQuotes } from '../core/formats/filters'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { sendRequest } from '../core/request/sendRequest'
import { mainWindow } from '../core/shell'
import { session } from '../core/storage/stores'
import { button, card, field, notice, select } from '../core/ui'
import { amountField } from '../core/ui/amountField'
import { type ShopSection, supplierProductRequests } from '../core/wire/suppliers'
import type { ItemForm } from '../items/publication'
import { titleField } from '../items/titleField'
import type { OwnProduct } from './products'
import { sectionOptions } from './shopSections'

const maxDescriptionLength = 600

const cannotAddProductsNotice = (customerServiceNumber: string) => {
  const possibleReasons = [
    Lang_txt[txt.accountDisabled],
    Lang_txt[txt.bandwidthExceeded],
    Lang_txt[txt.productLimitExceeded],
    Lang_txt[txt.paymentProblem],
    Lang_txt[txt.agreedPeriodExceeded],
  ]
  const openChat = () => mainWindow().whatsapp_globalfonction(customerServiceNumber, '')
  return [
    notice(
      possibleReasons.map(reason => html`${reason}<br>`),
      'orange',
      { title: Lang_txt[txt.cannotAddProducts] },
    ),
    html`<p class="shelf_title">${Lang_txt[txt.writeToCustomerService]}</p>`,
    customerServiceNumber ? button(Lang_txt[txt.customerService], openChat, { icon: 'whatsapp' }) : nothing,
  ]
}

const createPriceFields = () => {
  let price = ''
  let discount = ''
  /** True for an existing product until the user edits its price or its discount. */
  let hasStoredPrice = false

  const inputFields = () => html`
    <div class="pair">
      ${amountField({
        id: 'txt_i7',
        label: html`${Lang_txt[txt.price]} (${currencySymbol()})`,
        value: price,
        onInput: amount => {
          price = amount
          // The discount must be below the price.
          discount = ''
          hasStoredPrice = false
        },
      })}
      ${amountField({
        id: 'txt_i9',
        label: html`${Lang_txt[txt.reduction]} (${currencySymbol()})`,
        value: discount,
        disabled: isZeroOrMissing(price),
        validate: createDiscountValidator(price),
        onInput: amount => {
          discount = amount
          hasStoredPrice = false
        },
      })}
    </div>`

  const finalPrice = () => {
    // An existing product first shows its final price even without a discount.
    const isShown = !isZeroOrMissing(price) && (hasStoredPrice || !isZeroOrMissing(discount))
    if (!isShown) return nothing
    return html`
      <p id="aficheprixfin" class="final_price">
        ${Lang_txt[txt.finalPrice]} <strong id="txt_i10">${formatPriceOrDash(discountedPrice(price, discount))}</strong>
      </p>`
  }

  return {
    fill: (stored: OwnProduct) => {
      hasStoredPrice = true
      price = stored.price
      // Without a price, there is nothing to reduce.
      discount = isZeroOrMissing(price) ? '' : stored.discount
    },
    // For the servers, "0" stands for no price and no discount.
    values: () => ({
      price: serverAmountToNumberText(price) || '0',
      discount: serverAmountToNumberText(discount) || '0',
    }),
    view: () => [inputFields(), finalPrice()],
  }
}

export const supplierProductForm = (): ItemForm<OwnProduct> => {
  // The fields only change these variables, because the form's screen redraws itself after each change.
  let title = ''
  let description = ''
  let section = ''
  let sections: ShopSection[] = []
  let isExistingProduct = false
  /** The WhatsApp number of customer service. Only defined while the supplier can't add products. */
  let customerServiceNumber: string | undefined
  const priceFields = createPriceFields()

  return {
    prepareNewItem: async () => {
      const shop = await sendRequest(supplierProductRequests.fetchFormOptions, () => ({}))
      session.morePhotos = shop.morePhotos
      sections = shop.sections
      // Without a subscription, suppliers can't add products, but they can contact customer service.
      customerServiceNumber = shop.subscription ? undefined : shop.service
    },
    isClosed: () => customerServiceNumber !== undefined,
    fill: stored => {
      isExistingProduct = true
      title = stored.title
      description = stored.description
      priceFields.fill(stored)
      sections = stored.sections
      // If the section was deleted, select "General", whose value is ''.
      section = sections.some(({ id }) => id === stored.section) ? stored.section : ''
    },
    // Price and discount are one value, so that a colleague's price is never merged with this user's discount.
    values: () => ({ title, description, section, prices: priceFields.values() }),
    toRequestValues: ({ prices, ...otherValues }) => ({ product: { ...otherValues, ...prices } }),
    view: showsErrors => {
      if (customerServiceNumber !== undefined) return cannotAddProductsNotice(customerServiceNumber)
      return card([
        html`<h2>${Lang_txt[txt.basicInformation]}</h2>`,
        titleField({
          label: Lang_txt[isExistingProduct ? txt.title : txt.productName],
          value: title,
          showsError: showsErrors,
          onInput: typed => {
            title = typed
          },
        }),
        select({
          id: 'idselectClassPro',
          label: Lang_txt[txt.productSection],
          value: section,
          options: sectionOptions(sections, ''),
          onChange: id => {
            section = id
          },
        }),
        field({
          id: 'txt_i8',
          label: Lang_txt[isExistingProduct ? txt.description : txt.productDescription],
          value: description,
          multiline: true,
          maxlength: maxDescriptionLength,
          onInput: typed => {
            description = replaceQuotes(typed).slice(0, maxDescriptionLength)
          },
        }),
        ...priceFields.view(),
      ])
    },
  }
}
