// From "how many" to a placed order. The footer is always in one of the states below, and shows that state alone.
import { html, nothing } from 'lit-html'
import { inCurrency } from '../core/amounts'
import { ask } from '../core/ask'
import { Lang_txt, Lang_txt_G, ownWords } from '../core/langjs'
import { openScreen, reopen, untilNextScreen } from '../core/navigation'
import { draw } from '../core/screen'
import { session } from '../core/stores'
import {
  button,
  foot,
  type IconName,
  iconButton,
  notice,
  outcomeButton,
  progress,
  select,
  stateIcon,
  word,
} from '../core/ui'
import {
  Mirvale_list_Stors_InfoListModPayementCompteGeneral,
  Mirvale_list_Stors_Produit_commandProduit,
  type PaymentMode,
  type ProductOption,
  paymentModes,
} from '../core/wire/store'
import { addToCart, removeFromCart } from './cart'
import { optionLabel, unitPrice } from './prices'
import { storeRules } from './storeScreen'

/** What the person is about to buy. */
export interface Purchase {
  id: string
  /** What one costs without an option. */
  net: number
  stock: number
  options: ProductOption[]
  option: ProductOption | undefined
  quantity: number
}

type State =
  | { is: 'ready'; refused?: boolean }
  | { is: 'lookingUp' }
  | { is: 'lookupRefused'; why: string }
  /** `credit` tells how much of it is used, in percent. */
  | { is: 'choosing'; modes: PaymentMode[]; credit: string; unavailable?: PaymentMode }
  | { is: 'confirming'; mode: PaymentMode; credit: string }
  | { is: 'sending' }
  | { is: 'placed' }

let state: State = { is: 'ready' }

const become = (next: State) => {
  state = next
  draw()
}

const history = 'HomeAplication_p2_HistoryListCommand'

const words = {
  fr: {
    less: 'Moins',
    more: 'Plus',
    refused: 'La commande n’a pas été acceptée. Vérifiez la quantité et le mode de paiement.',
  },
  ar: { less: 'أقل', more: 'أكثر', refused: 'لم يتم قبول الطلب. تحقق من الكمية وطريقة الدفع.' },
  en: { less: 'Less', more: 'More', refused: 'The order wasn’t accepted. Check the quantity and the payment method.' },
}

const modeTexts: Record<PaymentMode, [text: number, icon: IconName]> = {
  Especes: [126, 'wallet'],
  Credit: [127, 'percent'],
  Visa: [128, 'card'],
  Paypal: [129, 'globe'],
}

// ---- From state to state ----

const function_InfoListModPayementCompteGeneral = async () => {
  become({ is: 'lookingUp' })
  const { code, cash, credit, paypal, visa } = await ask(
    Mirvale_list_Stors_InfoListModPayementCompteGeneral,
    () => ({}),
    { codes: ['1174', '2201', '2202'] },
  )
  if (code !== '1174') {
    become({ is: 'lookupRefused', why: Lang_txt[code === '2201' ? 124 : 123] })
    return reopen(2500)
  }
  // The store and the account must both allow a mode.
  const store = storeRules()
  const unlimited = credit?.limited === 'n'
  const offered: Record<PaymentMode, boolean> = {
    Especes: store.ModePaiement_livrasionCash === 'y' && cash,
    Credit: store.ModePaiement_Dette === 'y' && !!credit && (unlimited || Number(credit.used) <= 100),
    Visa: store.ModePaiement_Visa === 'y' && visa !== '',
    Paypal: store.ModePaiement_Paypal === 'y' && paypal !== '',
  }
  const modes = paymentModes.filter(mode => offered[mode])
  become({ is: 'choosing', modes, credit: unlimited ? '' : (credit?.used ?? '') })
}

/** Cards and PayPal are offered, but nothing takes them yet. */
const function_Selcle_ModPayment = (of: Extract<State, { is: 'choosing' }>, mode: PaymentMode) =>
  mode === 'Especes' || mode === 'Credit'
    ? become({ is: 'confirming', mode, credit: mode === 'Credit' ? of.credit : '' })
    : become({ ...of, unavailable: mode })

const function_STORSCommandProduits = async ({ id, net, option, quantity }: Purchase, mode: PaymentMode) => {
  become({ is: 'sending' })
  const order = {
    id,
    quantity: String(quantity),
    unitPrice: unitPrice(net, option),
    mode,
    option: { id: option?.id ?? '', label: option?.label ?? '' },
  }
  const { outcome } = await ask(Mirvale_list_Stors_Produit_commandProduit, () => order, {
    // It may have been placed. The person looks for it among the others, and the cart stays as it is.
    unsure: () => {
      session.STORS_unsure = 'y'
      openScreen(history)
    },
  })
  if (outcome !== 'on') return become({ is: 'ready', refused: true })
  removeFromCart({ product: id, option: order.option.id })
  become({ is: 'placed' })
  openScreen(history, { after: 1500 })
}

