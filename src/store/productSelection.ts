// The product whose page is open, with the option and the quantity that the user has selected.
import { html, nothing } from 'lit-html'
import { discountedPrice, formatPriceOrDash, toNumber } from '../core/formats/amounts'
import { Lang_txt, Lang_txt_G, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import * as txtG from '../core/langjs/txtG'
import { sendRequest } from '../core/request/sendRequest'
import { redrawScreen } from '../core/screen'
import { iconButton, select } from '../core/ui'
import { fetchStoreProductRequest, type ProductOption } from '../core/wire/store'
import { productFromScreenParams, saveQuantityAndOption } from './navigation'
import { optionLabel, unitPriceWithOption } from './prices'

// `loadProduct` replaces these variables, also for the files that import them.

/** Until the store responds, the product only has the values from the previous screen. */
export let product = { ...productFromScreenParams(), description: '', morePhotos: [] as string[], videoId: '' }
/** Undefined until the store responds. */
export let currentPurchase: Purchase | undefined

/** The selected option and quantity, with the values of the product that an order needs. */
export interface Purchase {
  id: string
  /** The price after the discount, without the option's surcharge. */
  net: string
  stock: number
  options: ProductOption[]
  /** Undefined if the product has no options, or if `isOptionGone`. */
  option: ProductOption | undefined
  /** Whether the store no longer has the option that the user selected, such as a size. */
  isOptionGone: boolean
  quantity: number
}

const newPurchase = (options: ProductOption[]): Purchase => {
  const { quantity, option: selectedId } = productFromScreenParams()
  const option = selectedId ? options.find(({ id }) => id === selectedId) : options[0]
  return {
    id: product.id,
    net: discountedPrice(product.price, product.discount),
    stock: toNumber(product.stock) || 0,
    options,
    option,
    isOptionGone: selectedId !== '' && !option,
    quantity: Number(quantity) || 1,
  }
}

export const loadProduct = async (): Promise<void> => {
  const { id } = product
  const { option } = productFromScreenParams()
  const response = await sendRequest(fetchStoreProductRequest, () => ({ id, option }))
  if (response.product) {
    // Some responses lack the seller's number.
    const whatsapp = response.product.whatsapp || product.whatsapp
    product = { ...product, ...response.product, id, whatsapp, morePhotos: response.photos, videoId: response.video }
    currentPurchase = newPurchase(response.options)
    return
  }
  // If the store had the product before, it has probably stopped selling it. A reload resets `currentPurchase`, but a
  // selected option also proves that the page was loaded, because options can only be selected here.
  const isSoldOut = currentPurchase !== undefined || option !== ''
  currentPurchase ??= newPurchase([])
  if (isSoldOut) {
    product.stock = '0'
    currentPurchase.stock = 0
  }
}

// ---- The controls for the option and the quantity ----

/** The quantity and the buttons are hidden until the user has replaced an option that is no longer available. */
export const mustSelectOption = ({ isOptionGone, options }: Purchase) => isOptionGone && options.length > 0

const words = {
  fr: { option: 'Option', less: 'Moins', more: 'Plus' },
  ar: { option: 'الخيار', less: 'أقل', more: 'أكثر' },
  en: { option: 'Option', less: 'Less', more: 'More' },
}

export const optionAndQuantity = (purchase: Purchase) => {
  const { stock, quantity } = purchase
  const texts = localized(words)
  const decrease = () => {
    if (quantity > 1) changePurchase(purchase, { quantity: quantity - 1 })
  }
  const increase = () => {
    if (quantity < stock) changePurchase(purchase, { quantity: quantity + 1 })
  }
  return html`
    <div class="choice">
      ${optionSelect(purchase)}
      <div class="quantity" role="group" ?hidden=${mustSelectOption(purchase)} aria-label=${Lang_txt[txt.quantity]}>
        ${iconButton('minus', texts.less, decrease)}
        <span><output>${quantity}</output> <strong class="sum">${formatPriceOrDash(totalPrice(purchase))}</strong></span>
        ${iconButton('plus', texts.more, increase)}
      </div>
    </div>`
}

const optionSelect = (purchase: Purchase) => {
  const { options, option, quantity } = purchase
  if (!options.length) return nothing
  return select({
    id: 'selectOptionProduit',
    label: html`<span class="unseen">${localized(words).option}</span>`,
    value: option?.id ?? '',
    placeholder: option ? undefined : Lang_txt_G[txtG.select],
    options: options.map(item => ({ value: item.id, label: optionLabel(item) })),
    onChange: id =>
      changePurchase(purchase, {
        option: options.find(item => item.id === id),
        isOptionGone: false,
        // Keep the quantity if the previous option is no longer available.
        quantity: option ? 1 : quantity,
      }),
  })
}

const changePurchase = (purchase: Purchase, changes: Partial<Purchase>) => {
  Object.assign(purchase, changes)
  saveQuantityAndOption(purchase)
  redrawScreen()
}

export const totalPrice = (purchase: Purchase) => purchase.quantity * Number(unitPriceWithOption(purchase))
