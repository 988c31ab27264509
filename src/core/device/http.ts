// Sends HTTP requests. On phones, the native HTTP client sends them, because browsers block responses from other
// addresses unless the server allows them.
import { Capacitor } from '@capacitor/core'

/** A request fails if no data arrives for this long. The whole response may take longer. */
export const defaultIdleTimeoutMs = 60_000

/** The maximum time for trying to connect to each address of a server. */
const maxConnectTimeoutMs = 10_000

/**
 * Calls `abortRequest` if no data arrives for `idleTimeoutMs`. Call the returned function whenever data arrives. The
 * timer needn't be stopped, because aborting a finished request has no effect.
 */
export const startIdleTimer = (idleTimeoutMs: number, abortRequest: () => void): (() => void) => {
  let timer: ReturnType<typeof setTimeout>
  const restart = () => {
    clearTimeout(timer)
    timer = setTimeout(abortRequest, idleTimeoutMs)
  }
  restart()
  return restart
}

/** The app's main window. Plugins only work there, not in its frames. */
interface WindowWithPlugins {
  Capacitor: {
    nativePromise(plugin: string, method: string, options: object): Promise<{ status: number; data: unknown }>
  }
}

/** Returns the data of the response. `options` are passed to the plugin of the phone's HTTP client. */
export const sendNativeHttpRequest = async (
  address: string,
  idleTimeoutMs: number,
  options: object,
): Promise<unknown> => {
  // Use the main window's plugin, so that the request continues if the user leaves the screen.
  const mainWindow = window.parent as unknown as WindowWithPlugins
  const url = new URL(address, window.location.href)
  // The phone ignores a timeout that isn't a whole number, and would wait forever.
  const readTimeout = Math.ceil(idleTimeoutMs)
  const { status, data } = await mainWindow.Capacitor.nativePromise('CapacitorHttp', 'request', {
    url: url.href,
    connectTimeout: Math.min(readTimeout, maxConnectTimeoutMs),
    readTimeout,
    ...options,
  })
  if (status < 300) return data
  const isRedirectToHttps = status < 400 && url.protocol !== 'https:'
  if (!isRedirectToHttps) throw new Error(`${status}`)
  // Phones don't follow redirects from HTTP to HTTPS by themselves.
  url.protocol = 'https:'
  return sendNativeHttpRequest(url.href, idleTimeoutMs, options)
}

export interface SendOptions {
  /** Lets the browser finish the request after the user has left the screen. Phones always do this. */
  keepalive?: boolean
  idleTimeoutMs?: number
}

/** Calls `onData` whenever a part of the response arrives. The new response has no headers. */
const withDataListener = ({ body }: Response, onData: () => void) => {
  const listener = new TransformStream({
    transform: (chunk, output) => {
      onData()
      output.enqueue(chunk)
    },
  })
  return new Response(body?.pipeThrough(listener))
}

const fetchFromPage = async (address: string, idleTimeoutMs: number, keepalive?: boolean) => {
  const controller = new AbortController()
  const restartIdleTimer = startIdleTimer(idleTimeoutMs, () => controller.abort())
  const response = await fetch(address, { keepalive, signal: controller.signal })
  if (!response.ok) throw new Error(`${response.status}`)
  return withDataListener(response, restartIdleTimer).json()
}

export const fetchJson = async (
  address: string,
  { keepalive, idleTimeoutMs = defaultIdleTimeoutMs }: SendOptions,
): Promise<unknown> =>
  Capacitor.isNativePlatform()
    ? sendNativeHttpRequest(address, idleTimeoutMs, { responseType: 'json' })
    : fetchFromPage(address, idleTimeoutMs, keepalive)
