// The app on the phone: the back key, the system bars, and ending the app.
import { App } from '@capacitor/app'
import { Capacitor } from '@capacitor/core'
import { session } from '../storage/stores'

/**
 * Called when the user presses the back key, because their finger is then no longer where they have last tapped.
 * Otherwise, a button that appears there would ignore taps for a moment, to prevent misclicks.
 */
const forgetLastTap = () => {
  session.lastTap = ''
}

/**
 * Calls `onBackKey` when the user presses the phone's back key, in place of what the phone would do. In browsers,
 * Escape is the back key. To prevent misclicks, buttons that appear where the user has last tapped ignore taps for a
 * moment. That place is forgotten, because the finger has left it.
 */
export const addBackKeyListener = (onBackKey: () => void): void => {
  const onPress = () => {
    forgetLastTap()
    onBackKey()
  }
  if (Capacitor.isNativePlatform()) {
    void App.addListener('backButton', onPress)
    return
  }
  window.addEventListener('keydown', event => {
    if (event.key === 'Escape') onPress()
  })
}

/**
 * Passes the back key on to the shell if it is pressed in a screen inside the shell. Only needed in browsers, because
 * phones always send the back key to the shell.
 */
export const forwardBackKeyToMainWindow = (): void => {
  if (Capacitor.isNativePlatform()) return
  addBackKeyListener(() => window.parent.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' })))
}

/** Gives the phone's system bars the screen's background colour. Browsers have no such bars. */
export const colorSystemBarsOnPhone = async (): Promise<void> => {
  if (!Capacitor.isNativePlatform()) return
  const { colorSystemBars } = await import('./systemBars')
  colorSystemBars()
}

/** Ends the app. Browsers can't do that, so they open a page from which the user can start the app again. */
export const exitApp = (): void => {
  if (Capacitor.isNativePlatform()) {
    void App.exitApp()
    return
  }
  sessionStorage.clear()
  window.location.replace('/closed.html')
}
