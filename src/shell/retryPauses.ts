// How long the app waits before it tries again if the servers don't respond.

/** At first five seconds, then twice as long after each failure, up to five minutes. */
export const nextPauseMs = (lastPauseMs = 0): number => Math.min(2 * lastPauseMs || 5000, 300_000)

let unansweredFetch: { key: string; pauseMs: number; retryAt: number } | undefined

/**
 * Calls `fetch`, unless it was just called for the same `key` and the servers haven't responded yet. Another key needn't wait,
 * but its next pause is longer, too.
 */
export const fetchUnlessPaused = async (key: string, fetch: () => Promise<unknown>): Promise<void> => {
  const isPaused = unansweredFetch?.key === key && performance.now() < unansweredFetch.retryAt
  if (isPaused) return
  const pauseMs = nextPauseMs(unansweredFetch?.pauseMs)
  unansweredFetch = { key, pauseMs, retryAt: performance.now() + pauseMs }
  // Never resolves if the servers don't respond.
  await fetch()
  unansweredFetch = undefined
}
