// Colours the phone's bars above and below the app. Only supports Android, because the app isn't built for other
// phones.
import { registerPlugin } from '@capacitor/core'
import { StatusBar, Style } from '@capacitor/status-bar'
import { EdgeToEdge } from '@capawesome/capacitor-android-edge-to-edge-support'
import { deviceField, function_deviceinfox as deviceInfo, readDeviceInfo } from './info'

/**
 * The framework's own plugin for the system bars. It sets their style again when the phone is turned, so it has to know
 * the current style. Registered here, because importing it from the framework would add code to every screen.
 */
const SystemBars = registerPlugin<{ setStyle(bars: { style: Style; bar?: 'StatusBar' }): Promise<void> }>('SystemBars')

interface BarColors {
  /** The background colour of the bars. */
  color: string
  /** Whether the background is dark or light, so that the icons are visible on it. */
  style: Style
}

/** Colours both bars. Only for Android 15 and later, where the app also fills the space behind them. */
const colorBothBars = ({ color, style }: BarColors) => {
  void SystemBars.setStyle({ style })
  void EdgeToEdge.setBackgroundColor({ color })
}

/** Colours the upper bar on Android 14 and older. The lower bar keeps the colour of the phone's theme there. */
const colorUpperBar = ({ color, style }: BarColors) => {
  void SystemBars.setStyle({ style, bar: 'StatusBar' })
  // `EdgeToEdge` leaves room for the bars and the keyboard. Android 14 and older already do that by themselves.
  void EdgeToEdge.disable()
  void StatusBar.setBackgroundColor({ color })
}

/**
 * Gives the phone's system bars the background colour of the app, and icons that are visible on it. Before Android 15,
 * the app can only colour the upper bar.
 */
export const colorSystemBars = async (): Promise<void> => {
  const styles = getComputedStyle(document.documentElement)
  const color = styles.getPropertyValue('--ground').trim()
  const style = styles.colorScheme === 'dark' ? Style.Dark : Style.Light
  void StatusBar.setStyle({ style })
  await readDeviceInfo()
  const androidVersion = Number.parseFloat(deviceInfo(deviceField.systemVersion))
  const isAppBehindBars = androidVersion >= 15
  if (isAppBehindBars) colorBothBars({ color, style })
  else colorUpperBar({ color, style })
}
