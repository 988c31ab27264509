// The app as the phone sees it: its back key, its bars, and its end.
import { App } from '@capacitor/app'
import { Capacitor } from '@capacitor/core'
import { session } from '../storage/stores'

/** Takes over the phone's back key until the screen is left. In a browser it is Escape. */
export const onBackKey = (action: () => void) => {
  const press = () => {
    // It lies on the key now, and on nothing that the next screen shows.
    session.lastTap = ''
    action()
  }
  if (Capacitor.isNativePlatform()) void App.addListener('backButton', press)
  else window.addEventListener('keydown', event => event.key === 'Escape' && press())
}

/** Hands the back key of a framed screen to the shell around it. */
export const forwardBackKeyToShell = () => {
  if (Capacitor.isNativePlatform()) return
  onBackKey(() => window.parent.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' })))
}

/** The phone's own bars wear the ground of the screen between them. A browser has none. */
export const styleSystemBars = async () => {
  if (Capacitor.isNativePlatform()) (await import('./bars')).syncBarColour()
}

/** Ends the app. A browser can't close its own page: it shows that the app has ended, and a tap starts it anew. */
export const exitApp = () => {
  if (Capacitor.isNativePlatform()) return void App.exitApp()
  sessionStorage.clear()
  window.location.replace('/closed.html')
}
