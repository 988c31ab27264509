// A laboratory's catalogue, with the prices that the practice sees. Where it sees none, it may be able to ask for the price.
import { html } from 'lit-html'
import { isGuest } from '../core/account'
import { formatPrice, isZeroOrMissing } from '../core/formats/amounts'
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { catalogueList } from '../core/lists/catalogue'
import { currentUserRights, hasAnyRight } from '../core/rights'
import { mainWindow } from '../core/shell'
import { button, labelWithScreenReaderText, strikethroughPrice } from '../core/ui'
import { showMessage } from '../core/ui/popup'
import { hiddenPrice, hiddenValuePlaceholder } from '../core/ui/texts/hiddenValue'
import type { LaboratoriesResponse, Laboratory } from '../core/wire/laboratories'
import { laboratoryRights } from '../core/wire/rights'
import { displayedPrice, type VisiblePrice } from './displayedPrice'
import { canSeeLaboratoryDetails } from './viewedLaboratory'

type ContactDetails = Pick<Laboratory, 'phone' | 'whatsapp'>

const canSeePrices = hasAnyRight(currentUserRights(), laboratoryRights.seePrices)

const askForPrice = (productName: string, className: string, contactDetails?: ContactDetails) => {
  const { phone = '', whatsapp = '' } = contactDetails ?? {}
  const message = `${Lang_txt[txt.interestedInProduct]}\n${'*'.repeat(23)}\n${className}:${productName}`
  if (whatsapp) return mainWindow().whatsapp_globalfonction(whatsapp, encodeURIComponent(message))
  if (phone) return mainWindow().phonecall_globalfonction(phone)
  const reason = canSeeLaboratoryDetails() ? txt.noContactDetails : txt.missingRights
  showMessage('missingInformation', Lang_txt[reason], { closesOnTap: true })
}

const amountText = (amount: string) => (isGuest() ? hiddenPrice() : formatPrice(amount))

const currentAndOriginalPrice = ({ current, beforeProductDiscount }: VisiblePrice) => {
  const crossedOutPrice = beforeProductDiscount ? strikethroughPrice(amountText(beforeProductDiscount)) : ''
  // With a discount, 0 is a valid price. Otherwise, it means that the laboratory has set no price.
  const isPriceUnset = !beforeProductDiscount && isZeroOrMissing(current)
  const currentPrice = isPriceUnset ? '-' : amountText(current)
  return html`<span class="price">${crossedOutPrice}<strong>${currentPrice}</strong></span>`
}

/** `contactDetails` are undefined if they aren't known. */
export const catalogueWithPrices = (catalogue: LaboratoriesResponse, contactDetails?: ContactDetails) =>
  catalogueList(catalogue, (product, className) => {
    const price = displayedPrice(product, catalogue, { canSeePrices })
    if (price === 'notAllowed') return hiddenValuePlaceholder('****')
    if (price === 'none') return ''
    if (price !== 'onRequest') return currentAndOriginalPrice(price)
    return button(
      labelWithScreenReaderText(Lang_txt[txt.requestPrice], product.name),
      () => askForPrice(product.name, className, contactDetails),
      { kind: 'secondary', icon: 'message' },
    )
  })

// Exported under the name that the platform's documentation uses.
export { askForPrice as fonction_DemanderDevi }
