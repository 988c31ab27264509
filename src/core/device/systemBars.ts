// Colours the phone's bars above and below the app. Only supports Android, because the app isn't built for other phones.
import { registerPlugin } from '@capacitor/core'
import { StatusBar, Style } from '@capacitor/status-bar'
import { EdgeToEdge } from '@capawesome/capacitor-android-edge-to-edge-support'
import { deviceField, deviceInfo, loadDeviceInfo } from './info'

/**
 * Capacitor's own plugin for the system bars. It sets their style again when the phone is rotated, so it has to know
 * the current style. Registered here, because importing it from Capacitor would add code to every screen.
 */
const SystemBars = registerPlugin<{ setStyle(bars: { style: Style; bar?: 'StatusBar' }): Promise<void> }>('SystemBars')

/** Gives the phone's system bars the app's background colour, and dark or light icons to match. */
export const colorSystemBars = async (): Promise<void> => {
  const styles = getComputedStyle(document.documentElement)
  const color = styles.getPropertyValue('--ground').trim()
  const style = styles.colorScheme === 'dark' ? Style.Dark : Style.Light
  void StatusBar.setStyle({ style })
  await loadDeviceInfo()
  const androidVersion = Number.parseFloat(deviceInfo(deviceField.systemVersion))
  if (androidVersion >= 15) {
    // The app also fills the space behind the bars, so it can colour both.
    void SystemBars.setStyle({ style })
    void EdgeToEdge.setBackgroundColor({ color })
    return
  }
  // The navigation bar keeps the colour of the phone's theme.
  void SystemBars.setStyle({ style, bar: 'StatusBar' })
  // `EdgeToEdge` leaves room for the bars and the keyboard. Android 14 and older already do that by themselves.
  void EdgeToEdge.disable()
  void StatusBar.setBackgroundColor({ color })
}
