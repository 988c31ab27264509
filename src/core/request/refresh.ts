// Keeps the displayed data up to date, because it may change on the servers. Refreshing happens in the background, so a
// failed request shows no message.

/** Requests the data again. If there is no response, it has to call `onFailure`, which may retry later. */
type Refresh = (onFailure: () => void) => unknown

/** Data that is newer than this isn't refreshed. */
const recentMs = 3000
const firstRetryDelayMs = 3000

/** Whether the app is saving something. The tapped button is marked as busy while its action runs. */
const isSaving = () => document.querySelector('[aria-busy="true"]') !== null

/**
 * Calls `refresh` whenever the user returns to the app. If there is no response, calls it again after ever longer
 * pauses.
 */
export const refreshOnResume = (refresh: Refresh): void => {
  let lastRequest = { sentAt: Date.now() }

  /** Refreshes the data now. After a failure, tries again in `retryDelayMs`, and then after twice that time. */
  const refreshWithRetries = (retryDelayMs: number) => {
    // Saving updates the screen anyway.
    if (document.hidden || isSaving()) return
    const request = { sentAt: Date.now() }
    lastRequest = request

    const retry = () => {
      // If the user has left the app and returned in the meantime, there is a newer request, which replaces this one.
      if (request === lastRequest) refreshWithRetries(2 * retryDelayMs)
    }
    const onFailure = () => setTimeout(retry, retryDelayMs)
    void refresh(onFailure)
  }

  document.addEventListener('visibilitychange', () => {
    // The difference is negative if the phone's clock was set back.
    const isRecent = Math.abs(Date.now() - lastRequest.sentAt) < recentMs
    if (!isRecent) refreshWithRetries(firstRetryDelayMs)
  })
}

const refreshIntervalMs = 3 * 60_000

/** Calls `refresh` every three minutes while the app is visible, and whenever the user returns to the app. */
export const refreshRegularly = (refresh: Refresh): void => {
  refreshOnResume(refresh)
  // After a failure, the next interval is early enough.
  const ignoreFailure = () => {}
  setInterval(() => {
    if (!document.hidden) refresh(ignoreFailure)
  }, refreshIntervalMs)
}
