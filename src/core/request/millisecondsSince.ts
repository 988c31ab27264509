/** Returns how many milliseconds have passed since `time`. Never negative, even if the phone's clock was set back. */
export const millisecondsSince = (time: number, clock: { now: () => number } = Date): number =>
  Math.abs(clock.now() - time)
