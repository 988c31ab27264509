// The loyalty points that users earn with orders in the store.
import type { Decoded } from '../../src/core/wire/codec'
import { storeRights } from '../../src/core/wire/rights'
import { fetchLoyaltyPointsRequest, type loyaltyBalanceCodec } from '../../src/core/wire/shell'
import { registerHandler } from '../handlers'
import { firstUserId } from '../people'
import { isPracticeOrLaboratoryWith } from '../requesters'
import type { World } from '../world'

type LoyaltyBalance = Decoded<typeof loyaltyBalanceCodec>

/** Users can convert at most 5000 points into money. */
const newLoyaltyBalance = (): LoyaltyBalance => ({
  created: new Date().toISOString().slice(0, 10),
  conversionCap: '5000',
  current: '0',
  reserved: '0',
  conversion: '0',
})

/** The balance of each user who has earned points, by the user's id. */
export const sampleLoyaltyBalances = (): Record<string, LoyaltyBalance> => ({
  // "s-150" means that a conversion into 150 dirhams is in progress.
  [firstUserId]: { ...newLoyaltyBalance(), current: '1240', reserved: '150', conversion: 's-150' },
})

export const addLoyaltyPoints = ({ loyalty }: World, userId: string, points: number): void => {
  const balance = loyalty[userId] ?? newLoyaltyBalance()
  balance.current = String(Number(balance.current) + points)
  loyalty[userId] = balance
}

registerHandler(
  fetchLoyaltyPointsRequest,
  isPracticeOrLaboratoryWith(storeRights.enter),
  (_, { world, requester }) => ({ record: world.loyalty[requester.user.id] }),
)
