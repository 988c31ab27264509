import { session } from '../core/storage/stores'

/** What was in hand before an advertisement's page came in between. */
export const beforeAd = () => {
  const { PAGE_TempValue: value } = session
  return value.startsWith('PAGEPUB<@@>') ? value.split('<@@>').slice(2).join('<@@>') : value
}
