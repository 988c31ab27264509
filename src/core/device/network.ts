import { Capacitor } from '@capacitor/core'
import { Network } from '@capacitor/network'

const connectionLabels: Record<string, string> = { wifi: 'WiFi connection', cellular: 'Cell generic connection' }

/** The result of `Function_checkConnection1` without a network. */
export const noNetwork = 'off'

/** Returns a label for the phone's connection, such as "WiFi connection", or `noNetwork` if there is none. */
export const Function_checkConnection1 = async () => {
  // In browsers, the plugin would have to be loaded first, which needs a network.
  if (!Capacitor.isNativePlatform()) return navigator.onLine ? 'Unknown connection' : noNetwork
  // Ignore `connected`: Android only sets it after it has tested the internet connection.
  const { connectionType } = await Network.getStatus()
  return connectionType === 'none' ? noNetwork : (connectionLabels[connectionType] ?? 'Unknown connection')
}

/** Resolves when there is a network. Checks regularly, because phones don't report every change. */
export const waitForNetwork = async () => {
  while ((await Function_checkConnection1()) === noNetwork) await new Promise(resolve => setTimeout(resolve, 3000))
}
