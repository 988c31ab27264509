import type { ScreenName } from './screenNames'

let knownNames: ReadonlySet<string> = new Set()

/**
 * Sets the screen names that `toScreenName` accepts. Called once at startup, by the app and by the local platform in
 * `server/`.
 */
export const setValidScreenNames = (names: readonly string[]): void => {
  knownNames = new Set(names)
}

/**
 * Returns the name of a screen, or undefined if the screen doesn't exist. Removes the ending ".html", which names from
 * the servers or the store may have.
 */
export const toScreenName = (name: string): ScreenName | undefined => {
  const screenName = name.replace(/\.html$/, '')
  return knownNames.has(screenName) ? (screenName as ScreenName) : undefined
}
