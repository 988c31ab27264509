// The notice above the order buttons, if the store has refused the order or no longer has the selected option.
import { html, nothing } from 'lit-html'
import { formatPrice } from '../core/formats/amounts'
import { capitalize } from '../core/formats/strings'
import { Lang_txt, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { notice } from '../core/ui'
import { isSelectedOptionGone, type Purchase } from './currentProduct'
import { unitPriceWithOption } from './prices'

const words = {
  fr: {
    refused: 'La commande n’a pas été acceptée.',
    newPrice: 'Le prix a changé. Il est maintenant de',
    remaining: 'Quantité encore disponible\u00a0:',
    check: 'Vérifiez la quantité et le mode de paiement.',
    optionGone: 'L’option choisie n’est plus disponible.',
  },
  ar: {
    refused: 'لم يتم قبول الطلب.',
    newPrice: 'تغيّر السعر وأصبح',
    remaining: 'الكمية المتبقية:',
    check: 'تحقق من الكمية وطريقة الدفع.',
    optionGone: 'الخيار الذي اخترته لم يعد متاحا.',
  },
  en: {
    refused: 'The order wasn’t accepted.',
    newPrice: 'The price has changed. It is now',
    remaining: 'Still available:',
    check: 'Check the quantity and the payment method.',
    optionGone: 'The option you chose is no longer available.',
  },
}

/** Compares a refused order with the product as it is now, to say why the store may have refused it. */
const refusalNotice = (purchase: Purchase, refusedOrder: Purchase) => {
  const texts = localized(words)
  const { net, options, stock } = purchase
  const currentOption = options.find(({ id }) => id === refusedOrder.option?.id)
  const wasOptionRemoved = refusedOrder.option !== undefined && currentOption === undefined
  const currentPrice = unitPriceWithOption({ net, option: currentOption })
  // If the ordered option was removed, the prices can't be compared.
  const hasNewPrice = !wasOptionRemoved && currentPrice !== unitPriceWithOption(refusedOrder)
  const isStockTooLow = stock < refusedOrder.quantity
  const isReasonKnown = wasOptionRemoved || hasNewPrice || isStockTooLow
  // The non-breaking space keeps the amount and the currency on one line.
  const priceText = formatPrice(currentPrice).replace(' ', '\u00a0')
  const stockText = stock > 0 ? html`${texts.remaining} <bdi>${stock}</bdi>` : capitalize(Lang_txt[txt.outOfStock])
  return notice(
    [
      texts.refused,
      // This sentence disappears when the user selects another option.
      isSelectedOptionGone(purchase) ? ` ${texts.optionGone}` : nothing,
      hasNewPrice ? html` ${texts.newPrice} <bdi>${priceText}</bdi>.` : nothing,
      isStockTooLow ? html` ${stockText}.` : nothing,
      isReasonKnown ? nothing : ` ${texts.check}`,
    ],
    'red',
  )
}

export const orderNotice = (purchase: Purchase, refusedOrder?: Purchase) => {
  if (refusedOrder) return refusalNotice(purchase, refusedOrder)
  return isSelectedOptionGone(purchase) ? notice(localized(words).optionGone, 'orange') : nothing
}
