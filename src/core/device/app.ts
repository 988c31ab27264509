// Handles the phone's back key, colours its system bars, and closes the app.
import { App } from '@capacitor/app'
import { Capacitor } from '@capacitor/core'
import { session } from '../storage/stores'

/** Replaces the phone's default behaviour. In browsers, Escape is the back key. */
export const addBackKeyListener = (onBackKey: () => void): void => {
  const onPress = () => {
    // To prevent misclicks, a button that appears where the user last tapped ignores taps for a moment. But the finger
    // is now at the back key, so the button can react at once.
    session.lastTap = ''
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

export const forwardBackKeyToMainWindow = (): void => {
  // Phones always send the back key to the main window.
  if (Capacitor.isNativePlatform()) return
  addBackKeyListener(() => window.parent.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' })))
}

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