const add = async ({ id, option, quantity }: Purchase) => {
  if (!addToCart({ product: id, quantity: String(quantity), option: option?.id ?? '' })) {
    openScreen('HomeAplication_p2_Panier', { after: 400 })
    return untilNextScreen()
  }
  draw()
  return 'on' as const
}

// ---- What each state shows ----

const change = (purchase: Purchase, next: Partial<Purchase>) => {
  Object.assign(purchase, next)
  draw()
}

const choice = (purchase: Purchase) => {
  const { net, stock, options, option, quantity } = purchase
  const own = ownWords(words)
  return html`
    <div class="choice">
      ${
        options.length
          ? select({
              id: 'selectOptionProduit',
              label: html`<span class="unseen">${Lang_txt[108]}</span>`,
              value: option?.id ?? '',
              options: options.map(one => ({ value: one.id, label: optionLabel(one) })),
              onChange: id => change(purchase, { option: options.find(one => one.id === id), quantity: 1 }),
            })
          : nothing
      }
      <div class="quantity" role="group" aria-label=${Lang_txt[108]}>
        ${iconButton('minus', own.less, () => quantity > 1 && change(purchase, { quantity: quantity - 1 }))}
        <output>${quantity}</output>
        ${iconButton('plus', own.more, () => quantity < stock && change(purchase, { quantity: quantity + 1 }))}
      </div>
      <strong class="sum">${inCurrency(quantity * Number(unitPrice(net, option)))}</strong>
    </div>`
}

const buttons = (purchase: Purchase) => html`
  ${choice(purchase)}
  <div class="pair">
    ${outcomeButton(Lang_txt[145], () => add(purchase), { id: 'Btn_idSave2', kind: 'secondary', next: {} })}
    ${outcomeButton(
      Lang_txt[106],
      async () => {
        await function_InfoListModPayementCompteGeneral()
        return undefined
      },
      { id: 'Btn_idSave' },
    )}
  </div>`

const cancel = (kind: 'secondary' | 'quiet') => button(Lang_txt_G[187], () => reopen(), { kind })

type Views = { [Is in State['is']]: (state: Extract<State, { is: Is }>, purchase: Purchase) => unknown }

const views: Views = {
  ready: ({ refused }, purchase) => [refused ? notice(ownWords(words).refused, 'red') : nothing, buttons(purchase)],

  lookingUp: (_, purchase) => [nothing, buttons(purchase)],

  lookupRefused: ({ why }) => notice(why, 'red'),

  choosing: (of, _) => html`
    <p class="asked">${Lang_txt[of.modes.length ? 125 : 123]}</p>
    ${of.unavailable ? notice(`${Lang_txt[modeTexts[of.unavailable][0]]} : ${word('unavailable')}`, 'orange') : nothing}
    <div class="pair">
      ${of.modes.map(mode => {
        const [text, icon] = modeTexts[mode]
        return button(Lang_txt[text] ?? '', () => function_Selcle_ModPayment(of, mode), {
          id: `option${mode}`,
          kind: 'secondary',
          icon,
        })
      })}
    </div>
    ${cancel('quiet')}`,

  confirming: ({ mode, credit }, purchase) => html`
    <p class="asked">
      ${purchase.quantity} × ${inCurrency(unitPrice(purchase.net, purchase.option))} (${Lang_txt[modeTexts[mode][0]]})
    </p>
    ${
      credit
        ? html`<p class="credit">${Lang_txt[130]} <strong>${credit}%</strong></p> ${progress(Number(credit), 100, Lang_txt[130])}`
        : nothing
    }
    <div class="pair">
      ${cancel('secondary')}
      ${button(Lang_txt[107], () => function_STORSCommandProduits(purchase, mode), { icon: 'check' })}
    </div>`,

  sending: () => html`<p class="sending" role="status">${stateIcon('ajax2')} ${word('busy')}</p>`,

  placed: () => html`<p class="sending" role="status">${stateIcon('on')} ${word('done')}</p>`,
}

export const orderFooter = (purchase: Purchase) => {
  const view = views[state.is] as (state: State, purchase: Purchase) => unknown
  return foot(html`<div class="order_footer">${view(state, purchase)}</div>`, { id: 'footer_comande' })
}

/** The account may be kept from ordering, whatever the person's rights. */
export const canOrder = () => storeRules().COMPTEGENERALMODPAIEMENTSTORS_active === 'y'
