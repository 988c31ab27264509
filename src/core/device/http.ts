// Sends HTTP requests. On phones, the native HTTP client sends them, because browsers block responses from other
// addresses unless the server allows them.
import { Capacitor } from '@capacitor/core'

/** Without a limit, a request would never end if its connection is dead. */
const requestTimeoutMs = 30_000

/** The app's main window. Plugins only work there, not in its frames. */
interface WindowWithPlugins {
  Capacitor: {
    nativePromise(plugin: string, method: string, options: object): Promise<{ status: number; data: unknown }>
  }
}

/** Returns the data of the response. `options` are passed to the plugin of the phone's HTTP client. */
export const sendNativeHttpRequest = async (address: string, options: object): Promise<unknown> => {
  // Use the main window's plugin, so that the request continues if the user leaves the screen.
  const mainWindow = window.parent as unknown as WindowWithPlugins
  const url = new URL(address, window.location.href)
  const { status, data } = await mainWindow.Capacitor.nativePromise('CapacitorHttp', 'request', {
    url: url.href,
    connectTimeout: 10_000, // for each address of the server
    readTimeout: requestTimeoutMs,
    ...options,
  })
  if (status < 300) return data
  const isRedirectToHttps = status < 400 && url.protocol !== 'https:'
  if (!isRedirectToHttps) throw new Error(`${status}`)
  // Phones don't follow redirects from HTTP to HTTPS by themselves.
  url.protocol = 'https:'
  return sendNativeHttpRequest(url.href, options)
}

const fetchFromPage = async (address: string) => {
  const controller = new AbortController()
  setTimeout(() => controller.abort(), requestTimeoutMs)
  const response = await fetch(address, { signal: controller.signal })
  if (!response.ok) throw new Error(`${response.status}`)
  return response.json()
}

export const fetchJson = async (address: string): Promise<unknown> =>
  Capacitor.isNativePlatform() ? sendNativeHttpRequest(address, { responseType: 'json' }) : fetchFromPage(address)
