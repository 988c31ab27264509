import { Capacitor } from '@capacitor/core'
import { Network } from '@capacitor/network'

const connectionLabels: Record<string, string> = { wifi: 'WiFi connection', cellular: 'Cell generic connection' }

export const noNetwork = 'off'

/**
 * Returns a label for the phone's connection, such as "WiFi connection", or `noNetwork` if there is none. Plugins don't
 * work in the shell's frames, so screens there have to read `navigator.onLine` instead.
 */
export const checkNetwork = async (): Promise<string> => {
  // In browsers, the plugin would have to be loaded first, which needs a network.
  if (!Capacitor.isNativePlatform()) return navigator.onLine ? 'Unknown connection' : noNetwork
  // Ignore `connected`: Android only sets it after it has tested the internet connection.
  const { connectionType } = await Network.getStatus()
  return connectionType === 'none' ? noNetwork : (connectionLabels[connectionType] ?? 'Unknown connection')
}

/** Checks every three seconds, because phones don't report every change. */
export const waitForNetwork = async (): Promise<void> => {
  while ((await checkNetwork()) === noNetwork) await new Promise(resolve => setTimeout(resolve, 3000))
}

// Exported under the name that the platform's documentation uses.
export { checkNetwork as Function_checkConnection1 }
