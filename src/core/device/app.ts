// The app on the phone: the back key, the system bars, and ending the app.
import { App } from '@capacitor/app'
import { Capacitor } from '@capacitor/core'
import { session } from '../storage/stores'

/** Runs the action instead of the phone's own when the back key is pressed. In browsers, Escape is the back key. */
export const addBackKeyListener = (onBackKey: () => void) => {
  const onPress = () => {
    // The user's finger has moved to the key, so buttons that appear now needn't be protected from its last tap.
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

/** Sends the back key of a framed screen to the shell. On phones, only the shell's window receives it anyway. */
export const forwardBackKeyToShell = () => {
  if (Capacitor.isNativePlatform()) return
  addBackKeyListener(() => window.parent.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' })))
}

/** Gives the phone's system bars the screen's background colour. Browsers have no such bars. */
export const styleSystemBars = async () => {
  if (!Capacitor.isNativePlatform()) return
  const { colorSystemBars } = await import('./systemBars')
  colorSystemBars()
}

/** Ends the app. A browser can't close its page, so it opens one from which the user can start the app again. */
export const exitApp = () => {
  if (Capacitor.isNativePlatform()) {
    void App.exitApp()
    return
  }
  sessionStorage.clear()
  window.location.replace('/closed.html')
}
