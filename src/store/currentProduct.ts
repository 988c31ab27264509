// The product whose page is open, and what the user is about to order of it. `loadProduct` replaces these variables, also for
// the files that import them.
import { discountedPrice, toNumber } from '../core/formats/amounts'
import { sendRequest } from '../core/request/sendRequest'
import { fetchStoreProductRequest, type ProductOption } from '../core/wire/store'
import { productFromScreenParams } from './screenParams'

/** Until the store responds, the product only has the values from the previous screen. */
export let product = { ...productFromScreenParams(), description: '', morePhotos: [] as string[], videoId: '' }
export let isLoaded = false

/** The selected option and quantity, with the values of the product that an order needs. */
export interface Purchase {
  id: string
  /** The price after the discount, without the option's surcharge. */
  net: string
  stock: number
  options: ProductOption[]
  /** Undefined if the product has no options, or if the option that the user selected is no longer available. */
  option: ProductOption | undefined
  quantity: number
}

const newPurchase = (options: ProductOption[]): Purchase => {
  const { quantity, option: selectedId } = productFromScreenParams()
  return {
    id: product.id,
    net: discountedPrice(product.price, product.discount),
    stock: toNumber(product.stock) || 0,
    options,
    option: selectedId ? options.find(({ id }) => id === selectedId) : options[0],
    quantity: Number(quantity) || 1,
  }
}

export let purchase = newPurchase([])

/** Whether the store no longer has the option that the user selected, such as a size. Its id is then still stored. */
export const isSelectedOptionGone = () => purchase.option === undefined && productFromScreenParams().option !== ''

export const loadProduct = async (): Promise<void> => {
  const { id } = product
  const { option } = productFromScreenParams()
  const response = await sendRequest(fetchStoreProductRequest, () => ({ id, option }))
  if (response.product) {
    // Some responses lack the seller's number.
    const whatsapp = response.product.whatsapp || product.whatsapp
    product = { ...product, ...response.product, id, whatsapp, morePhotos: response.photos, videoId: response.video }
    purchase = newPurchase(response.options)
  } else if (isLoaded || option !== '') {
    // The store had the product before, so it has probably stopped selling it. A reload resets `isLoaded`, but a
    // selected option also proves that the page was loaded, because options can only be selected here.
    product.stock = '0'
    purchase.stock = 0
  }
  isLoaded = true
}
