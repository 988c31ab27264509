import type { ScreenName } from './screenNames'

let knownNames: ReadonlySet<string> = new Set()

/** Sets the names that `screenOf` accepts. Called once at the start, by the app and by the local platform. */
export const setKnownScreens = (names: readonly string[]) => {
  knownNames = new Set(names)
}

/** Returns the screen with this name, if there is one. Stored and received names may end in ".html". */
export const screenOf = (name: string): ScreenName | undefined => {
  const screenName = name.replace(/\.html$/, '')
  return knownNames.has(screenName) ? (screenName as ScreenName) : undefined
}
