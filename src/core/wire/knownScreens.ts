import type { ScreenName } from './screenNames'

let knownNames: ReadonlySet<string> = new Set()

/**
 * Sets the names that `toScreenName` accepts. Called once at startup, by the app and by the local platform in `server/`.
 */
export const setValidScreenNames = (names: readonly string[]): void => {
  knownNames = new Set(names)
}

/**
 * Returns the name of a screen if the screen exists, or else undefined. Names that are stored or come from a server may
 * end in ".html", which is removed.
 */
export const toScreenName = (name: string): ScreenName | undefined => {
  const screenName = name.replace(/\.html$/, '')
  return knownNames.has(screenName) ? (screenName as ScreenName) : undefined
}
