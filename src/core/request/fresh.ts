// What somebody only looks at grows old while others work. Nobody waits for the new, so a failure shows nothing.

/** Asks again when the app comes back to the front, like in the morning. */
export const renewOnReturn = (askAgain: () => unknown) => {
  let last = Date.now()
  document.addEventListener('visibilitychange', () => {
    // A change that is still on its way brings the new itself.
    if (document.hidden || document.querySelector('[aria-busy="true"]') || Math.abs(Date.now() - last) < 5000) return
    last = Date.now()
    void askAgain()
  })
}

/** Asks every few minutes, too. */
export const keepFresh = (askAgain: () => unknown) => {
  renewOnReturn(askAgain)
  setInterval(() => document.hidden || askAgain(), 3 * 60_000)
}
