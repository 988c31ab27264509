import type { ScreenName } from './screenNames'

let known: ReadonlySet<string> = new Set()

/** The app names its screens once, in the table that loads them; the platform has the names alone. */
export const knowScreens = (names: readonly string[]) => {
  known = new Set(names)
}

/** The screen that a stored, sent or typed name stands for, if it is one of ours. Names may carry the ending ".html". */
export const screenOf = (name: string): ScreenName | undefined => {
  const bare = name.replace(/\.html$/, '')
  return known.has(bare) ? (bare as ScreenName) : undefined
}
