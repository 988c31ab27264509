// Keeps the displayed data up to date, because it may change on the servers. Refreshing happens in the background, so a
// failed request shows no message.

/** Requests the data again. If there is no response, it has to call `onFailure`, which may retry later. */
type Refresh = (onFailure: () => void) => unknown

/** Data that is newer than this isn't refreshed. */
const recentMs = 3000
const firstRetryDelayMs = 3000

/**
 * Calls `refresh` whenever the user returns to the app. If there is no response, calls it again after ever longer
 * pauses.
 */
export const refreshOnResume = (refresh: Refresh) => {
  let lastRequestAt = Date.now()

  const refreshWithRetries = (retryDelayMs: number) => {
    const isSaving = document.querySelector('[aria-busy="true"]') !== null
    // Saving updates the screen anyway.
    if (document.hidden || isSaving) return
    const requestedAt = Date.now()
    lastRequestAt = requestedAt
    const retry = () => {
      // If the user has left the app and returned in the meantime, a newer request has already been sent.
      const isLatestRequest = lastRequestAt === requestedAt
      if (isLatestRequest) refreshWithRetries(2 * retryDelayMs)
    }
    const onFailure = () => setTimeout(retry, retryDelayMs)
    void refresh(onFailure)
  }

  document.addEventListener('visibilitychange', () => {
    // The difference is negative if the phone's clock was set back.
    const isRecent = Math.abs(Date.now() - lastRequestAt) < recentMs
    if (!isRecent) refreshWithRetries(firstRetryDelayMs)
  })
}

const refreshIntervalMs = 3 * 60_000

/** Calls `refresh` every three minutes while the app is visible, and whenever the user returns to the app. */
export const refreshRegularly = (refresh: Refresh) => {
  refreshOnResume(refresh)
  // After a failure, the next interval is early enough.
  const ignoreFailure = () => {}
  setInterval(() => {
    if (!document.hidden) refresh(ignoreFailure)
  }, refreshIntervalMs)
}
