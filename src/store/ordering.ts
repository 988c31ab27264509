// The way of an order, from state to state. An order is of one product; the cart is never ordered as a whole.
import { Lang_txt } from '../core/langjs'
import * as txt from '../core/langjs/txt'
import { openScreen, reopen } from '../core/navigation'
import { ask } from '../core/request/ask'
import { draw } from '../core/screen'
import { session } from '../core/storage/stores'
import { userStorage } from '../core/storage/userStorage'
import {
  Mirvale_list_Stors_InfoListModPayementCompteGeneral,
  Mirvale_list_Stors_Produit_commandProduit,
  type PaymentMode,
  type ProductOption,
  paymentModes,
} from '../core/wire/store'
import { removeFromCart } from './cart'
import { keepQuantityAndOption } from './handOver'
import { unitPrice } from './prices'
import { noteSentOrder } from './sentOrder'
import { ordersScreenName, readStoreConfig } from './storeScreen'

/** What the person is about to buy. */
export interface Purchase {
  id: string
  /** What one costs without an option. */
  net: string
  stock: number
  options: ProductOption[]
  option: ProductOption | undefined
  quantity: number
}

export type CheckoutStep =
  /** `refused` holds what the person had seen when the store refused their order. */
  | { is: 'ready'; refused?: Purchase }
  | { is: 'lookingUp' }
  | { is: 'lookupRefused'; why: string }
  /** `credit` tells how much of it is used, in percent. */
  | { is: 'choosing'; modes: PaymentMode[]; credit: string; unavailable?: PaymentMode }
  | { is: 'confirming'; mode: PaymentMode; credit: string }
  | { is: 'sending' }
  | { is: 'placed' }

export let checkoutStep: CheckoutStep = { is: 'ready' }

const become = (next: CheckoutStep) => {
  checkoutStep = next
  draw()
}

/** The account may be kept from ordering, whatever the person's rights. */
export const accountCanOrder = () => readStoreConfig().COMPTEGENERALMODPAIEMENTSTORS_active === 'y'

export const function_InfoListModPayementCompteGeneral = async () => {
  become({ is: 'lookingUp' })
  const { code, cash, credit, paypal, visa } = await ask(
    Mirvale_list_Stors_InfoListModPayementCompteGeneral,
    () => ({}),
    { codes: ['1174', '2201', '2202'] },
  )
  if (code !== '1174') {
    become({ is: 'lookupRefused', why: Lang_txt[code === '2201' ? txt.paymentMethodsDisabled : txt.noPaymentMethods] })
    return reopen(2500)
  }
  // The store and the account must both allow a mode.
  const store = readStoreConfig()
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
export const function_Selcle_ModPayment = (of: Extract<CheckoutStep, { is: 'choosing' }>, mode: PaymentMode) =>
  mode === 'Especes' || mode === 'Credit'
    ? become({ is: 'confirming', mode, credit: mode === 'Credit' ? of.credit : '' })
    : become({ ...of, unavailable: mode })

export const function_STORSCommandProduits = async (
  purchase: Purchase,
  mode: PaymentMode,
  loadAgain: () => Promise<unknown>,
) => {
  const { id, net, option, quantity } = purchase
  // What stood there from the start is their choice as well.
  keepQuantityAndOption(quantity, option?.id)
  become({ is: 'sending' })
  const chosen = { id: option?.id ?? '', label: option?.label ?? '' }
  const noted = noteSentOrder(id, chosen)
  const { outcome } = await ask(
    Mirvale_list_Stors_Produit_commandProduit,
    async () => {
      await noted
      return { id, quantity: String(quantity), unitPrice: unitPrice(net, option), mode, option: chosen }
    },
    { seenOn: ordersScreenName },
  )
  userStorage.sentOrder = ''
  if (outcome !== 'on') {
    await loadAgain()
    return become({ is: 'ready', refused: purchase })
  }
  removeFromCart({ product: id, option: chosen.id })
  become({ is: 'placed' })
  // Whoever loses the network before it opens would find the product again, as if nothing was ordered.
  session.contentScreen = ordersScreenName
  openScreen(ordersScreenName, { in: 'content', after: 1500 })
}
