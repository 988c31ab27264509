// What somebody only looks at grows old while others work.

/** Asks again every few minutes, and when the app comes back to the front. Nobody waits, so a failure shows nothing. */
export const keepFresh = (askAgain: () => unknown, minutes = 3) => {
  let last = Date.now()
  const look = () => {
    if (document.hidden) return
    last = Date.now()
    void askAgain()
  }
  setInterval(look, minutes * 60_000)
  document.addEventListener('visibilitychange', () => Math.abs(Date.now() - last) > 5000 && look())
}
