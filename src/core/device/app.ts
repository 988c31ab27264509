// Colours the phone's system bars, and closes the app.
import { App } from '@capacitor/app'
import { Capacitor } from '@capacitor/core'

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
