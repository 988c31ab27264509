// Sends HTTP requests. On phones, the native HTTP client sends them, because browsers block responses from other
// addresses unless the server allows them.
import { Capacitor } from '@capacitor/core'

/** A request fails if no data arrives for this long. The whole response may take longer. */
export const defaultIdleTimeoutMs = 60_000

/** The maximum time for trying to connect to each address of a server. */
const maxConnectTimeoutMs = 10_000

/**
 * Calls `abortRequest` if no data arrives for `timeoutMs`. Call `restart` whenever data arrives. The timer needn't be
 * stopped, because aborting a finished request has no effect.
 */
export const startIdleTimer = (timeoutMs: number, abortRequest: () => void): { restart: () => void } => {
  let timer: ReturnType<typeof setTimeout>
  const restart = () => {
    clearTimeout(timer)
    timer = setTimeout(abortRequest, timeoutMs)
  }
  restart()
  return { restart }
}

/** The app's main window. Plugins only work there, not in its frames. */
interface WindowWithPlugins {
  Capacitor: {
    nativePromise(plugin: string, method: string, options: object): Promise<{ status: number; data: unknown }>
  }
}

/** Returns the phone's time limits for connecting to a server and for waiting for data. */
const phoneTimeouts = (idleTimeoutMs: number) => {
  // The phone ignores a timeout that isn't a whole number, and would wait forever.
  const readTimeout = Math.ceil(idleTimeoutMs)
  return { connectTimeout: Math.min(readTimeout, maxConnectTimeoutMs), readTimeout }
}

/** Whether a response redirects from HTTP to HTTPS. Phones don't follow such redirects by themselves. */
const isRedirectToHttps = (status: number, { protocol }: URL) => status < 400 && protocol !== 'https:'

/**
 * Sends a request with the phone's native HTTP client, and returns the data of the response. `options` are passed to
 * the client's plugin.
 */
export const sendNativeHttpRequest = async (
  address: string,
  idleTimeoutMs: number,
  options: object,
): Promise<unknown> => {
  // Use the main window's plugin, so that the request continues if the user leaves the screen.
  const { Capacitor } = window.parent as unknown as WindowWithPlugins
  const url = new URL(address, window.location.href)
  const { status, data } = await Capacitor.nativePromise('CapacitorHttp', 'request', {
    url: url.href,
    ...phoneTimeouts(idleTimeoutMs),
    ...options,
  })
  if (status < 300) return data
  if (!isRedirectToHttps(status, url)) throw new Error(`${status}`)
  // Phones don't follow redirects from HTTP to HTTPS by themselves.
  url.protocol = 'https:'
  return sendNativeHttpRequest(url.href, idleTimeoutMs, options)
}

export interface SendOptions {
  /** Lets the browser finish the request after the user has left the screen. Phones always do this. */
  keepalive?: boolean
  /** The request fails if no data arrives for this many milliseconds. */
  idleTimeoutMs?: number
}

/**
 * Wraps the body of a response, so that `onData` is called whenever a part of it arrives. The new response has no
 * headers, because the caller only needs the body.
 */
const withDataListener = ({ body }: Response, onData: () => void) => {
  const listener = new TransformStream({
    transform: (chunk, output) => {
      onData()
      output.enqueue(chunk)
    },
  })
  return new Response(body?.pipeThrough(listener))
}

/**
 * Sends a request from the browser, and returns the JSON of the response. Fails if no data arrives for `idleTimeoutMs`.
 */
const fetchFromPage = async (address: string, idleTimeoutMs: number, keepalive?: boolean) => {
  const controller = new AbortController()
  // The timer needn't be stopped, because aborting a finished request has no effect.
  const idleTimer = startIdleTimer(idleTimeoutMs, () => controller.abort())
  const response = await fetch(address, { keepalive, signal: controller.signal })
  if (!response.ok) throw new Error(`${response.status}`)
  // Each piece of data restarts the timer.
  return withDataListener(response, idleTimer.restart).json()
}

/** Sends a request, and returns the JSON of the response. Fails if no data arrives for `idleTimeoutMs`. */
export const fetchJson = async (
  address: string,
  { keepalive, idleTimeoutMs = defaultIdleTimeoutMs }: SendOptions,
): Promise<unknown> =>
  Capacitor.isNativePlatform()
    ? sendNativeHttpRequest(address, idleTimeoutMs, { responseType: 'json' })
    : fetchFromPage(address, idleTimeoutMs, keepalive)
