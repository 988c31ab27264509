import { installTimeLimit } from './constants'
import { localized } from './langjs'
import { replaceAppWithScreen } from './navigation'
import { installState } from './storage/keys'
import { clearInstallation, clearInstallSteps } from './storage/resets'
import { persistent } from './storage/stores'
import { showMessage } from './ui/popup'

const timeoutTexts = {
  fr: 'Le temps prévu pour l’installation est écoulé',
  ar: 'انتهى الوقت المخصص للتثبيت',
  en: 'You have exceeded the allowed time during the installation process',
}

export const restartInstallation = (delayMs = 500): void => {
  clearInstallation()
  clearInstallSteps()
  // Without it, the app's first screen would also delete the theme.
  persistent.installState = installState.begun
  replaceAppWithScreen('index', delayMs)
}

const messageDisplayMs = 3500

/** Starts the installation again if the user stays on the current screen for too long. */
export const startInstallTimeout = (): void => {
  if (persistent.installState === installState.finished) return
  let secondsLeft = installTimeLimit
  // The timer ends when another screen opens, because every screen is a separate page.
  const timer = setInterval(() => {
    // Count seconds instead of comparing times, so that the user loses no time while the phone pauses the app.
    secondsLeft--
    if (secondsLeft > 0) return
    clearInterval(timer)
    showMessage('warning', localized(timeoutTexts))
    restartInstallation(messageDisplayMs)
  }, 1000)
}

// Exported under the names that the platform's documentation uses.
export { restartInstallation as vide_LS_Temp, startInstallTimeout as fonction_ProtictionPageTime }
