// Refreshes the list of accounts, because the servers may activate or close an account at any time.
import { maxRefreshes, refreshIntervalMs } from '../core/constants'
import { refreshOnResume } from '../core/request/refresh'
import { requestSignIn, type SignInResponse } from './accountSignIn'
import { isPatientCodeInUse, stopWaitingForPatientCode } from './patientCode'

/**
 * Refreshes the list every few seconds for a while, and whenever the user returns to the app. A refresh may open an account, so
 * the user must only be looking at the list. When they begin something else, only their return to the app refreshes it again.
 */
export const keepAccountsUpdated = (
  isChoosingAccount: () => boolean,
  processResponse: (response: SignInResponse) => Promise<unknown>,
): void => {
  const canRefresh = () => isChoosingAccount() && !isPatientCodeInUse()

  /** If there is no usable response, calls `onFailure`, and never resolves. */
  const refresh = async (onFailure: () => void) => {
    const response = await requestSignIn({ fallback: onFailure, isStillWanted: canRefresh })
    if (canRefresh()) await processResponse(response)
  }

  const scheduleRefresh = (refreshesLeft: number) => {
    if (refreshesLeft === 0) return
    const scheduleNext = () => scheduleRefresh(refreshesLeft - 1)
    setTimeout(() => {
      if (canRefresh()) refresh(scheduleNext).then(scheduleNext)
    }, refreshIntervalMs)
  }

  scheduleRefresh(maxRefreshes)
  refreshOnResume(onFailure => {
    // The user may have left the app without finishing the code.
    stopWaitingForPatientCode()
    return refresh(onFailure)
  })
}
