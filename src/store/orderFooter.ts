// What stands below a product: each state of an order has its own view, and shows alone.
import { html, nothing } from 'lit-html'
import { openFromHere } from '../core/back'
import { amountOrDash, inCurrency } from '../core/formats/amounts'
import { capitalised } from '../core/formats/capitalised'
import { Lang_txt, Lang_txt_G, localized } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import * as txtG from '../core/langjs/txtG'
import { reopen, untilNextScreen } from '../core/navigation'
import { draw } from '../core/screen'
import { shell } from '../core/shell'
import {
  badge,
  button,
  foot,
  type IconName,
  icon,
  iconButton,
  liveText,
  notice,
  outcomeButton,
  progress,
  select,
  word,
} from '../core/ui'
import type { PaymentMode } from '../core/wire/store'
import { addToCart } from './cart'
import { handedProduct, keepQuantityAndOption } from './handOver'
import {
  type CheckoutStep,
  checkoutStep,
  function_InfoListModPayementCompteGeneral,
  function_Selcle_ModPayment,
  function_STORSCommandProduits,
  type Purchase,
} from './ordering'
import { optionLabel, unitPrice } from './prices'

const words = {
  fr: {
    option: 'Option',
    less: 'Moins',
    more: 'Plus',
    refused: 'La commande n’a pas été acceptée.',
    price: 'Le prix a changé. Il est maintenant de',
    stock: 'Quantité encore disponible\u00a0:',
    check: 'Vérifiez la quantité et le mode de paiement.',
    gone: 'L’option choisie n’est plus disponible.',
  },
  ar: {
    option: 'الخيار',
    less: 'أقل',
    more: 'أكثر',
    refused: 'لم يتم قبول الطلب.',
    price: 'تغيّر السعر وأصبح',
    stock: 'الكمية المتبقية:',
    check: 'تحقق من الكمية وطريقة الدفع.',
    gone: 'الخيار الذي اخترته لم يعد متاحا.',
  },
  en: {
    option: 'Option',
    less: 'Less',
    more: 'More',
    refused: 'The order wasn’t accepted.',
    price: 'The price has changed. It is now',
    stock: 'Still available:',
    check: 'Check the quantity and the payment method.',
    gone: 'The option you chose is no longer available.',
  },
}

const modeWords = (): Record<PaymentMode, [name: string, icon: IconName]> => ({
  Especes: [Lang_txt[txt.cash], 'wallet'],
  Credit: [Lang_txt[txt.credit], 'percent'],
  Visa: [Lang_txt[txt.visaCard], 'card'],
  Paypal: [Lang_txt[txt.paypal], 'globe'],
})

const add = async ({ id, option, quantity }: Purchase) => {
  if (!addToCart({ product: id, quantity: String(quantity), option: option?.id ?? '' })) {
    openFromHere('HomeAplication_p2_Panier', { in: 'content', after: 400 })
    return untilNextScreen()
  }
  draw()
  return 'on' as const
}

const change = (purchase: Purchase, next: Partial<Purchase>) => {
  const { quantity, option } = Object.assign(purchase, next)
  keepQuantityAndOption(quantity, option?.id)
  draw()
}

const onePrice = ({ net, option }: Pick<Purchase, 'net' | 'option'>) => unitPrice(net, option)
const totalOf = (purchase: Purchase) => purchase.quantity * Number(onePrice(purchase))

/** The option that a person chose may be gone: they choose again, and nobody gets another in its place. */
const lacksOption = ({ option }: Purchase) => !option && handedProduct().option !== ''
const mustChoose = (purchase: Purchase) => lacksOption(purchase) && purchase.options.length > 0

const choice = (purchase: Purchase) => {
  const { stock, options, option, quantity } = purchase
  const texts = localized(words)
  return html`
    <div class="choice">
      ${
        options.length
          ? select({
              id: 'selectOptionProduit',
              label: html`<span class="unseen">${texts.option}</span>`,
              value: option?.id ?? '',
              placeholder: option ? undefined : Lang_txt_G[txtG.select],
              options: options.map(one => ({ value: one.id, label: optionLabel(one) })),
              // Whoever has to choose again still wants as many.
              onChange: id =>
                change(purchase, { option: options.find(one => one.id === id), quantity: option ? 1 : quantity }),
            })
          : nothing
      }
      <div class="quantity" role="group" ?hidden=${mustChoose(purchase)} aria-label=${Lang_txt[txt.quantity]}>
        ${iconButton('minus', texts.less, () => quantity > 1 && change(purchase, { quantity: quantity - 1 }))}
        <span><output>${quantity}</output> <strong class="sum">${amountOrDash(totalOf(purchase))}</strong></span>
        ${iconButton('plus', texts.more, () => quantity < stock && change(purchase, { quantity: quantity + 1 }))}
      </div>
    </div>`
}

