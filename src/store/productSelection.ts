// The product whose page is open, with the option and the quantity that the user has selected.
import { html, nothing } from 'lit-html'
import { formatAmount, formatPriceOrDash } from '../core/formats/amounts'
import { Lang_txt, Lang_txt_G, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import * as txtG from '../core/langjs/txtG'
import { sendRequest } from '../core/request/sendRequest'
import { redrawScreen } from '../core/screen'
import { iconButton, select } from '../core/ui'
import { fetchStoreProductRequest, type ProductOption } from '../core/wire/store'
import { productFromScreenParams } from './navigation'
import { optionLabel, unitPriceWithOption } from './prices'

const params = productFromScreenParams()

/** Has the values from the previous screen until the store responds. `loadProduct` also replaces it for the files that import it. */
export let product = {
  ...params,
  description: '',
  morePhotos: [] as string[],
  videoId: '',
  options: [] as ProductOption[],
}

/** `option` is undefined if the product has none, or if the selected one is no longer sold. */
export const selection = { option: undefined as ProductOption | undefined, quantity: Number(params.quantity) || 1 }

export const loadProduct = async (): Promise<void> => {
  const { id, option } = params
  const response = await sendRequest(fetchStoreProductRequest, () => ({ id, option }))
  // If the store no longer has the product, the page keeps the values from the previous screen.
  if (!response.product) return
  const { photos: morePhotos, video: videoId, options } = response
  const whatsapp = response.product.whatsapp || params.whatsapp
  product = { ...product, ...response.product, id, whatsapp, morePhotos, videoId, options }
  selection.option = option ? options.find(({ id }) => id === option) : options[0]
}

/** Whether the user has to replace an option that is no longer sold. */
export const mustSelectOption = () => product.options.length > 0 && !selection.option

export const selectedUnitPrice = () => unitPriceWithOption(product, selection.option)

// ---- The controls for the option and the quantity ----

const words = {
  fr: { option: 'Option', less: 'Moins', more: 'Plus' },
  ar: { option: 'الخيار', less: 'أقل', more: 'أكثر' },
  en: { option: 'Option', less: 'Less', more: 'More' },
}

const changeSelection = (changes: Partial<typeof selection>) => {
  Object.assign(selection, changes)
  redrawScreen()
}

export const optionAndQuantity = () => {
  const { quantity } = selection
  const texts = localized(words)
  const decrease = () => changeSelection({ quantity: Math.max(1, quantity - 1) })
  const increase = () => {
    if (quantity < Number(product.stock)) changeSelection({ quantity: quantity + 1 })
  }
  return html`
    <div class="choice">
      ${product.options.length ? optionSelect() : nothing}
      <div class="quantity" role="group" aria-label=${Lang_txt[txt.quantity]}>
        ${iconButton('minus', texts.less, decrease)}
        <span>
          <output>${quantity}</output>
          <strong class="sum">${formatPriceOrDash(formatAmount(quantity * Number(selectedUnitPrice())))}</strong>
        </span>
        ${iconButton('plus', texts.more, increase)}
      </div>
    </div>`
}

const optionSelect = () =>
  select({
    id: 'selectOptionProduit',
    label: html`<span class="unseen">${localized(words).option}</span>`,
    value: selection.option?.id ?? '',
    placeholder: mustSelectOption() ? Lang_txt_G[txtG.select] : undefined,
    options: product.options.map(option => ({ value: option.id, label: optionLabel(option) })),
    onChange: selectedId =>
      changeSelection({ option: product.options.find(({ id }) => id === selectedId), quantity: 1 }),
  })
