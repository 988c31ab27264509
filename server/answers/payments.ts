// The payment of orders: in cash on delivery, or with the account's credit.
import { listPaymentModesRequest, noPaymentModesCodes } from '../../src/core/wire/store'
import { registerHandler } from '../handlers'
import { canBuy, roundToCents } from './store'

/** The payment methods of an account. */
export interface Payments {
  suspended?: boolean
  cash: boolean
  /** The credit limit, if there is one, and how much credit has been used. */
  credit?: { limit?: number; used: number }
  cards?: boolean
}

registerHandler(listPaymentModesRequest, canBuy, (_, { world, requester }) => {
  const payments = world.store.payments[requester.account.id]
  if (!payments) return { code: noPaymentModesCodes.none }
  if (payments.suspended) return { code: noPaymentModesCodes.suspended }
  const { cash, credit, cards } = payments
  const usedPercentage = credit?.limit ? roundToCents((credit.used / credit.limit) * 100) : 0
  return {
    cash,
    credit: credit && { limited: credit.limit ? 'y' : 'n', used: String(usedPercentage) },
    paypal: cards ? 'y' : '',
    visa: cards ? 'y' : '',
  }
})

/** Credit is charged at once, and cash is paid on delivery. Returns false if the account can't pay with this method. */
export const payOrder = (payments: Payments | undefined, mode: string, total: number) => {
  if (!payments || payments.suspended) return false
  const { cash, credit } = payments
  if (mode === 'Especes') return cash
  if (mode !== 'Credit' || !credit) return false
  const used = roundToCents(credit.used + total)
  if (credit.limit !== undefined && used > credit.limit) return false
  credit.used = used
  return true
}

export const refundOrder = (payments: Payments | undefined, mode: string, total: number): void => {
  if (mode === 'Credit' && payments?.credit) payments.credit.used = roundToCents(payments.credit.used - total)
}
