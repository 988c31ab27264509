// Keeps the displayed data up to date, because it may change on the servers. Refreshing happens in the background, so a
// failed request shows no message.
import { isSaving } from '../ui/buttons'

/** Requests the data again. If there is no response, it has to call `onFailure`, which may retry later. */
type Refresh = (onFailure: () => void) => unknown

/** Calls `refresh` when the user returns to the app. If it fails, retries after 3 seconds, then 6, 12 and so on. */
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
      if (requestNumber === requestCount) refreshWithRetries(2 * retryDelayMs)
    }
    void refresh(() => setTimeout(retry, retryDelayMs))
  }

  document.addEventListener('visibilitychange', () => {
    // The difference is negative if the phone's clock was set back.
    const isDataRecent = Math.abs(Date.now() - lastRequestAt) < 3000
    if (!document.hidden && !isDataRecent) refreshWithRetries(3000)
  })
}

/** Calls `refresh` every three minutes while the app is visible, and whenever the user returns to the app. */
export const refreshRegularly = (refresh: Refresh): void => {
  refreshOnResume(refresh)
  const waitForNextInterval = () => {}
  setInterval(() => {
    if (!document.hidden) refresh(waitForNextInterval)
  }, 3 * 60_000)
}
