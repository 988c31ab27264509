// What a practice sees as the price of a laboratory's product: the price, a button that asks for it, or nothing.
import { html } from 'lit-html'
import { isGuest } from '../core/account/currentAccount'
import { hasAnyRight } from '../core/account/rights'
import { discountedPrice, formatAmount, formatPrice, isZeroOrMissing } from '../core/formats/amounts'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { mainWindow } from '../core/shell'
import { button, labelWithScreenReaderText, strikethroughPrice } from '../core/ui'
import { showMessage } from '../core/ui/popup'
import { hiddenPrice, hiddenValuePlaceholder } from '../core/ui/texts/hiddenValue'
import type { CatalogueProduct, LaboratoriesResponse, Laboratory } from '../core/wire/laboratories'
import { priceVisibility } from '../core/wire/laboratoryMenus'
import { laboratoryRights } from '../core/wire/rights'

type Product = Pick<CatalogueProduct, 'name' | 'price' | 'discount'>
type PriceSettings = Pick<LaboratoriesResponse, 'priceVisibility' | 'privilege' | 'offer'>

const canSeePrices = () => hasAnyRight(laboratoryRights.seePrices)

/** The laboratory's setting for this practice overrides its setting for all practices. */
const visibilityForPractice = (settings: PriceSettings) => settings.privilege || settings.priceVisibility

export const showsPrices = (settings: PriceSettings): boolean =>
  canSeePrices() && visibilityForPractice(settings) === priceVisibility.shown

/** `laboratory` is undefined if its contact details are unknown. */
export const productPrice = (
  product: Product,
  className: string,
  settings: PriceSettings,
  laboratory?: Laboratory,
): unknown => {
  if (!canSeePrices()) return hiddenValuePlaceholder('****')
  const visibility = visibilityForPractice(settings)
  if (visibility === priceVisibility.hidden) return ''
  if (visibility === priceVisibility.shown)
    return html`<span class="price">${discountedAmount(product, settings.offer)}</span>`
  return button(
    labelWithScreenReaderText(Lang_txt[txt.requestPrice], product.name),
    () => askForPrice(product.name, className, laboratory),
    { kind: 'secondary', icon: 'message' },
  )
}

const discountedAmount = ({ price, discount }: Product, offerPercentage: string) => {
  const amountText = (amount: string) => (isGuest() ? hiddenPrice() : formatPrice(amount))
  // A special offer replaces the product's own discount, even if the offer is 0 %.
  if (offerPercentage) {
    const amount = formatAmount((Number(price) * (100 - Number(offerPercentage))) / 100)
    return html`<strong>${amountText(amount)}</strong>`
  }
  if (isZeroOrMissing(discount)) return html`<strong>${amountText(price)}</strong>`
  return html`${strikethroughPrice(amountText(price))} <strong>${amountText(discountedPrice(price, discount))}</strong>`
}

const askForPrice = (productName: string, className: string, laboratory?: Laboratory) => {
  const message = `${Lang_txt[txt.interestedInProduct]}\n${'*'.repeat(23)}\n${className}:${productName}`
  if (laboratory?.whatsapp) return mainWindow().openWhatsApp(laboratory.whatsapp, encodeURIComponent(message))
  if (laboratory?.phone) return mainWindow().dialNumber(laboratory.phone)
  showMessage('missingInformation', Lang_txt[txt.noContactDetails])
}

// Exported under the name that the platform's documentation uses.
export { askForPrice as fonction_DemanderDevi }
