import { openScreen, redirectDelayMs } from '../core/navigation'
import { persistent } from '../core/storage/stores'
import { toScreenName } from '../core/wire/knownScreens'

/** Opens the screen where the user left off: a step of the installation, a sign-in screen, or the shell. */
export const openLastScreen = (): void => {
  const installScreen = toScreenName(persistent.installScreen)
  const startScreen = toScreenName(persistent.startScreen)
  // `Home` only fetches the account's configuration. Once that is stored, the shell can open directly.
  const shellScreen = startScreen === 'Home' ? toScreenName(persistent.shellScreen) : undefined
  openScreen(installScreen ?? shellScreen ?? startScreen ?? 'index', { delayMs: redirectDelayMs })
}

// The name after `as` is the one in the platform's documentation.
export { openLastScreen as GoLastPage }
