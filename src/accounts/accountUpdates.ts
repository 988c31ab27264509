import { maxRefreshes, refreshIntervalMs } from '../core/constants'

/**
 * Calls `refresh` every few seconds, until it has been called often enough, or until the user begins something else. If a refresh
 * fails, it has to call `onFailure`.
 */
export const refreshForAWhile = (
  canRefresh: () => boolean,
  refresh: (onFailure: () => void) => Promise<void>,
  refreshesLeft = maxRefreshes,
): void => {
  if (refreshesLeft === 0) return
  const continueRefreshing = () => refreshForAWhile(canRefresh, refresh, refreshesLeft - 1)
  setTimeout(() => {
    if (canRefresh()) refresh(continueRefreshing).then(continueRefreshing)
  }, refreshIntervalMs)
}
