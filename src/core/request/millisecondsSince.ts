/** Returns the milliseconds since a time. Never negative, even if the phone's clock was set back in the meantime. */
export const millisecondsSince = (time: number, clock: { now: () => number } = Date): number =>
  Math.abs(clock.now() - time)
