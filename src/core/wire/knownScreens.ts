import type { ScreenName } from './screenNames'

let knownNames: ReadonlySet<string> = new Set()

/** Called once at startup, by the app and by the local platform in `server/`. */
export const setValidScreenNames = (names: readonly string[]): void => {
  knownNames = new Set(names)
}

/** Returns undefined if the screen doesn't exist. */
export const toScreenName = (name: string): ScreenName | undefined => {
  // Names from the servers or the store may end in ".html".
  const screenName = name.replace(/\.html$/, '')
  return knownNames.has(screenName) ? (screenName as ScreenName) : undefined
}
