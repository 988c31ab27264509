// The phone's own bars, above and below the app.
import { registerPlugin } from '@capacitor/core'
import { StatusBar, Style } from '@capacitor/status-bar'
import { EdgeToEdge } from '@capawesome/capacitor-android-edge-to-edge-support'
import { function_deviceinfox, readDeviceInfo } from './info'

/** It dresses the bars anew whenever the phone is turned. Imported by its name, it would come with every screen. */
const SystemBars = registerPlugin<{ setStyle(bars: { style: Style; bar?: 'StatusBar' }): Promise<void> }>('SystemBars')

export const syncBarColour = async () => {
  const styles = getComputedStyle(document.documentElement)
  const color = styles.getPropertyValue('--ground').trim()
  const style = styles.colorScheme === 'dark' ? Style.Dark : Style.Light
  void StatusBar.setStyle({ style })
  await readDeviceInfo()
  if (Number.parseFloat(function_deviceinfox(2)) >= 15) {
    void SystemBars.setStyle({ style })
    void EdgeToEdge.setBackgroundColor({ color })
    return
  }
  // Before Android 15 the system itself makes room for the bars and the keyboard, the upper bar has its own colour, and the
  // lower one wears the phone's theme.
  void SystemBars.setStyle({ style, bar: 'StatusBar' })
  void EdgeToEdge.disable()
  void StatusBar.setBackgroundColor({ color })
}
