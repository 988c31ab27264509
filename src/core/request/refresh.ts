// Keeps the displayed data up to date, because it may change on the servers. Refreshing happens in the background, so a
// failed request shows no message.
import { millisecondsSince } from './millisecondsSince'

/** Requests the data again. If there is no response, it has to call `onFailure`, which may retry later. */
type Refresh = (onFailure: () => void) => unknown

/** Data that is newer than this isn't refreshed. */
const recentMs = 3000
const firstRetryDelayMs = 3000

/** Whether the app is saving something. The tapped button is marked as busy until this is done. */
const isSaving = () => document.querySelector('[aria-busy="true"]') !== null

/** Calls `refresh` when the user returns to the app, and again after each failure: after 3 seconds, then 6, 12 and so on. */
export const refreshOnResume = (refresh: Refresh): void => {
  // Most screens call this function when they have just loaded their data.
  let lastRequestAt = Date.now()
  let requestCount = 0

  const refreshWithRetries = (retryDelayMs: number) => {
    // Nobody sees the data of a hidden app, and saving updates the screen anyway.
    if (document.hidden || isSaving()) return
    lastRequestAt = Date.now()
    requestCount++
    const requestNumber = requestCount
    const retry = () => {
      // If the user has left the app and returned since, there may already be a newer request.
      const isNewest = requestNumber === requestCount
      if (isNewest) refreshWithRetries(2 * retryDelayMs)
    }
    void refresh(() => setTimeout(retry, retryDelayMs))
  }

  document.addEventListener('visibilitychange', () => {
    const hasReturned = !document.hidden
    const isDataRecent = millisecondsSince(lastRequestAt) < recentMs
    if (hasReturned && !isDataRecent) refreshWithRetries(firstRetryDelayMs)
  })
}

const refreshIntervalMs = 3 * 60_000

/** Calls `refresh` every three minutes while the app is visible, and whenever the user returns to the app. */
export const refreshRegularly = (refresh: Refresh): void => {
  refreshOnResume(refresh)
  const waitForNextInterval = () => {}
  setInterval(() => {
    if (!document.hidden) refresh(waitForNextInterval)
  }, refreshIntervalMs)
}
