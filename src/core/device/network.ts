import { Network } from '@capacitor/network'

const labels: Record<string, string> = { wifi: 'WiFi connection', cellular: 'Cell generic connection' }

/** "off", or a label of the connection. Any network counts: Android says connected only once it has tried the internet. */
export const Function_checkConnection1 = async () => {
  const { connectionType } = await Network.getStatus()
  return connectionType === 'none' ? 'off' : (labels[connectionType] ?? 'Unknown connection')
}

export const onOffline = (action: () => void) => window.addEventListener('offline', action)
export const onOnline = (action: () => void) => window.addEventListener('online', action)
