import { Network } from '@capacitor/network'

const labels: Record<string, string> = { wifi: 'WiFi connection', cellular: 'Cell generic connection' }

/** "off", or a label of the connection. */
export const Function_checkConnection1 = async () => {
  const { connected, connectionType } = await Network.getStatus()
  return connected ? (labels[connectionType] ?? 'Unknown connection') : 'off'
}

export const onOffline = (action: () => void) => window.addEventListener('offline', action)
export const onOnline = (action: () => void) => window.addEventListener('online', action)
