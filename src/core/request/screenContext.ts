import { type LogSection, logSection } from '../console'
import { isAnotherScreenOpening, waitUntilScreenCloses } from '../navigation'

/** Where a screen runs: in the whole window, in the shell's content frame, or in its header frame. */
export const placements = { whole: 'n', framed: 'y', header: 'z' } as const
export type ScreenPlacement = (typeof placements)[keyof typeof placements]

export const isOutsideShell = (placement: ScreenPlacement): boolean => placement === placements.whole

/** What requests need to know about the current screen. Set when the screen starts. */
export const screenContext = {
  placement: placements.whole as ScreenPlacement,
  logSection: logSection.general as LogSection,
  /** Whether the screen was reloaded, or opens together with the shell, which had stored it as its current one. */
  isReopened: false,
}

/** Waits for a value, and returns it. If another screen opens in the meantime, the promise never resolves. */
export const resolveIfUserStays = async <T>(value: T | Promise<T>): Promise<T> => {
  const result = await value
  return isAnotherScreenOpening() ? waitUntilScreenCloses() : result
}
