// Handles the phone's back key, colours its system bars, and closes the app.
import { App } from '@capacitor/app'
import { Capacitor } from '@capacitor/core'
import { session } from '../storage/stores'

/**
 * Forgets where the user last tapped. Otherwise, a button that appears there would ignore taps for a moment, to prevent
 * misclicks.
 */
const forgetLastTap = () => {
  session.lastTap = ''
}

/**
 * Calls `onBackKey` when the user presses the phone's back key, or Escape in a browser. This replaces the phone's
 * default behaviour.
 */
export const addBackKeyListener = (onBackKey: () => void): void => {
  const onPress = () => {
    // The finger is now at the back key, so a button that appears where the user last tapped can react at once.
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
 * Forwards Escape, the back key in browsers, from a screen's frame to the main window. Phones always send the back key
 * to the main window.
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

/** Closes the app. Browsers can't do that, so they open a page from which the user can start the app again. */
export const exitApp = (): void => {
  if (Capacitor.isNativePlatform()) {
    void App.exitApp()
    return
  }
  sessionStorage.clear()
  window.location.replace('/closed.html')
}
