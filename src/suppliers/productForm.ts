// The form for a supplier's product. Suppliers who can't add products see the possible reasons instead.
import { html, nothing } from 'lit-html'
import './suppliers.css'
import { currencySymbol } from '../core/account/currentAccount'
import { discountedPrice, formatPrice, isZeroOrMissing } from '../core/formats/amounts'
import { replaceQuotes } from '../core/formats/filters'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { sendRequest } from '../core/request/sendRequest'
import { mainWindow } from '../core/shell'
import { session } from '../core/storage/stores'
import { button, card, field, notice, select } from '../core/ui'
import { amountField, announceAmount } from '../core/ui/amountField'
import { type ProductInput, supplierProductRequests } from '../core/wire/suppliers'
import type { ItemForm } from '../items/publication'
import { titleField, titleRule } from '../items/titleField'
import type { OwnProduct } from './productPublication'
import { sectionOptions } from './shopSections'

const maxDescriptionLength = 600

type FormValues = Pick<ProductInput, 'title' | 'description' | 'section'> & {
  /** These are one value, so that a colleague's price is never merged with this user's discount. */
  prices: Pick<ProductInput, 'price' | 'discount'>
}

const cannotAddProductsNotice = (customerServiceNumber: string) => {
  const possibleReasons = [
    Lang_txt[txt.accountDisabled],
    Lang_txt[txt.bandwidthExceeded],
    Lang_txt[txt.productLimitExceeded],
    Lang_txt[txt.paymentProblem],
    Lang_txt[txt.agreedPeriodExceeded],
  ]
  const openChat = () => mainWindow().openWhatsApp(customerServiceNumber, '')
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

/** The fields for the price and the discount, with the final price below them. */
const createPriceFields = (product?: OwnProduct) => {
  let price = product?.price ?? ''
  // Without a price, there is nothing to reduce.
  let discount = isZeroOrMissing(price) ? '' : (product?.discount ?? '')
  let showsFinalPrice = !isZeroOrMissing(price)
  const maxDigits = 6

  const finalPrice = () => html`
    <p id="aficheprixfin" class="final_price">
      ${Lang_txt[txt.finalPrice]} <strong id="txt_i10">${formatPrice(discountedPrice(price, discount))}</strong>
    </p>`

  return {
    values: () => ({ price: price || '0', discount: discount || '0' }),
    view: () => html`
      <div class="pair">
        ${amountField({
          id: 'txt_i7',
          label: `${Lang_txt[txt.price]} (${currencySymbol()})`,
          value: price,
          maxDigits,
          onInput: amount => {
            price = amount
            if (!isZeroOrMissing(discount)) announceAmount(Lang_txt[txt.reduction], '0')
            discount = '0'
            showsFinalPrice = false
          },
        })}
        ${amountField({
          id: 'txt_i9',
          label: `${Lang_txt[txt.reduction]} (${currencySymbol()})`,
          value: discount,
          maxDigits,
          onInput: amount => {
            discount = Number(amount) < Number(price) ? amount : '0'
            if (Number(discount) !== Number(amount)) announceAmount(Lang_txt[txt.reduction], '0')
            showsFinalPrice = !isZeroOrMissing(discount)
          },
        })}
      </div>
      ${showsFinalPrice ? finalPrice() : nothing}`,
  }
}

const fetchNewProductOptions = async () => {
  const shop = await sendRequest(supplierProductRequests.fetchFormOptions, () => ({}))
  // The screen for the product's photos needs this number.
  session.morePhotos = shop.morePhotos
  return { sections: shop.sections, canAddProducts: shop.subscription, customerServiceNumber: shop.service }
}

export const supplierProductForm = async (product?: OwnProduct): Promise<ItemForm<FormValues>> => {
  const { sections, canAddProducts, customerServiceNumber } = product
    ? { sections: product.sections, canAddProducts: true, customerServiceNumber: '' }
    : await fetchNewProductOptions()
  // The fields only change these variables, because the form's screen redraws itself after each change.
  let title = product?.title ?? ''
  let description = product?.description ?? ''
  // If the section was deleted, select "General", whose value is ''.
  let section = sections.find(({ id }) => id === product?.section)?.id ?? ''
  const priceFields = createPriceFields(product)

  return {
    isClosed: () => !canAddProducts,
    values: () => ({ title, description, section, prices: priceFields.values() }),
    toRequestValues: ({ prices, ...otherValues }) => ({ product: { ...otherValues, ...prices } }),
    enablesSave: () => titleRule.enablesSave(title),
    canSave: () => titleRule.canSave(title),
    view: () => {
      if (!canAddProducts) return cannotAddProductsNotice(customerServiceNumber)
      return card([
        html`<h2>${Lang_txt[txt.basicInformation]}</h2>`,
        titleField({
          label: Lang_txt[product ? txt.title : txt.productName],
          value: title,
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
          label: Lang_txt[product ? txt.description : txt.productDescription],
          value: description,
          multiline: true,
          maxlength: maxDescriptionLength,
          onInput: typed => {
            description = replaceQuotes(typed).slice(0, maxDescriptionLength)
          },
        }),
        priceFields.view(),
      ])
    },
  }
}
