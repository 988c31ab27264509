// What somebody only looks at grows old while others work. Nobody waits for the new, so a failure shows nothing.

/** Nobody needs it twice within so many milliseconds. */
const soon = 3000

/** Asks again when the app comes back to the front, like in the morning, and ever more rarely until there is an answer. */
export const renewOnResume = (askAgain: (fallback: () => void) => unknown) => {
  let last = Date.now()
  const renew = (pause: number) => {
    // A change that is still on its way brings the new itself.
    if (document.hidden || document.querySelector('[aria-busy="true"]')) return
    const askedAt = Date.now()
    last = askedAt
    // The phone's network may wake after the person. Whoever takes it up again meanwhile begins anew.
    void askAgain(() => setTimeout(() => last === askedAt && renew(2 * pause), pause))
  }
  document.addEventListener('visibilitychange', () => Math.abs(Date.now() - last) < soon || renew(soon))
}

/** Asks every few minutes, too. */
export const keepFresh = (askAgain: (fallback: () => void) => unknown) => {
  renewOnResume(askAgain)
  setInterval(() => document.hidden || askAgain(() => {}), 3 * 60_000)
}
