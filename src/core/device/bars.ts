// The phone's own bars, above and below the app.
import { StatusBar, Style } from '@capacitor/status-bar'
import { EdgeToEdge } from '@capawesome/capacitor-android-edge-to-edge-support'
import { function_deviceinfox, readDevice } from './info'

export const wearGround = async () => {
  const style = getComputedStyle(document.documentElement)
  const color = style.getPropertyValue('--ground').trim()
  void StatusBar.setStyle({ style: style.colorScheme === 'dark' ? Style.Dark : Style.Light })
  await readDevice()
  if (Number.parseFloat(function_deviceinfox(2)) >= 15) return void EdgeToEdge.setBackgroundColor({ color })
  // Before Android 15 the system itself makes room for the bars and the keyboard, and the upper bar has its own colour.
  void EdgeToEdge.disable()
  void StatusBar.setBackgroundColor({ color })
}
