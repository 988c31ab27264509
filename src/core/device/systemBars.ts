// Colours the phone's status bar above the app, and its navigation bar below. Only supports Android, because the app
// isn't built for other phones.
import { registerPlugin } from '@capacitor/core'
import { StatusBar, Style } from '@capacitor/status-bar'
import { EdgeToEdge } from '@capawesome/capacitor-android-edge-to-edge-support'
import { deviceField, deviceInfo, loadDeviceInfo } from './info'

/**
 * Capacitor's own plugin for the system bars. It sets their style again when the phone is rotated, so it has to know
 * the current style. Registered here, because importing it from Capacitor would add code to every screen.
 */
const SystemBars = registerPlugin<{ setStyle(bars: { style: Style; bar?: 'StatusBar' }): Promise<void> }>('SystemBars')

interface BarColors {
  /** The background colour of the bars. */
  color: string
  /** Whether the background is dark or light. This determines the colour of the icons. */
  style: Style
}

/**
 * Colours the status bar and the navigation bar. Only for Android 15 and later, where the app also fills the space
 * behind them.
 */
const colorBothBars = ({ color, style }: BarColors) => {
  void SystemBars.setStyle({ style })
  void EdgeToEdge.setBackgroundColor({ color })
}

/** Colours the status bar on Android 14 and older, where the navigation bar keeps the colour of the phone's theme. */
const colorUpperBar = ({ color, style }: BarColors) => {
  void SystemBars.setStyle({ style, bar: 'StatusBar' })
  // `EdgeToEdge` leaves room for the bars and the keyboard. Android 14 and older already do that by themselves.
  void EdgeToEdge.disable()
  void StatusBar.setBackgroundColor({ color })
}

/**
 * Gives the phone's system bars the app's background colour, and dark or light icons to match. Before Android 15, the
 * app can only colour the status bar.
 */
export const colorSystemBars = async (): Promise<void> => {
  const styles = getComputedStyle(document.documentElement)
  const color = styles.getPropertyValue('--ground').trim()
  const style = styles.colorScheme === 'dark' ? Style.Dark : Style.Light
  void StatusBar.setStyle({ style })
  await loadDeviceInfo()
  const androidVersion = Number.parseFloat(deviceInfo(deviceField.systemVersion))
  const isAppBehindBars = androidVersion >= 15
  if (isAppBehindBars) colorBothBars({ color, style })
  else colorUpperBar({ color, style })
}
