// The phone's bars above and below the app.
import { registerPlugin } from '@capacitor/core'
import { StatusBar, Style } from '@capacitor/status-bar'
import { EdgeToEdge } from '@capawesome/capacitor-android-edge-to-edge-support'
import { deviceField, function_deviceinfox as deviceInfo, readDeviceInfo } from './info'

/**
 * The framework's own plugin for the bars. When the phone is turned, it sets the style of the bars again, so it has to
 * know the current style. Registered here because importing it from the framework would add code to every screen.
 */
const SystemBars = registerPlugin<{ setStyle(bars: { style: Style; bar?: 'StatusBar' }): Promise<void> }>('SystemBars')

/** Gives the phone's bars the background colour of the app, and icons that are visible on it. */
export const colorSystemBars = async () => {
  const styles = getComputedStyle(document.documentElement)
  const color = styles.getPropertyValue('--ground').trim()
  const style = styles.colorScheme === 'dark' ? Style.Dark : Style.Light
  void StatusBar.setStyle({ style })
  await readDeviceInfo()
  const androidVersion = Number.parseFloat(deviceInfo(deviceField.systemVersion))
  if (androidVersion >= 15) {
    void SystemBars.setStyle({ style })
    void EdgeToEdge.setBackgroundColor({ color })
    return
  }
  // Before Android 15, the system keeps the bars and the keyboard apart from the app. The upper bar has its own colour,
  // and the lower one follows the phone's theme.
  void SystemBars.setStyle({ style, bar: 'StatusBar' })
  void EdgeToEdge.disable()
  void StatusBar.setBackgroundColor({ color })
}
