// Keeps the displayed data up to date, because it may change on the servers. Refreshing happens in the background, so a
// failed request shows no message.

/** Requests the data again. Has to call `onFailure` if there is no response. */
type Refresh = (onFailure: () => void) => unknown

/** Data that is newer than this isn't refreshed. */
const recentMs = 3000
const firstRetryDelayMs = 3000

/** Refreshes when the app returns to the foreground. Without a response, retries after ever longer pauses. */
export const refreshOnResume = (refresh: Refresh) => {
  let lastRequestAt = Date.now()

  const refreshWithRetries = (retryDelay: number) => {
    const isSaving = document.querySelector('[aria-busy="true"]') !== null
    // Saving updates the screen anyway.
    if (document.hidden || isSaving) return
    const requestedAt = Date.now()
    lastRequestAt = requestedAt
    const retry = () => {
      // If the app has been resumed again meanwhile, that has already sent a newer request.
      const isLatestRequest = lastRequestAt === requestedAt
      if (isLatestRequest) refreshWithRetries(2 * retryDelay)
    }
    void refresh(() => setTimeout(retry, retryDelay))
  }

  document.addEventListener('visibilitychange', () => {
    // The difference is negative if the phone's clock was set back.
    const isRecent = Math.abs(Date.now() - lastRequestAt) < recentMs
    if (!isRecent) refreshWithRetries(firstRetryDelayMs)
  })
}

/** Refreshes when the app returns to the foreground, and every three minutes. */
export const refreshRegularly = (refresh: Refresh) => {
  refreshOnResume(refresh)
  setInterval(() => {
    if (!document.hidden) refresh(() => {})
  }, 3 * 60_000)
}