/** What has changed since the person decided. */
const refusal = (decided: Purchase, purchase: Purchase) => {
  const texts = localized(words)
  const { net, options, stock } = purchase
  const option = options.find(({ id }) => id === decided.option?.id)
  const isGone = decided.option && !option
  const price = onePrice({ net, option })
  const hasNewPrice = !isGone && price !== onePrice(decided)
  const hasFewer = stock < decided.quantity
  return notice(
    [
      texts.refused,
      lacksOption(purchase) ? ` ${texts.gone}` : nothing,
      hasNewPrice ? html` ${texts.price} <bdi>${inCurrency(price).replace(' ', '\u00a0')}</bdi>.` : nothing,
      hasFewer
        ? html` ${stock > 0 ? html`${texts.stock} <bdi>${stock}</bdi>` : capitalised(Lang_txt[txt.outOfStock])}.`
        : nothing,
      isGone || hasNewPrice || hasFewer ? nothing : ` ${texts.check}`,
    ],
    'red',
  )
}

const buttons = (purchase: Purchase) => html`
  ${choice(purchase)}
  <div class="pair" ?hidden=${mustChoose(purchase)}>
    ${outcomeButton(Lang_txt[txt.addToCart], () => add(purchase), { id: 'Btn_idSave2', kind: 'secondary' })}
    ${outcomeButton(
      Lang_txt[txt.sendOrder],
      async () => {
        await function_InfoListModPayementCompteGeneral()
        return undefined
      },
      { id: 'Btn_idSave' },
    )}
  </div>`

const stop = () => {
  // Whoever had changed the quantity goes on where they were, too.
  shell().isReturning = true
  reopen()
}

/** How an order closes that isn't confirmed yet. */
export const checkoutCanceller = () =>
  checkoutStep.is === 'choosing' || checkoutStep.is === 'confirming' ? stop : undefined

const cancel = (kind: 'secondary' | 'quiet') => button(Lang_txt_G[txtG.cancel], stop, { kind })

type LoadAgain = () => Promise<unknown>
type Views = {
  [Is in CheckoutStep['is']]: (
    state: Extract<CheckoutStep, { is: Is }>,
    purchase: Purchase,
    loadAgain: LoadAgain,
  ) => unknown
}

const waiting = () => html`<p class="sending"><span class="ring"></span> ${liveText(word('busy'))}</p>`

const views: Views = {
  ready: ({ refused }, purchase) => [
    refused ? refusal(refused, purchase) : lacksOption(purchase) ? notice(localized(words).gone, 'orange') : nothing,
    purchase.stock > 0 ? buttons(purchase) : nothing,
  ],

  // In the place that they have when all is ready: drawn anew, they would take a second tap for another question.
  lookingUp: (_, purchase) => [nothing, buttons(purchase)],

  lookupRefused: ({ why }) => notice(why, 'red'),

  choosing: of => html`
    <p class="asked" data-first>${Lang_txt[of.modes.length ? txt.choosePaymentMethod : txt.noPaymentMethods]}</p>
    ${of.unavailable ? notice(`${modeWords()[of.unavailable][0]} : ${word('unavailable')}`, 'orange') : nothing}
    <div class="pair">
      ${of.modes.map(mode => {
        const [name, mark] = modeWords()[mode]
        return button(name, () => function_Selcle_ModPayment(of, mode), {
          id: `option${mode}`,
          kind: 'secondary',
          icon: mark,
        })
      })}
    </div>
    ${cancel('quiet')}`,

  confirming: ({ mode, credit }, purchase, loadAgain) => html`
    <p class="asked" data-first>
      ${purchase.option ? badge(purchase.option.label) : nothing}
      ${purchase.quantity} × ${amountOrDash(onePrice(purchase))}
      ${totalOf(purchase) ? html`= <strong>${inCurrency(totalOf(purchase))}</strong>` : nothing}
      <span class="mode">${modeWords()[mode][0]}</span>
    </p>
    ${
      credit
        ? html`<p class="credit">${Lang_txt[txt.usedCredit]} <strong>${credit}%</strong></p> ${progress(Number(credit), 100, Lang_txt[txt.usedCredit])}`
        : nothing
    }
    <div class="pair">
      ${cancel('secondary')}
      ${button(Lang_txt[txt.confirmOrder], () => function_STORSCommandProduits(purchase, mode, loadAgain), { icon: 'check' })}
    </div>`,

  sending: waiting,

  placed: () => html`<p class="sending">${icon('check-circle')} ${liveText(word('done'))}</p>`,
}

/** Until the product is loaded, nobody knows how it can be ordered. */
export const orderFooter = (purchase: Purchase, loaded: boolean, loadAgain: LoadAgain) => {
  if (loaded && checkoutStep.is === 'ready' && !checkoutStep.refused && purchase.stock <= 0) return nothing
  const view = views[checkoutStep.is] as (state: CheckoutStep, purchase: Purchase, loadAgain: LoadAgain) => unknown
  const shown = loaded ? view(checkoutStep, purchase, loadAgain) : waiting()
  return foot(html`<div class="order_footer">${shown}</div>`, { id: 'footer_comande' })
}
