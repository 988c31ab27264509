import { Capacitor } from '@capacitor/core'
import { Network } from '@capacitor/network'

const labels: Record<string, string> = { wifi: 'WiFi connection', cellular: 'Cell generic connection' }

/** The result of `Function_checkConnection1` without a network. */
export const noNetwork = 'off'

/** `noNetwork`, or a label of the connection. Any network counts: Android says connected only once it has tried the internet. */
export const Function_checkConnection1 = async () => {
  // A browser would have to load the answer, by the network that is in question.
  if (!Capacitor.isNativePlatform()) return navigator.onLine ? 'Unknown connection' : noNetwork
  const { connectionType } = await Network.getStatus()
  return connectionType === 'none' ? noNetwork : (labels[connectionType] ?? 'Unknown connection')
}

/** Looks every few seconds: a phone that changes its network may not tell. */
export const waitForNetwork = async () => {
  while ((await Function_checkConnection1()) === noNetwork) await new Promise(resolve => setTimeout(resolve, 3000))
}
