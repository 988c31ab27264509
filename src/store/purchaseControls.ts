// The controls with which the user selects the option and the quantity to order, with the total price.
import { html, nothing } from 'lit-html'
import { formatPriceOrDash } from '../core/formats/amounts'
import { Lang_txt, Lang_txt_G, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import * as txtG from '../core/langjs/txtG'
import { redrawScreen } from '../core/screen'
import { iconButton, select } from '../core/ui'
import { isSelectedOptionGone, type Purchase, purchase } from './currentProduct'
import { optionLabel, unitPriceWithOption } from './prices'
import { saveQuantityAndOption } from './screenParams'

const words = {
  fr: { option: 'Option', less: 'Moins', more: 'Plus' },
  ar: { option: 'الخيار', less: 'أقل', more: 'أكثر' },
  en: { option: 'Option', less: 'Less', more: 'More' },
}

export const totalPrice = () => purchase.quantity * Number(unitPriceWithOption(purchase))

/** The quantity and the order buttons are hidden until the user has replaced an option that is no longer available. */
export const mustSelectOption = () => isSelectedOptionGone() && purchase.options.length > 0

const changePurchase = (changes: Partial<Purchase>) => {
  Object.assign(purchase, changes)
  saveQuantityAndOption(purchase)
  redrawScreen()
}

const optionSelect = () => {
  const { options, option, quantity } = purchase
  if (!options.length) return nothing
  return select({
    id: 'selectOptionProduit',
    label: html`<span class="unseen">${localized(words).option}</span>`,
    value: option?.id ?? '',
    placeholder: option ? undefined : Lang_txt_G[txtG.select],
    options: options.map(item => ({ value: item.id, label: optionLabel(item) })),
    onChange: id =>
      changePurchase({
        option: options.find(item => item.id === id),
        // Keep the quantity if the previous option is no longer available.
        quantity: option ? 1 : quantity,
      }),
  })
}

export const optionAndQuantity = () => {
  const { stock, quantity } = purchase
  const texts = localized(words)
  const decrease = () => {
    if (quantity > 1) changePurchase({ quantity: quantity - 1 })
  }
  const increase = () => {
    if (quantity < stock) changePurchase({ quantity: quantity + 1 })
  }
  return html`
    <div class="choice">
      ${optionSelect()}
      <div class="quantity" role="group" ?hidden=${mustSelectOption()} aria-label=${Lang_txt[txt.quantity]}>
        ${iconButton('minus', texts.less, decrease)}
        <span><output>${quantity}</output> <strong class="sum">${formatPriceOrDash(totalPrice())}</strong></span>
        ${iconButton('plus', texts.more, increase)}
      </div>
    </div>`
}
