import { App } from '@capacitor/app'
import { Capacitor } from '@capacitor/core'

/** Closes the app. Browsers can't do that, so they open a page from which the user can start the app again. */
export const exitApp = (): void => {
  if (Capacitor.isNativePlatform()) {
    void App.exitApp()
    return
  }
  sessionStorage.clear()
  window.location.replace('/closed.html')
}
