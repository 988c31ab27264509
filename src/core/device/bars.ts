// The phone's own bars, above and below the app.
import { StatusBar, Style } from '@capacitor/status-bar'
import { EdgeToEdge } from '@capawesome/capacitor-android-edge-to-edge-support'

export const wearGround = () => {
  const style = getComputedStyle(document.documentElement)
  const color = style.getPropertyValue('--ground').trim()
  void EdgeToEdge.setBackgroundColor({ color })
  // Before Android 15 the upper bar has a colour of its own.
  void StatusBar.setBackgroundColor({ color })
  void StatusBar.setStyle({ style: style.colorScheme === 'dark' ? Style.Dark : Style.Light })
}
